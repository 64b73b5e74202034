/** The other documents that tell a part of this one's story. */
import { byId, NO_ROWS } from '@/core/records/lists'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { returnsOfSale, salesUndoneBy } from '@/core/sales/returns'
import { viewHook } from '@/store/views/view'

/** A sale's returns, the sales that a return undoes, or the sale that a quote became. */
export const useLinkedDocuments = viewHook(
  ({ invoices }, invoice: InvoiceRecord): readonly InvoiceRecord[] => {
    if (invoice.type === 'sale') return returnsOfSale(invoices, invoice.id)
    const ids = [invoice.convertedToId ?? '', ...salesUndoneBy(invoice)]
    return ids.flatMap((id) => byId(invoices).get(id) ?? NO_ROWS)
  },
)
