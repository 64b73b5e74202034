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
 * counts, in that of the first that was closed. What only a later count has taken in counts here no more.
 */
function countedUnder(shift: Shift, shifts: readonly Shift[]) {
  const { id, openedAt, closedAt: until = '9' } = shift
  const own = { ...shift, closedAt: until }
  const others = shifts.filter(
    (other) =>
      other.sharedWith && other.id !== id && other.openedAt <= until && (other.closedAt ?? '') >= openedAt,
  )
  const drawers = [...others, own].sort(inOrderOfClose)
  return (uid: string, at: IsoTime): string | undefined => {
    const first = drawers.find((drawer) => drawer.sharedWith?.includes(uid) && wasOpen(drawer, at))
    if (!first || first === own) return uid
    return inOrderOfClose(first, own) < 0 ? first.openedBy : undefined
  }
}

/** What others moved while a drawer was open, each entry under the name in which it counts. */
export function movedMeanwhile(
  journal: Journal,
  shift: Shift,
  shifts: readonly Shift[],
  others?: readonly string[],
): JournalEntry[] {
  const { openedAt, closedAt, openedBy } = shift
  const nameOf = countedUnder(shift, shifts)
  return entriesOfDrawer(journal, openedAt, closedAt).flatMap((entry) => {
    const { at, by, source } = entry
    const isAnothers = by && by !== openedBy && source !== 'shift'
    const name = isAnothers && !isFetched(entry) && !isOfClosed(entry, shifts) && nameOf(by, at)
    return name && (!others || others.includes(name)) ? { ...entry, by: name } : []
  })
}

/** What others have found missing or over in it by their own counts is not to be found again. */
export function foundMeanwhile(
  shift: Shift,
  shifts: readonly Shift[],
  others: readonly string[] = shift.sharedWith ?? NO_ROWS,
): MoneyAmount {
  if (others.length === 0) return 0
  const { openedAt, closedAt: until = '9' } = shift
  const nameOf = countedUnder(shift, shifts)
  const counted = shifts.filter(({ openedBy, closedAt, repCash }) => {
    if (repCash || !closedAt || closedAt <= openedAt || closedAt >= until) return false
    return others.includes(nameOf(openedBy, closedAt) ?? '')
  })
  return sumOf(counted, ({ variance = 0 }) => variance)
}
