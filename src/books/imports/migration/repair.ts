/**
 * Turns old sales that were typed in as invoices into totals from before the books. Each invoice goes into the trash
 * in one batch with what it adds to those totals and to its customer's opening balance, so that a run which is cut
 * off leaves nobody owing more or less.
 */
import { startLongRun } from '@/books/frame/longRun'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { refuseUntilLoaded } from '@/books/imports/whenLoaded'
import { entriesOf } from '@/books/parties/deleteEntry'
import { invoiceDeletion } from '@/books/sales/deleteInvoice'
import { priorSaleRecord } from '@/core/imports/migration/priorSheet'
import { REPAIRED_SOURCE } from '@/core/imports/migration/priorWords'
import {
  COUNTED_ALREADY,
  type KeptInvoice,
  periodOf,
  planRepair,
  type RepairOptions,
  type RepairPlan,
  remainingOf,
  repairedPeriods,
} from '@/core/imports/migration/repairPlan'
import { importedLine } from '@/core/imports/partyWrites'
import type { ImportProgress } from '@/core/imports/plannedRows'
import { openingId, type PartyEntry } from '@/core/parties/partyEntry'
import { NO_ROWS } from '@/core/records/lists'
import { newImportMark } from '@/core/records/marks'
import { type ImportMark, type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { MigrationRepair } from '@/core/settings/areaSettings'
import type { CapabilitySet } from '@/core/team/capabilities'
import { preflightDeletes } from '@/core/trash/preflight'
import { BULK_REASON, bulkSummary } from '@/core/trash/runSummaries'
import { targetLabel } from '@/core/trash/targets'
import { newTrashGroup } from '@/core/trash/trashItem'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchMergeAt, batchPut } from '@/store/writes/batch'
import { requireUid, settingsDoc } from '@/store/writes/paths'
import { reasonOf } from '@/store/writes/refusalCode'
import { currentMigration, ensureMigration, saveMove } from './moveRecord'
import { setMigrationStart } from './startOfBooks'

/**
 * Names both the import mark and the trash group of a run.
 */
export const REPAIR_LABEL = 'تصحيح المبيعات المرحّلة'

/** What the plan reads, and what a deletion must find whole. */
// biome-ignore format: a list of short names
const READ_BY_PLAN = [
  'invoices', 'payments', 'priorSales', 'customers', 'entries', 'closings', 'settlements', 'stockMoves', 'catalog',
] as const

/**
 * An invoice is in kept when the plan left it out, and in failed when its own conversion threw.
 * The total counts returns as negative, and owed is what was moved into opening balances.
 */
export type RepairResult = {
  readonly converted: number
  readonly total: MoneyAmount
  readonly owed: MoneyAmount
  readonly kept: readonly KeptInvoice[]
  readonly failed: readonly { readonly label: string; readonly message: string }[]
}

/** What a run would do now. */
export function previewRepair(options: RepairOptions): RepairPlan {
  refuseUntilLoaded(...READ_BY_PLAN)
  return planRepair(getData(), options)
}

/**
 * Does all its refusing first, then converts one invoice at a time. From there on a failure costs
 * only the invoice concerned, and those already converted stay converted.
 */
export async function runRepair(
  options: RepairOptions,
  can: CapabilitySet,
  onProgress?: ImportProgress,
): Promise<RepairResult> {
  requireUid()
  refuseUnlessAllowed(can)
  const plan = previewRepair(options)
  refuseIf(plan.targets.length > 0 ? null : 'لا توجد فواتير يمكن تصحيحها.')
  // Both days can receive a changed opening balance: a new entry is dated on the start date, and
  // an existing one keeps its own date.
  await assertPeriodOpen(options.startDate, ...plan.openings.map(({ prior }) => prior?.date))
  const books = getData()
  // The record must exist before the first invoice, because noteRepair adds to it without giving
  // it a batch, and currentMigration ignores a record that has none.
  if (books.settings?.opening?.date === options.startDate) await ensureMigration()
  else await setMigrationStart(options.startDate)

  // The same permission and closing date apply here as to any deletion, and only what passes is
  // run.
  const { run } = preflightDeletes(books, plan.targets, {
    can,
    closedThrough: books.settings?.booksClosedThrough,
  })
  const repair = startRepair(options)
  const nextStep = startLongRun()
  const failed: { label: string; message: string }[] = []
  for (const [done, target] of run.entries()) {
    await nextStep()
    try {
      await repair.convert(target.id)
    } catch (error) {
      // The run goes on to the next invoice. The label comes from the books read before the run.
      const message = reasonOf(error, 'تعذّر حذفه، حاول مجددًا.')
      failed.push({ label: targetLabel(books, target), message })
    }
    onProgress?.(done + 1, run.length)
  }

  const { converted } = repair
  const targets = converted.map(({ id }) => ({ kind: 'invoice', id }) as const)
  // A single invoice gets no summary of the run.
  if (converted.length > 1) {
    recordAudit({ ...bulkSummary(books, { run: targets, skipped: [] }), docId: `bulk-${isoDay()}` })
  }
  // A sale of 20,000 and a return of 3,000 come to 17,000.
  const signed = ({ type, total }: InvoiceRecord) => (type === 'return' ? -total : total)
  return {
    converted: converted.length,
    total: sumOf(converted, signed),
    owed: repair.owed(),
    kept: plan.kept,
    failed,
  }
}

