import { Image } from 'expo-image'
import { StyleSheet, View, type ViewStyle } from 'react-native'

import type { Insets, Size } from '@/core/settings/frame'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { light } from '@/ui/theme/tokens'

/** What is cut off a photo is darkened; around the part of a sheet that may be printed on, it is tinted. */
export type FrameLook = 'crop' | 'area'

export function useOutline(look: FrameLook): ViewStyle {
  const { c } = useTheme()
  return look === 'crop'
    ? { borderWidth: 2, borderColor: '#fff' }
    : { borderWidth: 1.5, borderStyle: 'dashed', borderColor: c.accent }
}

type LoupeProps = {
  /** All lengths are points on the screen. */
  page: Size
  /** What it shows in its middle, from the page's upper left corner. */
  at: { readonly x: number; readonly y: number }
  frame: Insets
  image: string | undefined
  look: FrameLook
}

const ACROSS = 112
const ZOOM = 3
const MARGIN = 8

/** Shows what the finger covers, in the corner of the page that lies farthest from it. */
export function Loupe({ page, at, frame, image, look }: LoupeProps) {
  const outline = useOutline(look)
  const place = {
    ...(at.x < page.w / 2 ? { start: MARGIN } : { end: MARGIN }),
    ...(at.y < page.h / 2 ? { bottom: MARGIN } : { top: MARGIN }),
  }
  const drawn = {
    end: ACROSS / 2 - at.x * ZOOM,
    top: ACROSS / 2 - at.y * ZOOM,
    width: page.w * ZOOM,
    height: page.h * ZOOM,
  }
  const within = {
    end: frame.left * ZOOM,
    start: frame.right * ZOOM,
    top: frame.top * ZOOM,
    bottom: frame.bottom * ZOOM,
  }
  return (
    <View aria-hidden style={[styles.loupe, place]}>
      <View style={[styles.placed, drawn]}>
        {image && <Image source={image} contentFit="fill" style={StyleSheet.absoluteFill} />}
        <View style={[styles.placed, outline, within]} />
      </View>
      <View
        style={[styles.line, { top: 10, bottom: 10, start: ACROSS / 2, width: StyleSheet.hairlineWidth }]}
      />
      <View
        style={[styles.line, { start: 10, end: 10, top: ACROSS / 2, height: StyleSheet.hairlineWidth }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  loupe: {
    position: 'absolute',
    width: ACROSS,
    height: ACROSS,
    borderRadius: ACROSS / 2,
    overflow: 'hidden',
    backgroundColor: light.card,
    boxShadow: '0 0 0 2px #fff, 0 4px 14px rgba(0,0,0,0.35)',
    pointerEvents: 'none',
  },
  placed: { position: 'absolute' },
  line: { position: 'absolute', backgroundColor: 'rgba(0,0,0,0.45)' },
})
