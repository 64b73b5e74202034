/**
 * What is still owed, as a receipt states it. These are asked between two writes, when every list is new,
 * so each reads an index that is kept or makes one pass over the list, and builds none of its own.
 */
import type { Books } from '@/core/books'
import { addTo, byId, NO_ROWS, type Rows, recordsWith, rememberLast, summedBy } from '@/core/records/lists'
import { type Attribution, oldestFirst, type RecordId } from '@/core/records/record'
import { type DueInvoice, dueDocument, linkedIds, paidAndKept, withDues } from '@/core/sales/dues'
import { documentsByCustomer, type InvoiceRecord } from '@/core/sales/invoice'
import {
  isSettled,
  type Owing,
  type Payment,
  paidByInvoice,
  paymentsByInvoice,
  type Slice,
  sumPayments,
} from '@/core/sales/payment'
import { deriveAll } from '@/core/sales/paymentState'
import { salesUndoneBy } from '@/core/sales/returns'
import { waivedSince } from '@/core/sales/waivers'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, type IsoTime, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { customerBalance, customerCreditLacking, paidAheadOn } from './balances'
import { spentSince, waivedBeyond, withCover } from './covered'
import { movedFrom, type SpentSince } from './freedMoney'
import { entriesByCustomer, type PartyEntry, pairedCreditEntries, withoutDebtsSince } from './partyEntry'

const invoiceIn = (books: Books, invoiceId: RecordId) => byId(books.invoices).get(invoiceId)

const documentsOf = (books: Pick<Books, 'invoices'>, customerId: RecordId) =>
  documentsByCustomer(books.invoices).get(customerId) ?? NO_ROWS

const entriesOf = (books: Pick<Books, 'entries'>, customerId: RecordId) =>
  entriesByCustomer(books.entries).get(customerId) ?? NO_ROWS

export function customerOfInvoice(books: Books, invoiceId: RecordId): RecordId | undefined {
  return invoiceIn(books, invoiceId)?.customerId
}

export type AccountBooks = Pick<Books, 'invoices' | 'payments' | 'entries'>

/** One customer's open documents as his account leaves them. For one day and one state of the books it is worked out once. */
const onHisAccount = rememberLast(
  (
    documents: readonly InvoiceRecord[],
    payments: Books['payments'],
    entries: Rows<PartyEntry>,
    today: IsoDay,
  ): readonly DueInvoice[] =>
    withCover(withDues(deriveAll(openAmong(documents, payments), payments, today)), entries),
)

/** All that his account may take anything off. */
function openAmong(documents: readonly InvoiceRecord[], payments: Books['payments']): InvoiceRecord[] {
  // A return is shared out over its sales, the paid ones too.
  const areAllNeeded = documents.some(({ type }) => type === 'return')
  return documents.filter((document) => areAllNeeded || !isSettled(document, payments))
}

/** One stored document as its customer's account leaves it. */
export function documentOnAccount(
  document: InvoiceRecord,
  books: AccountBooks,
  today: IsoDay = isoDay(),
): DueInvoice {
  const { id, customerId } = document
  const alone = dueDocument(document, books, today)
  if (!customerId || document.type !== 'sale' || alone.due === 0) return alone
  const his = onHisAccount(
    documentsOf(books, customerId),
    books.payments,
    entriesOf(books, customerId),
    today,
  )
  return his.find((each) => each.id === id) ?? alone
}

/**
 * What its customer's adjustments took off, less what his old debts and his other sales need of it. These keep their discount also where
 * they are paid without it by now.
 */
export function waivedFor(
  { id, customerId = '' }: InvoiceRecord,
  books: AccountBooks,
  keptOn: (saleId: RecordId) => MoneyAmount,
): MoneyAmount {
  const entries = entriesOf(books, customerId)
  const his = onHisAccount(documentsOf(books, customerId), books.payments, entries, isoDay())
  const takenOffIt = (document?: DueInvoice) => (document ? document.adjusted - document.offset : 0)
  const neededBy = (other: DueInvoice) =>
    Math.max(0, Math.min(takenOffIt(other), waivedSince(other, entries)))
  const others = his.filter((other) => other.id !== id && other.type === 'sale')
  const free = waivedBeyond(his, entries) - sumOf(others, neededBy)
  const own = takenOffIt(his.find((each) => each.id === id))
  if (free <= own) return free
  return Math.max(own, free - sumOf(others, (other) => Math.max(0, keptOn(other.id) - neededBy(other))))
}

