/** A complete input of `saveInvoice`, for tests that state only the fields they are about. */

import type { InvoiceInput } from '@/books/sales/invoiceRecord'
import { NO_DISCOUNT } from '@/core/sales/invoice'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'

/** A sale of 10 on credit to the customer that `aCustomer` makes. */
export function anInvoiceInput(fields: Partial<InvoiceInput> = {}): InvoiceInput {
  return {
    type: 'sale',
    customerId: 'customer-1',
    customerName: 'سالم',
    date: '2024-05-07',
    items: [anInvoiceLine()],
    discount: NO_DISCOUNT,
    paymentType: 'credit',
    ...fields,
  }
}
