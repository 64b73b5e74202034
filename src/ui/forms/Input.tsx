import { type KeyboardTypeOptions, Platform, StyleSheet, type TextStyle } from 'react-native'

import { FlowTextInput, type FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { fieldStart, figureStart } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font, TOUCH_TARGET } from '@/ui/theme/tokens'

/** What these type runs left to right: "+218…" must not read "…218+". */
const LATIN_KEYBOARDS = new Set<KeyboardTypeOptions | undefined>([
  'decimal-pad',
  'numeric',
  'number-pad',
  'phone-pad',
  'email-address',
  'url',
])

/** For a field that holds figures: an amount, a phone number. */
export const figureFieldStyle: TextStyle = {
  // The figure face has no Arabic letters for the placeholder, and a browser must be told where to find some.
  fontFamily: Platform.OS === 'web' ? `${font.figure}, ${font.regular}` : font.figure,
  textAlign: figureStart,
}

/** The text field of a form. */
export function Input({ style, ...rest }: FlowTextInputProps) {
  const { c } = useTheme()
  const colours = { color: c.ink, backgroundColor: c.card, borderColor: c.rule, outlineColor: c.accentFg }
  return (
    <FlowTextInput
      {...rest}
      placeholderTextColor={rest.placeholderTextColor ?? c.muted}
      style={[styles.input, colours, LATIN_KEYBOARDS.has(rest.keyboardType) && styles.leftToRight, style]}
    />
  )
}

/** The field for an amount or a quantity: it hands on Latin digits and at most one point. */
export function NumericInput({ style, ...rest }: FlowTextInputProps) {
  return (
    <Input {...rest} keyboardType="decimal-pad" inputMode={undefined} style={[figureFieldStyle, style]} />
  )
}

const styles = StyleSheet.create({
  input: {
    // A browser's field would otherwise refuse to shrink in a row.
    minWidth: 0,
    minHeight: TOUCH_TARGET,
    paddingHorizontal: 12,
    paddingVertical: 11,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 10,
    fontFamily: font.regular,
    fontSize: 15,
    textAlign: fieldStart,
  },
  leftToRight: { writingDirection: 'ltr' },
})
