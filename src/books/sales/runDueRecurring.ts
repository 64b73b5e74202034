/** Issues the recurring invoices whose day has come. Calls may overlap, and a failure never escapes one. */

import {
  billedDaysOf,
  claimRun,
  mendClaim,
  type Run,
  type RunResult,
  runsAreOff,
  whenInvoicesLoaded,
  withRow,
} from '@/books/frame/runs'
import { getSettings } from '@/books/frame/settings'
import type { RecordId } from '@/core/records/record'
import {
  dueSchedules,
  healHolds,
  holdPatch,
  priceLines,
  type RecurringInvoice,
  RHYTHM_HOLD,
  type RunClaim,
  runProblem,
} from '@/core/sales/recurring'
import { isLongRhythm, nextRunAfter } from '@/core/sales/rhythm'
import { type IsoDay, isoDay } from '@/core/values/days'
import { messageOf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { saveInvoice } from './saveInvoice'

/** A row that fell due several times while the app stayed shut issues one sale, dated on the oldest of them. */
export async function runDueRecurring(day: IsoDay = isoDay()): Promise<RunResult> {
  const result: RunResult = { created: [], skipped: [] }
  if (runsAreOff()) return result
  requireUid()
  const { booksClosedThrough: closedThrough } = await getSettings()
  if (!(await whenInvoicesLoaded())) return result

  for (const { id } of healHolds(ordinaryRows())) await withRow(id, healHold)
  for (const { id } of dueAmong(ordinaryRows(), day)) {
    await withRow(id, (row) => runRow(row, { day, closedThrough, result }))
  }
  return result
}

/** A lease bills its own row. */
function ordinaryRows(): RecurringInvoice[] {
  return getData().recurring?.filter(({ id }) => !storedRow('leases', id)) ?? []
}

async function healHold(row: RecurringInvoice): Promise<void> {
  if (row.claimedOn !== row.nextRunOn) await mendClaim(row.id, holdPatch(row))
}

/** The user's own claim stops nothing: where this app is not running the row, a run that died has left it. */
function dueAmong(rows: readonly RecurringInvoice[], day: IsoDay): RecurringInvoice[] {
  const uid = requireUid()
  return dueSchedules(
    rows.map((row) => (row.claimedBy === uid ? { ...row, claimedOn: undefined } : row)),
    day,
  )
}

async function runRow(row: RecurringInvoice, { day, closedThrough, result }: Run): Promise<void> {
  // An overlapping run may have issued it while this one was at the rows before it.
  if (dueAmong([row], day).length === 0) return
  const { id, customerName } = row
  const billedId = billedDaysOf(id).get(row.nextRunOn)
  const problem = billedId ? null : runProblem(row, closedThrough)
  if (problem) {
    result.skipped.push({ id, customerName, reason: problem })
    return
  }

  try {
    await claimRun(row)
    const invoiceId = billedId ?? (await issueSale(row))
    await moveOn(row, day, invoiceId)
    if (!billedId) result.created.push({ id, invoiceId, customerName })
  } catch (error) {
    await mendClaim(id, claimBetweenRuns(row, row.nextRunOn))
    result.skipped.push({ id, customerName, reason: messageOf(error, 'تعذّر إنشاء الفاتورة الدورية.') })
  }
}

function issueSale(row: RecurringInvoice): Promise<RecordId> {
  return saveInvoice({
    type: 'sale',
    customerId: row.customerId,
    customerName: row.customerName,
    customerPhone: row.customerPhone,
    date: row.nextRunOn,
    items: priceLines(row.lines, getData().catalog),
    discount: { mode: 'amount', value: 0 },
    paymentType: 'credit',
    notes: row.note,
    recurringId: row.id,
    source: 'recurring',
  })
}

function moveOn(row: RecurringInvoice, lastRunOn: IsoDay, lastInvoiceId: RecordId): Promise<void> {
  const nextRunOn = nextRunAfter(row, lastRunOn)
  const claim = claimBetweenRuns(row, nextRunOn)
  return mergeDoc(userDoc('recurring', row.id), { nextRunOn, lastRunOn, lastInvoiceId, ...claim })
}

function claimBetweenRuns(row: RecurringInvoice, nextRunOn: IsoDay): RunClaim {
  return isLongRhythm(row)
    ? { claimedOn: nextRunOn, claimedBy: RHYTHM_HOLD }
    : { claimedOn: undefined, claimedBy: undefined }
}
