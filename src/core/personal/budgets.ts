/** Personal budgets: a monthly limit on one category's spending, in the home currency. */
import { groupedBy, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord } from '@/core/records/record'
import { isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, sumOf } from '@/core/values/numbers'
import { type IsoMonth, spendingBy } from './months'
import type { PfRateBook } from './rates'
import type { PersonalTxn } from './transactions'

type BudgetFields = {
  readonly categoryId: RecordId
  readonly amount: MoneyAmount
  /** Present on a budget for that month alone. */
  readonly month?: IsoMonth
  /** On a budget for every month: the first month it holds for. */
  readonly from?: IsoMonth
}

export type PersonalBudget = StoredRecord & BudgetFields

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
}

/** The share of a budget from which its owner is warned. */
const NEAR_RATIO = 0.8

const budgetsByCategory = groupedBy(({ categoryId }: PersonalBudget) => categoryId)

export function budgetProblem({ categoryId, amount, month, from }: Partial<BudgetFields>): string | null {
  if (!cleanText(categoryId)) return 'اختر التصنيف.'
  if (!isPositive(amount)) return 'اكتب مبلغ الميزانية.'
  return [month, from].some((given) => given && !isIsoDay(`${given}-01`)) ? 'اختر الشهر.' : null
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
  const lines = [...budgetsByCategory(budgets).keys()].flatMap((categoryId) => {
    const budget = budgetFor(budgets, categoryId, month)?.amount
    if (!isPositive(budget)) return []
    const spent = spending.get(categoryId) ?? 0
    const ratio = spent / budget
    return { categoryId, budget, spent, left: budget - spent, ratio, state: stateAt(ratio) }
  })
  return lines.sort((a, b) => b.ratio - a.ratio)
}

export function budgetTotals(lines: Rows<PfBudgetTotals>): PfBudgetTotals {
  const budget = sumOf(lines, (line) => line.budget)
  const spent = sumOf(lines, (line) => line.spent)
  return { budget, spent, left: budget - spent }
}
