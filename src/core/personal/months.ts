/** A month of personal money: what came in and what went out, in the home currency. */
import { groupBy, groupedBy, type Rows } from '@/core/records/lists'
import { addMonths, type IsoMonth, monthOf } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { PfCategoryKind } from './categories'
import { homeAmount, type PfRateBook } from './rates'
import type { PersonalTxn } from './transactions'

export type PfGrouping = 'category' | 'account' | 'tag'

export type PfMonthTotals = {
  readonly income: MoneyAmount
  readonly expense: MoneyAmount
  readonly net: MoneyAmount
  /** How many records are left out for want of a rate. */
  readonly missing: number
}

/** The empty key gathers the records without a category, account or tag. */
export type PfGroupTotal = { readonly key: string; readonly total: MoneyAmount; readonly count: number }

export type PfMonthChange = {
  readonly key: string
  readonly now: MoneyAmount
  readonly before: MoneyAmount
  readonly change: MoneyAmount
}

const moveMonth = (month: IsoMonth, by: number) => monthOf(addMonths(`${month}-01`, by))

/** That many months, oldest first, ending with the given one. */
export function monthsBack(month: IsoMonth, count: number): IsoMonth[] {
  return Array.from({ length: count }, (_, at) => moveMonth(month, at + 1 - count))
}

/** Money held for somebody else is no part of the user's month. */
const ownByMonth = groupedBy(({ on, held }: PersonalTxn) => (held ? undefined : monthOf(on)))

function valuedIn(txns: Rows<PersonalTxn>, book: PfRateBook, month: IsoMonth, kind: PfCategoryKind) {
  return (ownByMonth(txns).get(month) ?? [])
    .filter((txn) => txn.kind === kind)
    .map((txn) => ({ txn, value: homeAmount(txn, book) }))
}

export function monthTotals(txns: Rows<PersonalTxn>, book: PfRateBook, month: IsoMonth): PfMonthTotals {
  const incomes = valuedIn(txns, book, month, 'income')
  const expenses = valuedIn(txns, book, month, 'expense')
  const income = sumOf(incomes, ({ value }) => value ?? 0)
  const expense = sumOf(expenses, ({ value }) => value ?? 0)
  const missing = [...incomes, ...expenses].filter(({ value }) => value === null).length
  return { income, expense, net: income - expense, missing }
}

function groupKeysOf(txn: PersonalTxn, grouping: PfGrouping): readonly string[] {
  if (grouping === 'category') return [txn.categoryId ?? '']
  if (grouping === 'account') return [txn.accountId ?? '']
  return txn.tags?.length ? txn.tags : ['']
}

/** Largest first. A record with two tags counts under both; one without a rate under none. */
export function groupTotals(
  txns: Rows<PersonalTxn>,
  book: PfRateBook,
  month: IsoMonth,
  grouping: PfGrouping,
  kind: PfCategoryKind = 'expense',
): PfGroupTotal[] {
  const shares = valuedIn(txns, book, month, kind).flatMap(({ txn, value }) =>
    value === null ? [] : groupKeysOf(txn, grouping).map((key) => ({ key, value })),
  )
  return [...groupBy(shares, ({ key }) => key)]
    .map(([key, own]) => ({ key, total: sumOf(own, ({ value }) => value), count: own.length }))
    .sort((a, b) => b.total - a.total)
}

/** The month's spending under each key. */
export function spendingBy(
  txns: Rows<PersonalTxn>,
  book: PfRateBook,
  month: IsoMonth,
  grouping: PfGrouping,
): Map<string, MoneyAmount> {
  return new Map(groupTotals(txns, book, month, grouping).map(({ key, total }) => [key, total]))
}

/** The month's spending beside that of the month before, by the larger of the two. */
export function compareMonths(
  txns: Rows<PersonalTxn>,
  book: PfRateBook,
  month: IsoMonth,
  grouping: PfGrouping = 'category',
): PfMonthChange[] {
  const thisMonth = spendingBy(txns, book, month, grouping)
  const lastMonth = spendingBy(txns, book, moveMonth(month, -1), grouping)
  return [...new Set([...thisMonth.keys(), ...lastMonth.keys()])]
    .map((key) => {
      const now = thisMonth.get(key) ?? 0
      const before = lastMonth.get(key) ?? 0
      return { key, now, before, change: now - before }
    })
    .sort((a, b) => Math.max(b.now, b.before) - Math.max(a.now, a.before))
}
