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
