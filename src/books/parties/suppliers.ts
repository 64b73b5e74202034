/** Suppliers: saving one, and deleting one whom no purchase and no subcontract names. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { followPurchase } from '@/books/frame/boughtGoods'
import { putBack } from '@/books/frame/deletion'
import { assertPeriodOpen, isInClosedPeriod } from '@/books/frame/periodLock'
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { trailDelete, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { updateStamp } from '@/books/frame/updateStamp'
import { daysOfGoods, type GoodsPurchase } from '@/core/accounting/boughtByAmount'
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { AccountClosing } from '@/core/parties/closing'
import { knownOpeningProblem } from '@/core/parties/openingSide'
import {
  matchCustomer,
  type SupplierInput,
  type SupplierRecord,
  supplierFill,
  supplierRecord,
} from '@/core/parties/parties'
import { isSupplierRefund, type PartyEntry } from '@/core/parties/partyEntry'
import { expensesBySupplier } from '@/core/parties/supplierLedger'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { type SupplierTie, tieBeforeDeletion } from '@/core/records/trail'
import { counted, NOUNS } from '@/core/values/counted'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchMerge } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { entriesOf, removeEntriesOf } from './deleteEntry'
import { putEntry } from './entries'

/** A blank name saves nothing. */
export async function saveSupplier(
  input: SupplierInput & { readonly id?: RecordId },
): Promise<RecordId | undefined> {
  if (!cleanText(input.name)) return undefined
  requireUid()
  const id = input.id || newId()
  const stored = storedRow('suppliers', id)
  const record = supplierRecord(id, input, stored, isoTime())
  await together((writes) => putRebuilt(writes, 'suppliers', record, stored))
  return id
}

const suppliersByName = groupedBy(({ name }: SupplierRecord) => name)

/** Under which id a new supplier is saved. Somebody of his name and phone may have an account already, and keeps it. */
export function supplierIdFor(
  newSupplierId: RecordId,
  input: Pick<SupplierInput, 'name' | 'phone'>,
): RecordId {
  if (storedRow('suppliers', newSupplierId)) return newSupplierId
  refuseUntilArrived(['suppliers'], 'لم تكتمل قراءة المورّدين على هذا الجهاز بعد. حاول بعد لحظة.')
  return supplierCalled(input.name, input.phone)?.id ?? newSupplierId
}

/** Whom a name that is typed means once it is saved. Nobody has it where this gives nothing. */
export function supplierCalled(name: string, phone?: string): SupplierRecord | null {
  const called = suppliersByName(getData().suppliers).get(cleanName(name))
  return matchCustomer(called ?? NO_ROWS, cleanText(phone))
}

type PlannedSupplier = { readonly supplier: SupplierRecord; readonly stored: SupplierRecord | undefined }

/** A new supplier as a save would leave him. Whoever has an account already is only given what his record lacks. */
export function plannedSupplier(newSupplierId: RecordId, input: SupplierInput): PlannedSupplier {
  const id = supplierIdFor(newSupplierId, input)
  const stored = storedRow('suppliers', id)
  const isKnown = stored && id !== newSupplierId
  const told = isKnown ? { name: stored.name, ...supplierFill(stored, input) } : input
  return { supplier: supplierRecord(id, told, stored, isoTime()), stored }
}

type NewSupplier = SupplierInput & {
  /** Made by the form when it opens, so that a second press adds nobody. */
  readonly id: RecordId
  /** What he was owed before the books began. Below 0 he owed it. */
  readonly opening?: MoneyAmount
}

/**
 * Somebody of that name and phone may be there already: he is given what his record lacks. His account has begun, so a
 * balance from before it is refused.
 */
