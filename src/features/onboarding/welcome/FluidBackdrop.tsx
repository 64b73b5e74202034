/** Three blue glows that drift and breathe behind a page. They move without the main thread, in a browser too. */
import { type PropsWithChildren, useState } from 'react'
import { type LayoutRectangle, StyleSheet, View, type ViewStyle } from 'react-native'
import Animated, { type CSSStyle, cubicBezier } from 'react-native-reanimated'

import { Glow } from '@/ui/brand/Glow'
import { useStillness } from '@/ui/motion/useStillness'
import { useTheme } from '@/ui/theme/ThemeProvider'

type GlowSpec = {
  /** Its centre, and how far it drifts from there, in fractions of the page. */
  readonly centre: { readonly x: number; readonly y: number }
  readonly drift: { readonly x: number; readonly y: number }
  /** Both in fractions of the page's width, so that it keeps its shape on a tall screen. */
  readonly size: { readonly width: number; readonly height: number }
  readonly color: string
  readonly opacity: { readonly light: number; readonly dark: number }
  /** How long one sweep takes. */
  readonly seconds: { readonly x: number; readonly y: number; readonly scale: number }
}

const GLOWS: readonly GlowSpec[] = [
  {
    centre: { x: 0.7, y: 0.06 },
    drift: { x: 0.18, y: 0.02 },
    size: { width: 1.3, height: 0.7 },
    color: '#2b5be0',
    opacity: { light: 0.13, dark: 0.22 },
    seconds: { x: 9, y: 7, scale: 8 },
  },
  {
    centre: { x: 0.25, y: 0.14 },
    drift: { x: 0.2, y: 0.03 },
    size: { width: 1.1, height: 0.55 },
    color: '#6f9bff',
    opacity: { light: 0.12, dark: 0.16 },
    seconds: { x: 8, y: 10, scale: 7 },
  },
  {
    centre: { x: 0.5, y: 0.98 },
    drift: { x: 0.22, y: 0.02 },
    size: { width: 1.2, height: 0.45 },
    color: '#6f9bff',
    opacity: { light: 0.06, dark: 0.1 },
    seconds: { x: 10, y: 8, scale: 9 },
  },
]

/** Untyped, because the browser's style types know this property only as text. */
const SINE_IN_AND_OUT: object = { animationTimingFunction: cubicBezier(0.37, 0, 0.63, 1) }

export function FluidBackdrop() {
  // In a wide window the page is a column, much narrower than the window.
  const [page, setPage] = useState<LayoutRectangle>()
  return (
    <View
      aria-hidden
      style={[StyleSheet.absoluteFill, styles.backdrop]}
      onLayout={(event) => setPage(event.nativeEvent.layout)}
    >
      {page && GLOWS.map((glow) => <GlowView key={glow.centre.y} glow={glow} page={page} />)}
    </View>
  )
}

function GlowView({ glow, page }: { glow: GlowSpec; page: LayoutRectangle }) {
  const { centre, drift, size, color, opacity, seconds } = glow
  const { isDark } = useTheme()
  const width = size.width * page.width
  const height = size.height * page.width
  const sideways = drift.x * page.width
  const upAndDown = drift.y * page.height
  const place = { start: centre.x * page.width - width / 2, top: centre.y * page.height - height / 2 }

  return (
    <View style={[styles.glow, place, { width, height }]}>
      <Sweep seconds={seconds.x} from={{ translateX: -sideways }} to={{ translateX: sideways }}>
        <Sweep seconds={seconds.y} from={{ translateY: -upAndDown }} to={{ translateY: upAndDown }}>
          <Sweep seconds={seconds.scale} from={{ scale: 0.9 }} to={{ scale: 1.1 }}>
            <Glow
              width={width}
              height={height}
              color={color}
              opacity={isDark ? opacity.dark : opacity.light}
            />
          </Sweep>
        </Sweep>
      </Sweep>
    </View>
  )
}

type Pose = { translateX: number } | { translateY: number } | { scale: number }

/** Moves to and fro for ever. Without motion it rests halfway, which is no transform at all. */
function Sweep({
  seconds,
  from,
  to,
  children,
}: PropsWithChildren<{ seconds: number; from: Pose; to: Pose }>) {
  const sweep: CSSStyle<ViewStyle> = {
    animationName: { from: { transform: [from] }, to: { transform: [to] } },
    animationDuration: seconds * 1000,
    animationDirection: 'alternate',
    animationIterationCount: 'infinite',
    ...SINE_IN_AND_OUT,
  }
  return <Animated.View style={useStillness() ? undefined : sweep}>{children}</Animated.View>
}

const styles = StyleSheet.create({
  backdrop: { overflow: 'hidden', pointerEvents: 'none' },
  glow: { position: 'absolute' },
})
