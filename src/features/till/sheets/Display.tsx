import { StyleSheet, View } from 'react-native'

import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import { useTheme } from '@/ui/theme/ThemeProvider'

type DisplayProps = {
  label?: string
  /** What was typed so far. */
  value: string
  /** Stands after the figure: the currency, or a percent sign. */
  suffix?: string
}

/** Shows the figure that the keypad under it types. */
export function Display({ label, value, suffix }: DisplayProps) {
  const { c } = useTheme()
  return (
    <View role="status" style={[styles.display, { backgroundColor: c.cardAlt, borderColor: c.ruleSoft }]}>
      {label && <Muted size={12}>{label}</Muted>}
      <View style={styles.figure}>
        <FittedNum bold size={30} style={styles.shrinks}>
          {value}
        </FittedNum>
        {suffix && <Muted size={14}>{suffix}</Muted>}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  display: {
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 12,
  },
  figure: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
  shrinks: { flexShrink: 1 },
})
