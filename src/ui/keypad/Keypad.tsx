/*
 * Draws a grid of four rows of three places and hands each press to its owner as a `KeypadKey`.
 * The rows come from one table, and a key's own text serves as its React key, its face and, unless
 * it has a spoken name, its label. What a press does to the figure is decided by `afterKey` in
 * `useKeypadValue`, so the pad itself sets no limit on length or points.
 */
import { Keyboard, Pressable, StyleSheet, View } from 'react-native'

import { LineIcon } from '@/ui/icons/LineIcon'
import { LEAVES_FOCUS } from '@/ui/keyboard/leavesFocus'
import { Num } from '@/ui/text/Num'
import { RTL } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { KeypadKey } from './useKeypadValue'

type KeypadProps = {
  /** Usually the `press` of a `KeypadValue`. */
  onPress: (key: KeypadKey) => void
  size?: 'md' | 'lg'
  /** False leaves the place of the point empty. */
  decimal?: boolean
}

/**
 * The first key of each row identifies that row in React, so no two rows may begin alike.
 */
const ROWS: readonly (readonly KeypadKey[])[] = [
  ['7', '8', '9'],
  ['4', '5', '6'],
  ['1', '2', '3'],
  ['.', '0', 'back'],
]

/**
 * The backspace icon is drawn 3 larger than the text beside it: 24 on the 'md' pad, 27 on 'lg'.
 */
const SIZES = { md: { height: 46, text: 21 }, lg: { height: 54, text: 24 } }

/**
 * Without these a screen reader would get a bare '.' or the English word 'back'. Digits have no
 * entry and are read as they stand.
 */
const SPOKEN: Partial<Record<KeypadKey, string>> = { back: 'مسح رقم', '.': 'فاصلة عشرية' }

/** Types figures without the phone's keyboard. It keeps nothing of what is typed. */
export function Keypad({ onPress, size = 'md', decimal = true }: KeypadProps) {
  const { c } = useTheme()
  const { height, text } = SIZES[size]
  // Closes the phone's keyboard first, as a text field may still hold it open when the pad is
  // used.
  const press = (key: KeypadKey) => {
    Keyboard.dismiss()
    onPress(key)
  }
  return (
    <View {...LEAVES_FOCUS} style={styles.keypad}>
      {ROWS.map((keys) => (
        <View key={keys[0]} style={styles.row}>
          {keys.map((key) =>
            key === '.' && !decimal ? (
              <View key={key} style={[styles.place, { height }]} />
            ) : (
              <Pressable
                key={key}
                role="button"
                aria-label={SPOKEN[key] ?? key}
                onPress={() => press(key)}
                style={({ pressed }) => [
                  styles.place,
                  styles.key,
                  { height, borderColor: c.rule, backgroundColor: key === 'back' ? c.paperAlt : c.card },
                  pressed && { backgroundColor: c.accentSoft },
                ]}
              >
                {key === 'back' ? (
                  <LineIcon name="backspace" size={text + 3} color={c.inkSoft} />
                ) : (
                  <Num bold size={text} align="center">
                    {key}
                  </Num>
                )}
              </Pressable>
            ),
          )}
        </View>
      ))}
    </View>
  )
}

/**
 * `place` is shared by the keys and the empty spot of the point, so without a decimal the 0 still
 * stands in the middle column.
 */
const styles = StyleSheet.create({
  keypad: { gap: 6 },
  // Keys stand as on every telephone: the 7 on the left.
  row: { flexDirection: RTL ? 'row-reverse' : 'row', gap: 6 },
  place: { flex: 1 },
  key: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 12,
    userSelect: 'none',
  },
})
