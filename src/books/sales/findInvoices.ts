/** Finding sales documents: one by its id, or those that mention a text. */
import { lookUp } from '@/books/frame/lookUp'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { getData } from '@/store/state/snapshot'

export function getInvoice(id: RecordId): Promise<InvoiceRecord | undefined> {
  return lookUp('invoices', id)
}

/** By number, customer or the name of a line, letter for letter. */
export async function searchInvoices(query: string, limit = 500): Promise<InvoiceRecord[]> {
  const typed = query.trim()
  if (!typed) return []
  const mentions = (text: string | undefined) => text?.includes(typed)
  return (getData().invoices ?? NO_ROWS)
    .filter(
      ({ number, customerName, items }) =>
        mentions(number) || mentions(customerName) || items.some(({ name }) => mentions(name)),
    )
    .slice(0, limit)
}
