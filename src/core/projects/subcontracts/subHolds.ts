/** The retention that the business holds back from its subcontractors, bill by bill. */
import type { Expense } from '@/core/expenses/expense'
import type { PartyEntry } from '@/core/parties/partyEntry'
import {
  type HeldFigures,
  type HoldIndex,
  type HoldKind,
  heldFigures,
  NO_HOLDS,
  type ProjectHold,
  sumOfHolds,
} from '@/core/projects/contract/holds'
import { withinProject } from '@/core/projects/project'
import { addTo, byId, groupBy, NO_ROWS, perList, type Rows, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { isSupplierBill, liveBill, liveSubClaims, type SubClaim, type SubClaimLists } from './subClaims'

export const SUB_HOLD_KIND_LABEL: Readonly<Record<HoldKind, string>> = {
  retention: 'مبلغ محجوز من مستخلص مقاول فرعي',
  release: 'دفع المبلغ المحجوز لمقاول فرعي',
  advance: 'دفعة مقدمة لمقاول فرعي',
  recovery: 'استرداد من دفعة مقاول فرعي',
  fund: 'عهدة',
}

export const NO_SUB_HOLDS: HoldIndex = NO_HOLDS

export type SubHoldLists = SubClaimLists & { readonly holds?: Rows<ProjectHold> }

export type SubcontractLists = SubHoldLists & { readonly expenses?: Rows<Expense> }

export function supplierHolds(holds: Rows<ProjectHold>, kind: HoldKind): ProjectHold[] {
  return (holds ?? NO_ROWS).filter((row) => row.party === 'supplier' && row.kind === kind)
}

/** A row names its bill itself, or through its claim. */
function billOf(row: ProjectHold, { entries, subClaims }: SubClaimLists): PartyEntry | undefined {
  return liveBill(entries, row.entryId || byId(subClaims).get(row.subClaimId ?? '')?.entryId)
}

function indexBills(
  entries: Rows<PartyEntry>,
  holds: Rows<ProjectHold>,
  subClaims: Rows<SubClaim>,
): HoldIndex {
  const lists = { entries, subClaims }
  const markedBills = (entries ?? NO_ROWS).filter(
    (entry) => isSupplierBill(entry) && entry.hold === 'release',
  )
  const namedBills = supplierHolds(holds, 'release').flatMap((row) => billOf(row, lists) ?? [])
  const releases = new Set([...namedBills, ...markedBills].map(({ id }) => id))

  const retention = new Map<RecordId, MoneyAmount>()
  for (const row of supplierHolds(holds, 'retention')) {
    const bill = billOf(row, lists)
    if (bill && row.amount > 0 && !releases.has(bill.id)) addTo(retention, bill.id, row.amount)
  }
  // Unlike on the client's side, rows of 0 do not silence the figure on the claim.
  for (const { entryId, retention: onClaim } of liveSubClaims(lists)) {
    if (onClaim > 0 && !releases.has(entryId) && !retention.has(entryId)) retention.set(entryId, onClaim)
  }
  return { retention, releases }
}

const lastIndex = rememberLast(indexBills)

/** Built once for one state of the books, however many projects ask. */
export function subHoldIndex(
  entries: Rows<PartyEntry>,
  holds?: Rows<ProjectHold>,
  subClaims?: Rows<SubClaim>,
): HoldIndex {
  return lastIndex(entries, holds, subClaims)
}

export function retentionOfClaim(claim: SubClaim, { entries, holds, subClaims }: SubHoldLists): MoneyAmount {
  return subHoldIndex(entries, holds, subClaims).retention.get(claim.entryId) ?? 0
}

const recoveryRowsByClaim = perList((holds: readonly ProjectHold[]) =>
  groupBy(supplierHolds(holds, 'recovery'), (row) => row.subClaimId),
)

/** What a claim took back from the advance: its rows, or its own figure where no row arrived. */
export function recoveryOfClaim(claim: SubClaim, holds: Rows<ProjectHold>): MoneyAmount {
  const rows = recoveryRowsByClaim(holds).get(claim.id)
  return rows ? sumOfHolds(rows) : Math.max(0, claim.recovery)
}

/** The retention still held: from one supplier, on one project, or in all. */
export function heldForSupplier(
  { supplierId, projectId }: { readonly supplierId?: RecordId; readonly projectId?: RecordId },
  lists: SubHoldLists,
): HeldFigures {
  const { entries } = lists
  const isAskedFor = (partyId: RecordId) => !supplierId || partyId === supplierId
  const claims = withinProject(lists.subClaims, projectId).filter((claim) => isAskedFor(claim.supplierId))
  const releases = supplierHolds(withinProject(lists.holds, projectId), 'release').filter(
    (row) => isAskedFor(row.partyId) && liveBill(entries, row.entryId),
  )
  return heldFigures(
    sumOf(claims, (claim) => retentionOfClaim(claim, lists)),
    sumOfHolds(releases),
  )
}

/** An advance counts while the expense that paid it is in the books. */
function isAdvancePaid({ expenseId = '' }: ProjectHold, expenses: Rows<Expense>): boolean {
  return byId(expenses).has(expenseId)
}

/** By the expense, which may have been corrected since, or have turned out to be no payment to him. */
export function advancePaidBy(
  { expenseId = '', partyId }: ProjectHold,
  expenses: Rows<Expense>,
): MoneyAmount {
  const expense = byId(expenses).get(expenseId)
  return expense?.supplierId === partyId ? Math.max(0, expense.amount) : 0
}

/** The subcontractors' rows and claims whose document is gone. The project's file offers them for deletion. */
export function orphanSubRows(
  lists: SubcontractLists,
  projectId?: RecordId,
): { readonly holds: ProjectHold[]; readonly claims: SubClaim[] } {
  const hasDocument = (row: ProjectHold) =>
    row.kind === 'advance' ? isAdvancePaid(row, lists.expenses) : billOf(row, lists) !== undefined
  return {
    holds: withinProject(lists.holds, projectId).filter(
      (row) => row.party === 'supplier' && !hasDocument(row),
    ),
    claims: withinProject(lists.subClaims, projectId).filter(
      ({ entryId }) => !liveBill(lists.entries, entryId),
    ),
  }
}
