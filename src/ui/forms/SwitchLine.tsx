/*
 * Draws a whole form line as one switch: a press anywhere on it, the hint included, hands the
 * owner the opposite of the current state.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { SwitchMark } from '@/ui/controls/SwitchMark'
import { Text } from '@/ui/text/Text'
import { Hint } from './Hint'

type SwitchLineProps = {
  label: string
  hint: string
  /**
   * Belongs to the owner. With false a press calls onChange(true), but the mark stays off until
   * true comes back here.
   */
  checked: boolean
  onChange: (checked: boolean) => void
}

/** A choice in a form that is on or off, with what it means. */
export function SwitchLine({ label, hint, checked, onChange }: SwitchLineProps) {
  return (
    <Pressable
      role="switch"
      aria-checked={checked}
      aria-label={label}
      onPress={() => onChange(!checked)}
      style={({ pressed }) => [styles.line, pressed && styles.pressed]}
    >
      <View style={styles.words}>
        <Text bold>{label}</Text>
        <Hint>{hint}</Hint>
      </View>
      <SwitchMark on={checked} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48 },
  words: { flex: 1 },
  pressed: { opacity: 0.6 },
})
