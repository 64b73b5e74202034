/** Debts with people. A positive amount is owed to the user, a negative one by him. */
import { addTo, groupBy, perList, type Rows } from '@/core/records/lists'
import { compareText, normalizeArabic, withJoinedNames } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { atRate, type PfRateBook, rateOn } from './rates'
import { DEBT_KINDS, INFLOW, type PersonalTxn, type PfTxnFields, txnsWhere } from './transactions'

export type PersonDebts = {
  readonly key: string
  /** As the newest record writes it. */
  readonly name: string
  /** By currency; one that is settled is left out. */
  readonly owes: ReadonlyMap<string, MoneyAmount>
  /** Newest first. */
  readonly txns: readonly PersonalTxn[]
  readonly last: IsoDay
}

/** In the home currency; `missing` names the currencies that have no rate and are left out. */
export type DebtTotals = {
  readonly owedToYou: MoneyAmount
  readonly youOwe: MoneyAmount
  readonly missing: readonly string[]
}

/** Names with one key are one person. */
export function personKey(name: string | undefined): string {
  return withJoinedNames(normalizeArabic(name ?? ''))
}

export function isDebtWithPerson(txn: PfTxnFields): boolean {
  return DEBT_KINDS.has(txn.kind) && Boolean(txn.person?.trim())
}

/** All that stands between the owner and other people, oldest first. */
export const debtRecords = txnsWhere(isDebtWithPerson)

/** By how much a record changes what the person owes the user. */
export function debtDelta({ kind, amount }: Pick<PfTxnFields, 'kind' | 'amount'>): MoneyAmount {
  if (!DEBT_KINDS.has(kind) || amount === 0) return 0
  return INFLOW.has(kind) ? -amount : amount
}

/** The debt of a record, in the currency that its loan is counted in. */
export function debtLine(txn: PfTxnFields): { currency: string; amount: MoneyAmount } {
  const { kind, loanCurrency, loanAmount } = txn
  return loanCurrency && loanCurrency !== txn.currency && loanAmount
    ? { currency: loanCurrency, amount: debtDelta({ kind, amount: loanAmount }) }
    : { currency: txn.currency, amount: debtDelta(txn) }
}

function debtsOfOne(key: string, txns: readonly PersonalTxn[]): PersonDebts {
  const sums = new Map<string, MoneyAmount>()
  for (const { currency, amount } of txns.map(debtLine)) addTo(sums, currency, amount)
  const owes = new Map([...sums].filter(([, amount]) => amount !== 0))
  const newest = txns.at(-1)
  return { key, name: newest?.person?.trim() ?? '', owes, txns: [...txns].reverse(), last: newest?.on ?? '' }
}

const peopleIn = perList((records: readonly PersonalTxn[]): readonly PersonDebts[] =>
  [...groupBy(records, ({ person }) => personKey(person))]
    .map(([key, own]) => debtsOfOne(key, own))
    .sort((a, b) => Number(a.owes.size === 0) - Number(b.owes.size === 0) || compareText(b.last, a.last)),
)

/** People with an open debt first, then by their newest record. */
export function debtsByPerson(txns: Rows<PersonalTxn>): readonly PersonDebts[] {
  return peopleIn(debtRecords(txns))
}

export function debtTotals(people: readonly PersonDebts[], book: PfRateBook, day: IsoDay): DebtTotals {
  let owedToYou = 0
  let youOwe = 0
  const missing = new Set<string>()
  for (const [currency, amount] of people.flatMap(({ owes }) => [...owes])) {
    const found = rateOn(book, currency, day)
    if (!found) missing.add(currency)
    else if (amount > 0) owedToYou += atRate(amount, found.rate)
    else youOwe += atRate(-amount, found.rate)
  }
  return { owedToYou, youOwe, missing: [...missing].sort(compareText) }
}
