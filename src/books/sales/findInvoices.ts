/** Finding sales documents: one by its id, or those that mention a text. */
import { lookUp } from '@/books/frame/lookUp'
import { mentions } from '@/core/parties/nameNow'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { getData } from '@/store/state/snapshot'

export function getInvoice(id: RecordId): Promise<InvoiceRecord | undefined> {
  return lookUp('invoices', id)
}

export async function searchInvoices(query: string, limit = 500): Promise<InvoiceRecord[]> {
  // A blank query finds nothing, rather than every document.
  const typed = query.trim()
  if (!typed) return []
  const { invoices, customers } = getData()
  // The limit is applied after the filter, so it counts matches and not documents looked at.
  // Invoices that are not loaded give an empty list.
  return (invoices ?? NO_ROWS).filter(mentions(typed, customers)).slice(0, limit)
}
