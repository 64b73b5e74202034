/** The action area of a page: its main button, and tiles for the lesser jobs. */
import { StyleSheet, View } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { SpringPressable } from '@/ui/motion/SpringPressable'
import { useMenu } from '@/ui/rows/menu'
import type { MenuChoice } from '@/ui/rows/rowRecord'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ActionTile } from './ActionTile'
import { Button } from './Button'

export type PageAction = {
  readonly key: string
  readonly label: string
  readonly icon: FlatIconName
  readonly onPress: () => void
  /** The one that matters most among the tiles. */
  readonly strong?: boolean
}

type ProjectActionsProps = {
  /** Without an icon it makes something new, and carries a plus. */
  primary?: Pick<PageAction, 'label' | 'onPress'> & Partial<Pick<PageAction, 'icon'>>
  tiles: readonly PageAction[]
  /** The rest, in a menu: behind a button beside the main one, or else behind a last tile. */
  more?: readonly MenuChoice[]
}

const MORE = 'المزيد'

/** Three to a row, but four stand two and two: a single tile under three looks forgotten. */
function inRows(tiles: readonly PageAction[]): PageAction[][] {
  const perRow = tiles.length === 4 ? 2 : 3
  return Array.from({ length: Math.ceil(tiles.length / perRow) }, (_, row) =>
    tiles.slice(row * perRow, (row + 1) * perRow),
  )
}

export function ProjectActions({ primary, tiles: given, more = NO_ROWS }: ProjectActionsProps) {
  const { c } = useTheme()
  const menu = useMenu(more)
  const openMore = () => menu.open()
  const hasMore = more.length > 0
  const moreTile: PageAction = { key: 'more', label: MORE, icon: 'widget-5', onPress: openMore }
  const tiles = hasMore && !primary ? [...given, moreTile] : given
  if (!primary && tiles.length === 0) return null
  return (
    <View style={styles.area}>
      {primary && (
        <View style={styles.row}>
          <Button
            icon={
              primary.icon ? (
                <FlatIcon name={primary.icon} size={20} color={c.accentInk} />
              ) : (
                <LineIcon name="plus" stroke={2.6} color={c.accentInk} />
              )
            }
            onPress={primary.onPress}
            style={styles.primary}
          >
            {primary.label}
          </Button>
          {hasMore && (
            <SpringPressable
              aria-label={MORE}
              onPress={openMore}
              style={({ pressed }) => [
                styles.more,
                { backgroundColor: pressed ? c.cardAlt : c.card, borderColor: c.ruleSoft },
              ]}
            >
              <LineIcon name="more" size={22} stroke={3} color={c.inkSoft} />
            </SpringPressable>
          )}
        </View>
      )}
      {inRows(tiles).map((row) => (
        <View key={row[0]?.key} style={styles.row}>
          {row.map(({ key, ...tile }) => (
            <ActionTile key={key} {...tile} wide={tiles.length === 1} />
          ))}
        </View>
      ))}
      {menu.sheet}
    </View>
  )
}

const styles = StyleSheet.create({
  area: { gap: 8 },
  primary: { flex: 1, minHeight: 52, borderRadius: 16 },
  more: {
    width: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: 16,
  },
  row: { flexDirection: 'row', gap: 8 },
})
