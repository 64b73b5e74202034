/*
 * Draws a list row that acts as one checkbox and tells the form around it whether its tick differs
 * from the one it first appeared with. The tick itself belongs to the owner, who flips it when
 * pressed and passes it back.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { Chip } from '@/ui/controls/Chip'
import { TickBox } from '@/ui/controls/TickBox'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useTypedTick } from './typedText'

type TickRowProps = {
  label: string
  detail?: string
  /** A state in a word, before the detail. */
  chip?: string
  checked: boolean
  onPress: () => void
  /** A line above it: for every row of a list but the first. */
  divided?: boolean
  disabled?: boolean
}

/** A row that is a checkbox. */
export function TickRow({ label, detail, chip, checked, onPress, divided, disabled }: TickRowProps) {
  const { c } = useTheme()
  // The first value is remembered for as long as the row is mounted. A row that opens unticked
  // counts as typed once ticked, and no longer once unticked again. Outside a TypedText it reports
  // to nobody.
  useTypedTick(checked)
  // Being disabled dims the box alone, so the words stay readable.
  return (
    <Pressable
      role="checkbox"
      aria-checked={checked}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
        pressed && { backgroundColor: c.cardAlt },
      ]}
    >
      <View style={disabled && styles.dimmed}>
        <TickBox on={checked} />
      </View>
      <View style={styles.words}>
        <Text bold numberOfLines={1}>
          {label}
        </Text>
        {detail || chip ? (
          <View style={styles.below}>
            {chip && <Chip tone="paid">{chip}</Chip>}
            {detail ? <Muted size={12}>{detail}</Muted> : null}
          </View>
        ) : null}
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 52,
    paddingHorizontal: 14,
    paddingVertical: 8,
  },
  words: { flex: 1 },
  below: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 8 },
  dimmed: { opacity: 0.45 },
})
