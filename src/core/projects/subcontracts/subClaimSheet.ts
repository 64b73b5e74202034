/** A subcontractor's claim as it is printed: this claim, those before it, and both together. */

import type { SupplierRecord } from '@/core/parties/parties'
import { progressPct } from '@/core/projects/percents'
import type { Project } from '@/core/projects/project'
import { byId, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { claimsOfSubcontract, liveBill, type SubClaim } from './subClaims'
import type { Subcontract } from './subcontracts'
import { recoveryOfClaim, retentionOfClaim, type SubHoldLists } from './subHolds'

/**
 * `net` is the gross less the retention and the recovery: 10,000 with 1,000 held back and 2,000
 * recovered leaves 7,000.
 */
export type SubClaimColumn = {
  readonly gross: MoneyAmount
  readonly retention: MoneyAmount
  readonly recovery: MoneyAmount
  readonly net: MoneyAmount
}

export type SubClaimSheetView = {
  readonly claimId: RecordId
  /** From 1 within its subcontract. */
  readonly number: number
  readonly ref?: string
  readonly date: IsoDay
  readonly note?: string
  readonly projectName: string
  readonly site?: string
  readonly supplierName: string
  readonly trade?: string
  readonly scope: string
  readonly value: MoneyAmount
  /**
   * Left out when it is 0.
   */
  readonly retentionPct?: number
  readonly current: SubClaimColumn
  readonly previous: SubClaimColumn
  /**
   * Everything up to this claim, not up to today: later claims are not in it.
   */
  readonly toDate: SubClaimColumn
  /** The work to date as a percent of the value. */
  readonly pct: number
}

const LINES: readonly (readonly [label: string, key: keyof SubClaimColumn])[] = [
  ['قيمة الأعمال', 'gross'],
  ['المبلغ المحجوز', 'retention'],
  ['استرداد الدفعة المقدمة', 'recovery'],
  ['الصافي', 'net'],
]

/** The lines of each column. An advance is told of only once a claim has taken some of it back. */
export function subClaimLines({ toDate }: Pick<SubClaimSheetView, 'toDate'>): typeof LINES {
  // The column to date decides for the whole table, so a claim that recovers nothing still shows
  // the line if an earlier one did.
  return toDate.recovery > 0 ? LINES : LINES.filter(([, key]) => key !== 'recovery')
}

/**
 * Without its subcontract a claim has no sheet, while a missing project or supplier only costs it
 * some details.
 */
type SheetLists = SubHoldLists & {
  readonly subcontracts?: Rows<Subcontract>
  readonly projects?: Rows<Project>
  readonly suppliers?: Rows<SupplierRecord>
}

/**
 * Serves all three columns, so they follow the same rules. A negative gross counts as 0, and no
 * claims give a column of zeros, as before the first claim.
 */
function columnOf(claims: readonly SubClaim[], lists: SubHoldLists): SubClaimColumn {
  const gross = sumOf(claims, (claim) => Math.max(0, claim.gross))
  // Looked up by the claim's bill in an index of all the books, so it needs the full lists and not
  // just these claims.
  const retention = sumOf(claims, (claim) => retentionOfClaim(claim, lists))
  // Recovery rows that name the claim go before the figure saved on it.
  const recovery = sumOf(claims, (claim) => recoveryOfClaim(claim, lists.holds))
  return { gross, retention, recovery, net: gross - retention - recovery }
}

/** Null once the claim, its subcontract or its bill is gone. */
export function subClaimSheetView(claimId: RecordId, lists: SheetLists): SubClaimSheetView | null {
  const claim = byId(lists.subClaims).get(claimId)
  const subcontract = claim && byId(lists.subcontracts).get(claim.subcontractId)
  // The bill has to be checked before the claim is looked for below. A claim without a live bill
  // is not in `claims`, so `indexOf` would give -1 and `slice(0, -1)` would pass off all but the
  // last claim as earlier ones.
  if (!claim || !subcontract || !liveBill(lists.entries, claim.entryId)) return null

  const claims = claimsOfSubcontract(subcontract.id, lists)
  // The claims come oldest first, so those before this one are the earlier ones. With two of them
  // the claim is number 3, and the number falls if the bill of an earlier one leaves the books.
  const earlier = claims.slice(0, claims.indexOf(claim))
  const toDate = columnOf([...earlier, claim], lists)
  const project = byId(lists.projects).get(claim.projectId)
  // Where the supplier's record is gone, the name kept on the subcontract is printed.
  const supplier = byId(lists.suppliers).get(claim.supplierId)
  return withoutAbsent({
    claimId,
    number: earlier.length + 1,
    ref: cleanText(claim.ref),
    date: claim.date,
    note: cleanText(claim.note),
    projectName: project?.name ?? '',
    site: cleanText(project?.site),
    supplierName: supplier?.name ?? subcontract.supplierName,
    trade: cleanText(supplier?.trade),
    scope: subcontract.scope,
    value: subcontract.value,
    retentionPct: subcontract.retentionPct || undefined,
    current: columnOf([claim], lists),
    previous: columnOf(earlier, lists),
    toDate,
    pct: progressPct(toDate.gross, subcontract.value),
  })
}
