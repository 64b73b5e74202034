/**
 * What a customer owes and what a supplier is owed. No balance is stored: each is added up from the records.
 * Above zero, a customer owes the business, and the business owes a supplier.
 */
import type { Expense } from '@/core/expenses/expense'
import type { Purchase } from '@/core/purchases/purchase'
import { addTo, groupedBy, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import type { DocumentType, InvoiceRecord } from '@/core/sales/invoice'
import { type PaidOn, type Payment, sumPayments } from '@/core/sales/payment'
import { type DerivedInvoice, deriveAll } from '@/core/sales/paymentState'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { type PartyEntry, type PartyKind, receivedBy } from './partyEntry'

type PaidDocument = Pick<DerivedInvoice, 'type' | 'total' | 'paid' | 'bounced'>

type Entry = Pick<PartyEntry, 'party' | 'partyId' | 'kind' | 'amount'>

/** How an amount of a document moves the account: a sale up, a return down, a quote not at all. */
export function onAccount(type: DocumentType, amount: MoneyAmount): MoneyAmount {
  if (type === 'quote') return 0
  return unsignedZero(type === 'return' ? -amount : amount)
}

/**
 * What one document leaves open on the account, beside what it owes for a cheque that bounced. Below zero, a sale was paid beyond
 * its total.
 */
export function documentBalance({ type, total, paid, bounced = 0 }: PaidDocument): MoneyAmount {
  return onAccount(type, total - paid - bounced)
}

/** What the document added to the account. Credit that was spent on it stood there before. */
export function paperEffect(
  { type, total, paid }: PaidDocument,
  payments: Rows<Pick<Payment, 'amount' | 'fromBalance'>>,
): MoneyAmount {
  const fromCredit = sumPayments(payments?.filter((payment) => payment.fromBalance))
  return documentBalance({ type, total, paid: Math.max(0, paid - fromCredit) })
}

/** The documents and entries are one customer's. Leaving a document out gives the balance before it. */
export function customerBalance(
  documents: Rows<PaidDocument & Pick<InvoiceRecord, 'id'>>,
  entries: Rows<Pick<PartyEntry, 'amount'>>,
  exceptId?: RecordId,
): MoneyAmount {
  const open = sumOf(documents, (document) => (document.id === exceptId ? 0 : documentBalance(document)))
  return open + sumOf(entries, (entry) => entry.amount)
}

/** One customer's balance from all that is dated before the day: the opening figure of a statement. */
export function balanceBefore(
  documents: Rows<Pick<InvoiceRecord, 'id' | 'type' | 'total' | 'date'>>,
  entries: Rows<Pick<PartyEntry, 'amount' | 'date'>>,
  payments: Rows<PaidOn & Pick<Payment, 'date'>>,
  day: IsoDay,
): MoneyAmount {
  const earlier = payments?.filter((payment) => payment.date < day)
  const open = sumOf(deriveAll(documents, earlier), (document) =>
    documentBalance({ ...document, total: document.date < day ? document.total : 0 }),
  )
  return open + sumOf(entries, (entry) => (entry.date < day ? entry.amount : 0))
}

const entriesByPartyId = groupedBy((entry: Entry) => entry.partyId)

function entriesOf(entries: Rows<Entry>, party: PartyKind, partyId: RecordId): Entry[] {
  const ofThatId = entriesByPartyId(entries).get(partyId) ?? NO_ROWS
  return ofThatId.filter((entry) => entry.party === party)
}

export function entryBalance(entries: Rows<Entry>, party: PartyKind, partyId: RecordId): MoneyAmount {
  return sumOf(entriesOf(entries, party, partyId), (entry) => entry.amount)
}

/** The parties stand in the order of their first entries. */
export function entryBalancesByParty(
  entries: Rows<Omit<Entry, 'kind'>>,
  party: PartyKind,
): Map<RecordId, MoneyAmount> {
  const balances = new Map<RecordId, MoneyAmount>()
  for (const entry of entries ?? NO_ROWS) {
    if (entry.party === party) addTo(balances, entry.partyId, entry.amount)
  }
  return balances
}

/** Of the entries alone: money paid in advance, and an opening balance in the party's favour. */
export function spendableCredit(entries: Rows<Entry>, party: PartyKind, partyId: RecordId): MoneyAmount {
  return Math.max(0, -sumOf(entriesOf(entries, party, partyId), onAccountMoney))
}

/**
 * The credit that he spent, less what he had of it. What he owed before the books began is no spending, but his money may
 * have paid as much of `oldDebt` first.
 */
export function spentOnAccount(entries: Rows<Entry>, oldDebt: MoneyAmount = 0): MoneyAmount {
  const spent = sumOf(entries, ({ kind, amount }) => (kind === 'credit' ? Math.max(0, amount) : 0))
  const beyondHis = sumOf(entries, (entry) =>
    entry.kind === 'opening' ? Math.min(0, entry.amount) : onAccountMoney(entry),
  )
  return Math.min(spent, beyondHis + oldDebt)
}

/** What he owed before the books began, as adjustments have left it. `waivedBeyond` is what they took off his sales instead. */
export function oldDebtOf(entries: Rows<Entry>, waivedBeyond: MoneyAmount): MoneyAmount {
  const before = sumOf(entries, ({ kind, amount }) => (kind === 'opening' ? Math.max(0, amount) : 0))
  const adjusted = sumOf(entries, ({ kind, amount }) => (kind === 'adjustment' ? amount : 0))
  return Math.max(0, before + adjusted + waivedBeyond)
}

/**
 * How much more credit he spent than he has ever had: a project's advance was deleted after it had paid a claim, or two
 * phones spent it offline.
 */
export function customerCreditLacking(
  documents: Rows<DueInvoice>,
  entries: Rows<Entry>,
  oldDebt?: MoneyAmount,
): MoneyAmount {
  return Math.max(0, spentOnAccount(entries, oldDebt) - paidAheadOn(documents))
}

/** What he paid beyond his sales or had paid for goods that he brought back, less what of it pays his other sales. */
export function paidAheadOn(documents: Rows<DueInvoice>): MoneyAmount {
  const asked = sumOf(documents, ({ type, due, adjusted, offset }) =>
    type === 'sale' ? due + adjusted - offset : 0,
  )
  return asked - sumOf(documents, documentBalance)
}

/** Without adjustments, which correct the balance. */
function onAccountMoney({ kind, amount }: Entry): MoneyAmount {
  return kind === 'credit' || kind === 'opening' ? amount : 0
}

/**
 * Money received on customers' accounts from one day to another, both included, less what the bank took back with their cheques:
 * with the payments on sales, it is all that came in.
 */
export function sumCreditsIn(
  entries: Rows<Pick<PartyEntry, 'party' | 'kind' | 'amount' | 'date' | 'bounces'>>,
  from?: IsoDay,
  to?: IsoDay,
): MoneyAmount {
  const window = { from, to }
  return sumOf(entries, (entry) => (isInWindow(entry.date, window) ? receivedBy(entry) : 0))
}

const owedByEntries = summedBy(
  ({ party, partyId }: Omit<Entry, 'kind'>) => (party === 'supplier' ? partyId : undefined),
  ({ amount }) => amount,
)

const paidToSupplier = summedBy(
  ({ supplierId }: Pick<Expense, 'supplierId' | 'amount'>) => supplierId || undefined,
  ({ amount }) => amount,
)

/** Of a purchase he is owed the goods, not its freight and duties. */
const owedByPurchases = summedBy(
  ({ supplierId }: Pick<Purchase, 'supplierId' | 'goodsTotal' | 'paid'>) => supplierId || undefined,
  ({ goodsTotal, paid }) => goodsTotal - paid,
)

/** What the business owes each supplier. */
export function supplierBalancesOf(
  entries: Rows<Omit<Entry, 'kind'>>,
  expenses: Rows<Pick<Expense, 'supplierId' | 'amount'>>,
  purchases?: Rows<Pick<Purchase, 'supplierId' | 'goodsTotal' | 'paid'>>,
): Map<RecordId, MoneyAmount> {
  const balances = new Map(owedByEntries(entries))
  for (const [supplierId, amount] of paidToSupplier(expenses)) addTo(balances, supplierId, -amount)
  for (const [supplierId, amount] of owedByPurchases(purchases)) addTo(balances, supplierId, amount)
  return balances
}
