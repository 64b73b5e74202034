/** Issues the rent bills that have fallen due: unlike a recurring invoice, one for every period that was missed. */

import {
  claimRun,
  knowsWhatWasBilled,
  mendClaim,
  type Run,
  type RunResult,
  runsAreOff,
  withRow,
} from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn, pinBusiness } from '@/books/frame/turns'
import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { Lease } from '@/core/rentals/leases'
import {
  billedMonths,
  type LeaseRunPlan,
  leaseRunPlan,
  MAX_CATCH_UP,
  type PlannedRentBill,
} from '@/core/rentals/rentPeriods'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import {
  billId,
  LEASE_HOLD,
  leaseHoldPatch,
  type RecurringInvoice,
  RHYTHM_HOLD,
} from '@/core/sales/recurring'
import { type IsoDay, isoDay } from '@/core/values/days'
import { periodLockProblem } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { currentUid, requireUid } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { leaseNote, leaseScheduleRow, leaseTitle, syncLeaseSchedule } from './leaseSchedule'

/**
 * Goes through the leases one after another and gathers the outcome in one result. A refused bill
 * is listed under skipped with its reason, and the run goes on to the next lease.
 */
export async function runDueLeases(day: IsoDay = isoDay(), closedThrough?: IsoDay): Promise<RunResult> {
  const result: RunResult = { created: [], skipped: [] }
  // Unless it is known what was billed, a month could be billed again, so nothing is tried.
  if (runsAreOff() || !knowsWhatWasBilled()) return result

  for (const { id } of getData().leases ?? NO_ROWS) {
    await withRow(id, (row) => runLease(row, { day, closedThrough, result }))
  }
  return result
}

async function runLease(row: RecurringInvoice, run: Run): Promise<void> {
  const lease = storedRow('leases', row.id)
  if (!lease || isClaimedByAnother(row)) return
  // Done before the row is tested for being due, so that a resting or future row has its hold put
  // right as well.
  await mendClaim(row.id, leaseHoldPatch(row))
  if (!row.active || row.nextRunOn > run.day) return

  const { bills, nextRunOn, done } = plannedRent(lease, row, run.day)
  // With nothing to bill, the row is still moved on when its day has shifted, or laid to rest when
  // the lease has no period left.
  if (bills.length > 0) await billLease(lease, row, bills, run)
  else if (done || nextRunOn !== row.nextRunOn) await syncLeaseSchedule(lease, { nextRunOn })
}

/** The user's own claim stops nothing: this app is not running the row, so a run that died has left it. */
function isClaimedByAnother({ claimedOn, claimedBy, nextRunOn }: RecurringInvoice): boolean {
  // A claim counts only for the day the row now points at. One made for 10 January no longer
  // blocks a row that has moved on to 10 February.
  return claimedOn === nextRunOn && ![undefined, LEASE_HOLD, RHYTHM_HOLD, currentUid()].includes(claimedBy)
}

/**
 * The months already billed are read from the invoices and not from the row alone, so a bill whose
 * run never moved the row is not planned again.
 */
function plannedRent(lease: Lease, row: RecurringInvoice, day: IsoDay): LeaseRunPlan {
  return leaseRunPlan(lease, row, leaseTitle(lease), day, billedMonths(lease.id, getData().invoices))
}

/** Where the first of the months lies in a closed period, none is billed: the tenant would miss one for ever. */
async function billLease(
  { customerName }: Lease,
  row: RecurringInvoice,
  [first]: readonly PlannedRentBill[],
  { day, closedThrough, result }: Run,
): Promise<void> {
  const { id } = row
  // Tested before the claim is taken, so a refusal here leaves the row untouched.
  const problem = first && periodLockProblem(first.date, closedThrough)
  if (problem) {
    result.skipped.push({ id, customerName, reason: problem })
    return
  }

  // Pinned before the first wait and checked ahead of each bill, so that a run does not carry on
  // into another business opened meanwhile.
  const assertSameBusiness = pinBusiness()
  try {
    await claimRun(row)
    // Caps the bills of one run. The row already points at the next open period, so a later run
    // takes up the rest.
    for (let count = 0; count < MAX_CATCH_UP; count++) {
      assertSameBusiness()
      const invoiceId = await billNext(id, day)
      if (!invoiceId) break
      result.created.push({ id, invoiceId, customerName })
    }
  } catch (error) {
    // Bills issued before the error stay under created, so a lease can appear in both lists.
    result.skipped.push({ id, customerName, reason: reasonOf(error, 'تعذّر إصدار فاتورة الإيجار.') })
  } finally {
    // Read again because each bill has moved the row on. The one passed in still carries the old
    // day, and the hold must go on the present one.
    const left = storedRow('recurring', id)
    await mendClaim(id, left ? leaseHoldPatch(left) : null)
  }
}

/**
 * The bill and the row's next day go together, so that none is billed and forgotten. The lease is read anew for each:
 * it may have been ended meanwhile.
 */
function billNext(id: RecordId, day: IsoDay): Promise<RecordId | undefined> {
  // Each bill takes a turn of its own, which lets another operation, such as ending the lease,
  // come in between two bills.
  return inTurn(async () => {
    const [lease, row] = [storedRow('leases', id), storedRow('recurring', id)]
    if (!lease || !row) return undefined
    const { bills, nextRunOn } = plannedRent(lease, row, day)
    const [bill, next] = bills
    if (!bill) return undefined

    const { invoice, write } = await plannedInvoice(rentBill(lease, bill))
    // With 10 January and 10 February both due, billing January points the row at 10 February.
    // After the last due bill the plan's own next day is used.
    const runsOn = next?.date ?? nextRunOn
    const moved = leaseScheduleRow(lease, { nextRunOn: runsOn, lastRunOn: day, lastInvoiceId: invoice.id })
    await together((writes) => {
      write(writes)
      // While another bill is due, the row stays claimed by this user for its new day, so other
      // users' runs pass it by. After the last one it keeps the lease's own hold, which
      // leaseScheduleRow sets.
      batchPut(writes, 'recurring', next ? { ...moved, claimedBy: requireUid() } : moved)
    })
    return invoice.id
  })
}

/**
 * The id is made from the lease and the day, so the same period leads to the same id. The bill is
 * on credit: the rent is owed until the due date and no payment is recorded with it.
 */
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
    discount: NO_DISCOUNT,
    paymentType: 'credit',
    notes: leaseNote(lease),
    recurringId: lease.id,
    source: 'recurring',
  }
}
