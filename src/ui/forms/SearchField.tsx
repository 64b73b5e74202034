import { Children, isValidElement, type ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { LineIcon } from '@/ui/icons/LineIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { Input } from './Input'
import { TypedText } from './typedText'

type SearchFieldProps = FlowTextInputProps & {
  /** Also what is read out, unless it has an `aria-label`. */
  placeholder: string
  value: string
  onChangeText: (text: string) => void
  /** Buttons or marks at its end, such as a scanner's. Each takes the width of a thumb. */
  end?: ReactNode
  /** What is read out for its cross. */
  clearLabel?: string
}

/** The field over a list that narrows it: a magnifier, and a cross that empties it. */
export function SearchField({ end, clearLabel = 'مسح البحث', style, ...input }: SearchFieldProps) {
  const { c } = useTheme()
  const atEnd = Children.toArray(end)
  const hasCross = input.value !== ''
  const paddingEnd = Math.max(12, TOUCH_TARGET * (atEnd.length + (hasCross ? 1 : 0)))
  return (
    <View style={styles.field}>
      {/* It holds nothing that could be lost. */}
      <TypedText value={undefined}>
        <Input
          flow={false}
          aria-label={input.placeholder}
          autoComplete="off"
          returnKeyType="search"
          {...input}
          style={[styles.input, { paddingEnd }, style]}
        />
      </TypedText>
      <View style={styles.magnifier}>
        <LineIcon name="search" color={c.muted} />
      </View>
      <View style={styles.end}>
        {hasCross && (
          <Pressable
            role="button"
            aria-label={clearLabel}
            onPress={() => input.onChangeText('')}
            style={styles.place}
          >
            <LineIcon name="close" size={16} color={c.muted} />
          </Pressable>
        )}
        {atEnd.map((mark) => (
          <View key={isValidElement(mark) ? mark.key : String(mark)} style={styles.place}>
            {mark}
          </View>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  field: { justifyContent: 'center' },
  input: { paddingStart: 40 },
  magnifier: { position: 'absolute', start: 12, pointerEvents: 'none' },
  end: { position: 'absolute', end: 0, flexDirection: 'row', pointerEvents: 'box-none' },
  place: {
    width: TOUCH_TARGET,
    height: TOUCH_TARGET,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
