import type { LeaseInput } from '@/books/rentals/leases'
import { type LeasePeriod, leasePeriods } from '@/core/rentals/rentPeriods'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'

/** What a new lease will bill: at once for the periods that have begun, and next. */
export function firstBills(input: LeaseInput, today: IsoDay) {
  const { startOn, firstBillOn = startOn } = input
  const periods = leasePeriods({ ...input, rentFrom: startOn }).filter(({ start }) => start >= firstBillOn)
  const due = periods.filter(({ start }) => start <= today)
  const next: LeasePeriod | undefined = periods[due.length]
  return { due: due.length, first: due[0], dueAmount: sumOf(due, ({ amount }) => amount), next }
}
