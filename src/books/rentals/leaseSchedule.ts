/** A lease's rent schedule: its row among the recurring invoices, under the lease's own id. */
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { type Lease, unitTitle } from '@/core/rentals/leases'
import { leaseRhythm, nextLeaseBill, rentLine } from '@/core/rentals/rentPeriods'
import { LEASE_HOLD, type RecurringInvoice } from '@/core/sales/recurring'
import { isoTime } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'
import { putDoc } from '@/store/writes/primitives'

type RunState = Partial<Pick<RecurringInvoice, 'nextRunOn' | 'lastRunOn' | 'lastInvoiceId'>>

/** What is let, as bills and notes name it. */
export function leaseTitle({ unitId, propertyId }: Pick<Lease, 'unitId' | 'propertyId'>): string {
  return unitTitle(storedRow('units', unitId), storedRow('properties', propertyId))
}

export function leaseNote(lease: Lease): string {
  return `عقد إيجار ${leaseTitle(lease)}`
}

/** Points the row at the next period to bill, or lets it rest when none is left. */
export async function syncLeaseSchedule(lease: Lease, run: RunState = {}): Promise<void> {
  await putDoc('recurring', leaseScheduleRow(lease, run))
}

/** The row as it is to stand, for an operation that has more to write. */
export function leaseScheduleRow(lease: Lease, run: RunState = {}): RecurringInvoice {
  const stored = storedRow('recurring', lease.id)
  const billedUpTo = stored && stored.nextRunOn > lease.firstBillOn ? stored.nextRunOn : lease.firstBillOn
  const anchor = run.nextRunOn ?? billedUpTo
  const period = nextLeaseBill(lease, { nextRunOn: anchor })
  const nextRunOn = period?.start ?? anchor
  const { cadence, dayOfMonth, month, everyMonths } = leaseRhythm(lease)

  return withoutAbsent({
    ...stored,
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
    nextRunOn,
    claimedOn: nextRunOn,
    claimedBy: LEASE_HOLD,
    lastRunOn: run.lastRunOn ?? stored?.lastRunOn,
    lastInvoiceId: run.lastInvoiceId ?? stored?.lastInvoiceId,
    createdAt: stored?.createdAt ?? isoTime(),
  })
}
