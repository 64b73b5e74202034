/** Saving what may be spent on a project. */
import { type Budget, budgetProblem, cleanBudget } from '@/core/projects/budgets'
import type { RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDocKeeping } from '@/store/writes/primitives'

/** Writes this one field of the contract's row: another phone may be changing the terms that stand beside it. */
export async function saveBudget(projectId: RecordId, typed: Budget): Promise<void> {
  requireUid()
  refuseIf(budgetProblem(typed))
  const createdAt = storedRow('contracts', projectId)?.createdAt ?? isoTime()
  await putDocKeeping('contracts', { id: projectId, createdAt, budget: cleanBudget(typed) }, [])
}
