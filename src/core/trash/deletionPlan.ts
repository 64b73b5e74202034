/** Every write that a set of deletions makes, as data, for callers that cannot run the app's own operations. */
import { activityLabel } from '@/core/activity/labels'
import { invoiceSnapshot, paymentSnapshot } from '@/core/activity/snapshots'
import type { Books, CollectionName, RecordOf } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { AccountClosing } from '@/core/parties/closing'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { type MoneyRecord, voucherVoidsOf } from '@/core/parties/voucherNumbers'
import { byId } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { type VoidedPaper, type VoidRecord, voidOfDocument } from '@/core/sales/documentNumbers'
import { DOC_TYPE_LABEL, type InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { StockMove } from '@/core/stock/stockMove'
import { roundQty } from '@/core/values/units'
import {
  chequeClearedBy,
  creditSpentBy,
  entriesOfCustomer,
  exchangeDifferencesOf,
  movesOfInvoice,
  paymentsOfInvoice,
} from './companions'
import { type DeletionAuthor, deletionEvent, type UnsentAuditEvent } from './runSummaries'
import { type DeleteKind, type DeleteTarget, KIND_LABEL, type RecordOfKind, recordOfKind } from './targets'
import { buildTrashItem, type TrashItem, type TrashPayload } from './trashItem'

type Delete = { readonly coll: CollectionName; readonly id: RecordId }

type Merge = Delete & { readonly patch: object; readonly unset?: readonly string[] }

type Create =
  { readonly coll: 'trail'; readonly row: TrailEntry } | { readonly coll: 'voids'; readonly row: VoidRecord }

type Writes = {
  readonly deletes: Delete[]
  readonly merges: Merge[]
  readonly creates: Create[]
  readonly audits: UnsentAuditEvent[]
}

export type DeletionPlan = Writes & {
  readonly target: DeleteTarget
  readonly label: string
  readonly trash: TrashItem
}

type PlanOptions = DeletionAuthor & { readonly groupId?: RecordId; readonly groupLabel?: string }

/** One target's writes while they are gathered. `planned` and `stock` carry over from target to target. */
type Planning = Writes & {
  readonly books: Books
  readonly options: PlanOptions
  readonly planned: Set<RecordId>
  readonly stock: Map<RecordId, number>
}

const PLANNERS: {
  readonly [Kind in DeleteKind]?: (planning: Planning, record: RecordOfKind<Kind>) => TrashPayload
} = {
  closing: planClosing,
  invoice: planInvoice,
  payment: planPayment,
  entry: planEntry,
  expense: planExpense,
  customer: planCustomer,
}

/** The targets are a preflight's `run`. One whose record is gone, or goes with an earlier one, has no plan. */
export function planDeletionWrites(
  books: Books,
  targets: readonly DeleteTarget[],
  options: PlanOptions,
): DeletionPlan[] {
  const shared = { books, options, planned: new Set<RecordId>(), stock: new Map<RecordId, number>() }
  return targets.flatMap((target) => {
    const writes: Writes = { deletes: [], merges: [], creates: [], audits: [] }
    const payload = planTarget({ ...shared, ...writes }, target.kind, target.id)
    if (!payload) return []
    const groupId = options.groupId ?? options.newId()
    const trash = buildTrashItem(books, target, payload, { ...options, groupId, deletedAt: options.nowIso })
    return { target, label: trash.label, ...writes, trash }
  })
}

function planTarget<Kind extends DeleteKind>(planning: Planning, kind: Kind, id: RecordId) {
  const record = recordOfKind(planning.books, kind, id)
  return record && !planning.planned.has(id) ? PLANNERS[kind]?.(planning, record) : undefined
}

function planClosing(planning: Planning, closing: AccountClosing): TrashPayload {
  removeWithTrail(planning, 'closings', closing)
  return { kind: 'closing', closing }
}

function planInvoice(planning: Planning, invoice: InvoiceRecord): TrashPayload {
  const moves = movesOfInvoice(planning.books, invoice.id)
  const payments = paymentsOfInvoice(planning.books, invoice.id)
  const entries = creditSpentBy(planning.books, payments)
  takeBackStock(planning, moves)
  remove(planning, 'stockMoves', moves)
  remove(planning, 'payments', payments)
  remove(planning, 'entries', entries)
  reopenCheques(planning, payments)
  remove(planning, 'invoices', [invoice])

  addVoid(planning, voidOfDocument(invoice))
  const label = `${DOC_TYPE_LABEL[invoice.type ?? 'sale']} #${invoice.number}`
  const subject = { coll: 'invoices', docId: invoice.id, label, amount: invoice.total }
  planning.audits.push(deletionEvent({ ...subject, before: invoiceSnapshot(invoice) }, planning.options))
  return { kind: 'invoice', invoice, payments, moves, entries }
}

function planPayment(planning: Planning, payment: Payment): TrashPayload {
  const entries = creditSpentBy(planning.books, [payment])
  removeWithTrail(planning, 'payments', payment)
  const subject = { coll: 'payments', docId: payment.id, label: KIND_LABEL.payment, amount: payment.amount }
  planning.audits.push(deletionEvent({ ...subject, before: paymentSnapshot(payment) }, planning.options))
  voidVouchers(planning, payment)
  reopenCheques(planning, [payment])
  remove(planning, 'entries', entries)
  return { kind: 'payment', payment, entries }
}

function planEntry(planning: Planning, entry: PartyEntry): TrashPayload {
  removeWithTrail(planning, 'entries', entry)
  voidVouchers(planning, entry)
  reopenCheques(planning, [entry])
  return { kind: 'entry', entry }
}

function planExpense(planning: Planning, expense: Expense): TrashPayload {
  const entries = exchangeDifferencesOf(planning.books, expense.id)
  removeWithTrail(planning, 'expenses', expense)
  voidVouchers(planning, expense)
  remove(planning, 'entries', entries)
  reopenCheques(planning, [expense])
  return { kind: 'expense', expense, entries }
}

function planCustomer(planning: Planning, customer: CustomerRecord): TrashPayload {
  const entries = entriesOfCustomer(planning.books, customer.id).filter(({ id }) => !planning.planned.has(id))
  remove(planning, 'entries', entries)
  reopenCheques(planning, entries)
  removeWithTrail(planning, 'customers', customer)
  return { kind: 'customer', customer, entries }
}

type Identified = { readonly id: RecordId }

function remove({ deletes, planned }: Planning, coll: CollectionName, rows: readonly Identified[]): void {
  for (const { id } of rows) {
    if (!planned.has(id)) deletes.push({ coll, id })
    planned.add(id)
  }
}

function removeWithTrail<Name extends CollectionName>(
  planning: Planning,
  coll: Name,
  record: RecordOf<Name>,
): void {
  remove(planning, coll, [record])
  const { newId, nowIso, by, byName } = planning.options
  const { label } = activityLabel(coll, record, planning.books)
  const row: TrailEntry = {
    id: newId(),
    at: nowIso,
    by,
    byName,
    action: 'delete',
    coll,
    docId: record.id,
    label,
  }
  planning.creates.push({ coll: 'trail', row: withoutAbsent(row) })
}

function takeBackStock({ books, stock, merges }: Planning, moves: readonly StockMove[]): void {
  const touched = new Set<RecordId>()
  for (const { productId, qty } of moves) {
    const product = byId(books.catalog).get(productId)
    if (!product) continue
    stock.set(productId, roundQty((stock.get(productId) ?? product.stock) - qty))
    touched.add(productId)
  }
  for (const id of touched) merges.push({ coll: 'catalog', id, patch: { stock: stock.get(id) } })
}

function reopenCheques({ books, merges }: Planning, records: readonly Identified[]): void {
  for (const { id } of records.flatMap((record) => chequeClearedBy(books, record.id) ?? [])) {
    merges.push({ coll: 'cheques', id, patch: { status: 'pending' }, unset: ['clearedAt', 'paymentId'] })
  }
}

function voidVouchers(planning: Planning, record: MoneyRecord): void {
  for (const paper of voucherVoidsOf(planning.books, record, (id) => planning.planned.has(id))) {
    addVoid(planning, paper)
  }
}

function addVoid({ creates, options }: Planning, paper: VoidedPaper): void {
  const row = { id: options.newId(), ...paper, deletedAt: options.nowIso, deletedBy: options.by }
  creates.push({ coll: 'voids', row })
}
