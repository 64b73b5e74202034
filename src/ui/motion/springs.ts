/** Everything moves by one of these springs. The functions also run on the UI thread, inside gestures. */
import { ReduceMotion } from 'react-native-reanimated'

/** `response` is the period of the undamped swing in seconds; a ratio below 1 overshoots. */
export type SpringSpec = { readonly response: number; readonly dampingRatio: number }

export const springs = {
  sheet: { response: 0.5, dampingRatio: 0.86 },
  sheetExit: { response: 0.42, dampingRatio: 1 },
  snappy: { response: 0.35, dampingRatio: 0.86 },
  pressIn: { response: 0.22, dampingRatio: 1 },
  pressOut: { response: 0.3, dampingRatio: 0.7 },
} as const satisfies Record<string, SpringSpec>

export type SpringName = keyof typeof springs

export function physics({ response, dampingRatio }: SpringSpec) {
  'worklet'
  const omega = (2 * Math.PI) / response
  return { stiffness: omega * omega, damping: 2 * dampingRatio * omega, mass: 1 }
}

/** Settings for `withSpring`. With "reduce motion" on, the value jumps to its target. */
export function reSpring(name: SpringName, velocity = 0) {
  'worklet'
  return { ...physics(springs[name]), velocity, energyThreshold: 0.000001, reduceMotion: ReduceMotion.System }
}

/** Settings for the toolkit's own `Animated.spring`. */
export function rnSpring(name: SpringName) {
  return { ...physics(springs[name]), restDisplacementThreshold: 0.004, restSpeedThreshold: 0.01 }
}
