/** Who owes the business money: the debtors' list, the age of their debts, and how much of it is late. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { documentBalance, entryBalancesByParty } from './balances'
import type { PartyEntry } from './partyEntry'

export type DebtorRow = {
  /** Absent for a debt that was written under a name alone. */
  readonly customerId?: RecordId
  readonly customerName: string
  readonly remaining: MoneyAmount
  /** The documents that still ask for something. */
  readonly invoiceCount: number
  /** The earliest due day of his open documents. */
  readonly nextDue?: IsoDay
  readonly overdue: boolean
}

/** By days past due: none, up to 30, up to 60, up to 90, more. */
export type AgingBuckets = Readonly<Record<'current' | 'd30' | 'd60' | 'd90' | 'over90', MoneyAmount>>

export const NAMELESS = 'بدون اسم'

type Documents = Rows<
  Pick<
    DerivedInvoice,
    'type' | 'customerId' | 'customerName' | 'date' | 'dueDate' | 'total' | 'paid' | 'overdue'
  > &
    Partial<Pick<DueInvoice, 'due'>>
>

type Entries = Rows<Pick<PartyEntry, 'party' | 'partyId' | 'amount' | 'date'>>

type Tally = { -readonly [Field in keyof DebtorRow]: DebtorRow[Field] }

/** Documents without a customer's id gather by name, and so never meet an entry. */
export function debtorKey(document: Partial<Pick<InvoiceRecord, 'customerId' | 'customerName'>>): string {
  return document.customerId || (document.customerName?.trim() ?? '')
}

/** All who owe more than nothing, the most pressing first, under the `names` that they bear now. */
export function summariseDebtors(...books: Parameters<typeof summariseAccounts>): DebtorRow[] {
  return summariseAccounts(...books)
    .filter(({ remaining }) => remaining > 0)
    .sort(mostPressingFirst)
}

/** The customers in whose favour the account stands. What remains is below zero. */
export function customersInCredit(...books: Parameters<typeof summariseAccounts>): DebtorRow[] {
  return summariseAccounts(...books).filter(({ customerId, remaining }) => customerId && remaining < 0)
}

function summariseAccounts(
  documents: Documents,
  entries?: Entries,
  names?: Pick<ReadonlyMap<RecordId, string>, 'get'>,
): DebtorRow[] {
  const tallies = new Map<string, Tally>()
  const startTally = (key: string, customerId: RecordId | undefined, written?: string) => {
    const customerName = cleanText(names?.get(customerId ?? '')) ?? cleanText(written) ?? NAMELESS
    const tally: Tally = { customerId, customerName, remaining: 0, invoiceCount: 0, overdue: false }
    tallies.set(key, tally)
    return tally
  }

  for (const document of documents ?? NO_ROWS) {
    const balance = documentBalance(document)
    if (balance === 0) continue
    const key = debtorKey(document)
    const tally = tallies.get(key) ?? startTally(key, document.customerId, document.customerName)
    tally.remaining += balance
    // What he paid beyond a document lowers his debt, but nothing is open on it.
    if (document.paid > document.total) continue
    // Nor on a return that its sale took up, or on a sale whose goods all came back.
    if (document.due === 0) continue
    const { dueDate } = document
    tally.invoiceCount += 1
    tally.overdue ||= document.overdue
    if (dueDate && (!tally.nextDue || dueDate < tally.nextDue)) tally.nextDue = dueDate
  }
  for (const [customerId, balance] of entryBalancesByParty(entries, 'customer')) {
    const tally = tallies.get(customerId) ?? startTally(customerId, customerId)
    tally.remaining += balance
  }
  return [...tallies.values()]
}

/** The late ones, then the earlier due day, then the larger debt. Who has a due day comes before who has none. */
export function mostPressingFirst(a: DebtorRow, b: DebtorRow): number {
  if (a.overdue !== b.overdue) return a.overdue ? -1 : 1
  if (a.nextDue === b.nextDue) return b.remaining - a.remaining || compareText(debtorKey(a), debtorKey(b))
  if (!a.nextDue || !b.nextDue) return a.nextDue ? -1 : 1
  return compareText(a.nextDue, b.nextDue)
}

type Debt = { readonly date: IsoDay; amount: MoneyAmount; readonly isLate: boolean }

type Account = { readonly debts: Debt[]; credit: MoneyAmount }

/** For each debtor, his debts after his own credits and returns have paid off the oldest. */
function uncoveredDebts(documents: Documents, entries: Entries): Debt[][] {
  const accounts = new Map<string, Account>()
  const book = (key: string, date: IsoDay, amount: MoneyAmount, isLate: boolean) => {
    let account = accounts.get(key)
    if (!account) {
      account = { debts: [], credit: 0 }
      accounts.set(key, account)
    }
    if (amount > 0) account.debts.push({ date, amount, isLate })
    else account.credit -= amount
  }

  for (const document of documents ?? NO_ROWS) {
    const balance = documentBalance(document)
    if (balance !== 0) book(debtorKey(document), document.dueDate || document.date, balance, document.overdue)
  }
  for (const entry of entries ?? NO_ROWS) {
    if (entry.party === 'customer') book(entry.partyId, entry.date, entry.amount, false)
  }
  return Array.from(accounts.values(), coverOldestFirst)
}

function coverOldestFirst({ debts, credit }: Account): Debt[] {
  if (credit === 0) return debts
  let left = credit
  for (const debt of debts.sort((a, b) => compareText(a.date, b.date))) {
    const covered = Math.min(left, debt.amount)
    debt.amount -= covered
    left -= covered
  }
  return debts
}

/** A debt's age counts from its due day, or from its own day where it has none. */
export function ageDebts(documents: Documents, entries?: Entries, today: IsoDay = isoDay()): AgingBuckets {
  // Three days worked out once, where a count of days for every debt would cost a date each.
  const [ago30, ago60, ago90] = [addDays(today, -30), addDays(today, -60), addDays(today, -90)]
  const buckets = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }
  for (const debts of uncoveredDebts(documents, entries)) {
    for (const { date, amount } of debts) {
      if (date >= today) buckets.current += amount
      else if (date >= ago30) buckets.d30 += amount
      else if (date >= ago60) buckets.d60 += amount
      else if (date >= ago90) buckets.d90 += amount
      else buckets.over90 += amount
    }
  }
  return buckets
}

/** What is late, and how many owe it. */
export function overdueOwed(
  documents: Documents,
  entries?: Entries,
): { total: MoneyAmount; parties: number } {
  const lateSums = uncoveredDebts(documents, entries)
    .map((debts) => sumOf(debts, (debt) => (debt.isLate ? debt.amount : 0)))
    .filter((late) => late > 0)
  return { total: sumOf(lateSums, (late) => late), parties: lateSums.length }
}

/** An amount as a fraction, from 0 to 1, of all that is owed. */
export function agingShare(amount: MoneyAmount, buckets: AgingBuckets): number {
  const owed = sumOf(Object.values(buckets), (bucket) => Math.max(0, bucket))
  return owed > 0 && amount > 0 ? Math.min(1, amount / owed) : 0
}
