/**
 * What a document still asks for. On the account a return is a document of its own, but the sale whose goods came
 * back must not ask for their price again: what is open on a return is taken off the sales that it undoes.
 */
import type { Books } from '@/core/books'
import { addTo, byId, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { InvoiceRecord } from './invoice'
import type { PaidOn } from './payment'
import { type DerivedInvoice, deriveAll, type PaymentStatus } from './paymentState'
import {
  hasAllComeBack,
  linkedAllocations,
  returnedByLine,
  returnsOfSale,
  salesUndoneBy,
  totalsBack,
} from './returns'

export type DueInvoice = DerivedInvoice & {
  /** On a sale, what is still to be collected. On a return, what no sale took up and is still to be given back. */
  readonly due: MoneyAmount
  /** What the customer's account has taken off it: adjustments, and the offset. */
  readonly adjusted: MoneyAmount
  /** What of that his other sales have paid: money that was too much there, or goods that came back. */
  readonly offset: MoneyAmount
  /** What of `due` no credit of his covers: with no more is he late, and of no more is he reminded. */
  readonly uncovered: MoneyAmount
  /** A sale of which nothing is left with the customer. */
  readonly isReturned: boolean
}

type Standing = Pick<DueInvoice, 'due' | 'offset' | 'status'>

/** Whether it is paid as far as it still asks for money: goods that came back ask for none, and the offset has paid a part. */
export function dueStatus({ due, offset, status }: Standing): PaymentStatus {
  if (due <= 0) return 'paid'
  return offset > 0 ? 'partial' : status
}

/**
 * The ids of all that the dues of a document depend on, itself included: the returns against it, the other sales of
 * those, and so on. The document need not be among the invoices any more.
 */
export function linkedIds(document: InvoiceRecord, invoices: Rows<InvoiceRecord>): RecordId[] {
  const ids = new Set([document.id, ...salesUndoneBy(document)])
  for (const id of ids) {
    const stored = byId(invoices).get(id)
    for (const saleId of stored ? salesUndoneBy(stored) : NO_ROWS) ids.add(saleId)
    for (const back of returnsOfSale(invoices, id)) ids.add(back.id)
  }
  return [...ids]
}

/**
 * The documents hold every return against their sales. They keep their order. What a customer's account takes off them
 * besides, `core/parties/covered` tells.
 */
export function withDues(documents: Rows<DerivedInvoice>): DueInvoice[] {
  const due = new Map((documents ?? NO_ROWS).map(({ id, remaining }) => [id, remaining]))
  const worth = new Map((documents ?? NO_ROWS).map(({ id, total }) => [id, total]))
  const beyondGoods = ([id]: WorthBack) => (due.get(id) ?? 0) - (worth.get(id) ?? 0)
  const returns = (documents ?? NO_ROWS).filter(({ type }) => type === 'return')
  for (const back of returns.sort(oldestFirst)) {
    let left = back.remaining
    const values = valueBySale(back, documents)
    for (const [saleId, value] of values) addTo(worth, saleId, -value)
    // If some of it was paid out, the rest may not do for all. It goes first where more is asked than he has goods for.
    for (const [saleId, value] of values.sort((a, b) => beyondGoods(b) - beyondGoods(a))) {
      const owed = due.get(saleId) ?? 0
      const taken = Math.min(left, value, owed)
      due.set(saleId, owed - taken)
      left -= taken
    }
    due.set(back.id, left)
  }

  const returned = returnedByLine(documents)
  return (documents ?? NO_ROWS).map((document) => {
    const stillDue = due.get(document.id) ?? 0
    return Object.assign({}, document, {
      due: stillDue,
      adjusted: 0,
      offset: 0,
      uncovered: stillDue,
      isReturned: hasAllComeBack(document, returned),
      overdue: document.overdue && stillDue > 0,
    })
  })
}

/** The same for one stored document, without a pass over all the others. */
export function dueDocument(
  document: InvoiceRecord,
  { invoices, payments }: Pick<Books, 'invoices'> & { readonly payments?: Rows<PaidOn> },
  today?: IsoDay,
): DueInvoice {
  const linked = recordsWith(linkedIds(document, invoices), invoices)
  return withDues(deriveAll(linked, payments, today)).find(({ id }) => id === document.id) as DueInvoice
}

/** Why a sale may not come to this total: what came back of it was worth more, and would leave him credit for nothing. */
export function belowReturnsProblem(
  { id, total }: Pick<InvoiceRecord, 'id' | 'total'>,
  documents: Rows<InvoiceRecord>,
): string | null {
  return total < cameBackOf(id, documents)
    ? `رجعت من هذه الفاتورة بضاعة بأكثر من هذا الإجمالي (المرتجع ${returnsOfSale(documents, id)[0]?.number}). احذف المرتجع أولًا.`
    : null
}

/** What the returns against a sale were worth, refunded or not. A voided sale has come back whole. */
export function cameBackOf(saleId: RecordId, documents: Rows<InvoiceRecord>): MoneyAmount {
  const values = returnsOfSale(documents, saleId).flatMap((back) => valueBySale(back, documents))
  return sumOf(values, ([id, value]) => (id === saleId ? value : 0))
}

/** What the goods of a sale that have not come back are worth. */
export function worthLeft(saleId: RecordId, documents: Rows<InvoiceRecord>): MoneyAmount {
  return (byId(documents).get(saleId)?.total ?? 0) - cameBackOf(saleId, documents)
}

/** What a customer got for returned goods, beyond what he still owed for them. */
export type GivenBack = {
  readonly amount: MoneyAmount
  /** In his hand, on his account, or some of each. */
  readonly how: 'paid' | 'credited' | 'both'
}

type ReturnedSale = Pick<DueInvoice, 'id' | 'type' | 'total' | 'paid' | 'due' | 'adjusted'>

/** What is paid beyond the sale counts as well: its price may have fallen since the goods came back. */
function beyondDebt(
  { id, type, total, paid, due, adjusted }: ReturnedSale,
  documents: Rows<InvoiceRecord>,
): MoneyAmount {
  const cameBack = type === 'sale' ? cameBackOf(id, documents) : 0
  return cameBack && cameBack - (total - paid - due - adjusted)
}

/** What was paid for a sale, less what the customer got for goods that came back of it. */
export function paidAndKept(sale: ReturnedSale, documents: Rows<InvoiceRecord>): MoneyAmount {
  return sale.paid - beyondDebt(sale, documents)
}

/** Nothing where no goods of the sale came back, or all that came back was still owed. */
export function givenBackOf(
  sale: ReturnedSale,
  books: Pick<Books, 'invoices' | 'payments'>,
): GivenBack | undefined {
  const { id } = sale
  const amount = beyondDebt(sale, books.invoices)
  if (amount <= 0) return undefined
  const paidOut = sumOf(returnsOfSale(books.invoices, id), (back) => dueDocument(back, books).paid)
  if (paidOut >= amount) return { amount, how: 'paid' }
  return { amount, how: paidOut > 0 ? 'both' : 'credited' }
}

/** What goods of one sale that come back are worth. */
export type WorthBack = readonly [saleId: RecordId, worth: MoneyAmount]

/** A return's total by the sales that its goods came from, each as far as it counted what came back before. */
export function valueBySale(back: InvoiceRecord, documents: Rows<InvoiceRecord>): WorthBack[] {
  const named = salesUndoneBy(back).flatMap((id) => byId(documents).get(id) ?? [])
  const sales = named.filter(({ type }) => type === 'sale')
  if (sales.length < 2) return sales.map(({ id }) => [id, back.total])

  const worths = sales.map((sale) => {
    const earlier = returnsOfSale(documents, sale.id).filter((other) => oldestFirst(other, back) < 0)
    const lines = linkedAllocations(back.items.filter(({ sourceId }) => sourceId === sale.id))
    const goods = lines.map((line) => ({ line, qty: line.qty }))
    return totalsBack(goods, [sale, ...earlier], 3).total
  })
  const worth = sumOf(worths, (each) => each)
  let left = back.total
  return sales.map(({ id }, at) => {
    const isLast = at === sales.length - 1
    const value = isLast || worth <= 0 ? left : roundHalfUp((back.total * (worths[at] ?? 0)) / worth)
    left -= value
    return [id, value]
  })
}
