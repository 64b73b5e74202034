import type { PropsWithChildren } from 'react'
import { StyleSheet, useWindowDimensions } from 'react-native'
import Animated from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

import { Appear } from '@/ui/motion/Appear'
import { sinkAway } from '@/ui/motion/entrances'
import { useFootHeight } from './foot'

const MARGIN = 12
const ABOVE_THE_TAB_BAR = 78

/** Over a sheet as tall as the page it hides the title, and none of the choices. */
const OWN_HEIGHT = 56

/** Holds a bar over the foot of a page or sheet: it rises into view, and sinks away when it is removed. */
export function FloatingBar({ children, aboveTabs }: PropsWithChildren<{ aboveTabs?: boolean }>) {
  const insets = useSafeAreaInsets()
  const lowest = insets.bottom + (aboveTabs ? ABOVE_THE_TAB_BAR : MARGIN)
  const highest = useWindowDimensions().height - insets.top - OWN_HEIGHT
  const bottom = Math.min(highest, Math.max(lowest, useFootHeight() + MARGIN))
  return (
    <Animated.View exiting={sinkAway()} style={[styles.place, { bottom }]}>
      <Appear distance={16}>{children}</Appear>
    </Animated.View>
  )
}

const styles = StyleSheet.create({ place: { position: 'absolute', start: MARGIN, end: MARGIN } })
