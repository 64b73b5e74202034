/** Sales, bills and cheques that may have been entered twice. */

import { registeredBefore, takenForCheque } from '@/core/parties/chequeDuplicates'
import { billsByAmount, type PurchaseProbe, purchaseDuplicates } from '@/core/purchases/duplicates'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { customerDuplicates, type DuplicateBooks, invoiceDuplicates } from '@/core/sales/duplicates'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type ViewBooks, viewHook } from './view'

/**
 * Narrows the books to what both sales checks take. `startDate` stays undefined until an opening
 * date is set, so the checks must cope without one.
 */
function booksOf({ invoices, priorSales, settings }: ViewBooks): DuplicateBooks {
  return { invoices, priorSales, startDate: settings.opening?.date }
}

export const useInvoiceDuplicates = viewHook((books, invoice: InvoiceRecord) =>
  invoiceDuplicates(invoice, booksOf(books)),
)

/**
 * With no customer chosen, the check is skipped and the shared `NO_ROWS` comes back, not
 * undefined.
 */
export const useCustomerDuplicates = viewHook((books, customerId: RecordId | undefined) =>
  customerId ? customerDuplicates(customerId, booksOf(books)) : NO_ROWS,
)

export const usePurchaseDuplicates = viewHook(({ purchases }, probe: PurchaseProbe) =>
  purchaseDuplicates(probe, purchases),
)

/**
 * Takes the same probe as `usePurchaseDuplicates`, but looks through `entries` instead of
 * `purchases`.
 */
export const useBillsByAmount = viewHook(({ entries }, probe: PurchaseProbe) => billsByAmount(probe, entries))

/**
 * The type of `typed` is read off the core function, so a change to its first parameter reaches
 * the callers here.
 */
export const useRegisteredBefore = viewHook(({ cheques }, typed: Parameters<typeof registeredBefore>[0]) =>
  registeredBefore(typed, cheques),
)

/**
 * Hands over the whole books, where `useRegisteredBefore` passes the cheques alone.
 */
export const useTakenForCheque = viewHook((books, cheque: Parameters<typeof takenForCheque>[0]) =>
  takenForCheque(cheque, books),
)
