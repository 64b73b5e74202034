/*
 * Draws one row of rental units as pressable tiles and fills a short row with blanks. UnitTiles
 * turns each view into a UnitTile, which takes its colours from coloursOf, its second line from
 * the lease or from emptyUnitWords, and its destination from openUnit. Theme, decimals and the
 * current day are read inside the tile, so the row only hands down the view and mayLet.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import type { UnitView } from '@/core/rentals/occupancy'
import { rentOn } from '@/core/rentals/rentPeriods'
import { formatMoney } from '@/core/values/money'
import { emptyUnitWords } from '@/features/rentals/emptyUnitWords'
import { openLease, openNewLease, openProperty } from '@/features/rentals/rentalPages'
import { useCurrentDay } from '@/store/views/currentDay'
import { useSetting } from '@/store/views/settings'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Palette } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'

type UnitTilesProps = {
  views: readonly UnitView[]
  /** Those of a last row that is not full are as wide as the others. */
  perRow: number
  /** A vacant unit then leads to its new lease. */
  mayLet: boolean
}

/**
 * With perRow at 3 and two views, one blank follows the tiles; a full row gets none.
 */
export function UnitTiles({ views, perRow, mayLet }: UnitTilesProps) {
  return (
    <View style={styles.row}>
      {views.map((view) => (
        <UnitTile key={view.unit.id} view={view} mayLet={mayLet} />
      ))}
      {Array.from({ length: perRow - views.length }, (_, place) => (
        <View key={String(place)} style={styles.gap} />
      ))}
    </View>
  )
}

function UnitTile({ view, mayLet }: { view: UnitView; mayLet: boolean }) {
  const { c } = useTheme()
  const decimals = useSetting('decimals')
  const today = useCurrentDay()
  const { unit, lease } = view
  const { bg, fg, border } = coloursOf(c, view)
  // The same line is shown and put into the spoken label, so both name the tenant or say why the
  // unit is empty.
  const line = lease ? lease.customerName : emptyUnitWords(view)
  return (
    <Pressable
      role="button"
      aria-label={`${unit.name}، ${line}`}
      onPress={() => openUnit(view, mayLet)}
      style={({ pressed }) => [
        styles.tile,
        { backgroundColor: bg, borderColor: border },
        pressed && styles.pressed,
      ]}
    >
      <Text bold size={13} numberOfLines={1} tone={fg}>
        {unit.name}
      </Text>
      <Text size={11.5} numberOfLines={2} tone={fg}>
        {line}
      </Text>
      {lease && (
        <Num bold size={12} numberOfLines={1} tone={fg}>
          {formatMoney(rentOn(lease, today), decimals)}
        </Num>
      )}
    </Pressable>
  )
}

/**
 * A lease is checked first, so a let unit opens its lease whatever its state. A vacant unit
 * without mayLet falls through to its property.
 */
function openUnit({ unit, state, lease }: UnitView, mayLet: boolean): void {
  if (lease) openLease(lease.id)
  else if (state === 'vacant' && mayLet) openNewLease(unit.id)
  else openProperty(unit.propertyId)
}

/**
 * Only a vacant tile shows its border. The others keep a transparent one, so that all tiles have
 * the same size.
 */
function coloursOf(c: Palette, { state }: UnitView) {
  if (state === 'vacant') return { bg: c.paperAlt, fg: c.inkSoft, border: c.rule }
  const { bg, fg } = toneColors(c, state === 'occupied' ? 'paid' : 'warn')
  return { bg, fg, border: 'transparent' }
}

/**
 * The gap's padding of 10 equals the tile's 9 plus its border of 1. Change them together, or the
 * tiles of a short row lose the width of the others.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, paddingHorizontal: 12, paddingBottom: 8 },
  // As wide as a tile, whose share of the row comes on top of its padding and border.
  gap: { flex: 1, paddingHorizontal: 10 },
  tile: {
    flex: 1,
    gap: 2,
    minHeight: 78,
    paddingHorizontal: 9,
    paddingVertical: 8,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderRadius: 12,
  },
  pressed: { opacity: 0.7 },
})
