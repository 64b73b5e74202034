/** Somebody stands in at noon, and sells out of the drawer that another has open. */
import { cashMoved, entriesOfDrawer } from '@/core/accounting/journal/cashMoved'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { Shift } from '@/core/money/shift'
import { groupBy } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'

export type StandIn = { readonly uid: string; readonly takings: MoneyAmount; readonly paidOut: MoneyAmount }

/**
 * Whose cash may have gone through an open drawer that differs from the books. Whoever has a drawer open counts it there, and that of one
 * whose own drawer differed may be missing in that. Only who `mayLower` what a drawer should hold is asked about what others have paid.
 */
export function standInsOf(
  { openedAt, openedBy }: Shift,
  journal: Journal,
  shifts: readonly Shift[],
  mayLower: boolean,
): StandIn[] {
  const hasOwn = (uid: string) =>
    shifts.some(
      ({ openedBy: his, closedAt, variance, repCash }) =>
        his === uid && !repCash && (!closedAt || (closedAt >= openedAt && variance !== 0)),
    )
  const moved = entriesOfDrawer(journal, openedAt).filter(
    ({ by, source }) => by !== openedBy && source !== 'shift' && source !== 'transfer',
  )
  return [...groupBy(moved, ({ by }) => by)].flatMap(([uid, entries]) => {
    const { takings, paidOut } = cashMoved(entries)
    const isAsked = takings > paidOut || (mayLower && takings !== paidOut)
    return uid && isAsked && !hasOwn(uid) ? { uid, takings, paidOut } : []
  })
}
