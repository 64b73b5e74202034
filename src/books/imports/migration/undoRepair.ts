/**
 * Takes a repair of old sales back. Each invoice returns from the trash in one batch with what it had added to the
 * totals and to its customer's opening balance, so that a run which is cut off leaves nobody owing more or less.
 */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { type ImportUndoResult, previewImportUndo, undoImport } from '@/books/imports/undoImport'
import { entriesOf } from '@/books/parties/deleteEntry'
import { itemsOfGroup } from '@/books/trash/itemsOfGroup'
import { restoreTrash } from '@/books/trash/restoreTrash'
import type { TrashRunResult } from '@/books/trash/runs'
import { priorSaleRecord } from '@/core/imports/migration/priorSheet'
import { openingWithout, standsOver } from '@/core/imports/migration/repairedOpening'
import { periodOf, remainingAfter, repairedPeriods } from '@/core/imports/migration/repairPlan'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { priorSaleId } from '@/core/sales/priorSale'
import type { MigrationRepair } from '@/core/settings/areaSettings'
import type { CapabilitySet } from '@/core/team/capabilities'
import type { DeletedInvoice, TrashItem } from '@/core/trash/trashItem'
import { type IsoDay, startOfMonth } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge, batchMergeAt, batchPut } from '@/store/writes/batch'
import { requireUid, settingsDoc } from '@/store/writes/paths'
import { currentMigration } from './moveRecord'
import { REPAIR_LABEL, refuseUnlessAllowed } from './repair'

const LOST_FROM_BIN =
  'بعض فواتير هذا التصحيح ليست في «سلة المحذوفات»، فلا يمكن التراجع عنه. إن كنت بلا اتصال فحاول بعد عودته.'

type Converted = Pick<DeletedInvoice, 'invoice' | 'payments'>

/** Puts the invoices back in the place of their totals. What is refused stays in the bin, and counted in them. */
export async function undoRepair(
  repair: MigrationRepair,
  can: CapabilitySet,
): Promise<{ readonly records: ImportUndoResult; readonly invoices: TrashRunResult }> {
  requireUid()
  refuseUnlessAllowed(can)
  const [plan, items] = await Promise.all([previewImportUndo(repair.batch), itemsOfGroup(repair.trashGroup)])
  refuseIf(items.length < countNow(repair) ? LOST_FROM_BIN : null)
  const fixed = plan.kept.find(({ kind }) => kind === 'opening')
  refuseIf(
    fixed ? `لا يمكن التراجع عن هذا التصحيح: الرصيد الافتتاحي لـ «${fixed.name}» ${fixed.reason}.` : null,
  )

  await assertPeriodOpen(...openingDaysOf(items))

  const invoices = await restoreTrash(items, can, takingBack(repair, items))
  const records: ImportUndoResult =
    invoices.refused.length > 0
      ? { done: 0, kept: [], failed: [] }
      : await undoImport(repair.batch, REPAIR_LABEL)
  return { records, invoices }
}

/** The days of the balances that took over a debt, whoever has written over them since. */
function openingDaysOf(items: readonly TrashItem[]): readonly IsoDay[] {
  const owing = items.flatMap(({ payload }) =>
    payload.kind === 'invoice' && remainingAfter(payload.invoice, payload.payments ?? NO_ROWS) !== 0
      ? (payload.invoice.customerId ?? [])
      : [],
  )
  return [...new Set(owing)].flatMap((id) => openingOf(id)?.date ?? [])
}

function openingOf(customerId: RecordId): PartyEntry | undefined {
  return entriesOf('customer', customerId).find(({ kind }) => kind === 'opening')
}

/** An undo that was cut off has brought some back already, and one that came to its end has nothing left to do. */
function countNow({ batch, invoices }: MigrationRepair): number {
  const { repairs } = currentMigration() ?? {}
  return repairs ? (repairs.find((repair) => repair.batch === batch)?.invoices ?? 0) : invoices
}

/** What is written with each invoice that returns: the totals and the debts of those that are still converted. */
function takingBack(repair: MigrationRepair, items: readonly TrashItem[]) {
  const all = items.flatMap(({ payload }): readonly Converted[] =>
    payload.kind === 'invoice' ? [{ ...payload, payments: payload.payments ?? NO_ROWS }] : NO_ROWS,
  )
  const converted = new Map(all.map((each) => [each.invoice.id, each]))
  const byMonth = groupBy(all, ({ invoice }) => startOfMonth(invoice.date))
  const byCustomer = groupBy(all, ({ invoice }) => invoice.customerId)
  /** One that could not be written is still converted, so the books are asked and not this run. */
  const left = (those: readonly Converted[] = NO_ROWS, returning: RecordId) =>
    those.filter(({ invoice: { id } }) => id !== returning && !storedRow('invoices', id))

  return ({ docId }: TrashItem, writes: WriteBatch): void => {
    const returning = converted.get(docId)
    if (!returning) return
    const { invoice } = returning
    takeFromTotals(writes, invoice, left(byMonth.get(startOfMonth(invoice.date)), docId), repair)
    if (invoice.customerId) {
      const isLast = left(byCustomer.get(invoice.customerId), docId).length === 0
      takeFromOpening(writes, invoice.customerId, returning, isLast, repair)
    }
    noteReturn(writes, repair)
  }
}

function takeFromTotals(
  writes: WriteBatch,
  { date }: InvoiceRecord,
  others: readonly Converted[],
  { batch }: MigrationRepair,
): void {
  for (const fold of ['day', 'month']) {
    const { period, date: start } = periodOf(date, fold)
    const stored = storedRow('priorSales', priorSaleId(period, start))
    if (stored?.imported?.batch !== batch) continue
    const ofPeriod = others
      .map(({ invoice }) => invoice)
      .filter((invoice) => periodOf(invoice.date, fold).date === start)
    const [totals] = repairedPeriods(ofPeriod, fold)
    if (!totals) batchDelete(writes, 'priorSales', stored.id)
    else {
      const { source, createdAt = '' } = stored
      batchPut(writes, 'priorSales', priorSaleRecord(totals, source, createdAt, undefined, stored))
    }
  }
}

/** Whatever was written over the balance since, it takes off no more than the customer owes on the invoice again. */
function takeFromOpening(
  writes: WriteBatch,
  customerId: RecordId,
  { invoice, payments }: Converted,
  isLast: boolean,
  { batch }: MigrationRepair,
): void {
  const opening = openingOf(customerId)
  const owing = remainingAfter(invoice, payments)
  if (!opening || (owing === 0 && !standsOver(opening, batch))) return
  const left = openingWithout(opening, owing, batch, isLast)
  if (!left) {
    batchDelete(writes, 'entries', opening.id)
    return
  }
  batchPut(writes, 'entries', withoutAbsent({ ...opening, note: undefined, imported: undefined, ...left }))
  // A rewrite keeps the mark of an import unless it is taken off.
  if (opening.imported && !left.imported) {
    batchMerge(writes, 'entries', opening.id, { imported: undefined })
  }
}

/** The way back stays until the last of them has returned. */
function noteReturn(writes: WriteBatch, { batch, at }: MigrationRepair): void {
  const { repairs, done } = currentMigration() ?? {}
  if (!repairs) return
  const left = repairs.flatMap((repair) => {
    if (repair.batch !== batch) return repair
    return repair.invoices > 1 ? { ...repair, invoices: repair.invoices - 1 } : []
  })
  const isTakenBack = left.length < repairs.length && done?.priorSales === at
  const migration = { repairs: left, ...(isTakenBack && { done: { priorSales: '' } }) }
  batchMergeAt(writes, settingsDoc(), { migration, key: 'app' })
}
