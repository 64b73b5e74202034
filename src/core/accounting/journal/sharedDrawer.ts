/**
 * One drawer out of which several have sold, as whoever counted it has said. Each may have a shift of his own meanwhile, that began with
 * the same cash and counted it, too.
 */
import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { entriesOfDrawer, netCash } from './cashMoved'
import type { Journal, JournalEntry } from './journalEntry'

const wasOpen = ({ openedAt, closedAt, repCash }: Shift, at: IsoTime) =>
  !repCash && openedAt <= at && (!closedAt || at <= closedAt)

/** Whether somebody wrote it late for a drawer that was closed by then, and through which it had gone before. */
const isOfClosed = ({ at, by, isNamed }: JournalEntry, shifts: readonly Shift[]) =>
  isNamed && !shifts.some((shift) => shift.openedBy === by && wasOpen(shift, at))

/** Whether it went through a drawer that he shared with another. */
export const isShared = (entry: JournalEntry, shifts: readonly Shift[]): boolean =>
  shifts.some((shift) => entry.by && shift.sharedWith?.includes(entry.by) && wasOpen(shift, entry.at)) &&
  !isOfClosed(entry, shifts)

/** What they fetched from the bank, or took from a rep, is theirs to carry. */
const isFetched = (entry: JournalEntry) => entry.source === 'transfer' && netCash([entry]) > 0

/** What others moved while a drawer was open. */
export function movedMeanwhile(
  journal: Journal,
  { openedAt, closedAt, openedBy }: Shift,
  shifts: readonly Shift[],
  others?: readonly string[],
): JournalEntry[] {
  return entriesOfDrawer(journal, openedAt, closedAt, others).filter((entry) => {
    const { by, source } = entry
    return by && by !== openedBy && source !== 'shift' && !isFetched(entry) && !isOfClosed(entry, shifts)
  })
}

/** What they have found missing or over in it by their own counts is not to be found again. */
export function foundMeanwhile(
  { openedAt, closedAt: until, sharedWith = NO_ROWS }: Shift,
  shifts: readonly Shift[],
): MoneyAmount {
  const counted = shifts.filter(
    ({ openedBy, closedAt, repCash }) =>
      sharedWith.includes(openedBy) &&
      !repCash &&
      closedAt &&
      closedAt > openedAt &&
      (!until || closedAt < until),
  )
  return sumOf(counted, ({ variance = 0 }) => variance)
}