/** Once what came back and what was waived have been taken off it. */
export function invoiceRemainingFor(books: Books, invoiceId: RecordId): MoneyAmount {
  const invoice = invoiceIn(books, invoiceId)
  return invoice ? documentOnAccount(invoice, books).due : 0
}

/** The same before his other sales pay any of it. */
export function remainingBeforeOffset(books: Books, invoiceId: RecordId): MoneyAmount {
  const invoice = invoiceIn(books, invoiceId)
  if (!invoice) return 0
  const { due, offset } = documentOnAccount(invoice, books)
  return due + offset
}

/**
 * What remains once the document is edited to this, and so much is paid on it. `fromCredit` is paid as well, and is yet to leave his
 * account. With a moment, nothing else that was written after it counts.
 */
export function remainingOnceEdited(
  books: Books,
  edited: InvoiceRecord,
  paid: MoneyAmount,
  fromCredit: MoneyAmount = 0,
  moment?: IsoTime,
): MoneyAmount {
  const isThere = writtenBy(moment)
  const { invoices, payments } = books
  const { customerId = '', date, projectId } = edited
  const spent = { party: 'customer', partyId: customerId, kind: 'credit', amount: fromCredit, date } as const
  const written = entriesOf(books, customerId)
  const spentOnIt = new Set(pairedCreditEntries(paymentsByInvoice(payments).get(edited.id), written))
  const standing = written.filter((each) => isThere(each) || spentOnIt.has(each))
  const entries = [...standing, { ...spent, projectId }]
  const his = openAmong(documentsOf(books, customerId), payments).map(({ id }) => id)
  const linked = [...new Set([...linkedIds(edited, invoices), ...his])]
  const others = linked
    .flatMap((id) => paymentsByInvoice(payments).get(id) ?? NO_ROWS)
    .filter((each) => (each.invoiceId !== edited.id || each.bounced) && isThere(each))
  const beside = recordsWith(linked, invoices).filter((each) => each.id !== edited.id && isThere(each))
  const documents = [...beside, edited]
  const amounts = [...others, { invoiceId: edited.id, amount: paid + fromCredit }]
  return withCover(withDues(deriveAll(documents, amounts)), entries).at(-1)?.due ?? 0
}

/**
 * What was left of a document once this payment was made, as its amounts stand now: something may have been put right
 * since. Credit counts whenever it was spent, for it was the customer's before.
 */
export function remainingOncePaid(
  books: Books,
  { id, invoiceId, createdAt }: Payment,
): MoneyAmount | undefined {
  const invoice = invoiceIn(books, invoiceId)
  if (!invoice) return undefined
  const isLater = (other: Payment) =>
    !other.fromBalance &&
    createdAt !== undefined &&
    (compareText(other.createdAt, createdAt) || compareText(other.id, id)) > 0
  const payments = paymentsByInvoice(books.payments).get(invoiceId) ?? NO_ROWS
  const paid = sumPayments(payments.filter((other) => !isLater(other)))
  return remainingOnceEdited(books, invoice, paid, 0, createdAt)
}

export type TakenOff = {
  /** By returns. */
  readonly takenBack: MoneyAmount
  /** By its customer's account. */
  readonly adjusted: MoneyAmount
}

/** What has been taken off the price that a sale still asks for. */
export function takenOff(books: Books, invoiceId: RecordId): TakenOff {
  const invoice = invoiceIn(books, invoiceId)
  if (!invoice) return { takenBack: 0, adjusted: 0 }
  const { remaining, due, adjusted } = documentOnAccount(invoice, books)
  return { takenBack: remaining - due - adjusted, adjusted }
}

