/** Personal budgets: a monthly limit on one category's spending, told in the home currency. */
import { groupedBy, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import { type IsoMonth, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { DEFAULT_HOME } from './currencies'
import { spendingBy } from './months'
import { convert, type PfRateBook } from './rates'
import type { PersonalTxn } from './transactions'

type BudgetFields = {
  readonly categoryId: RecordId
  /** In `currency`. */
  readonly amount: MoneyAmount
  /** Present on a budget for that month alone. */
  readonly month?: IsoMonth
  /** On a budget for every month, and on what is kept of it for a past one: the first month it held for. */
  readonly from?: IsoMonth
}

export type PersonalBudget = StoredRecord &
  BudgetFields & {
    /** The home currency when it was set. */
    readonly currency?: string
  }

/** One budget at most for a category and month, and one for all months. */
export function budgetId(categoryId: RecordId, month?: IsoMonth): RecordId {
  return month ? `b-${categoryId}-${month}` : `b-${categoryId}`
}

export const BUDGET_STATE_LABEL = {
  over: 'تجاوزت الميزانية',
  near: 'قاربت الحد',
  ok: 'ضمن الميزانية',
} as const

export type PfBudgetTotals = {
  readonly budget: MoneyAmount
  readonly spent: MoneyAmount
  /** Below zero once the budget is passed. */
  readonly left: MoneyAmount
}

export type PfBudgetLine = PfBudgetTotals & {
  readonly categoryId: RecordId
  readonly ratio: number
  readonly state: keyof typeof BUDGET_STATE_LABEL
  /** The budget's currency, where it has no rate to the home. Of its figures only `spent` is then known. */
  readonly missing?: string
}

/** The share of a budget from which its owner is warned. */
const NEAR_RATIO = 0.8

const budgetsByCategory = groupedBy(({ categoryId }: PersonalBudget) => categoryId)

export function budgetProblem({ categoryId, amount, month, from }: Partial<BudgetFields>): string | null {
  if (!cleanText(categoryId)) return 'اختر التصنيف.'
  if (!isPositive(amount)) return 'اكتب مبلغ الميزانية.'
  if ([month, from].some((given) => given && !isIsoDay(`${given}-01`))) return 'اختر الشهر.'
  return amountLimitProblem(amount)
}

/** The month's own budget, else the one for every month, once that has begun. */
export function budgetFor(
  budgets: Rows<PersonalBudget>,
  categoryId: RecordId,
  month: IsoMonth,
): PersonalBudget | null {
  const own = budgetsByCategory(budgets).get(categoryId) ?? []
  return (
    own.find((budget) => budget.month === month) ??
    own.find((budget) => !budget.month && (budget.from ?? month) <= month) ??
    null
  )
}

function stateAt(ratio: number): PfBudgetLine['state'] {
  if (ratio > 1) return 'over'
  return ratio >= NEAR_RATIO ? 'near' : 'ok'
}

/** How each budgeted category stands in a month, the most used first. */
export function budgetLines(
  budgets: Rows<PersonalBudget>,
  txns: Rows<PersonalTxn>,
  book: PfRateBook,
  month: IsoMonth,
): PfBudgetLine[] {
  const spending = spendingBy(txns, book, month, 'category')
  const lines = [...budgetsByCategory(budgets).keys()].flatMap(
    (categoryId): PfBudgetLine | PfBudgetLine[] => {
      const { amount, currency = DEFAULT_HOME } = budgetFor(budgets, categoryId, month) ?? {}
      if (!isPositive(amount)) return []
      const spent = spending.get(categoryId) ?? 0
      // Set in an earlier home currency, it is worth what the month's last rate says. Days compare as text.
      const budget = convert(amount, currency, book.home, book, `${month}-31`)
      if (!budget) return { categoryId, budget: 0, spent, left: 0, ratio: 0, state: 'ok', missing: currency }
      const ratio = spent / budget
      return { categoryId, budget, spent, left: budget - spent, ratio, state: stateAt(ratio) }
    },
  )
  return lines.sort((a, b) => b.ratio - a.ratio)
}

/** Without the budgets that have no rate, and what was spent on them. */
export function budgetTotals(lines: Rows<PfBudgetTotals & Pick<PfBudgetLine, 'missing'>>): PfBudgetTotals {
  const known = lines?.filter(({ missing }) => !missing)
  const budget = sumOf(known, (line) => line.budget)
  const spent = sumOf(known, (line) => line.spent)
  return { budget, spent, left: budget - spent }
}
