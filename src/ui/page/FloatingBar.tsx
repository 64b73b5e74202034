import type { PropsWithChildren } from 'react'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { Appear } from '@/ui/motion/Appear'
import { sinkAway } from '@/ui/motion/entrances'
import { useFootHeight } from './foot'

const MARGIN = 12
const ABOVE_THE_TAB_BAR = 78

/** Holds a bar over the foot of a page or sheet: it rises into view, and sinks away when it is removed. */
export function FloatingBar({ children, aboveTabs }: PropsWithChildren<{ aboveTabs?: boolean }>) {
  const lowest = useSafeAreaInsets().bottom + (aboveTabs ? ABOVE_THE_TAB_BAR : MARGIN)
  const bottom = Math.max(lowest, useFootHeight() + MARGIN)
  return (
    <Animated.View exiting={sinkAway()} style={[styles.place, { bottom }]}>
      <Appear distance={16}>{children}</Appear>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ place: { position: 'absolute', start: MARGIN, end: MARGIN } })
