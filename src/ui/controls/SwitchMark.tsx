import { StyleSheet } from 'react-native'
import Animated, { useReducedMotion } from 'react-native-reanimated'

import { DIR } from '@/ui/theme/direction'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TRACK = 46
const THUMB = 22
const RIM = 3

/**
 * The picture of a switch, for a row that is itself the switch. The toolkit's own would be a second control
 * inside the first, and in a browser it does not turn round with the direction.
 */
export function SwitchMark({ on }: { on: boolean }) {
  const { c } = useTheme()
  const transitionDuration = useReducedMotion() ? 0 : 160
  const translateX = on ? (TRACK - THUMB - 2 * RIM) * DIR : 0
  return (
    <Animated.View
      style={[
        styles.track,
        {
          backgroundColor: on ? c.accent : c.rule,
          transitionProperty: 'backgroundColor',
          transitionDuration,
        },
      ]}
    >
      <Animated.View
        style={[
          styles.thumb,
          { transform: [{ translateX }], transitionProperty: 'transform', transitionDuration },
        ]}
      />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  track: { flexDirection: 'row', width: TRACK, padding: RIM, borderRadius: TRACK / 2 },
  thumb: { width: THUMB, height: THUMB, borderRadius: THUMB / 2, backgroundColor: '#ffffff' },
})
