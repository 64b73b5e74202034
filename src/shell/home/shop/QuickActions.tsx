/*
 * Shows the jobs that `quickActionsFor` picks for this member and business as tiles that open a
 * page. The row measures its own width on layout, and `shapeOf` turns that width and the number of
 * tiles into one shape shared by all of them. The first render therefore works with a width of 0,
 * and a second follows once the real width is known. When no job is left, nothing is drawn, not
 * even the tour's anchor.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'

import type { CapabilitySet } from '@/core/team/capabilities'
import { useModules, useSetting, useWords } from '@/store/views/settings'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { SpringPressable } from '@/ui/motion/SpringPressable'
import { TourAnchor } from '@/ui/page/tourSlots'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type QuickAction, quickActionsFor } from './quickActionChoice'

const PER_LINE = 5
const GAP = 8

/** Fewer than this would each be a huge square. */
const FEWEST_SQUARES = 4

/** A smaller square cuts its label. */
const LEAST_SIDE = 58

/**
 * Must return `styles.lone` itself for a single tile, not a copy: `Tile` compares by identity to
 * choose the larger text.
 */
function shapeOf(count: number, rowWidth: number): ViewStyle {
  if (count === 1) return styles.lone
  if (count < FEWEST_SQUARES) return styles.low
  // Not measured yet. Going on would give a negative side and flash the narrow layout before the
  // first measurement.
  if (rowWidth === 0) return styles.square
  const perLine = Math.min(count, PER_LINE)
  // The gaps come off before dividing: five tiles on 358 leave 358 - 32 = 326, or 65.2 each. On
  // 300 it is 53.6, below the least side, so the tiles turn low.
  const side = (rowWidth - GAP * (perLine - 1)) / perLine
  // On a narrow screen three stand on a line, but four stand two and two.
  if (side < LEAST_SIDE) return count === 4 ? styles.half : styles.low
  // Up to five tiles stretch to fill their one line. With more, a fixed width keeps the last,
  // shorter line from growing bigger squares. It is rounded down so that five and their gaps still
  // fit: 65 × 5 + 32 = 357 of 358.
  return count <= PER_LINE ? styles.square : { width: Math.floor(side), aspectRatio: 1 }
}

/** The tiles that start the most common jobs. */
export function QuickActions({ can }: { can: CapabilitySet }) {
  const business = {
    modules: useModules(),
    businessType: useSetting('businessType'),
    itemsWord: useWords().items,
  }
  const [rowWidth, setRowWidth] = useState(0)
  const tiles = quickActionsFor(can, business)
  if (tiles.length === 0) return null

  const shape = shapeOf(tiles.length, rowWidth)
  return (
    <TourAnchor id="home.actions">
      <View onLayout={({ nativeEvent }) => setRowWidth(nativeEvent.layout.width)} style={styles.row}>
        {tiles.map((action) => (
          <Tile key={action.key} action={action} shape={shape} onPress={() => router.push(action.path)} />
        ))}
      </View>
    </TourAnchor>
  )
}

function Tile({ action, shape, onPress }: { action: QuickAction; shape: ViewStyle; onPress: () => void }) {
  const { c, cardShadow } = useTheme()
  const { label, icon, featured } = action
  // A featured tile keeps its accent colour and fades when pressed; the others change their ground
  // instead.
  const ground = (pressed: boolean): ViewStyle =>
    featured
      ? { backgroundColor: c.accent, opacity: pressed ? 0.85 : 1 }
      : { backgroundColor: pressed ? c.cardAlt : c.card }
  return (
    <SpringPressable
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [
        styles.tile,
        { borderColor: c.ruleSoft, boxShadow: cardShadow },
        shape,
        ground(pressed),
      ]}
    >
      <FlatIcon name={icon} size={28} color={featured ? c.accentInk : c.accentFg} />
      <Text
        bold
        size={shape === styles.lone ? 15 : 11}
        align="center"
        numberOfLines={1}
        tone={featured ? c.accentInk : c.inkSoft}
      >
        {label}
      </Text>
    </SpringPressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: GAP },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 4,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 18,
  },
  square: { flex: 1, aspectRatio: 1 },
  low: { flexGrow: 1, flexBasis: '30%', minHeight: 80 },
  half: { flexGrow: 1, flexBasis: '40%', minHeight: 80 },
  lone: { flex: 1, flexDirection: 'row', gap: 10, minHeight: 58 },
})
