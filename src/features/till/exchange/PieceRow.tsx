/*
 * Draws a framed list of pieces on offer, each row one button with a name, an optional number and
 * warning, and a price. `PieceRows` gives the frame, and the caller puts `PieceRow`s in it and
 * tells each whether it needs a line above it. The rows keep no state: which one is chosen comes
 * from outside.
 */
import type { PropsWithChildren } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { chosenState } from '@/ui/controls/chosenState'
import { Hint } from '@/ui/forms/Hint'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

export function PieceRows({ children }: PropsWithChildren) {
  const { c } = useTheme()
  return <View style={[styles.rows, { borderColor: c.ruleSoft }]}>{children}</View>
}

type PieceRowProps = {
  name: string
  /** The number of a device. */
  number?: string
  /** What speaks against it. */
  note?: string
  /**
   * Text already formatted for display. It is also the last part of the button's label.
   */
  price: string
  /**
   * False for the first row, which has the frame above it.
   */
  divided: boolean
  isChosen?: boolean
  onPress: () => void
}

/** One piece on offer, and its price. */
export function PieceRow({ name, number, note, price, divided, isChosen = false, onPress }: PieceRowProps) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      aria-label={[name, number, note, price].filter(Boolean).join('، ')}
      {...chosenState(isChosen)}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        divided && { borderTopWidth: StyleSheet.hairlineWidth, borderColor: c.ruleSoft },
        isChosen && { backgroundColor: c.accentSoft },
        pressed && { backgroundColor: c.paperAlt },
      ]}
    >
      <View style={styles.words}>
        <Text numberOfLines={2}>{name}</Text>
        {number && (
          <Num size={12.5} tone={c.muted}>
            {number}
          </Num>
        )}
        {note && <Hint tone={c.warn}>{note}</Hint>}
      </View>
      <Num bold>{price}</Num>
    </Pressable>
  )
}

/**
 * The frame clips its rows, so that the fill of a chosen or pressed row follows the rounded
 * corners. The focus outline is drawn inwards, as the clipping would cut it off outside the row.
 */
const styles = StyleSheet.create({
  rows: { borderWidth: StyleSheet.hairlineWidth, borderRadius: 12, overflow: 'hidden' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 50,
    paddingHorizontal: 12,
    paddingVertical: 6,
    outlineOffset: -2,
  },
  words: { flex: 1 },
})
