/*
 * Draws a decorative picture behind a card's content: a glow, a shade, three slopes and a thin
 * line along the farthest crest. Everything is set out on a 360 by 200 canvas that stretches to
 * whatever size the parent has. It takes no props and is memoised, so a parent that renders again
 * doesn't redraw it.
 */
import { memo, useId } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Defs, LinearGradient, Path, RadialGradient, Rect, Stop } from 'react-native-svg'

/** Dunes, from the farthest to the nearest. Each crest is closed along the bottom edge to make its slope. */
const CRESTS = [
  'M0 96C48 62 96 58 150 82S262 128 360 74',
  'M0 132C70 150 118 96 190 104S304 150 360 126',
  'M0 176C56 140 132 138 204 162S318 184 360 166',
]

const NIGHT = '#071a66'
const DAWN = '#6ea2ff'

/** A blue desert at dawn, laid over the accent colour. It is dark wherever small white text stands. */
export const HeroBackdrop = memo(function HeroBackdrop() {
  // `useId` may hold characters such as colons, which can break a `url(#…)` reference, so only
  // letters and digits stay. Without an id of its own, two backdrops on one web page would share
  // gradient names.
  const id = `hero${useId().replace(/[^A-Za-z0-9]/g, '')}`
  // The slopes are see-through and add up: where all three overlap, they cover 1 − 0.78³, about
  // 0.53 of what is behind.
  return (
    <View aria-hidden style={styles.cover}>
      <Svg width="100%" height="100%" viewBox="0 0 360 200" preserveAspectRatio="none">
        <Defs>
          <RadialGradient id={`${id}glow`} cx={40} cy={0} r={230} gradientUnits="userSpaceOnUse">
            <Stop offset={0} stopColor={DAWN} stopOpacity={0.62} />
            <Stop offset={1} stopColor={DAWN} stopOpacity={0} />
          </RadialGradient>
          <LinearGradient id={`${id}shade`} x1={0} y1={0} x2={1} y2={0}>
            <Stop offset={0.3} stopColor={NIGHT} stopOpacity={0} />
            <Stop offset={1} stopColor={NIGHT} stopOpacity={0.34} />
          </LinearGradient>
          <LinearGradient id={`${id}crest`} x1={0} y1={0} x2={1} y2={0}>
            <Stop offset={0} stopColor="#ffffff" stopOpacity={0.2} />
            <Stop offset={0.8} stopColor="#ffffff" stopOpacity={0} />
          </LinearGradient>
        </Defs>
        <Rect width={360} height={200} fill={`url(#${id}glow)`} />
        <Rect width={360} height={200} fill={`url(#${id}shade)`} />
        {CRESTS.map((crest) => (
          <Path key={crest} d={`${crest}V200H0Z`} fill={NIGHT} fillOpacity={0.22} />
        ))}
        <Path d={CRESTS[0]} fill="none" stroke={`url(#${id}crest)`} strokeWidth={1} />
      </Svg>
    </View>
  )
})

const styles = StyleSheet.create({
  cover: { position: 'absolute', top: 0, bottom: 0, start: 0, end: 0, pointerEvents: 'none' },
})
