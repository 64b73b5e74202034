/**
 * Cash that one writes and another counts: the owner writes what his cashier forgot, or somebody sells beside him out of the same
 * drawer. It has to be just what the count lacks, or has over.
 */
import type { Shift } from '@/core/money/shift'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type IsoTime, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isAbout, isWithin, netCash } from './cashMoved'
import type { DrawerCount } from './drawerCounts'
import type { Journal, JournalEntry } from './journalEntry'

/** Payments on an account bear the day on which they are written. */
const isOnAccount = ({ source, customerId }: JournalEntry) =>
  source === 'entry' || (source === 'payment' && customerId !== undefined)

/** Whether it may be what a cashier forgot to write before this close. */
export const mayBeForgotten = (entry: JournalEntry, closedAt: IsoTime): boolean =>
  entry.by !== undefined && (entry.date === isoDay(Date.parse(closedAt)) || isOnAccount(entry))

/** What others wrote late and explains a count. None of it is in `settled`, which holds what another drawer has explained. */
export function writtenForCashier(
  { shift, late, found }: DrawerCount,
  settled: ReadonlySet<JournalEntry>,
  shifts: Rows<Shift> = NO_ROWS,
): Journal {
  const others = late.filter(
    (entry) => entry.by !== shift.openedBy && !settled.has(entry) && !hadDrawer(entry, shifts),
  )
  const told = [others, ...others.map((entry) => [entry])]
  return told.find((entries) => found !== 0 && isAbout(found, netCash(entries))) ?? NO_ROWS
}

/** Whether its writer had a drawer of his own open, in which it counts. */
const hadDrawer = ({ at, by }: JournalEntry, shifts: readonly Shift[]) =>
  shifts.some(
    ({ openedBy, openedAt, closedAt, repCash }) =>
      openedBy === by && !repCash && openedAt <= at && (!closedAt || at <= closedAt),
  )

/**
 * What others took in while a drawer was open that holds so much too much: at noon somebody stands in, with a shift of his own or
 * without one. What they paid is never taken for what is missing.
 */
export function takenByOthers(
  over: MoneyAmount,
  { openedAt, closedAt, openedBy, countedEntries }: Shift,
  cash: Journal,
): MoneyAmount {
  if (over <= 0 || countedEntries) return 0
  const others = cash.filter((entry) => {
    const { at, by, source } = entry
    const isTaken = at.includes('T') && source !== 'transfer' && source !== 'shift'
    return by && by !== openedBy && isTaken && isWithin(entry, openedAt, closedAt)
  })
  const sums = [others, ...groupBy(others, ({ by }) => by).values()].map(netCash)
  return sums.find((sum) => sum > 0 && isAbout(over, sum)) ?? 0
}
