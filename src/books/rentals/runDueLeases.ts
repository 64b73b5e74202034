/** Issues the rent bills that have fallen due: unlike a recurring invoice, one for every period that was missed. */

import {
  billedSaleOf,
  billId,
  claimRun,
  knowsWhatWasBilled,
  mendClaim,
  type Run,
  type RunResult,
  runsAreOff,
  withRow,
} from '@/books/frame/runs'
import { pinBusiness } from '@/books/frame/turns'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { Lease } from '@/core/rentals/leases'
import { type LeaseRunPlan, leaseRunPlan, type PlannedRentBill } from '@/core/rentals/rentPeriods'
import { LEASE_HOLD, leaseHoldPatch, type RecurringInvoice, RHYTHM_HOLD } from '@/core/sales/recurring'
import { type IsoDay, isoDay } from '@/core/values/days'
import { anyDayLockProblem } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { currentUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { leaseNote, leaseTitle, syncLeaseSchedule } from './leaseSchedule'

export async function runDueLeases(day: IsoDay = isoDay(), closedThrough?: IsoDay): Promise<RunResult> {
  const result: RunResult = { created: [], skipped: [] }
  if (runsAreOff() || !knowsWhatWasBilled()) return result

  for (const { id } of getData().leases ?? NO_ROWS) {
    await withRow(id, (row) => runLease(row, { day, closedThrough, result }))
  }
  return result
}

async function runLease(row: RecurringInvoice, run: Run): Promise<void> {
  const lease = storedRow('leases', row.id)
  if (!lease || isClaimedByAnother(row)) return
  await mendClaim(row.id, leaseHoldPatch(row))
  if (!row.active || row.nextRunOn > run.day) return

  const plan = leaseRunPlan(lease, row, leaseTitle(lease), run.day)
  if (plan.bills.length > 0) await billLease(lease, row, plan, run)
  else if (plan.done) await syncLeaseSchedule(lease, { nextRunOn: plan.nextRunOn })
}

/** The user's own claim stops nothing: this app is not running the row, so a run that died has left it. */
function isClaimedByAnother({ claimedOn, claimedBy, nextRunOn }: RecurringInvoice): boolean {
  return claimedOn === nextRunOn && ![undefined, LEASE_HOLD, RHYTHM_HOLD, currentUid()].includes(claimedBy)
}

async function billLease(
  lease: Lease,
  row: RecurringInvoice,
  { bills, nextRunOn }: LeaseRunPlan,
  { day, closedThrough, result }: Run,
): Promise<void> {
  const { id, customerName } = lease
  const billed = new Map(bills.map(({ date }) => [date, billedSaleOf(id, date)]))
  const unbilledDays = bills.map(({ date }) => date).filter((date) => !billed.get(date))
  const problem = anyDayLockProblem(unbilledDays, closedThrough)
  if (problem) {
    result.skipped.push({ id, customerName, reason: problem })
    return
  }

  const assertSameBusiness = pinBusiness()
  try {
    await claimRun(row)
    let lastInvoiceId: RecordId | undefined
    for (const bill of bills) {
      assertSameBusiness()
      lastInvoiceId = billed.get(bill.date) ?? (await saveInvoice(rentBill(lease, bill)))
      if (!billed.get(bill.date)) result.created.push({ id, invoiceId: lastInvoiceId, customerName })
    }
    assertSameBusiness()
    await syncLeaseSchedule(lease, { nextRunOn, lastRunOn: day, lastInvoiceId })
  } catch (error) {
    await mendClaim(id, { claimedOn: row.nextRunOn, claimedBy: LEASE_HOLD })
    result.skipped.push({ id, customerName, reason: reasonOf(error, 'تعذّر إصدار فاتورة الإيجار.') })
  }
}

function rentBill(lease: Lease, { date, dueDate, line }: PlannedRentBill): InvoiceInput {
  return {
    id: billId(lease.id, date),
    type: 'sale',
    customerId: lease.customerId,
    customerName: lease.customerName,
    customerPhone: lease.customerPhone,
    date,
    dueDate,
    items: [line],
    discount: { mode: 'amount', value: 0 },
    paymentType: 'credit',
    notes: leaseNote(lease),
    recurringId: lease.id,
    source: 'recurring',
  }
}
