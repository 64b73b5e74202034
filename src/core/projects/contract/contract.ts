/** The terms agreed with a project's client: what he holds back, what he pays ahead, what may be spent. */

import type { Budget } from '@/core/projects/budgets'
import { type AmountOrPercent, agreedAmount, evenRecoveryPct, percentProblem } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import type { StoredRecord } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'

/** Stored under the id of its project. A term that is absent is not set. */
export type ContractTerms = StoredRecord & {
  /** Of each claim, held back by the client until handover. */
  readonly retentionPct?: number
  readonly advance?: AmountOrPercent
  /** Of each claim, taken back from the advance. 0 takes nothing back; absent follows the advance. */
  readonly recoveryPct?: number
  readonly budget?: Budget

  /** How the contractor earns on a client fund. This and the terms below count for such a fund only. */
  readonly earn?: 'pct' | 'fee' | 'both' | 'price' | 'none'
  /** Earned on what is spent. */
  readonly feePct?: number
  readonly fee?: MoneyAmount
  /** Whether the fixed fee is spread over the statements or billed with the last. */
  readonly feeWhen?: 'each' | 'end'
  /** The fund is low under this percent of its last batch. */
  readonly lowPct?: number
  /** Who bears the cost; absent means the client. */
  readonly labourOn?: 'client' | 'contractor'
  readonly materialsOn?: 'client' | 'contractor'
}

type ClaimTerms = Pick<ContractTerms, 'retentionPct' | 'advance' | 'recoveryPct'>
type Valued = Pick<Project, 'contractValue'>

export function contractAdvance(terms: ClaimTerms | undefined, project: Valued): MoneyAmount {
  return agreedAmount(terms?.advance, project.contractValue)
}

/** Unless a percent was set, an advance of a tenth of the contract comes back as a tenth of each claim. */
export function contractRecoveryPct(terms: ClaimTerms | undefined, project: Valued): number {
  if (terms?.recoveryPct !== undefined && terms.recoveryPct >= 0) return Math.min(100, terms.recoveryPct)
  return evenRecoveryPct(contractAdvance(terms, project), project.contractValue)
}

/** Whether a claim of this project is more than a plain sale. */
export function contractHasTerms(terms: ClaimTerms | undefined, project: Valued): boolean {
  return (terms?.retentionPct ?? 0) > 0 || contractAdvance(terms, project) > 0
}

export function contractProblem(typed: {
  readonly retentionPct?: number
  readonly recoveryPct?: number
  readonly advancePct?: number
}): string | null {
  return (
    percentProblem('retentionPct', typed.retentionPct) ??
    percentProblem('recoveryPct', typed.recoveryPct) ??
    percentProblem('advancePct', typed.advancePct)
  )
}
