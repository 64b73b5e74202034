/** The list of every numbered document. */
import { type DocumentRow, documentRowOrder, invoiceRow, voucherRows } from '@/core/parties/documentRows'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { useCapabilities } from '@/store/team/capabilities'
import { invoicesById } from './kept/invoices'
import { keptSorted } from './kept/keptUp'
import { viewHook } from './view'

const invoiceRows = keptSorted(
  (invoices: readonly InvoiceRecord[]) => invoices.map(invoiceRow),
  documentRowOrder,
)

export const useDocumentRows = viewHook(
  (books, managesExpenses: boolean): readonly DocumentRow[] | undefined => {
    const { invoices, payments, expenses } = books
    if (!invoices || !payments || !expenses) return undefined
    return invoiceRows(invoices)
      .concat(voucherRows(books, invoicesById(invoices), managesExpenses))
      .sort(documentRowOrder)
  },
)

/** The newest day first, as far as the acting person may see them. */
export function useDocuments(): readonly DocumentRow[] | undefined {
  return useDocumentRows(useCapabilities().manageExpenses)
}
