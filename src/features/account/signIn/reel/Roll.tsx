import type { ReactNode } from 'react'
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { Num } from '@/ui/text/Num'
import { Text, type TextProps } from '@/ui/text/Text'
import type { ReelSample } from './samples'
import { CHANGE_MS, curveOf, easeIn, easeOut, ROLL, type Segment } from './stage'
import type { Change } from './useReel'

type RollProps = {
  change: Change
  /** The slot's moment within the change. */
  at: number
  /** Its size: the values lie over each other and give it none. */
  style: StyleProp<ViewStyle>
  align?: keyof typeof ALIGNMENTS
  children: (sample: ReelSample) => ReactNode
}

const ALIGNMENTS = { start: 'flex-start', center: 'center', end: 'flex-end' } as const

/** A slot whose old value rises away, and whose new one then settles in from below. */
export function Roll({
  change: { current, previous, progress },
  at,
  style,
  align = 'start',
  children,
}: RollProps) {
  const layer = [StyleSheet.absoluteFill, styles.layer, { justifyContent: ALIGNMENTS[align] }]

  function motion(timing: Omit<Segment, 'values'>, opacity: Segment['values'], offset: Segment['values']) {
    const along = (values: Segment['values']) =>
      progress.interpolate(curveOf({ ...timing, values }, CHANGE_MS))
    return { opacity: along(opacity), transform: [{ translateY: along(offset) }] }
  }
  const leaving = { during: [at, at + ROLL.leftBy], ease: easeIn } as const
  const entering = { during: [at + ROLL.entersAt, at + ROLL.settledBy], ease: easeOut } as const

  return (
    <View style={style}>
      {previous && (
        <Animated.View style={[layer, motion(leaving, [1, 0], [0, -4])]}>{children(previous)}</Animated.View>
      )}
      <Animated.View key={current.number} style={[layer, motion(entering, [0, 1], [6, 0])]}>
        {children(current)}
      </Animated.View>
    </View>
  )
}

/** The reel is a picture of a fixed size, so its words neither wrap nor grow with the system's setting. */
export function Words(props: TextProps) {
  return <Text numberOfLines={1} allowFontScaling={false} {...props} />
}

export function Figures(props: TextProps) {
  return <Num numberOfLines={1} allowFontScaling={false} {...props} />
}

/** The currency's sign, on blue. */
export function Dinars() {
  return (
    <Words size={10} tone="#ffffff">
      د.ل
    </Words>
  )
}

const styles = StyleSheet.create({ layer: { flexDirection: 'row', alignItems: 'center', gap: 4 } })
