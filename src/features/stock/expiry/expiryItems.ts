/** The page's two panels as one list of items, so that only what is on screen is drawn. */
import type { ExpiringBatch } from '@/core/stock/expiry'

export type ExpiryGroup = 'expired' | 'soon'

export type ExpiryItem =
  | { readonly kind: 'head'; readonly group: ExpiryGroup; readonly count: number }
  | {
      readonly kind: 'row'
      readonly group: ExpiryGroup
      readonly row: ExpiringBatch
      readonly isLast: boolean
    }
  /** Under the expired ones: writes them all off. */
  | { readonly kind: 'writeOffAll'; readonly rows: readonly ExpiringBatch[] }

/** A group without a row has no panel. The rows keep their order. */
export function expiryItems(rows: readonly ExpiringBatch[]): ExpiryItem[] {
  const expired = rows.filter(({ daysLeft }) => daysLeft < 0)
  const soon = rows.filter(({ daysLeft }) => daysLeft >= 0)
  return [
    ...panelOf('expired', expired),
    ...(expired.length > 0 ? [{ kind: 'writeOffAll', rows: expired } as const] : []),
    ...panelOf('soon', soon),
  ]
}

function panelOf(group: ExpiryGroup, rows: readonly ExpiringBatch[]): ExpiryItem[] {
  if (rows.length === 0) return []
  return [
    { kind: 'head', group, count: rows.length },
    ...rows.map((row, place) => ({
      kind: 'row' as const,
      group,
      row,
      isLast: group === 'soon' && place === rows.length - 1,
    })),
  ]
}
