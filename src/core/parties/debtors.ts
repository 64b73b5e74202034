/** Who owes the business money: the debtors' list, the age of their debts, and how much of it is late. */
import { addTo, NO_ROWS, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { DerivedInvoice } from '@/core/sales/paymentState'
import { compareText } from '@/core/values/arabicText'
import { addDays, type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { documentBalance, entryBalancesByParty } from './balances'
import { debtsByDebtor } from './covered'
import { debtorKey, type OwedDocument, type OwedEntry } from './debtorAccounts'

export type DebtorRow = {
  /** Absent for a debt that was written under a name alone. */
  readonly customerId?: RecordId
  readonly customerName: string
  readonly remaining: MoneyAmount
  /** The sales that still ask for something which none of his credit covers. */
  readonly invoiceCount: number
  /** The earliest due day of those. */
  readonly nextDue?: IsoDay
  readonly overdue: boolean
}

/** By days past due: none, up to 30, up to 60, up to 90, more. */
export type AgingBuckets = Readonly<Record<'current' | 'd30' | 'd60' | 'd90' | 'over90', MoneyAmount>>

export const NAMELESS = 'بدون اسم'

type Documents = Rows<OwedDocument & Pick<DerivedInvoice, 'overdue'>>

type Tally = { -readonly [Field in keyof DebtorRow]: DebtorRow[Field] }

/** All who owe more than nothing, the most pressing first, under the `names` that they bear now. */
export function summariseDebtors(...books: Parameters<typeof summariseAccounts>): DebtorRow[] {
  return summariseAccounts(...books)
    .filter(({ remaining }) => remaining > 0)
    .sort(mostPressingFirst)
}

/** Debts that are written under a name alone, or under none, stand together under the empty key. */
export function owedByCustomer(debtors: Rows<DebtorRow>): ReadonlyMap<RecordId, MoneyAmount> {
  const owed = new Map<RecordId, MoneyAmount>()
  for (const { customerId = '', remaining } of debtors ?? NO_ROWS) addTo(owed, customerId, remaining)
  return owed
}

/** The customers in whose favour the account stands. What remains is below zero. */
export function customersInCredit(...books: Parameters<typeof summariseAccounts>): DebtorRow[] {
  return summariseAccounts(...books).filter(({ customerId, remaining }) => customerId && remaining < 0)
}

function summariseAccounts(
  documents: Documents,
  entries?: Rows<OwedEntry>,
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
  }
  for (const [customerId, balance] of entryBalancesByParty(entries, 'customer')) {
    const tally = tallies.get(customerId) ?? startTally(customerId, customerId)
    tally.remaining += balance
  }
  for (const [key, debts] of debtsByDebtor(documents, entries)) {
    const tally = tallies.get(key)
    for (const { sale, uncovered } of debts) {
      if (!tally || !sale || uncovered === 0) continue
      const { dueDate, overdue } = sale
      tally.invoiceCount += 1
      tally.overdue ||= overdue
      if (dueDate && (!tally.nextDue || dueDate < tally.nextDue)) tally.nextDue = dueDate
    }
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

/**
 * A debt's age counts from its due day, or from its own day where it has none. The ages add up to what his account owes,
 * so here the money of his projects covers debts like any other.
 */
export function ageDebts(
  documents: Rows<OwedDocument>,
  entries?: Rows<OwedEntry>,
  today: IsoDay = isoDay(),
): AgingBuckets {
  // Three days worked out once, where a count of days for every debt would cost a date each.
  const [ago30, ago60, ago90] = [addDays(today, -30), addDays(today, -60), addDays(today, -90)]
  const buckets = { current: 0, d30: 0, d60: 0, d90: 0, over90: 0 }
  const asOneAccount = entries?.map((entry) => (entry.projectId ? { ...entry, projectId: undefined } : entry))
  for (const debts of debtsByDebtor(documents, asOneAccount).values()) {
    for (const { date, uncovered: amount } of debts) {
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
  entries?: Rows<OwedEntry>,
): { total: MoneyAmount; parties: number } {
  const lateSums = [...debtsByDebtor(documents, entries).values()]
    .map((debts) => sumOf(debts, ({ sale, uncovered }) => (sale?.overdue ? uncovered : 0)))
    .filter((late) => late > 0)
  return { total: sumOf(lateSums, (late) => late), parties: lateSums.length }
}

/** An amount as a fraction, from 0 to 1, of all that is owed. */
export function agingShare(amount: MoneyAmount, buckets: AgingBuckets): number {
  const owed = sumOf(Object.values(buckets), (bucket) => Math.max(0, bucket))
  return owed > 0 && amount > 0 ? Math.min(1, amount / owed) : 0
}
