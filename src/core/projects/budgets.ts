/** A project's budget for each kind of cost. It only ever warns: no spend is refused for it. */
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { isFiniteNumber } from '@/core/values/numbers'
import { COST_KINDS, type CostKind, costKindName } from './costKinds'
import { progressPct } from './percents'

/** A kind without an amount above 0 has no budget. */
export type Budget = { readonly [Kind in CostKind]?: MoneyAmount }

/** From this percent of its budget on, a kind is near it. */
export const BUDGET_NEAR_PCT = 80

export type BudgetRow = {
  readonly kind: CostKind
  readonly label: string
  readonly budget: MoneyAmount
  readonly spent: MoneyAmount
  readonly pct: number
  readonly state: 'ok' | 'near' | 'over'
  /** Negative once the budget is passed. */
  readonly left: MoneyAmount
}

function budgetedKinds(budget: Budget | undefined) {
  return COST_KINDS.map(({ value, label }) => ({ kind: value, label, budget: budget?.[value] ?? 0 })).filter(
    (row) => row.budget > 0,
  )
}

function stateOf(left: MoneyAmount, pct: number): BudgetRow['state'] {
  if (left < 0) return 'over'
  return pct >= BUDGET_NEAR_PCT ? 'near' : 'ok'
}

export function budgetStatus(
  spentByKind: Partial<Record<CostKind, MoneyAmount>> | undefined,
  budget: Budget | undefined,
): BudgetRow[] {
  return budgetedKinds(budget).map((row) => {
    const spent = spentByKind?.[row.kind] ?? 0
    const pct = progressPct(spent, row.budget)
    const left = row.budget - spent
    return { ...row, spent, pct, state: stateOf(left, pct), left }
  })
}

/** The kind that is furthest over its budget comes first. */
export function overBudget(rows: readonly BudgetRow[]): BudgetRow[] {
  return rows.filter(({ state }) => state === 'over').sort((a, b) => a.left - b.left)
}

/** What to tell someone who is about to spend past the budget. */
export function budgetWarning(
  row: Pick<BudgetRow, 'label' | 'budget' | 'spent'> | null | undefined,
  amount: MoneyAmount,
  decimals = 3,
): string | null {
  if (!row || !(row.budget > 0 && amount > 0)) return null
  const overNow = row.spent - row.budget
  if (overNow + amount <= 0) return null

  const kind = costKindName(row.label)
  const overAfter = formatMoney(overNow + amount, decimals)
  return overNow > 0
    ? `ميزانية ${kind} متجاوزة أصلًا بـ ${formatMoney(overNow, decimals)}، وهذا يزيدها إلى ${overAfter}.`
    : `هذا يتجاوز ميزانية ${kind} بـ ${overAfter}.`
}

export function budgetProblem(typed: Budget): string | null {
  const unreadable = COST_KINDS.find(({ value }) => {
    const amount = typed[value] ?? 0
    return !isFiniteNumber(amount) || amount < 0
  })
  return unreadable ? `اكتب ميزانية ${costKindName(unreadable.label)} بالأرقام.` : null
}

/** The budget to store; nothing where no kind has one. */
export function cleanBudget(typed: Budget): Budget | undefined {
  const kept = budgetedKinds(typed).map(({ kind, budget }) => [kind, budget])
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}
