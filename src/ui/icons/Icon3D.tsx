import { Image, type ImageStyle } from 'expo-image'
import type { StyleProp } from 'react-native'

import { PICTURES } from '@/ui/assets/pictures'

export type PictureName = keyof typeof PICTURES

type Icon3DProps = { name: PictureName; size?: number; style?: StyleProp<ImageStyle> }

/** A coloured picture for empty pages and explanations. It only decorates, so it is not read out. */
export function Icon3D({ name, size = 32, style }: Icon3DProps) {
  const box = { width: size, height: size }
  return (
    <Image
      source={PICTURES[name]}
      contentFit="contain"
      accessibilityLabel=""
      aria-hidden
      style={[box, style]}
    />
  )
}
