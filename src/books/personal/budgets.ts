import { together } from '@/books/frame/together'
import { budgetId, budgetProblem, type PersonalBudget } from '@/core/personal/budgets'
import { monthsBack } from '@/core/personal/months'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import { type IsoMonth, isoTime } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { homeCurrency, inPersonalSpace } from './space'

/** The amount is in the home currency. */
export type PfBudgetInput = Pick<PersonalBudget, 'categoryId' | 'amount' | 'month' | 'from'>

/** So far back the page of budgets shows them. */
const MONTHS_KEPT = 12

/**
 * Takes the place of the category's budget for that month, or of its budget for all months. What that one was until
 * then stays the budget of the months before, which would otherwise have none.
 */
export function savePfBudget(input: PfBudgetInput): Promise<RecordId> {
  return inPersonalSpace(async () => {
    refuseIf(budgetProblem(input))
    const { categoryId } = input
    const month = cleanText(input.month)
    const id = budgetId(categoryId, month)
    const stored = storedRow('pfBudgets', id)
    const budget = withoutAbsent({
      ...stored,
      id,
      categoryId,
      amount: roundHalfUp(input.amount),
      currency: homeCurrency(),
      month,
      from: month ? undefined : cleanText(input.from),
      createdAt: stored?.createdAt ?? isoTime(),
    })
    await together((writes) => {
      for (const past of month ? [] : outdatedBudgets(categoryId, budget.from)) {
        batchDelete(writes, 'pfBudgets', past.id)
      }
      for (const past of month ? [] : pastBudgets(stored, budget.from)) batchPut(writes, 'pfBudgets', past)
      batchPut(writes, 'pfBudgets', budget)
    })
    return id
  })
}

/** They keep the month from which they stood, which tells them from what the owner set for a month alone. */
function pastBudgets(standing: PersonalBudget | undefined, until: IsoMonth | undefined): PersonalBudget[] {
  if (!standing || !until) return []
  const { categoryId, from: begun = '' } = standing
  return monthsBack(until, MONTHS_KEPT + 1)
    .slice(0, -1)
    .filter((month) => month >= begun)
    .map((month) => ({ from: month, ...standing, id: budgetId(categoryId, month), month }))
    .filter(({ id }) => !storedRow('pfBudgets', id))
}

/** What stood in the months for which there is now a new limit: it would hide that one. */
function outdatedBudgets(categoryId: RecordId, since: IsoMonth = ''): PersonalBudget[] {
  return (getData().pfBudgets ?? []).filter(
    ({ categoryId: own, month, from }) => own === categoryId && month && from && month >= since,
  )
}

export function deletePfBudget(id: RecordId): Promise<void> {
  return inPersonalSpace(() => together((writes) => batchDelete(writes, 'pfBudgets', id)))
}
