import { type PropsWithChildren, useId } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'

import { useTheme } from '@/ui/theme/ThemeProvider'

type FadeTopProps = PropsWithChildren<{
  extra?: number
  /** The list starts under a page header, not under the status bar. */
  underHeader?: boolean
  eased?: boolean
}>

const STOPS = [0, 0.125, 0.25, 0.375, 0.5, 0.625, 0.75, 0.875, 1]

const smoothstep = (along: number) => along * along * (3 - 2 * along)

/** Lets a list fade out at its top edge. A veil of paper over it looks as a mask would, and costs far less. */
export function FadeTop({ children, extra = 18, underHeader, eased }: FadeTopProps) {
  const { c } = useTheme()
  const { top } = useSafeAreaInsets()
  const gradientId = `fade${useId().replace(/[^A-Za-z0-9]/g, '')}`
  return (
    <View style={[styles.block, { backgroundColor: c.paper }]}>
      {children}
      <View aria-hidden style={styles.veil}>
        <Svg width="100%" height={underHeader ? extra : extra + top}>
          <Defs>
            <LinearGradient id={gradientId} x1={0} y1={0} x2={0} y2={1}>
              {STOPS.map((along) => (
                <Stop
                  key={along}
                  offset={along}
                  stopColor={c.paper}
                  stopOpacity={1 - (eased ? smoothstep(along) : along)}
                />
              ))}
            </LinearGradient>
          </Defs>
          <Rect width="100%" height="100%" fill={`url(#${gradientId})`} />
        </Svg>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { flex: 1 },
  veil: { position: 'absolute', top: 0, start: 0, end: 0, pointerEvents: 'none' },
})
