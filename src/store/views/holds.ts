/** Money of a project that is held back or paid ahead: by its client, and from its subcontractors. */
import { advanceFigures } from '@/core/projects/contract/advances'
import { claimNumberOf } from '@/core/projects/contract/claims'
import {
  type HoldIndex,
  heldFor,
  holdDrift,
  holdIndex,
  NO_HOLDS,
  orphanHolds,
} from '@/core/projects/contract/holds'
import { ofProject, type Project, withinProject } from '@/core/projects/project'
import { subClaimSheetView } from '@/core/projects/subcontracts/subClaimSheet'
import { type Subcontract, subcontractFigures } from '@/core/projects/subcontracts/subcontracts'
import { heldForSupplier, orphanSubRows } from '@/core/projects/subcontracts/subHolds'
import { byId, groupedBy, NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { compareText } from '@/core/values/arabicText'
import { sharedView, viewHook } from './view'

type ClientScope = { readonly customerId?: RecordId; readonly projectId?: RecordId }

type SupplierScope = { readonly supplierId?: RecordId; readonly projectId?: RecordId }

const HELD = 'held'

const byHoldLines = groupedBy(
  ({ items }: InvoiceRecord) => (items.some(({ hold }) => hold) ? HELD : undefined),
  newestFirst,
)

/** Retention stands on a line or in a row, so the rest of a long book need not be looked at. */
const salesWithHolds = sharedView(({ invoices, projectHolds = NO_ROWS }) => {
  const named = projectHolds.flatMap(({ invoiceId = '' }) => byId(invoices).get(invoiceId) ?? [])
  return [...new Set([...(byHoldLines(invoices).get(HELD) ?? NO_ROWS), ...named])]
})

export const salesHolds = sharedView(
  (books): HoldIndex => (books.invoices ? holdIndex(salesWithHolds(books), books.projectHolds) : NO_HOLDS),
)

export const useHoldIndex = viewHook(salesHolds)

/** The retention that a client holds. */
export const useHeld = viewHook((books, scope: ClientScope) => {
  if (!books.invoices || (!scope.customerId && !scope.projectId)) return undefined
  return heldFor(scope, salesWithHolds(books), books.projectHolds)
})

/** The retention that is held from a subcontractor. */
export const useSupplierHeld = viewHook(({ entries, subClaims, projectHolds }, scope: SupplierScope) => {
  if (!entries || (!scope.supplierId && !scope.projectId)) return undefined
  return heldForSupplier(scope, { entries, subClaims, holds: projectHolds })
})

export const useProjectHolds = viewHook(
  ({ projectHolds }, projectId: RecordId | undefined) =>
    projectHolds && (projectId ? ofProject(projectHolds, projectId) : NO_ROWS),
)

/**
 * The client's rows of a project that say something else than their claim does, or whose document is gone, and what he
 * was asked for beyond what he held back.
 */
export const useHoldFaults = viewHook((books, projectId: RecordId) => {
  const { invoices, entries, projectHolds } = books
  if (!invoices || !entries) return undefined
  const held = heldFor({ projectId }, salesWithHolds(books), projectHolds)
  return {
    overReleased: Math.max(0, held.released - held.retained),
    drifts: holdDrift(invoices, projectHolds, projectId).map((drift) => ({
      ...drift,
      number: byId(invoices).get(drift.invoiceId)?.number ?? '',
    })),
    orphans: orphanHolds(projectHolds, invoices, entries, projectId),
  }
})

/** Counts from 1 within the project; nothing for a document that is no claim. */
export const useClaimNumber = viewHook((books, invoiceId: RecordId | undefined) => {
  if (!invoiceId || !byId(books.invoices).get(invoiceId)?.projectId) return undefined
  return claimNumberOf(invoiceId, books.invoices, books.projectHolds) ?? undefined
})

export const useAdvance = viewHook((books, project: Project | null | undefined) => {
  if (!project) return undefined
  const { invoices, payments, entries, contracts, projectHolds: holds } = books
  if (!invoices || !payments || !entries || !contracts || !holds) return undefined
  return advanceFigures(project, byId(contracts).get(project.id), { invoices, payments, entries, holds })
})

/** The oldest first. */
export const useSubcontracts = viewHook(
  ({ subcontracts }, { projectId, supplierId }: SupplierScope = {}) =>
    subcontracts &&
    withinProject(subcontracts, projectId)
      .filter((subcontract) => !supplierId || subcontract.supplierId === supplierId)
      .sort((a, b) => compareText(a.createdAt, b.createdAt)),
)

export const useSubcontractFigures = viewHook(
  ({ entries, expenses, subClaims, projectHolds: holds }, subcontract: Subcontract | null | undefined) =>
    subcontract && entries && expenses && subClaims && holds
      ? subcontractFigures(subcontract, { entries, expenses, subClaims, holds })
      : undefined,
)

/** The subcontractors' rows of a project whose document is gone. */
export const useOrphanSubRows = viewHook(
  ({ entries, expenses, subClaims, projectHolds: holds }, projectId: RecordId) =>
    entries && expenses && orphanSubRows({ entries, expenses, subClaims, holds }, projectId),
)

/** Null for a claim that cannot be shown: it is gone, or its bill or its contract is. */
export const useSubClaimSheet = viewHook((books, claimId: RecordId) => {
  const { subcontracts, subClaims, entries, projectHolds: holds, projects, suppliers } = books
  if (!subcontracts || !subClaims || !entries) return undefined
  return subClaimSheetView(claimId, { subcontracts, subClaims, entries, holds, projects, suppliers })
})