export type PaidAcross = {
  /** The numbers of the sales whose money pays this one. */
  readonly from: readonly string[]
  /** Of those that its own money pays. */
  readonly to: readonly string[]
}

/** What was paid too much on one sale, or for goods of it that came back, pays others of its customer. */
export function paidAcross({ id, customerId }: InvoiceRecord, books: AccountBooks): PaidAcross {
  if (!customerId) return { from: NO_ROWS, to: NO_ROWS }
  const entries = entriesOf(books, customerId)
  const his = onHisAccount(documentsOf(books, customerId), books.payments, entries, isoDay())
  const { givers, takers } = surelyPaidAcross(his, entries)
  const numbersBeside = (sales: readonly InvoiceRecord[], others: readonly InvoiceRecord[]) =>
    sales.some((sale) => sale.id === id) ? [...others].sort(oldestFirst).map(({ number }) => number) : NO_ROWS
  return { from: numbersBeside(takers, givers), to: numbersBeside(givers, takers) }
}

/**
 * Nobody knows in what order money became free, nor whose of it he has spent since. So it is told only where all of it was one
 * sale's, or where one sale has taken all of it.
 */
const surelyPaidAcross = rememberLast((his: readonly DueInvoice[], entries: Rows<PartyEntry>) => {
  const takers = his.filter(({ offset }) => offset > 0)
  const sources = his.filter((document) => freedOn(document) > 0)
  const behind = sources.map((source) => paidSalesBehind(source, his))
  const givers = [...new Set(behind.flat())]
  const isOfOne =
    givers.length === 1 || (takers.length === 1 && takers[0]?.offset === sumOf(sources, freedOn))
  const isKnown =
    !entries?.some(({ wasPayment, moved }) => wasPayment || moved) &&
    behind.every((sales) => sales.length > 0)
  return isOfOne && isKnown ? { givers, takers } : { givers: NO_ROWS, takers: NO_ROWS }
})

function freedOn({ type, total, paid, due }: DueInvoice): MoneyAmount {
  if (type === 'return') return due
  return type === 'sale' ? Math.max(0, paid - total) : 0
}

/** None where that can't be told. */
function paidSalesBehind(source: DueInvoice, his: readonly DueInvoice[]): readonly DueInvoice[] {
  if (source.type !== 'return') return [source]
  // Other goods only took off what was owed for them.
  const paid = recordsWith(salesUndoneBy(source), his).filter((sale) => paidAndKept(sale, his) < sale.paid)
  return paid.length > 1 && source.paid > 0 ? NO_ROWS : paid
}

const spentOfHis = rememberLast(
  (documents: readonly InvoiceRecord[], payments: Books['payments'], entries: Rows<PartyEntry>) =>
    spentSince(duesOf({ payments }, documents), entries),
)

/** The money that had become free on a customer's documents, and was spent since. */
export function spentByCustomer(books: AccountBooks, customerId: RecordId): readonly SpentSince[] {
  return spentOfHis(documentsOf(books, customerId), books.payments, entriesOf(books, customerId))
}

/**
 * What of it has left these documents, or has come to them from others. Without the other records of their customer's account, they
 * come to as much more or less.
 */
export function movedBeyond(documents: readonly InvoiceRecord[], books: AccountBooks): SpentSince[] {
  const paid = paidByInvoice(books.payments)
  const uneven = documents.filter(({ id, total }) => total !== (paid.get(id) ?? 0))
  const customerIds = new Set(uneven.flatMap(({ customerId }) => customerId || []))
  const spent = [...customerIds].flatMap((id) => spentByCustomer(books, id))
  return movedFrom(documents, spent)
}

/** What he still has of the money that had become free on these documents. */
export function freeMoneyOn(documents: readonly InvoiceRecord[], books: AccountBooks): MoneyAmount {
  const sources = withDues(deriveAll(documents, books.payments)).filter((document) => freedOn(document) > 0)
  return sumOf(sources, freedOn) - sumOf(movedBeyond(sources, books), ({ amount }) => amount)
}

