import { useImperativeHandle } from 'react'
import { type KeyboardTypeOptions, Platform, StyleSheet, type TextInput, type TextStyle } from 'react-native'

import { FlowTextInput, type FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { useFigureFit } from '@/ui/text/useFigureFit'
import { fieldStart, figureStart } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font } from '@/ui/theme/tokens'

const FONT_SIZE = 15
const PADDING = 12
/** The face of figures is lower than that of words, and fields side by side stand on one line. */
export const FIELD_HEIGHT = 46
const CARET = 2

/** No line that anybody types is longer. A whole document, pasted by mistake, would hold up every page that shows it. */
const LONGEST_LINE = 500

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

/** The text field of a form. In one for amounts, what is typed takes the place of the old figure: 95 put right to 80 is no 9580. */
export function Input({ style, ...rest }: FlowTextInputProps) {
  const { c } = useTheme()
  const colours = { color: c.ink, backgroundColor: c.card, borderColor: c.rule, outlineColor: c.accentFg }
  return (
    <FlowTextInput
      maxLength={rest.multiline ? undefined : LONGEST_LINE}
      selectTextOnFocus={rest.keyboardType === 'decimal-pad' || rest.inputMode === 'decimal'}
      {...rest}
      placeholderTextColor={rest.placeholderTextColor ?? c.muted}
      style={[styles.input, colours, LATIN_KEYBOARDS.has(rest.keyboardType) && styles.leftToRight, style]}
    />
  )
}

/**
 * The field for an amount or a quantity: it hands on Latin digits and at most one point. A long one is drawn
 * smaller, since the start of it would be out of sight: 12.355 must not read 2.355.
 */
export function NumericInput({ ref, style, ...rest }: FlowTextInputProps) {
  const { fontSize = FONT_SIZE, paddingHorizontal = PADDING } = StyleSheet.flatten(style) ?? {}
  const text = rest.value ?? rest.defaultValue ?? ''
  const { size, place } = useFigureFit<TextInput>(text, fontSize, 2 * Number(paddingHorizontal) + CARET)
  useImperativeHandle<TextInput | null, TextInput | null>(ref, () => place.ref.current, [place.ref])
  // In the face of figures, the words of a placeholder stand too far apart.
  const isInWords = text === '' && /\p{L}/u.test(rest.placeholder ?? '')
  return (
    <Input
      {...rest}
      {...place}
      keyboardType="decimal-pad"
      inputMode={undefined}
      style={[figureFieldStyle, isInWords && styles.words, style, { fontSize: size }]}
    />
  )
}

const styles = StyleSheet.create({
  input: {
    // A browser's field would otherwise refuse to shrink in a row.
    minWidth: 0,
    minHeight: FIELD_HEIGHT,
    paddingHorizontal: PADDING,
    paddingVertical: 11,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 10,
    fontFamily: font.regular,
    fontSize: FONT_SIZE,
    textAlign: fieldStart,
  },
  words: { fontFamily: font.regular },
  leftToRight: { writingDirection: 'ltr' },
})