/** One run, from its first invoice to its last. */
function startRepair(options: RepairOptions) {
  // The run has a batch of its own, apart from the move's. By it refuseIfCounted recognises totals
  // this run has written, and noteRepair finds the run's line in the record.
  const mark = newImportMark(REPAIR_LABEL)
  const trash = newTrashGroup(REPAIR_LABEL, 'الانتقال من نظام قديم', true)
  const converted: InvoiceRecord[] = []
  // The invoices already converted, by the first day of their period. Together with converted and
  // owed it changes only after a write has succeeded.
  const byPeriod = new Map<IsoDay, readonly InvoiceRecord[]>()
  let owed = 0

  function convert(id: RecordId): Promise<void> {
    // The books are read inside the turn, so that the opening balance is increased from its
    // present amount and not from one another write has since replaced.
    return inTurn(async () => {
      const books = getData()
      const invoice = storedRow('invoices', id)
      // What was paid is in the totals that take its place.
      const goesLater = () => true
      const deletion = await invoiceDeletion(id, { trash, auditReason: BULK_REASON, goesLater })
      // An invoice that is gone by now counts neither as converted nor as failed.
      if (!invoice || !deletion) return
      const start = periodOf(invoice.date, options.fold).date
      // The period is totalled again from all its invoices so far, and the record replaced. For
      // 20,000 and then 5,000 on one day it holds 20,000 first and 25,000 after.
      const ofPeriod = [...(byPeriod.get(start) ?? NO_ROWS), invoice]
      const totals = repairedPeriods(ofPeriod, options.fold)
      // Without a customer there is no opening balance to carry a debt, so nothing is moved.
      const owing = invoice.customerId ? remainingOf(books, invoice) : 0
      for (const { id: period } of totals) refuseIfCounted(period, mark)

      // Everything below is written together or not at all. Split up, a customer could lose the
      // invoice without gaining the debt, or owe it twice.
      await together((writes) => {
        deletion(writes)
        for (const row of totals) {
          const record = priorSaleRecord(row, REPAIRED_SOURCE, mark.at, mark, storedRow('priorSales', row.id))
          batchPut(writes, 'priorSales', record)
        }
        if (owing) batchPut(writes, 'entries', openingWithDebt(invoice, owing, mark, options.startDate))
        // The count includes the invoice being written, which joins the list only after the write.
        noteRepair(writes, { ...mark, trashGroup: trash.groupId, invoices: converted.length + 1 })
      })
      converted.push(invoice)
      byPeriod.set(start, ofPeriod)
      owed += owing
    })
  }

  // The sum is handed out as a function because a plain value would stay at the 0 of the start.
  return { converted, convert, owed: () => owed }
}

/** Another phone may have brought the totals of this period in meanwhile. */
function refuseIfCounted(periodId: RecordId, { batch }: ImportMark): void {
  const stored = storedRow('priorSales', periodId)
  // A total without an import mark is refused as well. One from this run passes, or the second
  // invoice of a day could never be added.
  if (stored && stored.imported?.batch !== batch) throw new LedgerRefusal(COUNTED_ALREADY)
}

function openingWithDebt(
  { customerId: partyId = '' }: InvoiceRecord,
  owing: MoneyAmount,
  mark: ImportMark,
  startDate: IsoDay,
): PartyEntry {
  // An existing opening keeps its id, date and time of creation, and only grows: 100,000 with
  // 12,000 owing becomes 112,000. Without one, a new entry starts from 0 on the start date.
  const stored = entriesOf('customer', partyId).find(({ kind }) => kind === 'opening')
  return withoutAbsent({
    ...stored,
    id: stored?.id ?? openingId({ party: 'customer', partyId }),
    party: 'customer',
    partyId,
    kind: 'opening',
    amount: (stored?.amount ?? 0) + owing,
    date: stored?.date ?? startDate,
    createdAt: stored?.createdAt ?? mark.at,
    imported: importedLine(mark, stored),
  })
}

/** So that also a run which is cut off can be taken back. */
function noteRepair(writes: WriteBatch, { batch, trashGroup, at, invoices }: MigrationRepair): void {
  // The list is written whole, so the lines of other runs are carried along, and this run's
  // earlier line gives way to the one with the higher count.
  const others = (currentMigration()?.repairs ?? NO_ROWS).filter((repair) => repair.batch !== batch)
  const repairs = [...others, { batch, trashGroup, at, invoices }]
  batchMergeAt(writes, settingsDoc(), { migration: { repairs, done: { priorSales: at } }, key: 'app' })
}

/** `count` is how many invoices want repair now. The offer returns when there are more. */
export function dismissRepair(count: number): Promise<void> {
  // Goes through saveMove, which starts a record where there is none yet.
  return saveMove({ repairDismissed: count })
}

/**
 * Both rights are needed, since a run changes the settings as well as deleting invoices.
 */
export function refuseUnlessAllowed({ manageSettings, deleteDocuments }: CapabilitySet): void {
  refuseIf(manageSettings && deleteDocuments ? null : 'التصحيح لصاحب النشاط أو الشريك أو المدير.')
}
