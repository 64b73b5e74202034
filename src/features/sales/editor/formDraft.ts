import { storedRow } from '@/store/state/snapshot'
import type { DraftedForm } from '@/ui/forms/useDrafts'
import { hasUnsavedWork, type InvoiceForm, isWholeForm, movedToToday } from './invoiceForm'

/** A document that was never saved. */
export const INVOICE_DRAFT: DraftedForm<InvoiceForm> = {
  kind: { name: 'invoice', shape: 1 },
  path: '/new',
  hasUnsavedWork,
  isStored: (id) => Boolean(storedRow('invoices', id)),
  isWhole: isWholeForm,
  isSameKind: (a, b) => a.type === b.type && a.salesOrder === b.salesOrder,
  movedToToday,
}
