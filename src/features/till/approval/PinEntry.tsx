/** Typing a PIN: dots that tell how many digits there are, never which, over the keypad. */
import { StyleSheet, View } from 'react-native'

import { counted, type NounForms } from '@/core/values/counted'
import { Keypad } from '@/ui/keypad/Keypad'
import { RTL } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * Exported because the sheets hold back their own buttons until this many digits are typed. The
 * upper bound is kept here, while typing.
 */
export const LEAST_DIGITS = 4
const MOST_DIGITS = 6

const DIGITS: NounForms = ['رقم واحد', 'رقمين', 'أرقام', 'رقمًا']

type PinEntryProps = { pin: string; onChange: (pin: string) => void }

/**
 * Holds no digits itself: each key gives the caller the whole new PIN. "back" turns "123" into
 * "12" and leaves an empty PIN empty. A seventh digit is cut off, so "123456" stays as it is,
 * though `onChange` is still called.
 */
export function PinEntry({ pin, onChange }: PinEntryProps) {
  return (
    <>
      <PinDots length={pin.length} />
      <Keypad
        decimal={false}
        onPress={(key) => onChange(key === 'back' ? pin.slice(0, -1) : (pin + key).slice(0, MOST_DIGITS))}
      />
    </>
  )
}

export function PinDots({ length }: { length: number }) {
  const { c } = useTheme()
  // Four places stand from the start, and a fifth or sixth comes only with its digit: 0 to 4
  // digits give four dots, 5 give five.
  const places = Math.max(LEAST_DIGITS, Math.min(MOST_DIGITS, length))
  // To a screen reader the row is one picture, whose label tells the count, as the dots themselves
  // carry no text.
  return (
    <View
      role="img"
      aria-live="polite"
      aria-label={length > 0 ? `كُتب ${counted(length, DIGITS)}` : 'لم يُكتب رقم بعد'}
      style={styles.dots}
    >
      {Array.from({ length: places }, (_, at) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
          key={at}
          style={[
            styles.dot,
            { borderColor: c.muted },
            at < length && { backgroundColor: c.ink, borderColor: c.ink },
          ]}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  // A PIN is typed from left to right.
  dots: { flexDirection: RTL ? 'row-reverse' : 'row', justifyContent: 'center', gap: 14, paddingVertical: 6 },
  dot: { width: 14, height: 14, borderWidth: 1.5, borderRadius: 7 },
})
