/*
 * Measures the room it is given and draws a stage of fixed size in it, scaled and centred. The
 * room starts as 0 by 0, which gives no scale, so Reel mounts, and its entrance starts, only once
 * a layout has reported enough space. One entrance progress brings in the paper and the chip, and
 * both get the same change, which keeps their slots in step.
 */
import { useState } from 'react'
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { Glow } from '@/ui/brand/Glow'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { SampleChip } from './SampleChip'
import { SamplePaper } from './SamplePaper'
import { curveOf, ENTRANCE_MS, easeOut, REEL_HEIGHT, REEL_WIDTH, type Segment, scaleToFit } from './stage'
import { useChange, useEntrance } from './useReel'

/**
 * The halo is 520 by 346.67 and centred on the stage by hand: (358 − 520) / 2 = −81 and (272 −
 * 346.67) / 2 = −37.33 in the styles. Change one and the others must follow.
 */
const HALO_WIDTH = 520

/** A sample invoice that rolls from one kind of business to the next. It only decorates the room left to it. */
export function InvoiceReel({ style }: { style?: StyleProp<ViewStyle> }) {
  const [room, setRoom] = useState({ width: 0, height: 0 })
  const scale = scaleToFit(room)
  // A view scales about its centre, so the full-size box is what gets centred. In a room 300 wide
  // it starts at −29, and scaled it fills the 300.
  const centred = { top: (room.height - REEL_HEIGHT) / 2, start: (room.width - REEL_WIDTH) / 2 }

  return (
    <View
      aria-hidden
      onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)}
      style={[styles.room, style]}
    >
      {scale !== null && (
        <View style={[styles.stage, centred, { transform: [{ scale }] }]}>
          <Reel />
        </View>
      )}
    </View>
  )
}

function Reel() {
  const { isDark } = useTheme()
  const change = useChange()
  const entrance = useEntrance()

  const along = (during: Segment['during'], values: Segment['values']) =>
    entrance.interpolate(curveOf({ during, values, ease: easeOut }, ENTRANCE_MS))
  // Opacity is full at shownBy, while the rise goes on to the end of the entrance. The chip stays
  // unseen until 200 ms, as the curve is clamped before its start.
  const rising = (start: number, shownBy: number, distance: number) => ({
    opacity: along([start, shownBy], [0, 1]),
    transform: [{ translateY: along([start, ENTRANCE_MS], [distance, 0]) }],
  })

  return (
    <>
      <View style={[styles.halo, { opacity: isDark ? 0.85 : 0.72 }]}>
        <Glow width={HALO_WIDTH} height={HALO_WIDTH / 1.5} color="#4a7cf5" opacity={isDark ? 0.75 : 0.5} />
      </View>
      <Animated.View style={[styles.paper, rising(0, 420, 18)]}>
        <SamplePaper change={change} />
      </Animated.View>
      <Animated.View style={[styles.chip, rising(200, 600, 14)]}>
        <SampleChip change={change} />
      </Animated.View>
    </>
  )
}

const styles = StyleSheet.create({
  room: { flexGrow: 1, alignSelf: 'stretch', pointerEvents: 'none' },
  stage: { position: 'absolute', width: REEL_WIDTH, height: REEL_HEIGHT },
  halo: { position: 'absolute', start: -81, top: -37.33 },
  paper: { position: 'absolute', start: 18, top: 0 },
  chip: { position: 'absolute', end: 0, bottom: 0 },
})
