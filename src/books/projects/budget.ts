/** Saving what may be spent on a project. */
import { type Budget, budgetProblem, cleanBudget } from '@/core/projects/budgets'
import type { RecordId } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import { requireUid } from '@/store/writes/paths'
import { putTerms } from './contract'

export async function saveBudget(projectId: RecordId, typed: Budget): Promise<void> {
  requireUid()
  // Checked before anything is written, so a refused budget leaves the stored one as it was.
  refuseIf(budgetProblem(typed))
  // Amounts of 0 are dropped here.
  await putTerms(projectId, { budget: cleanBudget(typed) })
}
