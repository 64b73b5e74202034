/*
 * Turns a fixed table of pages into a card of tiles, each of which opens its page when tapped.
 */
import { type Href, router } from 'expo-router'

import { ActionTiles } from '@/features/personal/pieces/ActionTiles'
import type { TileIcon } from '@/features/personal/pieces/PfTile'
import { Card } from '@/ui/page/Card'

/**
 * Extract keeps only the text form of a route and rules out the object form, so a path can serve
 * as the tile's key too.
 */
type Place = { readonly path: Extract<Href, string>; readonly label: string; readonly icon: TileIcon }

const PLACES: readonly Place[] = [
  { path: '/personal/budgets', label: 'الميزانية', icon: { id: 'pie-chart-2', hue: 'violet' } },
  { path: '/personal/bills', label: 'الفواتير', icon: { id: 'calendar-date', hue: 'orange' } },
  { path: '/personal/goals', label: 'الأهداف', icon: { id: 'target', hue: 'teal' } },
  { path: '/personal/debts', label: 'الديون', icon: { id: 'hand-money', hue: 'pink' } },
  { path: '/personal/reports', label: 'التقارير', icon: { id: 'chart-2', hue: 'azure' } },
]

/**
 * Built once when the module loads, since nothing in it depends on props or state; each render
 * passes on the same array. Paths must stay unique because they become the keys.
 */
const ITEMS = PLACES.map(({ path, label, icon }) => ({
  key: path,
  label,
  icon,
  onPress: () => router.push(path),
}))

/** The way to the space's other pages. */
export function SpaceTiles() {
  return (
    <Card style={{ padding: 10, borderRadius: 20 }}>
      <ActionTiles items={ITEMS} />
    </Card>
  )
}
