/** How content comes and goes: for the `entering` and `exiting` properties of an animated view. */
import { Platform } from 'react-native'
import { FadeInDown, FadeOutDown, type LayoutAnimation, withSpring } from 'react-native-reanimated'

import { reSpring } from './springs'

type Pose = { readonly opacity: number; readonly offset: number }

/** A browser runs these as CSS, which knows no springs. */
const BROWSER_MS = 220

function springBetween(from: Pose, to: Pose): () => LayoutAnimation {
  return () => {
    'worklet'
    const spring = reSpring('snappy')
    return {
      initialValues: { opacity: from.opacity, transform: [{ translateY: from.offset }] },
      animations: {
        opacity: withSpring(to.opacity, { ...spring, overshootClamping: true }),
        transform: [{ translateY: withSpring(to.offset, spring) }],
      },
    }
  }
}

export function riseIn() {
  if (Platform.OS === 'web') return FadeInDown.duration(BROWSER_MS)
  return springBetween({ opacity: 0, offset: 10 }, { opacity: 1, offset: 0 })
}

export function sinkAway() {
  if (Platform.OS === 'web') return FadeOutDown.duration(BROWSER_MS)
  return springBetween({ opacity: 1, offset: 0 }, { opacity: 0, offset: 18 })
}
