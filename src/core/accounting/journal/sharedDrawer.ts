/**
 * One drawer out of which several have sold, as whoever counted it has said. Each may have a shift of his own meanwhile, that began with
 * the same cash and counted it, too.
 */
import type { Shift } from '@/core/money/shift'
import { NO_ROWS } from '@/core/records/lists'
import type { IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { entriesOfDrawer, inOrderOfClose, netCash } from './cashMoved'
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

/**
 * In whose name somebody's cash of a moment counts beside a drawer. It lay in one drawer only: where others have taken it in by their
 * counts, in that of the first that was closed.
 */
function countedUnder(shift: Shift, shifts: readonly Shift[]) {
  const { openedAt, closedAt = '9' } = shift
  const own = { ...shift, closedAt }
  const earlier = shifts
    .filter(
      (other) => other.sharedWith && (other.closedAt ?? '') >= openedAt && inOrderOfClose(other, own) < 0,
    )
    .sort(inOrderOfClose)
  return (uid: string, at: IsoTime): string =>
    earlier.find((drawer) => drawer.sharedWith?.includes(uid) && wasOpen(drawer, at))?.openedBy ?? uid
}

/**
 * What others moved while a drawer was open, each entry under the name in which it counts. `isSame` also takes in what somebody named
 * here has moved under another's name: both have counted the same drawer.
 */
export function movedMeanwhile(
  journal: Journal,
  shift: Shift,
  shifts: readonly Shift[],
  others?: readonly string[],
  isSame = false,
): JournalEntry[] {
  const { openedAt, closedAt, openedBy } = shift
  const nameOf = countedUnder(shift, shifts)
  return entriesOfDrawer(journal, openedAt, closedAt).flatMap((entry) => {
    const { at, by, source } = entry
    const isOwn = !by || by === openedBy || source === 'shift'
    if (isOwn || isFetched(entry) || isOfClosed(entry, shifts)) return []
    const name = nameOf(by, at)
    const isIn = !others || others.includes(name) || (isSame && others.includes(by))
    return isIn ? { ...entry, by: name } : []
  })
}

/**
 * What others have found missing or over by their counts of the same drawer is not to be found again. `moved` is all that counts in
 * this one.
 */
export function foundMeanwhile(
  shift: Shift,
  shifts: readonly Shift[],
  moved: Journal,
  others: readonly string[] = shift.sharedWith ?? NO_ROWS,
): MoneyAmount {
  if (others.length === 0) return 0
  const { openedAt, closedAt: until = '9' } = shift
  const nameOf = countedUnder(shift, shifts)
  const counts = shifts.filter(({ openedBy, closedAt, repCash }) => {
    if (repCash || !closedAt || closedAt <= openedAt || closedAt >= until) return false
    return others.includes(nameOf(openedBy, closedAt))
  })
  return sumOf(counts, (count) => {
    const { closedAt, counted = 0, variance = 0 } = count
    const later = count.openedAt > openedAt ? count : shift
    const since = counted - later.float - netCash(entriesOfDrawer(moved, later.openedAt, closedAt))
    // He had forgotten whose cash lay there, too. Where it explains far less, he has counted another drawer.
    const isExplained = Math.abs(since) <= Math.abs(variance) / 20
    // Some of it was missing before this float was counted.
    const isPart = later === shift && variance <= since && since <= 0
    return isExplained || isPart ? since : variance
  })
}
