import { AccessibilityInfo } from 'react-native'
import { useReducedMotion } from 'react-native-reanimated'

import { createCell, useCell } from '@/store/base/cell'

const setting = createCell<boolean | undefined>(undefined)

AccessibilityInfo.isReduceMotionEnabled().then(setting.set)
AccessibilityInfo.addEventListener('reduceMotionChanged', setting.set)

/** "Reduce motion", for motion that never ends: unlike `useReducedMotion`, it follows a change of the setting. */
export function useStillness(): boolean {
  const atStart = useReducedMotion()
  return useCell(setting) ?? atStart
}
