/** The other documents that tell a part of this one's story. */
import { byId, NO_ROWS } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { linesLeftOn, returnsAgainst } from '@/core/sales/voidPlan'
import { viewHook } from '@/store/views/view'

type Linked = {
  /** A sale's returns, the sales that a return undoes, or the sale that a quote became. */
  readonly documents: readonly InvoiceRecord[]
  /** A sale of which nothing is left with the customer. */
  readonly isReturned: boolean
}

export const useLinkedDocuments = viewHook(({ invoices }, invoice: InvoiceRecord): Linked => {
  if (invoice.type === 'sale') {
    const documents = returnsAgainst(invoice, invoices)
    return { documents, isReturned: documents.length > 0 && linesLeftOn(invoice, invoices).length === 0 }
  }
  const { convertedToId, returnOfId, items } = invoice
  const ids = new Set([convertedToId, returnOfId, ...items.map(({ sourceId }) => sourceId)])
  const documents = [...ids].flatMap((id) => (id && byId(invoices).get(id)) || NO_ROWS)
  return { documents, isReturned: false }
})
