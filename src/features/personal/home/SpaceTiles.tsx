import { router } from 'expo-router'

import { pageAt } from '@/core/pages'
import { ActionTiles } from '@/features/personal/pieces/ActionTiles'
import type { TileIcon } from '@/features/personal/pieces/PfTile'
import { Card } from '@/ui/page/Card'

type Place = { readonly path: string; readonly label: string; readonly icon: TileIcon }

const PLACES: readonly Place[] = [
  { path: '/personal/budgets', label: 'الميزانية', icon: { id: 'pie-chart-2', hue: 'violet' } },
  { path: '/personal/bills', label: 'الفواتير', icon: { id: 'calendar-date', hue: 'orange' } },
  { path: '/personal/goals', label: 'الأهداف', icon: { id: 'target', hue: 'teal' } },
  { path: '/personal/debts', label: 'الديون', icon: { id: 'hand-money', hue: 'pink' } },
  { path: '/personal/reports', label: 'التقارير', icon: { id: 'chart-2', hue: 'azure' } },
]

/** The way to the space's other pages. */
export function SpaceTiles() {
  const items = PLACES.flatMap(({ path, label, icon }) => {
    const page = pageAt(path)
    return page ? { key: path, label, icon, onPress: () => router.push(page.path) } : []
  })
  if (items.length === 0) return null
  return (
    <Card style={{ padding: 10, borderRadius: 20 }}>
      <ActionTiles items={items} />
    </Card>
  )
}
