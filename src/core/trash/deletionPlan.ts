/** Every write that a set of deletions makes, as data, for callers that cannot run the app's own operations. */
import { activityLabel } from '@/core/activity/labels'
import { invoiceSnapshot, paymentSnapshot } from '@/core/activity/snapshots'
import type { Books, CollectionName, RecordOf } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { Cheque } from '@/core/money/cheques'
import type { AccountClosing } from '@/core/parties/closing'
import type { CustomerRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { type MoneyRecord, voucherVoidsOf } from '@/core/parties/voucherNumbers'
import { daysSettledBy } from '@/core/projects/settledDays'
import { addTo, byId } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type TrailEntry, tieBeforeDeletion } from '@/core/records/trail'
import { type VoidedPaper, type VoidRecord, voidId, voidOfDocument } from '@/core/sales/documentNumbers'
import { DOC_TYPE_LABEL, type InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import type { StockMove } from '@/core/stock/stockMove'
import { roundQty } from '@/core/values/units'
import {
  chequeBehind,
  creditPaidBeside,
  creditSpentBy,
  entriesOfCustomer,
  exchangeDifferencesOf,
  type MoneyRow,
  movesOfInvoice,
  paymentsOfInvoice,
  standingPartOf,
  waivedBackWith,
} from './companions'
import { type DeletionAuthor, deletionEvent, type UnsentAuditEvent } from './runSummaries'
import { asCredit, stayingPayments } from './stayingMoney'
import { type DeleteKind, type DeleteTarget, KIND_LABEL, type RecordOfKind, recordOfKind } from './targets'
import { buildTrashItem, type TrashItem, type TrashPayload } from './trashItem'

type Delete = { readonly coll: CollectionName; readonly id: RecordId }

/**
 * An empty `patch` goes with `add` where a field is only counted up or down, as the stock is.
 */
type Merge = Delete & {
  readonly patch: object
  readonly unset?: readonly string[]
  /** Added to what the fields hold, so that what other phones add meanwhile still counts. */
  readonly add?: Readonly<Record<string, number>>
}

type Create =
  | { readonly coll: 'trail'; readonly row: TrailEntry }
  | { readonly coll: 'voids'; readonly row: VoidRecord }
  | { readonly coll: 'entries'; readonly row: PartyEntry }

/**
 * The planners push into these arrays in place, so whoever holds the same arrays sees what was
 * gathered.
 */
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

type PlanOptions = DeletionAuthor & {
  /**
   * Where it is missing, each target draws a group of its own from `newId`.
   */
  readonly groupId?: RecordId
  readonly groupLabel?: string
  /** One of a longer run, which its audit events say. */
  readonly isBulk?: boolean
  /** What the caller deletes in the same moment, beside the targets. */
  readonly alsoGone?: readonly RecordId[]
  /** Tells what the caller deletes later, so that money which paid for that too has nothing to stay for. */
  readonly goesLater?: (id: RecordId) => boolean
  /** The caller takes back the goods of an invoice, and all that follows from them. */
  readonly leavesGoods?: boolean
}

/** One target's writes while they are gathered. `planned` carries over from target to target. */
type Planning = Writes & {
  readonly books: Books
  readonly options: PlanOptions
  /**
   * Ids whose deletion is already written. It keeps a row from being deleted twice, and tells when
   * the last row of a voucher has gone.
   */
  readonly planned: Set<RecordId>
  /** All that goes in the end. */
  readonly isGone: (id: RecordId) => boolean
}

/**
 * A kind that has no planner here yields no payload, and therefore no plan.
 */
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
  const isBulk = options.isBulk ?? targets.length > 1
  const planned = new Set<RecordId>()
  // Known from the start, while `planned` grows as the targets are taken in turn. Cheques must
  // look ahead to targets not yet reached; vouchers ask `planned` alone, so that a number is
  // voided with the last row and not with the first.
  const going = new Set([...targets.map(({ id }) => id), ...(options.alsoGone ?? [])])
  const isGone = (id: RecordId) => going.has(id) || planned.has(id)
  const shared = { books, options: { ...options, isBulk }, planned, isGone }
  return targets.flatMap((target) => {
    const writes: Writes = { deletes: [], merges: [], creates: [], audits: [] }
    // The spread copies the references, not the arrays, so what a planner pushes ends up in
    // `writes`, which the plan returns below. Each target starts with empty arrays, but shares
    // `planned`.
    const payload = planTarget({ ...shared, ...writes }, target.kind, target.id)
    if (!payload) return []
    const groupId = options.groupId ?? options.newId()
    const trash = buildTrashItem(books, target, payload, { ...options, groupId, deletedAt: options.nowIso })
    return { target, label: trash.label, ...writes, trash }
  })
}

function planTarget<Kind extends DeleteKind>(planning: Planning, kind: Kind, id: RecordId) {
  const record = recordOfKind(planning.books, kind, id)
  // An entry that went with its invoice is in `planned` by the time its own target comes, and is
  // passed over here.
  return record && !planning.planned.has(id) ? PLANNERS[kind]?.(planning, record) : undefined
}

