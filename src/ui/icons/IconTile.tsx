/*
 * Centres a flat icon on a rounded square, taking both colours from the current theme by tone.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'
import { FlatIcon, type FlatIconName } from './FlatIcon'

type IconTileProps = { name: FlatIconName; tone?: Tone; size?: number; style?: StyleProp<ViewStyle> }

/** A flat icon on a rounded square of its tone's tint. */
export function IconTile({ name, tone = 'accent', size = 36, style }: IconTileProps) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  // Corner and icon scale with the tile: a size of 36 gives a radius of 11 and an icon of 21. The
  // caller's `style` is applied last and can override these.
  const tile = { width: size, height: size, borderRadius: Math.round(size * 0.3), backgroundColor: bg }
  return (
    <View style={[styles.centred, tile, style]}>
      <FlatIcon name={name} size={Math.round(size * 0.58)} color={fg} />
    </View>
  )
}

const styles = StyleSheet.create({ centred: { alignItems: 'center', justifyContent: 'center' } })
