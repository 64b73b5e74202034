/** Somebody stands in at noon, and sells out of the drawer that another has open. */
import { cashMoved, entriesOfDrawer, netCash } from '@/core/accounting/journal/cashMoved'
import { explains } from '@/core/accounting/journal/drawerCounts'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { foundMeanwhile, movedMeanwhile } from '@/core/accounting/journal/sharedDrawer'
import type { Shift } from '@/core/money/shift'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'

export type StandIn = {
  readonly uid: string
  readonly takings: MoneyAmount
  readonly paidOut: MoneyAmount
  /** What he has found over by a count of his own meanwhile, or below zero missing. */
  readonly variance: MoneyAmount
  /** He had a shift of his own meanwhile. */
  readonly hadShift: boolean
}

/** How much more a drawer should hold if his cash was in it. */
const addedBy = ({ takings, paidOut, variance }: Pick<StandIn, 'takings' | 'paidOut' | 'variance'>) =>
  takings - paidOut + variance

/** Who else has moved cash while a drawer was open, or may have counted it. */
export function standInsOf(shift: Shift, journal: Journal, shifts: readonly Shift[]): StandIn[] {
  const { openedAt, openedBy, closedAt: until = '9' } = shift
  const hadShift = (uid: string) =>
    shifts.some(
      (other) =>
        other.openedBy === uid &&
        !other.repCash &&
        other.openedAt < until &&
        (!other.closedAt || other.closedAt > openedAt),
    )
  const during = entriesOfDrawer(journal, openedAt, until)
  const cashOfOthers = movedMeanwhile(during, shift, shifts)
  const all = [...entriesOfDrawer(during, openedAt, until, openedBy), ...cashOfOthers]
  const moved = groupBy(cashOfOthers, ({ by }) => by)
  const others = new Set([...moved.keys(), ...shifts.map((other) => other.openedBy)])
  return [...others].flatMap((uid) => {
    if (!uid || uid === openedBy) return []
    const withHis = entriesOfDrawer(all, openedAt, until, [openedBy, uid])
    const variance = foundMeanwhile(shift, shifts, withHis, [uid])
    const cash = { ...cashMoved(moved.get(uid) ?? NO_ROWS), variance }
    return addedBy(cash) === 0 ? [] : { uid, ...cash, hadShift: hadShift(uid) }
  })
}

/** Whether his cash may have been in a drawer in which so much was found over, or below zero missing. */
export function mayHaveShared(standIn: StandIn, found: MoneyAmount, mayLower: boolean): boolean {
  // Whoever had no shift counts his cash nowhere else, and may have kept it: he is named also where all seems to agree.
  if (addedBy(standIn) > 0) return found !== 0 || !standIn.hadShift
  // A cashier could hide his own shortage with what others have paid out of their pockets, or missed in drawers of their own.
  return mayLower && found !== 0
}

/** Whether his cash may be all that is over in a drawer: the books knew nothing of it yet when that was counted. */
export const mayBeSurplus = (standIn: StandIn, found: MoneyAmount) =>
  !standIn.hadShift && Math.abs(addedBy(standIn) - found) <= found / 20

/**
 * Whether a cashier's drawer may lack what somebody else has paid, or has missed in it already. He is told so, and whoever may lower
 * it puts it right later.
 */
export function mayHaveLowered(standIn: StandIn, found: MoneyAmount): boolean {
  const added = addedBy(standIn)
  // What he paid during a shift of his own counts there.
  return added < 0 && (!standIn.hadShift || standIn.variance < 0) && explains(-added, found)
}

/**
 * The shift of whoever has counted the cash of this cashier in his own drawer, where just that is missing here: he had changed drawers,
 * and it counts in both.
 */
export function countedTwice(
  { openedAt, openedBy, closedAt: until = '9' }: Shift,
  found: MoneyAmount,
  journal: Journal,
  shifts: readonly Shift[],
): Shift | undefined {
  return shifts.find(({ openedAt: since, closedAt = '', sharedWith }) => {
    if (!sharedWith?.includes(openedBy) || closedAt <= openedAt || closedAt >= until) return false
    const from = since > openedAt ? since : openedAt
    return explains(netCash(entriesOfDrawer(journal, from, closedAt, openedBy)), found)
  })
}
