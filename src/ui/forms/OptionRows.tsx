/*
 * Draws each option as a radio row and marks the one that equals `value`. It keeps no choice of
 * its own: a press goes to `onChange`, and the mark moves only when the parent passes the new
 * value back. The group takes its accessible name from the `Field` around it.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { useFieldLabel } from './fieldLabel'
import { Hint } from './Hint'

type OptionRowsProps<Value> = {
  /**
   * With null or undefined no row is checked.
   */
  value: Value | null | undefined
  /**
   * Also called when the chosen row is pressed again.
   */
  onChange: (value: Value) => void
  /**
   * Each `value` must be unique, as it is also the row's React key.
   */
  options: readonly { readonly value: Value; readonly label: string; readonly hint?: string }[]
}

/** A choice among a few options that are all in view. */
export function OptionRows<Value extends string | number>({
  value,
  onChange,
  options,
}: OptionRowsProps<Value>) {
  const { c } = useTheme()
  const label = useFieldLabel()
  return (
    <View role="radiogroup" aria-label={label} style={[styles.group, { borderColor: c.ruleSoft }]}>
      {options.map((option, index) => {
        // Strict equality: the string "1" does not match the number 1.
        const isChosen = option.value === value
        return (
          <Pressable
            key={option.value}
            role="radio"
            aria-checked={isChosen}
            aria-label={option.label}
            accessibilityHint={option.hint}
            onPress={() => onChange(option.value)}
            style={({ pressed }) => [
              styles.row,
              index > 0 && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
              pressed && { backgroundColor: c.paperAlt },
            ]}
          >
            <View style={styles.words}>
              <Text bold size={14.5} tone={isChosen ? c.accentFg : c.ink}>
                {option.label}
              </Text>
              {Boolean(option.hint) && <Hint>{option.hint}</Hint>}
            </View>
            {isChosen && <LineIcon name="check" color={c.accentFg} />}
          </Pressable>
        )
      })}
    </View>
  )
}

/**
 * `overflow` keeps a pressed row's background within the rounded corners. It would also cut off a
 * focus outline drawn outside a row, hence the negative `outlineOffset`.
 */
const styles = StyleSheet.create({
  group: { borderWidth: StyleSheet.hairlineWidth, borderRadius: 12, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 50,
    paddingHorizontal: 12,
    paddingVertical: 8,
    outlineOffset: -2,
  },
  words: { flex: 1 },
})
