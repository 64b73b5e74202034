import { StyleSheet } from 'react-native'

import { GlassBackdrop } from '@/ui/controls/GlassBackdrop'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BottomSheet, type BottomSheetProps } from './BottomSheet'
import { Grabber } from './Grabber'

/** A bottom sheet in its usual dress: on the card colour, padded at the sides, under a grabber. */
export function CardSheet({ style, children, ...sheet }: BottomSheetProps) {
  const { c } = useTheme()
  return (
    <BottomSheet
      {...sheet}
      style={[styles.card, { backgroundColor: c.card, borderColor: c.ruleSoft }, style]}
    >
      <GlassBackdrop radius={22} />
      <Grabber />
      {children}
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  card: {
    paddingHorizontal: 16,
    paddingTop: 8,
    borderTopWidth: StyleSheet.hairlineWidth,
    overflow: 'hidden',
  },
})
