import { Platform, type TextStyle } from 'react-native'

import { font } from '@/ui/theme/tokens'
import { Text, type TextProps } from './Text'

const LEFT_TO_RIGHT_ISOLATE = '\u2066'
const END_OF_ISOLATE = '\u2069'

/** The figure face has no Arabic letters. A phone finds some by itself; a browser must be told where. */
const face = (figures: string, letters: string) =>
  Platform.OS === 'web' ? `${figures}, ${letters}` : figures

const REGULAR = face(font.figure, font.regular)
const BOLD = face(font.figureBold, font.bold)

/** Amounts, counts, phone numbers and codes. They are isolated, or "-5.250" would read "5.250-". */
export function Num({ size = 15, bold, style, children, ...rest }: TextProps) {
  const look: TextStyle = {
    fontFamily: bold ? BOLD : REGULAR,
    fontVariant: ['tabular-nums'],
    letterSpacing: -0.01 * size,
    lineHeight: 1.25 * size,
  }
  return (
    <Text size={size} {...rest} style={[look, style]}>
      {LEFT_TO_RIGHT_ISOLATE}
      {children}
      {END_OF_ISOLATE}
    </Text>
  )
}
