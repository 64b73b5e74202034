import { StyleSheet, View } from 'react-native'

import type { PfHue } from '@/core/personal/icons'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { hueColors } from './hues'

/** A `PfIcon` is one, and so is any other flat icon with a hue. */
export type TileIcon = { readonly id: FlatIconName; readonly hue: PfHue }

/** The picture of an account, a category or a record: its icon on a rounded square in its colour. */
export function PfTile({ icon, size = 38 }: { icon: TileIcon; size?: number }) {
  const { bg, fg } = hueColors(icon.hue, useTheme().isDark)
  const square = { width: size, height: size, borderRadius: Math.round(size * 0.32), backgroundColor: bg }
  return (
    <View style={[styles.centred, square]}>
      <FlatIcon name={icon.id} size={Math.round(size * 0.56)} color={fg} />
    </View>
  )
}

const styles = StyleSheet.create({
  centred: { flexShrink: 0, alignItems: 'center', justifyContent: 'center' },
})
