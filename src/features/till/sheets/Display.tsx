import { StyleSheet, View } from 'react-native'

import { FittedFigure } from '@/ui/text/FittedFigure'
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
      <FittedFigure size={30} unit={suffix} unitSize={14}>
        {value}
      </FittedFigure>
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
})
