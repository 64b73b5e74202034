/** The plans that the business offers its members. */
import { putEdited } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { type MemberPlan, planProblem } from '@/core/memberships/memberships'
import { cleanName, cleanText, newId, type RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { roundHalfUp } from '@/core/values/numbers'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

export type PlanInput = Pick<
  MemberPlan,
  'name' | 'kind' | 'months' | 'visits' | 'price' | 'active' | 'note'
> & {
  /** Made by the form when it opens, so that a second press adds nothing more. */
  readonly id?: RecordId
}

/** Terms that were sold keep what they were sold as. */
export async function saveMemberPlan({ id = newId(), ...input }: PlanInput): Promise<RecordId> {
  requireUid()
  refuseIf(planProblem(input) ?? amountLimitProblem(input.price))
  const stored = storedRow('memberPlans', id)
  const isStopped = (input.active ?? stored?.active) === false
  const plan: MemberPlan = {
    ...stored,
    id,
    name: cleanName(input.name),
    kind: input.kind,
    months: input.months,
    visits: input.kind === 'visits' ? input.visits : undefined,
    price: Math.max(roundHalfUp(input.price), 0),
    active: isStopped ? false : undefined,
    note: cleanText(input.note),
    createdAt: stored?.createdAt ?? isoTime(),
  }
  await together((writes) => putEdited(writes, 'memberPlans', plan, stored))
  return id
}