/** Before his account covers any of them: what he may spend is told from these. They hold all returns of their sales. */
function duesOf({ payments }: AccountBooks, documents: readonly InvoiceRecord[]): readonly DueInvoice[] {
  return duesOn(documents, payments, isoDay())
}

/** A customer's page asks for the same ones several times. */
const duesOn = rememberLast(
  (documents: readonly InvoiceRecord[], payments: Books['payments'], today: IsoDay): readonly DueInvoice[] =>
    withDues(deriveAll(documents, payments, today)),
)

/** The chosen documents that are sales, each with what it still asks for. */
export function owingSales(books: Books, invoiceIds: Iterable<RecordId>): Owing[] {
  const chosen = new Set(invoiceIds)
  const customerIds = new Set(
    books.invoices?.flatMap(({ id, customerId }) => (chosen.has(id) ? [customerId] : [])),
  )
  const theirs = books.invoices?.filter(({ customerId }) => customerIds.has(customerId)) ?? NO_ROWS
  const entries = [...customerIds].flatMap((id) => (id ? entriesOf(books, id) : NO_ROWS))
  return owingAmong(withCover(duesOf(books, theirs), entries)).filter(({ id }) => chosen.has(id))
}

export function owingSalesOf(books: Books, customerId: RecordId): Owing[] {
  return owingAmong(salesOncePaid(books, customerId, NO_ROWS))
}

/** The customer's sales as his account leaves them once this is paid on them as well. */
export function salesOncePaid(books: Books, customerId: RecordId, paid: readonly Slice[]): DueInvoice[] {
  const documents = documentsOf(books, customerId)
  const stored = documents.flatMap(({ id }) => paymentsByInvoice(books.payments).get(id) ?? NO_ROWS)
  const payments = [...stored, ...paid.map(({ id, amount }) => ({ invoiceId: id, amount }))]
  const dues = withCover(withDues(deriveAll(documents, payments)), entriesOf(books, customerId))
  return dues.filter(({ type }) => type === 'sale')
}

function owingAmong(documents: readonly DueInvoice[]): Owing[] {
  const sales = documents.filter(({ type }) => type === 'sale')
  return sales.map(({ id, date, createdAt, due }) => ({ id, date, createdAt, owing: due }))
}

/**
 * What a customer may spend: his money on account, and what he paid ahead on his documents, less his old debts. The documents are
 * as his account leaves them.
 */
function customerCredit(documents: readonly DueInvoice[], entries: readonly PartyEntry[]): MoneyAmount {
  const standing = sumOf(entries, ({ amount }) => amount) + waivedBeyond(documents, entries)
  return Math.max(0, paidAheadOn(documents) - standing)
}

export function creditFor(books: Books, customerId: RecordId): MoneyAmount {
  const entries = entriesOf(books, customerId)
  return customerCredit(withCover(duesOf(books, documentsOf(books, customerId)), entries), entries)
}

/**
 * The same for a payment that comes back. It had paid already, so it goes before his other sales and before the debts that were typed
 * since.
 */
export function creditBehind({ createdAt = '' }: Payment, books: Books, customerId: RecordId): MoneyAmount {
  const entries = withoutDebtsSince(entriesOf(books, customerId), createdAt)
  return customerCredit(duesOf(books, documentsOf(books, customerId)), entries)
}

const bySource = summedBy(
  ({ sourceId }: SpentSince) => sourceId,
  ({ amount }) => amount,
)

const hasMoneyDue = ({ type, due }: DueInvoice) => type === 'return' && due > 0

/**
 * The worth of returned goods that has been spent on another sale since, or paid back, is not to be given back once
 * more. One document gets the same answer as all of them.
 */
export function withMoneyLeft<Document extends DueInvoice>(
  documents: readonly Document[],
  books: Books,
): Document[] {
  const gone = bySource(movedBeyond(documents.filter(hasMoneyDue), books))
  return documents.map((document) => {
    const taken = gone.get(document.id)
    return taken ? { ...document, due: document.due - taken } : document
  })
}

