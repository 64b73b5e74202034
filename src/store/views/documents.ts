/** The list of every numbered document. */

import type { Books } from '@/core/books'
import type { AccountClosing } from '@/core/parties/closing'
import { DOCUMENT_KEY, type DocumentRow, documentRowOrder, documentRows } from '@/core/parties/documentRows'
import { entriesByParty, type PartyEntry } from '@/core/parties/partyEntry'
import { expensesBySupplier } from '@/core/parties/supplierLedger'
import { groupedBy, NO_ROWS, recordsWith } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { documentsByCustomer, type InvoiceRecord } from '@/core/sales/invoice'
import { type Payment, paymentsByInvoice } from '@/core/sales/payment'
import { useCapabilities } from '@/store/team/capabilities'
import { keptRows } from './kept/keptRows'
import { viewHook } from './view'

/**
 * Turns the books into one sorted list of rows, each known by a key that stands for a whole
 * document. `touched` names the keys that a record of each list bears on, and `only` cuts the
 * books down to what lies behind given keys, so that the same rule can work on a part as on the
 * whole. Both rest on the key builders in `DOCUMENT_KEY`, which must agree with the keys that the
 * rule gives its rows.
 */
type Listed = Pick<
  Books,
  'invoices' | 'payments' | 'entries' | 'expenses' | 'closings' | 'customers' | 'suppliers'
> & { readonly managesExpenses: boolean }

/**
 * Payments and entries of one group share a voucher key, so a collection made of both comes
 * together under it.
 */
const paymentsByKey = groupedBy((payment: Payment) => DOCUMENT_KEY.voucher(payment))
const entriesByKey = groupedBy((entry: PartyEntry) => DOCUMENT_KEY.voucher(entry))

const closingsByParty = groupedBy(({ partyId }: AccountClosing) => partyId)

const closingKeys = (partyId: RecordId, closings: Books['closings']) =>
  (closingsByParty(closings).get(partyId) ?? NO_ROWS).map(({ id }) => DOCUMENT_KEY.closing(id))

/**
 * An invoice bears on more than its own row: the vouchers of the payments on it are named too.
 */
const papersOf = ({ id }: InvoiceRecord, payments: Books['payments']) => [
  DOCUMENT_KEY.invoice(id),
  ...(paymentsByInvoice(payments).get(id) ?? NO_ROWS).map(DOCUMENT_KEY.voucher),
]

const numberedDocuments = keptRows<Listed, string, DocumentRow>({
  rule: ({ managesExpenses, ...books }) => documentRows(books, managesExpenses),
  touched: {
    invoices: (invoice, { payments }) => papersOf(invoice, payments),
    payments: (payment) => [DOCUMENT_KEY.voucher(payment)],
    entries: (entry) => [DOCUMENT_KEY.voucher(entry)],
    expenses: ({ id }) => [DOCUMENT_KEY.expense(id)],
    closings: ({ id }) => [DOCUMENT_KEY.closing(id)],
    // A customer's name shows in rows of several kinds, so a rename has to reach his vouchers,
    // invoices and closings.
    customers: ({ id }, { invoices, payments, entries, closings }) => [
      ...(entriesByParty(entries).get(id) ?? NO_ROWS).map(DOCUMENT_KEY.voucher),
      ...(documentsByCustomer(invoices).get(id) ?? NO_ROWS).flatMap((invoice) => papersOf(invoice, payments)),
      ...closingKeys(id, closings),
    ],
    suppliers: ({ id }, { expenses, closings }) => [
      ...(expensesBySupplier(expenses).get(id) ?? NO_ROWS).map((expense) => DOCUMENT_KEY.expense(expense.id)),
      ...closingKeys(id, closings),
    ],
  },
  only(books, keys) {
    // A key brings in its whole group. With one part of a collection of 30, 20 and 10 missing, its
    // row would fall short of 60.
    const payments = keys.flatMap((key) => paymentsByKey(books.payments).get(key) ?? NO_ROWS)
    // Cuts the lead off the keys that carry it: under `i-`, the key `i-a/1` gives `a/1`, and keys
    // of other kinds give nothing.
    const idsUnder = (lead: string) =>
      keys.flatMap((key) => (key.startsWith(lead) ? key.slice(lead.length) : []))
    // Customers, suppliers and the permission pass through whole. Invoices that the payments point
    // to come along even if their own keys were not asked for.
    return {
      ...books,
      payments,
      invoices: recordsWith(
        [...idsUnder(DOCUMENT_KEY.invoice('')), ...payments.map(({ invoiceId }) => invoiceId)],
        books.invoices,
      ),
      entries: keys.flatMap((key) => entriesByKey(books.entries).get(key) ?? NO_ROWS),
      expenses: recordsWith(idsUnder(DOCUMENT_KEY.expense('')), books.expenses),
      closings: recordsWith(idsUnder(DOCUMENT_KEY.closing('')), books.closings),
    }
  },
  keyOf: ({ key }) => key,
  order: documentRowOrder,
})

export const useDocumentRows = viewHook(
  (books, managesExpenses: boolean): readonly DocumentRow[] | undefined => {
    const { invoices, payments, entries, expenses, closings, customers, suppliers } = books
    // Only these three lists are waited for. Until the others arrive, the rows are made without
    // them.
    if (!invoices || !payments || !expenses) return undefined
    return numberedDocuments({
      managesExpenses,
      ...{ invoices, payments, entries, expenses, closings, customers, suppliers },
    })
  },
)

/** The newest day first, as far as the acting person may see them. */
export function useDocuments(): readonly DocumentRow[] | undefined {
  return useDocumentRows(useCapabilities().manageExpenses)
}
