/*
 * Wraps `Pressable` so that its scale springs to `to` on a press and back to 1 on release, while
 * the caller's own handlers still run. The press is kept twice: as a shared value that drives the
 * scale, and as React state for a `style` given as a function.
 */
import { useState } from 'react'
import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'

import { reSpring } from './springs'

type SpringPressableProps = Omit<PressableProps, 'style'> & {
  /** The scale under the finger. */
  to?: number
  style?: StyleProp<ViewStyle> | ((state: { pressed: boolean }) => StyleProp<ViewStyle>)
}

const AnimatedPressable = Animated.createAnimatedComponent(Pressable)

/** A button that shrinks under the finger. */
export function SpringPressable({ to = 0.96, style, onPressIn, onPressOut, ...rest }: SpringPressableProps) {
  const [pressed, setPressed] = useState(false)
  const scale = useSharedValue(1)
  const scaled = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }))

  return (
    <AnimatedPressable
      role="button"
      {...rest}
      style={[typeof style === 'function' ? style({ pressed }) : style, scaled]}
      onPressIn={(event) => {
        // A `to` of 1 or more doesn't shrink, so it gets the springier 'pressOut', with a damping
        // ratio of 0.7 instead of 1.
        scale.set(withSpring(to, reSpring(to < 1 ? 'pressIn' : 'pressOut')))
        setPressed(true)
        onPressIn?.(event)
      }}
      onPressOut={(event) => {
        scale.set(withSpring(1, reSpring('pressOut')))
        setPressed(false)
        onPressOut?.(event)
      }}
    />
  )
}

/** The same for large surfaces, which shrink less. */
export function PressScale(props: SpringPressableProps) {
  // The spread comes second, so a caller's own `to` wins over 0.97.
  return <SpringPressable to={0.97} {...props} />
}
