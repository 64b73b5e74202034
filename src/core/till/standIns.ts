/** Somebody stands in at noon, and sells out of the drawer that another has open. */
import { cashMoved } from '@/core/accounting/journal/cashMoved'
import { explains } from '@/core/accounting/journal/drawerCounts'
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { movedMeanwhile } from '@/core/accounting/journal/sharedDrawer'
import type { Shift } from '@/core/money/shift'
import { groupBy } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'

export type StandIn = {
  readonly uid: string
  readonly takings: MoneyAmount
  readonly paidOut: MoneyAmount
  /** He had a shift of his own meanwhile. */
  readonly hadShift: boolean
}

/** Who else has moved cash while a drawer was open. */
export function standInsOf(shift: Shift, journal: Journal, shifts: readonly Shift[]): StandIn[] {
  const { openedAt, closedAt: until = '9' } = shift
  const hadShift = (uid: string) =>
    shifts.some(
      (other) =>
        other.openedBy === uid &&
        !other.repCash &&
        other.openedAt < until &&
        (!other.closedAt || other.closedAt > openedAt),
    )
  return [...groupBy(movedMeanwhile(journal, shift, shifts), ({ by }) => by)].flatMap(([uid, entries]) => {
    const { takings, paidOut } = cashMoved(entries)
    return uid && takings !== paidOut ? { uid, takings, paidOut, hadShift: hadShift(uid) } : []
  })
}

/** Whether his cash may have been in a drawer in which so much was found over, or below zero missing. */
export function mayHaveShared(
  { takings, paidOut, hadShift }: StandIn,
  found: MoneyAmount,
  mayLower: boolean,
): boolean {
  // Whoever had no shift counts his cash nowhere else, and may have kept it: he is named also where all seems to agree.
  if (takings > paidOut) return found !== 0 || !hadShift
  // A cashier could hide his own shortage with what others have paid out of their pockets.
  return mayLower && found !== 0
}

/** Whether a cashier's drawer may lack what somebody else has paid. He is told so, and whoever may lower it puts it right later. */
export const mayHavePaid = ({ takings, paidOut, hadShift }: StandIn, found: MoneyAmount): boolean =>
  !hadShift && paidOut > takings && explains(paidOut - takings, found)
