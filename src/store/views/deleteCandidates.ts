/** What the page that deletes several records offers. */
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import {
  customerCandidates,
  type DeleteCandidate,
  expenseCandidates,
  invoiceCandidate,
} from '@/core/trash/deleteCandidates'
import { viewHook } from './view'

/** `ids` are those of the documents for "invoices", and the one customer's for "customer". */
export const useDeleteCandidates = viewHook(
  (books, scope: string | undefined, ids: readonly RecordId[]): readonly DeleteCandidate[] | undefined => {
    if (scope === 'expenses') return books.expenses && expenseCandidates(books.expenses)
    if (!books.invoices) return undefined
    if (scope === 'invoices') {
      const index = byId(books.invoices)
      return [...new Set(ids)].flatMap((id) => index.get(id) ?? []).map(invoiceCandidate)
    }
    if (scope !== 'customer') return NO_ROWS

    const { customers, payments, entries, closings } = books
    if (!customers || !payments || !entries || !closings) return undefined
    const [customerId = ''] = ids
    return byId(customers).has(customerId) ? customerCandidates(books, customerId) : NO_ROWS
  },
)
