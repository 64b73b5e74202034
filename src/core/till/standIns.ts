/** Somebody stands in at noon, and sells out of the drawer that another has open. */
import { cashMoved } from '@/core/accounting/journal/cashMoved'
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

/**
 * Who else may have moved cash through a drawer while it was open. Only whoever `mayLower` what it should hold is asked about what others
 * have paid.
 */
export function standInsOf(
  shift: Shift,
  journal: Journal,
  shifts: readonly Shift[],
  mayLower: boolean,
): StandIn[] {
  const { openedAt, closedAt: until = '9' } = shift
  const hadShift = (uid: string) =>
    shifts.some(
      (other) =>
        other.openedBy === uid &&
        !other.repCash &&
        other.openedAt < until &&
        (!other.closedAt || other.closedAt > openedAt),
    )
  const moved = movedMeanwhile(journal, shift, shifts).filter(({ source }) => source !== 'transfer')
  return [...groupBy(moved, ({ by }) => by)].flatMap(([uid, entries]) => {
    const { takings, paidOut } = cashMoved(entries)
    const isAsked = takings > paidOut || (mayLower && takings !== paidOut)
    return uid && isAsked ? { uid, takings, paidOut, hadShift: hadShift(uid) } : []
  })
}
