/** Money of a project that is held back or paid ahead: by its client, and from its subcontractors. */
import { advanceFigures } from '@/core/projects/contract/advances'
import { claimNumberOf } from '@/core/projects/contract/claims'
import { type HoldIndex, heldFor, holdIndex, NO_HOLDS } from '@/core/projects/contract/holds'
import { ofProject, type Project, withinProject } from '@/core/projects/project'
import { type Subcontract, subcontractFigures } from '@/core/projects/subcontracts/subcontracts'
import { heldForSupplier } from '@/core/projects/subcontracts/subHolds'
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
  (books): HoldIndex =>
    books.invoices ? holdIndex(salesWithHolds(books), books.projectHolds, books.settings.decimals) : NO_HOLDS,
)

export const useHoldIndex = viewHook(salesHolds)

/** The retention that a client holds. */
export const useHeld = viewHook((books, scope: ClientScope) => {
  if (!books.invoices || (!scope.customerId && !scope.projectId)) return undefined
  return heldFor(scope, salesWithHolds(books), books.projectHolds, books.settings.decimals)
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

/** Counts from 1 within the project; nothing for a document that is no claim. */
export const useClaimNumber = viewHook((books, invoiceId: RecordId | undefined) => {
  if (!invoiceId || !byId(books.invoices).get(invoiceId)?.projectId) return undefined
  return claimNumberOf(invoiceId, books.invoices, books.projectHolds, books.settings.decimals) ?? undefined
})

export const useAdvance = viewHook((books, project: Project | null | undefined) => {
  if (!project) return undefined
  const { invoices, payments, entries, contracts, projectHolds: holds } = books
  if (!invoices || !payments || !entries) return undefined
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
    subcontract && entries && expenses
      ? subcontractFigures(subcontract, { entries, expenses, subClaims, holds })
      : undefined,
)
