/** Cash that moves through the drawer of somebody else than its writer. */

import type { Shift } from '@/core/money/shift'
import type { IsoTime } from '@/core/values/days'

/** One for each other user with an open drawer. For an earlier time, those that were open then. */
export function othersDrawers(shifts: readonly Shift[], uid: string | undefined, at?: IsoTime): Shift[] {
  const others = shifts.filter((shift) => shift.openedBy !== uid && wasOpen(shift, at))
  return [...new Map(others.map((shift) => [shift.openedBy, shift])).values()]
}

/** What was closed counts only where it follows the books: nothing else would come of choosing it. */
function wasOpen({ openedAt, closedAt, followsBooks }: Shift, at?: IsoTime): boolean {
  if (!at) return !closedAt
  return openedAt <= at && (!closedAt || (followsBooks === true && at <= closedAt))
}

/**
 * Who holds all cash of the business, if that is one other user: the only open drawer, which began with no less than
 * the last count had found. Where less was left in it, somebody keeps cash elsewhere too.
 */
export function holderOfAllCash(shifts: readonly Shift[], uid: string | undefined): string | undefined {
  const [drawer, second] = shifts.filter(({ closedAt }) => !closedAt)
  if (!drawer || second || drawer.openedBy === uid) return undefined
  let last: Shift | undefined
  for (const shift of shifts) {
    const { closedAt = '', repCash } = shift
    const isBefore = closedAt && closedAt <= drawer.openedAt && !repCash
    if (isBefore && closedAt > (last?.closedAt ?? '')) last = shift
  }
  return last?.counted && drawer.float >= last.counted ? drawer.openedBy : undefined
}
