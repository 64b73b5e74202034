/** Issues the recurring invoices whose day has come. Calls may overlap, and a failure never escapes one. */

import {
  billedSaleOf,
  claimRun,
  knowsWhatWasBilled,
  mendClaim,
  type Run,
  type RunResult,
  runsAreOff,
  withRow,
} from '@/books/frame/runs'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn, pinBusiness } from '@/books/frame/turns'
import type { RecordId } from '@/core/records/record'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import {
  afterWrongClock,
  billId,
  dueSchedules,
  healHolds,
  holdPatch,
  isResting,
  priceLines,
  type RecurringInvoice,
  RHYTHM_HOLD,
  type RunClaim,
  runAfterIssue,
  runProblem,
} from '@/core/sales/recurring'
import { isLongRhythm, nextRunAfter } from '@/core/sales/rhythm'
import type { BusinessSettings } from '@/core/settings/settings'
import { type IsoDay, isoDay } from '@/core/values/days'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { reasonOf } from '@/store/writes/refusalCode'
import type { InvoiceInput } from './invoiceRecord'
import { plannedInvoice } from './saveInvoice'

/**
 * A row that fell due several times while the app stayed shut issues one sale, dated on the oldest of them; one that
 * sells term after term issues them all.
 */
export async function runDueRecurring(day: IsoDay = isoDay()): Promise<RunResult> {
  const result: RunResult = { created: [], skipped: [] }
  if (runsAreOff() || !knowsWhatWasBilled() || !isServerFresh(['priceLists'])) return result
  requireUid()
  const { booksClosedThrough: closedThrough } = await getSettings()

  for (const { id } of ordinaryRows()) await withRow(id, (row) => healClock(row, day))
  for (const { id } of healHolds(ordinaryRows())) await withRow(id, healHold)
  for (const { id } of dueAmong(ordinaryRows(), day)) {
    let lastRun: IsoDay | undefined
    for (let next = nextRunOf(id); next && next !== lastRun; next = nextRunOf(id)) {
      lastRun = next
      await withRow(id, (row) => runRow(row, { day, closedThrough, result }))
    }
  }
  return result
}

function nextRunOf(id: RecordId): IsoDay | undefined {
  return storedRow('recurring', id)?.nextRunOn
}

/** A lease bills its own row. */
function ordinaryRows(): RecurringInvoice[] {
  return getData().recurring?.filter(({ id }) => !storedRow('leases', id)) ?? []
}

async function healClock(row: RecurringInvoice, day: IsoDay): Promise<void> {
  const healed = afterWrongClock(row, getData().invoices, day)
  const { nextRunOn, lastRunOn } = healed
  if (healed !== row)
    await mergeDoc(userDoc('recurring', row.id), { nextRunOn, lastRunOn, ...holdPatch(healed) })
}

async function healHold(row: RecurringInvoice): Promise<void> {
  if (row.claimedOn !== row.nextRunOn) await mendClaim(row.id, holdPatch(row))
}

/** The user's own claim stops nothing: where this app is not running the row, a run that died has left it. */
function dueAmong(rows: readonly RecurringInvoice[], day: IsoDay): RecurringInvoice[] {
  const uid = requireUid()
  const books = getData()
  return dueSchedules(
    rows
      .filter((row) => !isResting(row, books))
      .map((row) => (row.claimedBy === uid ? { ...row, claimedOn: undefined } : row)),
    day,
  )
}

async function runRow(row: RecurringInvoice, { day, closedThrough, result }: Run): Promise<void> {
  // An overlapping run may have issued it while this one was at the rows before it.
  if (dueAmong([row], day).length === 0) return
  const { id, customerName } = row
  const billedId = billedSaleOf(id, row.nextRunOn)
  const problem = billedId ? null : runProblem(row, closedThrough)
  if (problem) {
    result.skipped.push({ id, customerName, reason: problem })
    // Where none may be missed, the others wait with it.
    if (closedThrough && !row.everyRun) await passOverClosedRuns(row, day, closedThrough)
    return
  }

  const assertSameBusiness = pinBusiness()
  try {
    await claimRun(row)
    assertSameBusiness()
    const invoiceId = billedId ?? billId(id, row.nextRunOn)
    await billAndMoveOn(row, day, invoiceId, !billedId)
    if (!billedId) result.created.push({ id, invoiceId, customerName })
  } catch (error) {
    await mendClaim(id, claimBetweenRuns(row, row.nextRunOn))
    result.skipped.push({ id, customerName, reason: reasonOf(error, 'تعذّر إنشاء الفاتورة الدورية.') })
  }
}

/** A run of the closed period stays due until the next one after it, which is not to wait with it. */
async function passOverClosedRuns(row: RecurringInvoice, day: IsoDay, closedThrough: IsoDay): Promise<void> {
  const nextRunOn = nextRunAfter(row, closedThrough)
  if (nextRunOn > day) return
  await mergeDoc(userDoc('recurring', row.id), { nextRunOn, ...holdPatch({ ...row, nextRunOn }) })
}

/** The sale and the row's next day go together, so that none is billed and forgotten. */
function billAndMoveOn(
  row: RecurringInvoice,
  day: IsoDay,
  invoiceId: RecordId,
  isNew: boolean,
): Promise<void> {
  return inTurn(async () => {
    const sale = isNew ? await plannedInvoice(saleOf(row, invoiceId, await getSettings())) : undefined
    const nextRunOn = runAfterIssue(row, day)
    const claim = claimBetweenRuns(row, nextRunOn)
    await together((writes) => {
      sale?.write(writes)
      const fields = { nextRunOn, lastRunOn: day, lastInvoiceId: invoiceId, ...claim }
      batchMerge(writes, 'recurring', row.id, fields)
    })
  })
}

function saleOf(row: RecurringInvoice, id: RecordId, settings: BusinessSettings): InvoiceInput {
  return {
    id,
    type: 'sale',
    customerId: row.customerId,
    customerName: row.customerName,
    customerPhone: row.customerPhone,
    date: row.nextRunOn,
    items: priceLines(row, getData(), settings),
    discount: NO_DISCOUNT,
    taxRate: row.taxRate,
    paymentType: 'credit',
    dueByTerms: true,
    notes: row.note,
    recurringId: row.id,
    source: 'recurring',
  }
}

function claimBetweenRuns(row: RecurringInvoice, nextRunOn: IsoDay): RunClaim {
  return isLongRhythm(row)
    ? { claimedOn: nextRunOn, claimedBy: RHYTHM_HOLD }
    : { claimedOn: undefined, claimedBy: undefined }
}
