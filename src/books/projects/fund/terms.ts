/** Saving how the contractor earns on a client's fund, and who bears which cost. */

import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { termsRow } from '@/books/projects/contract'
import type { ContractTerms } from '@/core/projects/contract/contract'
import { hasBilledStatement } from '@/core/projects/fund/fundStatement'
import { costBearerProblem, fundTermsProblem, storedFundTerms } from '@/core/projects/fund/fundTerms'
import type { Project } from '@/core/projects/project'
import type { RecordId } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** A bearer that is not named stays as it is stored. */
export type FundTermsInput = Pick<
  ContractTerms,
  'earn' | 'feePct' | 'fee' | 'feeWhen' | 'lowPct' | 'labourOn' | 'materialsOn'
> & { readonly projectId: RecordId }

export function saveFundTerms(terms: FundTermsInput, project: Pick<Project, 'contractValue'>): Promise<void> {
  return inTurn(async () => {
    const write = plannedFundTerms(terms, project)
    await together(write)
  })
}

/** For an operation that has more to write: checks, and gives the write. */
export function plannedFundTerms(
  { projectId, ...terms }: FundTermsInput,
  project: Pick<Project, 'contractValue'>,
): (writes: WriteBatch) => void {
  requireUid()
  refuseIf(fundTermsProblem(terms, project))
  const { fundStatements, invoices } = getData()
  const isBilled = hasBilledStatement(projectId, fundStatements, invoices)
  refuseIf(costBearerProblem(storedRow('contracts', projectId), terms, isBilled))
  const agreed = storedFundTerms(terms)
  refuseIf(amountLimitProblem(agreed.fee ?? 0))

  const row = termsRow(projectId, agreed)
  return (writes) => batchPutKeeping(writes, 'contracts', row, [])
}
