/** Subcontracts: a part of a project given to a supplier, and where the business stands with him. */

import { type HeldFigures, type HoldKind, heldFigures, sumOfHolds } from '@/core/projects/contract/holds'
import {
  type AmountOrPercent,
  agreedAmount,
  evenRecoveryPct,
  percentProblem,
  progressPct,
} from '@/core/projects/percents'
import { ofProject } from '@/core/projects/project'
import type { RecordId, StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import {
  claimsOfSubcontract,
  liveBill,
  type SubClaim,
  type SubClaimFigures,
  type SubClaimInput,
  subClaimFigures,
} from './subClaims'
import {
  advancePaidBy,
  recoveryOfClaim,
  retentionOfClaim,
  type SubcontractLists,
  supplierHolds,
} from './subHolds'

export const SUBCONTRACT_STATUS = [
  { value: 'active', label: 'جارٍ' },
  { value: 'done', label: 'مكتمل' },
] as const

export type SubcontractStatus = (typeof SUBCONTRACT_STATUS)[number]['value']

/** The expense category of subcontractors' bills. */
export const SUBCONTRACT_CATEGORY = { id: 'x-subc', name: 'مقاولون فرعيون' } as const

export type Subcontract = StoredRecord & {
  readonly projectId: RecordId
  readonly supplierId: RecordId
  /** As it stood at the last save. */
  readonly supplierName: string
  /** The work given to him; may be empty. */
  readonly scope: string
  readonly value: MoneyAmount
  /** Of each claim, held back until handover. */
  readonly retentionPct?: number
  readonly advance?: AmountOrPercent
  readonly startOn?: IsoDay
  readonly endOn?: IsoDay
  readonly status: SubcontractStatus
  readonly note?: string
}

export type SubcontractFigures = HeldFigures & {
  readonly value: MoneyAmount
  /** The work claimed so far, and in `pct` as a percent of the value. */
  readonly claimed: MoneyAmount
  readonly pct: number
  readonly advanceAgreed: MoneyAmount
  readonly advancePaid: MoneyAmount
  readonly recovered: MoneyAmount
  readonly advanceLeft: MoneyAmount
  /** The bills of his claims and of the releases. */
  readonly billed: MoneyAmount
  /** All that he was paid on the project: the advance too, and under his other subcontracts there. */
  readonly paid: MoneyAmount
  readonly owed: MoneyAmount
  readonly claims: readonly SubClaim[]
}

type AdvanceTerms = Pick<Subcontract, 'advance' | 'value'>

export function subcontractAdvance({ advance, value }: AdvanceTerms): MoneyAmount {
  return agreedAmount(advance, value)
}

export function subcontractRecoveryPct(subcontract: AdvanceTerms): number {
  return evenRecoveryPct(subcontractAdvance(subcontract), subcontract.value)
}

/** The work of a claim as it is typed. Without a recovery of its own it takes back the contract's even share. */
export type ClaimedWork = Pick<SubClaimInput, 'gross' | 'retentionPct' | 'recovery'>

/** What a claim under this contract comes to. */
export function claimOn(
  subcontract: AdvanceTerms,
  work: ClaimedWork,
  advanceLeft: MoneyAmount,
  decimals?: number,
): SubClaimFigures {
  return subClaimFigures({
    ...work,
    recoveryPct: subcontractRecoveryPct(subcontract),
    advanceLeft,
    decimals,
  })
}

export function subcontractProblem(typed: {
  readonly supplierId?: RecordId
  readonly value?: MoneyAmount
  readonly retentionPct?: number
  readonly advancePct?: number
}): string | null {
  if (!typed.supplierId) return 'اختر المقاول.'
  if (!((typed.value ?? 0) > 0)) return 'اكتب قيمة عقد المقاول.'
  return percentProblem('retentionPct', typed.retentionPct) ?? percentProblem('advancePct', typed.advancePct)
}

export function subcontractFigures(subcontract: Subcontract, lists: SubcontractLists): SubcontractFigures {
  const { entries, expenses, holds } = lists
  const rowsOf = (kind: HoldKind) =>
    supplierHolds(holds, kind).filter((row) => row.subcontractId === subcontract.id)

  const claims = claimsOfSubcontract(subcontract.id, lists)
  const claimed = sumOf(claims, ({ gross }) => gross)
  const retained = sumOf(claims, (claim) => retentionOfClaim(claim, lists))
  const releases = rowsOf('release').filter(({ entryId }) => liveBill(entries, entryId))

  const advancePaid = sumOf(rowsOf('advance'), (row) => advancePaidBy(row, expenses))
  const takenBack = sumOf(claims, (claim) => recoveryOfClaim(claim, holds))
  const recovered = Math.min(advancePaid, takenBack)

  const billIds = new Set([...claims, ...releases].map(({ entryId }) => entryId))
  const billed = sumOf(billIds, (id) => liveBill(entries, id)?.amount ?? 0)
  const paid = sumOf(ofProject(expenses, subcontract.projectId), ({ supplierId, amount }) =>
    supplierId === subcontract.supplierId ? amount : 0,
  )

  return {
    value: subcontract.value,
    claimed,
    pct: progressPct(claimed, subcontract.value),
    ...heldFigures(retained, sumOfHolds(releases)),
    advanceAgreed: subcontractAdvance(subcontract),
    advancePaid,
    recovered,
    advanceLeft: advancePaid - recovered,
    billed,
    paid,
    owed: Math.max(0, billed - paid),
    claims,
  }
}
