/**
 * A subcontractor's claims. Each is written with a supplier bill for what is not held back,
 * and counts only while that bill is in the books: it comes back with it from the trash.
 */

import type { PartyEntry } from '@/core/parties/partyEntry'
import { ofProject } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, oldestFirst, type RecordId, type StoredRecord } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { type MoneyAmount, percentOf } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'

export type SubClaim = StoredRecord & {
  readonly subcontractId: RecordId
  readonly projectId: RecordId
  readonly supplierId: RecordId
  /** The subcontractor's own number for it. */
  readonly ref?: string
  readonly date: IsoDay
  /** The value of the work claimed. */
  readonly gross: MoneyAmount
  /** As figured when it was saved, like `recovery`. Hold rows that name the claim go before both. */
  readonly retention: MoneyAmount
  readonly recovery: MoneyAmount
  /** Its bill. */
  readonly entryId: RecordId
  readonly note?: string
}

export type SubClaimLists = { readonly entries?: Rows<PartyEntry>; readonly subClaims?: Rows<SubClaim> }

export type SubClaimInput = {
  readonly gross: MoneyAmount
  readonly retentionPct?: number
  /** Typed by hand, in place of the percent; 0 counts. */
  readonly recovery?: MoneyAmount
  readonly recoveryPct?: number
  readonly advanceLeft: MoneyAmount
  readonly decimals?: number
}

export type SubClaimFigures = {
  readonly gross: MoneyAmount
  readonly retention: MoneyAmount
  readonly bill: MoneyAmount
  readonly recovery: MoneyAmount
  readonly dueNow: MoneyAmount
  /** The recovery was cut to what is left of the advance, or to the bill. */
  readonly capped: boolean
}

export function subClaimFigures(input: SubClaimInput): SubClaimFigures {
  const { decimals = 3 } = input
  const gross = Math.max(0, input.gross)
  const retention = percentOf(gross, input.retentionPct, decimals)
  const bill = gross - retention
  const wanted = Math.max(0, input.recovery ?? percentOf(gross, input.recoveryPct, decimals))
  const recovery = Math.min(wanted, clamp(input.advanceLeft, 0, bill))
  return { gross, retention, bill, recovery, dueNow: bill - recovery, capped: recovery < wanted }
}

export function isSupplierBill(entry: Pick<PartyEntry, 'party' | 'kind'>): boolean {
  return entry.party === 'supplier' && entry.kind === 'bill'
}

/** The supplier bill of that id, while it is in the books. */
export function liveBill(entries: Rows<PartyEntry>, entryId: RecordId | undefined): PartyEntry | undefined {
  const entry = entryId ? byId(entries).get(entryId) : undefined
  return entry && isSupplierBill(entry) ? entry : undefined
}

export function liveSubClaims({ subClaims = [], entries }: SubClaimLists): SubClaim[] {
  return subClaims.filter(({ entryId }) => liveBill(entries, entryId))
}

/** The live claims of one subcontract, in the order in which they are numbered. */
export function claimsOfSubcontract(subcontractId: RecordId, lists: SubClaimLists): SubClaim[] {
  return liveSubClaims(lists)
    .filter((claim) => claim.subcontractId === subcontractId)
    .sort(oldestFirst)
}

/** What subcontractors' work has cost a project, the money held back from them included. */
export function subcontractCost(projectId: RecordId, { entries, subClaims }: SubClaimLists): MoneyAmount {
  return sumOf(liveSubClaims({ entries, subClaims: ofProject(subClaims, projectId) }), ({ gross }) => gross)
}

export function subClaimTitle(number: number | string): string {
  return `مستخلص مقاول فرعي رقم ${number}`
}

/** The note of a claim's bill. */
export function subClaimNote(projectName: string, ref?: string): string {
  const number = cleanText(ref)
  return `${number ? subClaimTitle(number) : 'مستخلص مقاول فرعي'} · ${projectName}`
}

/** The note of a bill that pays held money out. */
export function subReleaseNote(projectName: string): string {
  return `المبلغ المحجوز للمقاول الفرعي · ${projectName}`
}
