/**
 * All words on screen are drawn by this component. It alone knows that a phone's text view swaps left
 * and right in a right-to-left layout and a browser's does not, and that a line which begins with Latin
 * letters would jump to the other side.
 */
import { Text as NativeText, type TextProps as NativeTextProps, Platform } from 'react-native'

import { measuresInOrder } from '@/core/values/arabicText'
import { ARABIC_PROPS, alignEnd, alignStart, RIGHT_TO_LEFT_MARK } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font, leading } from '@/ui/theme/tokens'

export type TextAlign = 'start' | 'center' | 'end'

export type TextProps = NativeTextProps & {
  size?: number
  /** A colour of the palette; `ink` without one. */
  tone?: string
  bold?: boolean
  align?: TextAlign
  /** Takes the room that its row has left. */
  grow?: boolean
}

const IS_WEB = Platform.OS === 'web'

const ALIGN = {
  start: IS_WEB ? 'right' : alignStart,
  center: 'center',
  end: IS_WEB ? 'left' : alignEnd,
} as const

const GROW = { flex: 1 }
const BEGINS_WITH_LATIN = /^[^\u0600-\u06FF]*[A-Za-z]/
const ONLY_LATIN = /^[^\u0600-\u06FF]*[A-Za-z][^\u0600-\u06FF]*$/

/** Right to left, a browser would cut off the beginning of a Latin name that is too long for its line. */
const LEFT_TO_RIGHT: object = { dir: 'ltr' }

export function Text({ size = 15, tone, bold, align = 'start', grow, style, children, ...rest }: TextProps) {
  const { c } = useTheme()
  const look = {
    color: tone ?? c.ink,
    fontFamily: bold ? font.bold : font.regular,
    fontSize: size,
    lineHeight: leading(size),
    textAlign: ALIGN[align],
  }
  // Android takes the direction from the first letter and from nothing else.
  const needsMark =
    Platform.OS === 'android' && typeof children === 'string' && BEGINS_WITH_LATIN.test(children)
  const words = typeof children === 'string' ? measuresInOrder(children) : children
  const isLatinLine =
    IS_WEB && rest.numberOfLines === 1 && typeof children === 'string' && ONLY_LATIN.test(children)
  return (
    <NativeText
      {...(isLatinLine ? LEFT_TO_RIGHT : ARABIC_PROPS)}
      {...rest}
      style={[look, grow && GROW, style]}
    >
      {needsMark ? RIGHT_TO_LEFT_MARK + words : words}
    </NativeText>
  )
}
