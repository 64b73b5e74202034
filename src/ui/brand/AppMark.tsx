/*
 * Draws the mark as vector shapes on a 48 by 48 grid, which the view box scales to the `size`
 * asked for. White and the gradient's first blue are fixed; the other colours follow the theme.
 */
import { useId } from 'react'
import { View } from 'react-native'
import Svg, { Defs, LinearGradient, Path, Rect, Stop } from 'react-native-svg'

import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * The lower edge zigzags in six steps of 3.5, from x 34.5 back to 13.5, where the left side rises
 * straight.
 */
const RECEIPT =
  'M16 10.5H32A2.5 2.5 0 0 1 34.5 13V37.4l-3.5-2.2-3.5 2.2-3.5-2.2-3.5 2.2-3.5-2.2-3.5 2.2V13A2.5 2.5 0 0 1 16 10.5Z'

/** Written right to left: all end at the margin rule. */
const TEXT_LINES = [
  { x: 16.6, y: 17 },
  { x: 18.8, y: 21.2 },
  { x: 17.6, y: 25.4 },
]

/** The product's mark: a white receipt on a blue tile. */
export function AppMark({ size = 48 }: { size?: number }) {
  const { c } = useTheme()
  // An id of its own for each mark, since on the web a page's SVGs share their ids.
  const gradientId = `mark-${useId()}`
  // Each text line's width is worked out from its start: x 18.8 gives 8.2, so it ends at 27 like
  // the others.
  return (
    <View role="img" aria-label="سابرل" accessible>
      <Svg width={size} height={size} viewBox="0 0 48 48">
        <Defs>
          <LinearGradient id={gradientId} x1={0} y1={0} x2={0.35} y2={1}>
            <Stop offset={0} stopColor="#4a7cf5" />
            <Stop offset={1} stopColor={c.accent} />
          </LinearGradient>
        </Defs>
        <Rect width={48} height={48} rx={12} fill={`url(#${gradientId})`} />
        <Path d={RECEIPT} fill="#ffffff" />
        <Rect x={29.4} y={14.6} width={1.5} height={19.4} rx={0.75} fill={c.marginRule} opacity={0.92} />
        {TEXT_LINES.map(({ x, y }) => (
          <Rect key={y} x={x} y={y} width={27 - x} height={2.1} rx={1.05} fill={c.accent} opacity={0.62} />
        ))}
        <Rect x={16.6} y={29.9} width={10.4} height={2.8} rx={1.4} fill={c.accent} />
      </Svg>
    </View>
  )
}