export function addSupplier({ id, opening = 0, ...input }: NewSupplier): Promise<RecordId | undefined> {
  return inTurn(async () => {
    if (!cleanText(input.name)) return undefined
    requireUid()
    refuseIf(amountLimitProblem(opening))
    const { supplier, stored } = plannedSupplier(id, input)
    refuseIf(opening !== 0 && supplier.id !== id ? knownOpeningProblem(supplier.name) : null)
    const date = isoDay()
    const isOpened = opening !== 0 && !stored
    if (isOpened) await assertPeriodOpen(date)
    return together((writes) => {
      putRebuilt(writes, 'suppliers', supplier, stored)
      if (isOpened)
        putEntry(writes, { party: 'supplier', partyId: id, kind: 'opening', amount: opening, date })
      return supplier.id
    })
  })
}

/** For good: there is no trash item. What was paid to him stays in the books as ordinary expenses. */
export function deleteSupplier(id: RecordId): Promise<void> {
  return inTurn(async () => together(await supplierDeletion(id)))
}

/** For an operation that deletes more. */
export async function supplierDeletion(id: RecordId): Promise<(writes: WriteBatch) => void> {
  requireUid()
  const supplier = storedRow('suppliers', id)
  refuseUntilArrived(
    ['purchases', 'purchaseReturns', 'subcontracts', 'entries', 'expenses'],
    'لم تكتمل قراءة فواتير الشراء بعد. حاول بعد لحظة.',
  )
  refuseIf(deletionProblem(getData(), id))
  const { stockMoves, expenses } = getData()
  // What was paid on his account becomes a cost of its own day.
  const entries = entriesOf('supplier', id)
  const money = [...entries, ...(expensesBySupplier(expenses).get(id) ?? NO_ROWS)]
  const days = money.flatMap((row) => [row.date, ...daysOfGoods(row.id, stockMoves)])
  await assertPeriodOpen(...days, ...closingsOf(id).map(({ date }) => date))

  return (writes) => {
    batchDelete(writes, 'suppliers', id)
    // What was paid to him for goods pays for them by itself, once his bills are gone.
    const untied = untieSpending(writes, id)
    removeEntriesOf(writes, 'supplier', id)
    for (const closing of closingsOf(id)) batchDelete(writes, 'closings', closing.id)
    if (supplier) trailDelete(writes, 'suppliers', supplier, { supplier, untied, entries })
  }
}

function deletionProblem(
  { purchases = NO_ROWS, purchaseReturns = NO_ROWS, subcontracts = NO_ROWS, expenses }: Books,
  id: RecordId,
): string | null {
  const bills = purchases.filter(({ supplierId }) => supplierId === id).length
  if (bills > 0)
    return `لهذا المورّد ${counted(bills, NOUNS.purchase)} في الدفتر. احذفها أولًا، أو اترك المورّد كما هو.`
  // Its entry would go with his account, and the goods stay off the shelf with nothing left to bring them back.
  if (purchaseReturns.some(({ supplierId }) => supplierId === id))
    return 'أُرجعت لهذا المورّد بضاعة. احذف الراجع من صفحته أولًا، أو اترك المورّد كما هو.'
  const entries = entriesOf('supplier', id)
  const paid = expensesBySupplier(expenses).get(id) ?? NO_ROWS
  // What has paid an old debt would stay in the books as a cost, and lower the profit.
  const isOldDebt = ({ kind, amount }: PartyEntry) => kind === 'opening' && amount > 0
  if (entries.some(isOldDebt) && paid.length > 0) return 'لهذا المورّد رصيد سابق سُدّد منه. اترك المورّد كما هو.'
  // Payments would stand for the bills, and one that was taken for the price of goods may have paid for something else.
  const isPaidAs = (bill: PartyEntry) => (payment: Expense) => !payment.stockPurchase === !bill.stockPurchase
  if (entries.some((entry) => entry.kind === 'bill' && !paid.every(isPaidAs(entry))))
    return 'لو حُذف هذا المورّد لاختلط ثمن بضاعته بالمصروفات وتغيّر الربح. اترك المورّد كما هو.'
  if (entries.some(isSupplierRefund))
    return 'أعاد لك هذا المورّد مبلغًا، ولو حُذف لنقص من أموالك. اترك المورّد كما هو.'
  return subcontracts.some(({ supplierId }) => supplierId === id)
    ? 'لهذا المورّد عقد مقاول فرعي على مشروع. احذف العقد من صفحة المشروع أولًا، أو اترك المورّد كما هو.'
    : null
}

