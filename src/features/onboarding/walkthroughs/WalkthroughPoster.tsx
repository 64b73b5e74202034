/*
 * Draws a film's poster in a rounded box, with a play mark and a running time laid over it as the
 * props ask. The box takes no touches and is hidden from screen readers, so the pressable around
 * it has to carry the label and the action. The box's shape decides how much of the picture is
 * seen, and its overflow is cut off.
 */
import { Image } from 'expo-image'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { Drawing } from '@/ui/icons/Drawing'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { walkthroughClock } from './catalogue'
import { walkthroughPoster } from './films'
import type { Walkthrough } from './walkthrough'

type WalkthroughPosterProps = {
  video: Walkthrough
  /**
   * When it is left out, the size has to come from the style, as on the film's own page, which
   * fills either the width or the height.
   */
  width?: number
  /** With its running time. */
  clock?: boolean
  /** With a large mark, for the page that plays it. */
  big?: boolean
  /** All of it. Cards show the upper part. */
  whole?: boolean
  /** Without a mark. */
  bare?: boolean
  style?: StyleProp<ViewStyle>
}

/**
 * Width over height, as React Native counts it: a box 96 wide becomes 128 high.
 */
const CARD_ASPECT = 3 / 4
const WHITE = '#ffffff'
const SHADE = 'rgba(0,0,0,0.55)'
const PLAY =
  '<svg viewBox="0 0 24 24"><path fill="currentColor" d="M8 5.6v12.8a1 1 0 0 0 1.53.85l10.2-6.4a1 1 0 0 0 0-1.7L9.53 4.75A1 1 0 0 0 8 5.6z"/></svg>'

/** The picture that stands for a film. It only shows: what it lies in is touched. */
export function WalkthroughPoster({ video, width, clock, big, whole, bare, style }: WalkthroughPosterProps) {
  const { c } = useTheme()
  const { posterAspect } = video
  // The picture keeps its own shape at the full width of the box. With an aspect of 0.4609 and a
  // width of 96 it is about 208 high, of which a card shows the upper 128. With whole set, the box
  // has the picture's shape and nothing is cut.
  const box = { width, aspectRatio: whole ? posterAspect : CARD_ASPECT, backgroundColor: c.paperAlt }
  return (
    <View aria-hidden style={[styles.box, box, style]}>
      <Image
        source={{ uri: walkthroughPoster(video) }}
        contentPosition="top"
        accessibilityLabel=""
        style={[styles.picture, { aspectRatio: posterAspect }]}
      />
      {!bare && <PlayMark size={markSize(big, width)} glyph={big ? 28 : 14} />}
      {clock && (
        <View style={styles.clock}>
          <Num bold size={11} tone={WHITE}>
            {walkthroughClock(video.seconds)}
          </Num>
        </View>
      )}
    </View>
  )
}

/**
 * The big mark wins over any width. Otherwise a poster 48 wide gets 26, and one of 60 or more, or
 * without a given width, gets 32.
 */
function markSize(isBig: boolean | undefined, width: number | undefined): number {
  if (isBig) return 64
  return width !== undefined && width < 60 ? 26 : 32
}

function PlayMark({ size, glyph }: { size: number; glyph: number }) {
  return (
    <View style={styles.centre}>
      <View style={[styles.mark, { width: size, height: size, borderRadius: size / 2 }]}>
        <Drawing svg={PLAY} size={glyph} color={WHITE} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { borderRadius: 12, overflow: 'hidden', pointerEvents: 'none' },
  picture: { width: '100%' },
  centre: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  mark: { alignItems: 'center', justifyContent: 'center', backgroundColor: SHADE },
  clock: {
    position: 'absolute',
    bottom: 6,
    end: 6,
    borderRadius: 6,
    paddingHorizontal: 5,
    paddingVertical: 1,
    backgroundColor: SHADE,
  },
})
