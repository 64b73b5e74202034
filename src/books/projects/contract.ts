/** Saving what was agreed with a project's client: what he holds back, what he pays ahead, and how that is taken back. */
import { type ContractTerms, contractProblem } from '@/core/projects/contract/contract'
import { keptPart } from '@/core/projects/percents'
import type { RecordId } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDocKeeping } from '@/store/writes/primitives'

export type ContractInput = Pick<ContractTerms, 'retentionPct' | 'advance' | 'recoveryPct'> & {
  readonly projectId: RecordId
}

/** A term that is left out is agreed no longer. */
export async function saveContract(input: ContractInput): Promise<void> {
  requireUid()
  const { projectId, retentionPct = 0, recoveryPct, advance } = input
  refuseIf(contractProblem({ retentionPct, recoveryPct, advancePct: advance?.pct }))
  refuseIf(amountLimitProblem(advance?.amount ?? 0))
  await putTerms(projectId, {
    retentionPct: retentionPct > 0 ? retentionPct : undefined,
    advance: keptPart(advance),
    recoveryPct,
  })
}

/**
 * Writes the named fields of the contract's row, and deletes those without a value: another phone may be changing the
 * terms that stand beside them.
 */
export async function putTerms(projectId: RecordId, terms: Partial<ContractTerms>): Promise<void> {
  await putDocKeeping('contracts', termsRow(projectId, terms), [])
}

/** The row with these fields alone, for an operation that writes them together with something else. */
export function termsRow(projectId: RecordId, terms: Partial<ContractTerms>): ContractTerms {
  const createdAt = storedRow('contracts', projectId)?.createdAt ?? isoTime()
  return { ...terms, id: projectId, createdAt }
}
