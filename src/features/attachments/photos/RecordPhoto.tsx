import { Image, type ImageStyle } from 'expo-image'
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet } from 'react-native'

import type { RecordId } from '@/core/records/record'
import { type PhotoKind, useRecordImage, useRecordImageId } from '@/store/views/recordImages'
import { useTheme } from '@/ui/theme/ThemeProvider'

type RecordThumbProps = {
  imageId: string | undefined
  size: number
  radius?: number
  round?: boolean
  /** "contain" shows all of it. */
  contentFit?: 'cover' | 'contain'
  style?: StyleProp<ImageStyle>
  /** Stands there until the picture has arrived, and where there is none. */
  fallback?: ReactNode
}

/** The small picture of a record. Its name stands beside it, so it is not read out. */
export function RecordThumb({
  imageId,
  size,
  radius = 12,
  round,
  contentFit = 'cover',
  style,
  fallback = null,
}: RecordThumbProps) {
  const { c } = useTheme()
  const source = useRecordImage(imageId)
  if (!source) return fallback
  const shape = { width: size, height: size, borderRadius: round ? size / 2 : radius }
  return (
    <Image
      source={source}
      contentFit={contentFit}
      accessibilityLabel=""
      aria-hidden
      style={[styles.thumb, shape, { borderColor: c.ruleSoft }, style]}
    />
  )
}

/** Nothing for a record without a photo. */
export function RecordPhoto({ kind, id, size = 40 }: { kind: PhotoKind; id?: RecordId; size?: number }) {
  return (
    <RecordThumb
      imageId={useRecordImageId(kind, id)}
      size={size}
      round={kind !== 'product'}
      radius={Math.round(size * 0.28)}
    />
  )
}

const styles = StyleSheet.create({ thumb: { borderWidth: StyleSheet.hairlineWidth } })
