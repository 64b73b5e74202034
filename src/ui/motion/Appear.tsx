/*
 * Starts its children transparent and `distance` below their place, then lets a spring carry
 * `progress` from 0 to 1. The spring's finish or a timer, whichever comes first, sets `isAtRest`,
 * which drops the animated styles altogether, so the content is shown whatever `progress` holds by
 * then.
 */
import { type PropsWithChildren, useEffect, useState } from 'react'
import { Animated, Platform, type StyleProp, type ViewStyle } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'

import { rnSpring } from './springs'

type AppearProps = PropsWithChildren<{ delay?: number; distance?: number; style?: StyleProp<ViewStyle> }>

/** An interrupted spring must not leave the content hidden. */
const SHOWN_AT_THE_LATEST_MS = 900

/** Fades its children in while they rise into place. */
export function Appear({ children, delay = 0, distance = 14, style }: AppearProps) {
  // With reduced motion on it begins at rest, and neither spring nor timer is started.
  const [isAtRest, setAtRest] = useState(useReducedMotion())
  const [progress] = useState(() => new Animated.Value(0))

  useEffect(() => {
    if (isAtRest) return
    const spring = Animated.spring(progress, {
      ...rnSpring('snappy'),
      toValue: 1,
      delay,
      overshootClamping: true,
      useNativeDriver: Platform.OS !== 'web',
    })
    // A stopped spring reports `finished` as false, so the cleanup's `stop` doesn't count as
    // arriving.
    spring.start(({ finished }) => finished && setAtRest(true))
    const timer = setTimeout(() => setAtRest(true), delay + SHOWN_AT_THE_LATEST_MS)
    return () => {
      spring.stop()
      clearTimeout(timer)
    }
  }, [isAtRest, progress, delay])

  // At a progress of 0.5 and a distance of 14, the content is half opaque and 7 below its place.
  const rising = !isAtRest && {
    opacity: progress,
    transform: [{ translateY: progress.interpolate({ inputRange: [0, 1], outputRange: [distance, 0] }) }],
  }
  return <Animated.View style={[style, rising]}>{children}</Animated.View>
}