/**
 * What of it may be paid out. What has become free is deducted from what his projects bill by their terms, too, or the drawer would
 * give back money that he has to bring again.
 */
export function refundableFor(books: Books, customerId: RecordId): MoneyAmount {
  const entries = entriesOf(books, customerId)
  const documents = duesOf(books, documentsOf(books, customerId))
  const likeAnyOther = documents.map((document) => ({ ...document, source: undefined }))
  return customerCredit(withCover(likeAnyOther, entries), entries)
}

export function creditLackingFor(books: Books, customerId: RecordId): MoneyAmount {
  return customerCreditLacking(duesOf(books, documentsOf(books, customerId)), entriesOf(books, customerId))
}

export function accountRemainingFor(books: Books, customerId: RecordId): MoneyAmount {
  return accountRemainingAfter(books, customerId, NO_ROWS, NO_ROWS)
}

const writtenBy =
  (moment: IsoTime | undefined) =>
  ({ createdAt = '' }: Attribution) =>
    !moment || createdAt <= moment

/**
 * What he owed in all once the money of that moment was written, as the amounts stand now. His previous balance is older than any
 * money, and credit that has paid a sale since was his before.
 */
export function accountRemainingAt(books: Books, customerId: RecordId, moment?: IsoTime): MoneyAmount {
  const isThere = writtenBy(moment)
  const documents = documentsOf(books, customerId).filter(isThere)
  const paid = documents.flatMap(({ id }) => paymentsByInvoice(books.payments).get(id) ?? NO_ROWS)
  const payments = paid.filter((payment) => !payment.batchId && isThere(payment))
  const entries = entriesOf(books, customerId).filter(
    (entry) => entry.kind === 'opening' || (!entry.batchId && isThere(entry)),
  )
  return accountRemainingFor({ invoices: documents, payments, entries }, customerId)
}

/** What the customer will owe once these rows are stored, each in place of a stored one of its id. Never below 0. */
export function accountRemainingAfter(
  books: Books,
  customerId: RecordId,
  payments: readonly Payment[],
  entries: readonly PartyEntry[],
): MoneyAmount {
  return Math.max(0, accountBalance(books, customerId, { payments, entries }))
}

/** Below 0 where the customer is in credit. */
export function accountBalanceOf(books: Books, customerId: RecordId): MoneyAmount {
  return accountBalance(books, customerId, {})
}

/** The customer's balance without this document. Below 0 where he is in credit. */
export function priorBalanceOf(books: Books, customerId: RecordId, invoiceId: RecordId): MoneyAmount {
  return accountBalance(books, customerId, { exceptId: invoiceId })
}

type Supposed = Pick<Books, 'payments' | 'entries'> & { readonly exceptId?: RecordId }

function accountBalance(
  books: Books,
  customerId: RecordId,
  { payments = NO_ROWS, entries = NO_ROWS, exceptId }: Supposed,
): MoneyAmount {
  const documents = documentsOf(books, customerId)
  const hisPayments = documents.flatMap(({ id }) => paymentsByInvoice(books.payments).get(id) ?? NO_ROWS)
  const isHis = (entry: PartyEntry) => entry.party === 'customer' && entry.partyId === customerId

  const paid = new Map<RecordId, MoneyAmount>()
  for (const { invoiceId, amount } of replacing(hisPayments, payments)) addTo(paid, invoiceId, amount)
  return customerBalance(
    documents.map(({ id, type, total }) => ({ id, type, total, paid: paid.get(id) ?? 0 })),
    replacing(entriesByCustomer(books.entries).get(customerId), entries).filter(isHis),
    exceptId,
  )
}

function replacing<Row extends { readonly id: RecordId }>(stored: Rows<Row>, given: readonly Row[]): Row[] {
  const replaced = new Set(given.map(({ id }) => id))
  return [...(stored ?? NO_ROWS).filter(({ id }) => !replaced.has(id)), ...given]
}
