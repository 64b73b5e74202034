/** Somebody stands in at noon, and sells out of the drawer that another has open. */
import { entriesOfDrawer, movesCash, netCash } from '@/core/accounting/journal/cashMoved'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { Shift } from '@/core/money/shift'
import { groupBy } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'

type StandIn = { readonly uid: string; readonly cash: MoneyAmount }

/**
 * Who may have put cash into a drawer that holds so much too much. Whoever has a drawer open counts it there, and what one took whose
 * own drawer differed may be missing in that.
 */
export function standInsOf(
  over: MoneyAmount,
  { openedAt, openedBy }: Shift,
  journal: Journal,
  shifts: readonly Shift[],
): StandIn[] {
  if (over <= 0) return []
  const hasOwn = (uid: string) =>
    shifts.some(
      ({ openedBy: his, closedAt, variance, repCash }) =>
        his === uid && !repCash && (!closedAt || (closedAt >= openedAt && variance !== 0)),
    )
  const taken = entriesOfDrawer(journal, openedAt).filter(
    (entry) => movesCash(entry) && entry.source !== 'shift' && entry.source !== 'transfer',
  )
  return [...groupBy(taken, ({ by }) => by)].flatMap(([uid, entries]) => {
    const cash = netCash(entries)
    const isLess = cash > 0 && Math.abs(over - cash) < over
    return uid && uid !== openedBy && isLess && !hasOwn(uid) ? { uid, cash } : []
  })
}
