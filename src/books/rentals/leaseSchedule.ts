/** A lease's rent schedule: its row among the recurring invoices, under the lease's own id. */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type Lease, unitTitle } from '@/core/rentals/leases'
import { billedMonths, leaseRhythm, nextLeaseBill, rentLine } from '@/core/rentals/rentPeriods'
import { LEASE_HOLD, type RecurringInvoice } from '@/core/sales/recurring'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'

type RunState = Partial<Pick<RecurringInvoice, 'nextRunOn' | 'lastRunOn' | 'lastInvoiceId'>>

export function leaseById(id: RecordId): Lease {
  const lease = storedRow('leases', id)
  if (!lease) throw new LedgerRefusal('عقد الإيجار هذا غير موجود.')
  return lease
}

/** What is let, as bills and notes name it. */
export function leaseTitle({ unitId, propertyId }: Pick<Lease, 'unitId' | 'propertyId'>): string {
  return unitTitle(storedRow('units', unitId), storedRow('properties', propertyId))
}

export function leaseNote(lease: Lease): string {
  return `عقد إيجار ${leaseTitle(lease)}`
}

/** Points the row at the next period to bill, or lets it rest when none is left. */
export function syncLeaseSchedule(lease: Lease, run: RunState = {}): Promise<void> {
  return inTurn(() => together((writes) => batchPut(writes, 'recurring', leaseScheduleRow(lease, run))))
}

/** The row as it is to stand, for an operation that has more to write. */
export function leaseScheduleRow(lease: Lease, run: RunState = {}): RecurringInvoice {
  const stored = storedRow('recurring', lease.id)
  const schedule = { ...stored, ...withoutAbsent(run) }
  const nextRunOn = schedule.nextRunOn ?? lease.firstBillOn
  const { lastInvoiceId } = schedule
  const period = nextLeaseBill(
    lease,
    { nextRunOn, lastInvoiceId },
    billedMonths(lease.id, getData().invoices),
  )
  const runsOn = period?.start ?? nextRunOn
  const { cadence, dayOfMonth, month, everyMonths } = leaseRhythm(lease)

  return withoutAbsent({
    ...schedule,
    id: lease.id,
    customerId: lease.customerId,
    customerName: lease.customerName,
    customerPhone: lease.customerPhone,
    cadence,
    dayOfMonth,
    month,
    everyMonths,
    everyWeeks: undefined,
    lines: period ? [rentLine(period, leaseTitle(lease))] : (stored?.lines ?? NO_ROWS),
    note: leaseNote(lease),
    active: period !== null,
    nextRunOn: runsOn,
    claimedOn: runsOn,
    claimedBy: LEASE_HOLD,
    createdAt: stored?.createdAt ?? isoTime(),
  })
}