function untieSpending(writes: WriteBatch, id: RecordId): readonly SupplierTie[] {
  const { expenses = NO_ROWS, expenseSchedules = NO_ROWS } = getData()
  const untied: SupplierTie[] = []
  for (const expense of expenses) {
    const { id: expenseId, supplierId, paidToSupplierId } = expense
    if (supplierId === id) {
      tieExpense(writes, expense, { supplierId: undefined })
      untied.push({ id: expenseId, supplierId })
    } else if (paidToSupplierId === id) {
      tieExpense(writes, expense, { paidToSupplierId: undefined })
      untied.push({ id: expenseId, paidToSupplierId })
    }
  }
  for (const schedule of expenseSchedules) {
    const { id: scheduleId, paidToSupplierId } = schedule
    if (paidToSupplierId !== id) continue
    batchMerge(writes, 'expenseSchedules', scheduleId, { paidToSupplierId: undefined, ...updateStamp() })
    untied.push({ id: scheduleId, paidToSupplierId })
  }
  return untied
}

/**
 * The account of a deleted supplier is opened again with what stood on it, and what had been paid to him names him again. An
 * expense that was edited since is what that edit made of it, and in a closed period it stays as it is. He comes back as he was, or
 * as `named` where an earlier version deleted him, which kept no record of him.
 */
export function putSupplierBack(writes: WriteBatch, named: SupplierRecord): void {
  const { trail = NO_ROWS, stockMoves } = getData()
  const deletions = trail.filter(({ coll, docId }) => coll === 'suppliers' && docId === named.id)
  const { supplier = named } = deletions.find((deletion) => deletion.supplier) ?? {}
  putBack(writes, 'suppliers', [supplier])
  const isOpen = ({ id, date }: GoodsPurchase) =>
    ![date, ...daysOfGoods(id, stockMoves)].some(isInClosedPeriod)
  // Two phones may have deleted him, and have named the same records.
  const untied = new Set(deletions.flatMap(({ untied = NO_ROWS }) => untied.map(({ id }) => id)))
  const entries = new Map(
    deletions.flatMap(({ entries = NO_ROWS }) => entries.map((entry) => [entry.id, entry])),
  )
  const expenses = [...untied]
    .flatMap((id) => storedRow('expenses', id) ?? NO_ROWS)
    .filter(({ supplierId, paidToSupplierId }) => !supplierId && !paidToSupplierId)
  const ties = expenses.flatMap((expense) => {
    const tie = isOpen(expense) && tieBeforeDeletion(expense, deletions)
    return tie ? { expense, tie } : NO_ROWS
  })
  // Beside a payment that stays an expense of its own, his bill would be a second one.
  const isWhole = ties.length === expenses.length && [...entries.values()].every(isOpen)
  if (isWhole || entries.size === 0) {
    for (const entry of entries.values()) {
      putBack(writes, 'entries', [entry])
      if (!storedRow('entries', entry.id)) followPurchase(writes, { after: entry })
    }
    for (const { expense, tie } of ties) tieExpense(writes, expense, tie)
  }
  for (const id of untied) {
    const schedule = storedRow('expenseSchedules', id)
    if (!schedule || schedule.paidToSupplierId) continue
    batchMerge(writes, 'expenseSchedules', id, { paidToSupplierId: supplier.id, ...updateStamp() })
  }
  untrail(writes, 'suppliers', supplier.id)
}

function tieExpense(writes: WriteBatch, expense: Expense, tie: Omit<SupplierTie, 'id'>): void {
  batchMerge(writes, 'expenses', expense.id, tie)
  followPurchase(writes, { before: expense, after: { ...expense, ...tie } })
}

function closingsOf(id: RecordId): readonly AccountClosing[] {
  const { closings = NO_ROWS } = getData()
  return closings.filter(({ party, partyId }) => party === 'supplier' && partyId === id)
}
