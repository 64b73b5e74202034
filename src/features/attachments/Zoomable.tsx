/*
 * Lets its children be pinched, dragged and double-tapped. The gestures write three shared values,
 * the animated style reads them, and settle springs them back within bounds when a gesture ends.
 */
import { type PropsWithChildren, useMemo } from 'react'
import { StyleSheet, useWindowDimensions } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'

const MOST = 4
const BY_DOUBLE_TAP = 2.5

function within(value: number, least: number, most: number): number {
  'worklet'
  // If the bounds were ever crossed, most would win.
  return Math.min(most, Math.max(least, value))
}

/** Fills the screen with something that two fingers enlarge and one finger moves. A double tap does it for one thumb. */
export function Zoomable({ children }: PropsWithChildren) {
  const { width, height } = useWindowDimensions()
  const scale = useSharedValue(1)
  const x = useSharedValue(0)
  const y = useSharedValue(0)

  const gesture = useMemo(() => {
    // Values at the start of a gesture. Events report change since then, so updates build on these
    // and not on the last frame.
    const start = { scale: 1, x: 0, y: 0 }
    /** No further than its edges, and back to the middle when it is small again. */
    const settle = (to: number) => {
      scale.value = withSpring(to)
      // Half of what overflows on each side: at 2.5 in a width of 400 that is 300. At 1 it is 0,
      // which recentres the content.
      const [farX, farY] = [((to - 1) * width) / 2, ((to - 1) * height) / 2]
      x.value = withSpring(within(x.value, -farX, farX))
      y.value = withSpring(within(y.value, -farY, farY))
    }
    const begin = () => Object.assign(start, { scale: scale.value, x: x.value, y: y.value })

    const pinch = Gesture.Pinch()
      .runOnJS(true)
      .onStart(begin)
      .onUpdate((event) => {
        // Fingers may go a little past the limits, from 0.8 to 4.8; letting go springs back to
        // between 1 and 4.
        scale.value = within(start.scale * event.scale, 0.8, MOST * 1.2)
      })
      .onEnd(() => settle(within(scale.value, 1, MOST)))
    const drag = Gesture.Pan()
      .runOnJS(true)
      .onStart(begin)
      .onUpdate((event) => {
        // At normal size there is nothing to move to.
        if (scale.value <= 1) return
        x.value = start.x + event.translationX
        y.value = start.y + event.translationY
      })
      .onEnd(() => settle(within(scale.value, 1, MOST)))
    const doubleTap = Gesture.Tap()
      .runOnJS(true)
      .numberOfTaps(2)
      .onEnd(() => settle(scale.value > 1 ? 1 : BY_DOUBLE_TAP))
    return Gesture.Simultaneous(pinch, drag, doubleTap)
  }, [scale, x, y, width, height])

  // Moving comes before scaling in the list, so a drag follows the finger point for point at any
  // scale.
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: x.value }, { translateY: y.value }, { scale: scale.value }],
  }))
  return (
    <GestureDetector gesture={gesture}>
      <Animated.View style={[StyleSheet.absoluteFill, moved]}>{children}</Animated.View>
    </GestureDetector>
  )
}
