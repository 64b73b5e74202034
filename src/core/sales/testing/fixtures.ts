/** Complete records of sales and parties, for tests that state only the fields they are about. */
import type { AccountClosing } from '@/core/parties/closing'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { VoidRecord } from '@/core/sales/documentNumbers'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { computeTotals } from '@/core/sales/totals'

/**
 * Amounts are whole thousandths, so 10_000 is 10.000. In all these builders the given fields are
 * spread last and replace the defaults, even when a key is passed as undefined.
 */
export function anInvoiceLine(fields: Partial<InvoiceLine> = {}): InvoiceLine {
  return { name: 'سكر', qty: 1, unitPrice: 10_000, ...fields }
}

/** Its figures agree: given lines, the totals follow them; given a total alone, one line makes it up. */
export function anInvoice(fields: Partial<InvoiceRecord> = {}): InvoiceRecord {
  // A subtotal goes before a total as the price of the single line: anInvoice({ total: 900 }) gets
  // one line of 900.
  const items = fields.items ?? [anInvoiceLine({ unitPrice: fields.subtotal ?? fields.total ?? 10_000 })]
  const { subtotal, total } = computeTotals(items, fields.discount, 3, fields.taxRate)
  // Figures that are given override the computed ones, so a test can store a subtotal of 1_000
  // over a line of 1_250.
  return {
    id: 'invoice-1',
    number: '1',
    type: 'sale',
    customerId: 'customer-1',
    customerName: 'سالم',
    date: '2024-05-07',
    items,
    subtotal,
    total,
    paymentType: 'credit',
    ...fields,
  }
}

/**
 * Pays the default invoice in full, as both come to 10_000.
 */
export function aPayment(fields: Partial<Payment> = {}): Payment {
  return {
    id: 'payment-1',
    invoiceId: 'invoice-1',
    amount: 10_000,
    date: '2024-05-07',
    method: 'cash',
    ...fields,
  }
}

/**
 * The party's id follows its kind unless it is given. The amount follows nothing: a test that
 * changes the kind has to set the sign as well.
 */
export function aPartyEntry(fields: Partial<PartyEntry> = {}): PartyEntry {
  return {
    id: 'entry-1',
    party: 'customer',
    partyId: fields.party === 'supplier' ? 'supplier-1' : 'customer-1',
    kind: 'credit',
    amount: -10_000,
    date: '2024-05-07',
    ...fields,
  }
}

/**
 * Has the id and name that the default invoice carries, so the two belong together without further
 * fields.
 */
export function aCustomer(fields: Partial<CustomerRecord> = {}): CustomerRecord {
  return { id: 'customer-1', name: 'سالم', ...fields }
}

export function aSupplier(fields: Partial<SupplierRecord> = {}): SupplierRecord {
  return { id: 'supplier-1', name: 'شركة الواحة', ...fields }
}

/**
 * Nothing is added up from the invoice ids, and the party's id stays the customer's even for a
 * supplier, so a test has to state the figures and ids that must agree.
 */
export function aClosing(fields: Partial<AccountClosing> = {}): AccountClosing {
  return {
    id: 'closing-1',
    party: 'customer',
    partyId: 'customer-1',
    partyName: 'سالم',
    date: '2024-05-07',
    invoiceIds: [],
    totalSales: 0,
    totalReturns: 0,
    totalPaid: 0,
    balance: 0,
    carried: 0,
    ...fields,
  }
}

/**
 * The time of deletion doesn't move with the date; a test that changes one may need to give both.
 */
export function aVoid(fields: Partial<VoidRecord> = {}): VoidRecord {
  return {
    id: 'void-1',
    number: '1',
    kind: 'sale',
    date: '2024-05-07',
    total: 10_000,
    deletedAt: '2024-05-07T10:00:00.000Z',
    ...fields,
  }
}