function planClosing(planning: Planning, closing: AccountClosing): TrashPayload {
  removeWithTrail(planning, 'closings', closing)
  return { kind: 'closing', closing }
}

/**
 * The books stay as they are while the plan is made, so lookups still find rows that are already
 * marked for deletion. What the invoice takes along is worked out first, then the writes are
 * pushed, and the payload keeps the full records.
 */
function planInvoice(planning: Planning, invoice: InvoiceRecord): TrashPayload {
  const { goesLater } = planning.options
  const moves = movesOfInvoice(planning.books, invoice.id)
  // What the caller deletes later counts as gone here, though it is not part of `isGone`.
  const stayed = stayingPayments(
    planning.books,
    invoice,
    (id) => planning.isGone(id) || Boolean(goesLater?.(id)),
  )
  const payments = paymentsOfInvoice(planning.books, invoice.id).filter((each) => !stayed.includes(each))
  const waivedBack = waivedBackWith(planning.books, invoice.id)
  // Only the payments that go lead to credit entries here; those that stay do not pull theirs
  // along.
  const entries = [...creditSpentBy(planning.books, payments), ...(waivedBack ? [waivedBack] : [])]
  remove(planning, 'invoices', [invoice])
  addVoid(planning, voidOfDocument(invoice), invoice.id)
  // This comes before the staying payments are removed. They are not yet in `planned`, so a
  // receipt number that they share with a payment that goes is still in use and is not voided.
  removeMoney(planning, 'payments', payments)
  // Removed without voiding vouchers or reopening cheques, because the money does not go: the loop
  // below writes each one anew as a credit of the invoice's customer.
  remove(planning, 'payments', stayed)
  for (const payment of stayed) {
    planning.creates.push({ coll: 'entries', row: asCredit(payment, invoice.customerId) })
  }
  remove(planning, 'entries', entries)
  const cheques = reopenCheques(planning, payments)
  // Even when the goods are left to the caller, the moves are kept in the payload.
  if (!planning.options.leavesGoods) takeBackGoods(planning, moves)

  const label = `${DOC_TYPE_LABEL[invoice.type ?? 'sale']} #${invoice.number}`
  const subject = { coll: 'invoices', docId: invoice.id, label, amount: invoice.total }
  planning.audits.push(deletionEvent({ ...subject, before: invoiceSnapshot(invoice) }, planning.options))
  const deleted = { kind: 'invoice', invoice, payments, moves, entries, cheques } as const
  return withoutAbsent({ ...deleted, stayed: stayed.length > 0 ? stayed : undefined })
}

function planPayment(planning: Planning, payment: Payment): TrashPayload {
  // Credit payments made together with this one, perhaps on another sale. Those that an earlier
  // target took are left out, so that they do not land in two payloads.
  const beside = creditPaidBeside(planning.books, payment).filter(({ id }) => !planning.planned.has(id))
  const entries = creditSpentBy(planning.books, [payment, ...beside])
  removeWithTrail(planning, 'payments', payment)
  const subject = { coll: 'payments', docId: payment.id, label: KIND_LABEL.payment, amount: payment.amount }
  planning.audits.push(deletionEvent({ ...subject, before: paymentSnapshot(payment) }, planning.options))
  // Must follow the removal above: until this payment is in `planned`, it would itself count as
  // still carrying its number.
  voidVouchers(planning, payment)
  const cheques = reopenCheques(planning, [payment])
  remove(planning, 'payments', beside)
  remove(planning, 'entries', entries)
  const payments = beside.length > 0 ? beside : undefined
  // The payment names only its invoice, so the customer is looked up through it. He stays
  // undefined where the invoice is not in the books.
  const customerId = byId(planning.books.invoices).get(payment.invoiceId)?.customerId
  return withoutAbsent({ kind: 'payment', payment, customerId, payments, entries, cheques })
}

/**
 * An entry goes alone: it takes no other rows along, but may void a voucher, reopen a cheque and
 * unsettle days.
 */
function planEntry(planning: Planning, entry: PartyEntry): TrashPayload {
  removeWithTrail(planning, 'entries', entry)
  voidVouchers(planning, entry)
  const cheques = reopenCheques(planning, [entry])
  return withoutAbsent({ kind: 'entry', entry, cheques, days: settledDays(planning, 'entry', entry.id) })
}

function planExpense(planning: Planning, expense: Expense): TrashPayload {
  // The exchange differences are entries that bear the expense's id as their batch.
  const entries = exchangeDifferencesOf(planning.books, expense.id)
  removeWithTrail(planning, 'expenses', expense)
  voidVouchers(planning, expense)
  remove(planning, 'entries', entries)
  const cheques = reopenCheques(planning, [expense])
  const days = settledDays(planning, 'expense', expense.id)
  // Its supplier may be back before it is.
  const tied = { ...expense, ...tieBeforeDeletion(expense, planning.books.trail) }
  return withoutAbsent({ kind: 'expense', expense: tied, entries, cheques, days })
}

