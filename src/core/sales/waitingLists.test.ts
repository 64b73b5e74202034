/*
 * Checks which documents are listed as waiting for a customer, and in what order. Invoices first
 * pass through deriveAll and withDues, which supply the open amount and due state that
 * unpaidInvoices reads, while quotes go in as they are.
 */
import { anInvoice } from '@/core/sales/testing/fixtures'
import { withDues } from './dues'
import type { InvoiceRecord } from './invoice'
import { deriveAll } from './paymentState'
import { unpaidInvoices, waitingQuotes } from './waitingLists'

const TODAY = '2024-05-31'

it('lists unpaid sales, the latest to pay first and then the newest', () => {
  // The two due on 28 May are both 3 days late, so the newer date decides, against their order
  // here. The return and the free sale drop out.
  const invoices = [
    anInvoice({ id: 'not due', date: '2024-05-30' }),
    anInvoice({ id: 'older', date: '2024-05-01', dueDate: '2024-05-28' }),
    anInvoice({ id: 'newer', date: '2024-05-02', dueDate: '2024-05-28' }),
    anInvoice({ id: 'return', type: 'return' }),
    anInvoice({ id: 'free', total: 0 }),
  ]
  const items = unpaidInvoices(withDues(deriveAll(invoices, [], TODAY)), TODAY)
  expect(items.map(({ invoice, lateDays }) => [invoice.id, lateDays])).toEqual([
    ['newer', 3],
    ['older', 3],
    ['not due', 0],
  ])
})

it('keeps a quote waiting until it is answered or 30 days past its last day', () => {
  const aQuote = (id: string, fields: Partial<InvoiceRecord>) => anInvoice({ id, type: 'quote', ...fields })
  // Thirty days before 31 May is 1 May, which is still kept; 30 April is not. A quote on its last
  // day has not expired, and acceptance outranks a newer date.
  const quotes = [
    aQuote('30 days past', { validUntil: '2024-05-01' }),
    aQuote('31 days past', { validUntil: '2024-04-30' }),
    aQuote('last day', { validUntil: TODAY, date: '2024-05-20' }),
    aQuote('accepted', { quoteStatus: 'accepted', date: '2024-01-01' }),
    aQuote('declined', { quoteStatus: 'declined' }),
    aQuote('sold', { convertedToId: 'sale' }),
    anInvoice(),
  ]
  expect(waitingQuotes(quotes, TODAY).map(({ quote, expired }) => [quote.id, expired])).toEqual([
    ['accepted', false],
    ['last day', false],
    ['30 days past', true],
  ])
})
