import { StyleSheet } from 'react-native'

import { GlassBackdrop } from '@/ui/controls/GlassBackdrop'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { BottomSheet, type BottomSheetProps } from './BottomSheet'
import { Grabber } from './Grabber'
import { SheetScrollView } from './SheetScrollView'

type CardSheetProps = BottomSheetProps & {
  /** It holds a scrolling list of its own, and keeps the rest still. Otherwise all of it scrolls where it must. */
  hasOwnList?: boolean
}

/** A bottom sheet in its usual dress: on the card colour, padded at the sides, under a grabber. */
export function CardSheet({ style, hasOwnList, children, ...sheet }: CardSheetProps) {
  const { c } = useTheme()
  return (
    <BottomSheet
      {...sheet}
      style={[styles.card, { backgroundColor: c.card, borderColor: c.ruleSoft }, style]}
    >
      <GlassBackdrop radius={22} />
      <Grabber />
      {hasOwnList ? (
        children
      ) : (
        <SheetScrollView style={styles.scroll} contentContainerStyle={styles.content}>
          {children}
        </SheetScrollView>
      )}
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
  // It reaches the card's edges, or it would cut off the focus rings and shadows of what it holds.
  scroll: { marginHorizontal: -16 },
  content: { paddingHorizontal: 16 },
})
