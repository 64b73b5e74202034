/** The terms of a client's fund as they are typed, in the project's form and on its own page. */

import type { FundTermsInput } from '@/books/projects/fund/terms'
import type { ContractTerms } from '@/core/projects/contract/contract'
import {
  type CostBearer,
  type FundEarning,
  type FundTerms,
  fundTermsProblem,
} from '@/core/projects/fund/fundTerms'
import { formatPercent, parsePercent, percentText } from '@/core/projects/percents'
import type { RecordId } from '@/core/records/record'
import { type MoneyAmount, parseFilled, toDecimalString } from '@/core/values/money'

/** Texts that the chosen way of earning does not use are kept, for whoever switches back. */
export type FundTermsDraft = {
  readonly earn: FundEarning
  readonly feePct: string
  readonly fee: string
  readonly feeWhen: FundTerms['feeWhen']
  readonly lowPct: string
  readonly labourOn: CostBearer
  readonly materialsOn: CostBearer
}

/** `isFirst`: the project had no client's fund so far, so the usual fee is proposed. */
export function termsDraftOf(
  stored: ContractTerms | null | undefined,
  { isFirst = false, decimals }: { readonly isFirst?: boolean; readonly decimals: number },
): FundTermsDraft {
  const { earn, feePct, fee, lowPct } = stored ?? {}
  return {
    earn: earn ?? (isFirst ? 'pct' : 'none'),
    feePct: percentText(feePct) || (isFirst ? '10' : ''),
    fee: fee ? toDecimalString(fee, decimals) : '',
    feeWhen: stored?.feeWhen === 'end' ? 'end' : 'each',
    lowPct: lowPct === undefined ? '' : formatPercent(lowPct),
    labourOn: stored?.labourOn === 'contractor' ? 'contractor' : 'client',
    materialsOn: stored?.materialsOn === 'contractor' ? 'contractor' : 'client',
  }
}

/** A figure whose text was left alone is the stored one, which may be finer than it is shown. */
export function termsInputOf(
  draft: FundTermsDraft,
  projectId: RecordId,
  decimals: number,
  stored?: ContractTerms | null,
): FundTermsInput {
  const { feePct, fee, lowPct, ...chosen } = draft
  return {
    projectId,
    ...chosen,
    feePct: parsePercent(feePct, stored?.feePct),
    fee: parseFilled(fee, decimals, stored?.fee),
    ...(lowPct.trim() && { lowPct: parsePercent(lowPct, stored?.lowPct) }),
  }
}

export function termsDraftProblem(
  draft: FundTermsDraft,
  contractValue: MoneyAmount | undefined,
  decimals: number,
): string | null {
  return fundTermsProblem(termsInputOf(draft, '', decimals), { contractValue })
}
