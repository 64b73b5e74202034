/** Cash that moves through the drawer of somebody else than its writer. */

import { LATE_DAYS } from '@/core/accounting/journal/lateCash'
import type { Shift } from '@/core/money/shift'
import type { Attribution } from '@/core/records/record'
import type { CapabilitySet } from '@/core/team/capabilities'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

/** One for each other user with an open drawer. For an earlier time, those that were open then. */
export function othersDrawers(shifts: readonly Shift[], uid: string | undefined, at?: IsoTime): Shift[] {
  const others = shifts.filter((shift) => shift.openedBy !== uid && !shift.repCash && wasOpen(shift, at))
  return [...new Map(others.map((shift) => [shift.openedBy, shift])).values()]
}

/** What was closed counts only where it follows the books: nothing else would come of choosing it. */
function wasOpen({ openedAt, closedAt, followsBooks }: Shift, at?: IsoTime): boolean {
  if (!at) return !closedAt
  return openedAt <= at && (!closedAt || (followsBooks === true && at <= closedAt))
}

export const DRAWER_NAMED = 'حدّد غيرك الدرج الذي يُحسب فيه، فاطلب حذفه أو استعادته من المالك أو المدير'

export type DrawerOffered = Pick<Shift, 'openedBy' | 'openedByName'> & {
  /** Of a closed one: what was over there, or below zero missing. */
  readonly difference?: MoneyAmount
}

/**
 * The same, and the closed ones of others that differed, until their cashiers open the next: what somebody writes now may have been in
 * one of them.
 */
export function drawersOffered(
  shifts: readonly Shift[],
  uid: string | undefined,
  at?: IsoTime,
): DrawerOffered[] {
  const now = at ?? isoTime()
  const since = isoTime(Date.parse(now) - LATE_DAYS * DAY_MS)
  const drawers = shifts.filter(({ openedAt, repCash }) => !repCash && openedAt <= now)
  const differing = drawers.filter((shift) => {
    const { openedBy, closedAt = '', variance, followsBooks } = shift
    const isLast = !drawers.some((other) => other.openedBy === openedBy && other.openedAt > shift.openedAt)
    return openedBy !== uid && isLast && followsBooks && variance && closedAt > since && closedAt <= now
  })
  return [
    ...othersDrawers(shifts, uid, at).map(({ openedBy, openedByName }) => ({ openedBy, openedByName })),
    ...differing.map(({ openedBy, openedByName, variance: difference }) => ({
      openedBy,
      openedByName,
      difference,
    })),
  ]
}

type MovingCash = Pick<Attribution, 'createdBy'> & { readonly drawerOf?: string }

/**
 * Why somebody may neither delete these records nor put them back, or null. Only who may adjust accounts writes down whose
 * drawer it was, so the server would refuse a cashier his own record when it comes back. Another's returns as it was.
 */
export function namedDrawerProblem(
  records: readonly MovingCash[],
  uid: string | undefined,
  can: CapabilitySet | undefined,
): string | null {
  const isStuck = ({ drawerOf, createdBy = uid }: MovingCash) => drawerOf && createdBy === uid
  return can && !can.adjustAccounts && records.some(isStuck) ? DRAWER_NAMED : null
}