/** They are unsettled once it is gone. Nothing where there are none. */
function settledDays(
  { books }: Planning,
  kind: 'entry' | 'expense',
  id: RecordId,
): readonly RecordId[] | undefined {
  const days = daysSettledBy(books, kind, id)
  return days.length > 0 ? days : undefined
}

/**
 * Takes his remaining entries along, but not his invoices, payments or closings, which need
 * targets of their own. Entries planned earlier are left out, since their own payloads already
 * hold them.
 */
function planCustomer(planning: Planning, customer: CustomerRecord): TrashPayload {
  const entries = entriesOfCustomer(planning.books, customer.id).filter(({ id }) => !planning.planned.has(id))
  removeWithTrail(planning, 'customers', customer)
  removeMoney(planning, 'entries', entries)
  const cheques = reopenCheques(planning, entries)
  return withoutAbsent({ kind: 'customer', customer, entries, cheques })
}

type Identified = { readonly id: RecordId }

/**
 * Removing a row again does nothing, so planners may name rows that overlap. One set of ids serves
 * all collections, which relies on ids not being shared between them.
 */
function remove({ deletes, planned }: Planning, coll: CollectionName, rows: readonly Identified[]): void {
  for (const { id } of rows) {
    if (!planned.has(id)) deletes.push({ coll, id })
    planned.add(id)
  }
}

/** One after the other, so that the last row of a voucher voids its number once. */
function removeMoney(
  planning: Planning,
  coll: 'payments' | 'entries',
  rows: readonly (Payment | PartyEntry)[],
): void {
  // With two rows on receipt 12, the first finds the second still standing and voids nothing; the
  // second then voids the number. Marking both beforehand would make each look like the last.
  for (const row of rows) {
    remove(planning, coll, [row])
    voidVouchers(planning, row)
  }
}

/**
 * For records that a person deletes as such. The rows that go along with them use `remove` or
 * `removeMoney`, and leave no trail of their own.
 */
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

function takeBackGoods(planning: Planning, moves: readonly StockMove[]): void {
  const { books, merges } = planning
  remove(planning, 'stockMoves', moves)
  const taken = new Map<RecordId, number>()
  // A sale's moves are negative, so the sign is turned: a move of -0.1 gives 0.1 back. Moves of
  // one product are summed, to make one merge for each product.
  for (const { productId, qty } of moves) addTo(taken, productId, -qty)
  for (const [id, qty] of taken) {
    // Fractions do not add up exactly in floating point, as 0.1 + 0.2 gives 0.30000000000000004,
    // so the sum is rounded before it is compared with zero and written.
    const stock = roundQty(qty)
    // Moves that cancel out change no stock, and a product that has left the catalog has none to
    // change. Their moves are deleted all the same.
    if (stock !== 0 && byId(books.catalog).has(id))
      merges.push({ coll: 'catalog', id, patch: {}, add: { stock } })
  }
}

/** Gives the cheques behind these records, so that a restore can clear them again; nothing where there are none. */
function reopenCheques(
  { books, merges, isGone }: Planning,
  records: readonly MoneyRow[],
): Cheque[] | undefined {
  const behind: Cheque[] = []
  for (const record of records) {
    const cheque = chequeBehind(books, record)
    if (!cheque) continue
    // The copy names this record, even where the cheque itself names another row that it brought
    // in.
    behind.push({ ...cheque, paymentId: record.id })
    // A cheque is rewritten only on behalf of the row it names. If that row stands, nothing has to
    // change; if it goes too, its own turn writes the merge.
    if (cheque.paymentId !== record.id) continue

    const { id } = cheque
    // Asks about the whole run, so the cheque is not handed to a row that a later target deletes.
    const paymentId = standingPartOf(books, record, isGone)
    // If a cheque brought in p1 and p2 and names p1, deleting p1 alone makes it name p2 and leaves
    // it cleared. Deleting both makes it pending, without a clearing date or a payment.
    if (paymentId) merges.push({ coll: 'cheques', id, patch: { paymentId } })
    else merges.push({ coll: 'cheques', id, patch: { status: 'pending' }, unset: ['clearedAt', 'paymentId'] })
  }
  return behind.length > 0 ? behind : undefined
}

/**
 * Call it once the record itself is in `planned`. A number that another row still carries is not
 * voided.
 */
function voidVouchers(planning: Planning, record: MoneyRecord): void {
  for (const paper of voucherVoidsOf(planning.books, record, (id) => planning.planned.has(id))) {
    addVoid(planning, paper, record.id)
  }
}

function addVoid({ creates, options }: Planning, paper: VoidedPaper, of: RecordId): void {
  // The id is made from the paper and the record it was on, rather than drawn from `newId`.
  const row = { id: voidId(paper, of), ...paper, deletedAt: options.nowIso, deletedBy: options.by }
  creates.push({ coll: 'voids', row })
}
