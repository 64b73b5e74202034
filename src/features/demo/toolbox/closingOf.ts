/** The final statement of a customer who had paid for everything by that day. */
import type { AccountClosing } from '@/core/parties/closing'
import type { CustomerRecord } from '@/core/parties/parties'
import type { InvoiceRecord } from '@/core/sales/invoice'
import type { IsoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { at, OFFICE } from './stamps'

/**
 * Sales and payments get the same sum, which brings the balance to 0. The id and serial are fixed,
 * so a demo has room for one such closing.
 */
export function closingOf(
  { id: partyId, name: partyName }: CustomerRecord,
  invoices: readonly InvoiceRecord[],
  date: IsoDay,
): AccountClosing {
  // The closing day itself is included. The type of an invoice is not looked at, so the list
  // should hold no quotes or returns.
  const covered = invoices.filter((invoice) => invoice.customerId === partyId && invoice.date <= date)
  const totalSales = sumOf(covered, ({ total }) => total)
  return {
    id: 'cl-1',
    party: 'customer',
    partyId,
    partyName,
    date,
    invoiceIds: covered.map(({ id }) => id),
    totalSales,
    totalReturns: 0,
    totalPaid: totalSales,
    balance: 0,
    carried: 0,
    serial: 1,
    createdAt: at(date, 14),
    ...OFFICE,
  }
}
