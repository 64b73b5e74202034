/*
 * Describes to the shared drafts code how an invoice form is kept before its first save.
 */
import type { DraftedForm } from '@/ui/forms/useDrafts'
import { recounted } from './formLines'
import { hasUnsavedWork, type InvoiceForm, isWholeForm, movedToToday } from './invoiceForm'

/** A document that was never saved. */
export const INVOICE_DRAFT: DraftedForm<InvoiceForm> = {
  kind: { name: 'invoice', shape: 1 },
  path: '/new',
  hasUnsavedWork,
  collection: 'invoices',
  isWhole: isWholeForm,
  // The same type isn't enough: forms with different salesOrder values are of different kinds.
  isSameKind: (a, b) => a.type === b.type && a.salesOrder === b.salesOrder,
  movedToToday,
  recounted,
}
