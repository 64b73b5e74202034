/*
 * Checks the rows that customerCandidates builds from small books: their order, amounts and
 * titles, and the place of the customer among his own history.
 */
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { customerCandidates } from './deleteCandidates'

// The days 5, 2 and 1 March put the payment before the invoice and the entry, and the customer,
// having no day, comes after them. The entry's -2,000 is shown as 2,000.
it("lists a customer's history, the latest first and himself last, with his name on that row alone", () => {
  const books = {
    customers: [aCustomer({ id: 'c', name: 'سالم' })],
    invoices: [
      anInvoice({ id: 'i', customerId: 'c', customerName: 'سالم', date: '2026-03-02', total: 9_000 }),
      anInvoice({ id: 'other', customerId: 'x' }),
    ],
    payments: [aPayment({ id: 'p', invoiceId: 'i', date: '2026-03-05', amount: 4_000 })],
    entries: [aPartyEntry({ id: 'e', party: 'customer', partyId: 'c', date: '2026-03-01', amount: -2_000 })],
  }
  const rows = customerCandidates(books, 'c')
  expect(rows.map(({ key, amount }) => [key, amount])).toEqual([
    ['payment:p', 4_000],
    ['invoice:i', 9_000],
    ['entry:e', 2_000],
    ['customer:c', undefined],
  ])
  expect(rows.filter(({ title }) => title.includes('سالم')).map(({ key }) => key)).toEqual(['customer:c'])
})

// Nothing sets the three entries on different days, so they keep their given order, and the slice
// leaves out the customer's own row.
it('calls money that went out what his account calls it', () => {
  const entries = [
    aPartyEntry({ id: '1', amount: -2_000 }),
    aPartyEntry({ id: '2', amount: 2_000, note: 'ردّ رصيد نقدًا' }),
    aPartyEntry({ id: '3', amount: 2_000, note: 'صك مرتجع 77', bounces: ['p'] }),
  ]
  const titles = customerCandidates({ customers: [aCustomer()], entries }, 'customer-1').map(
    ({ title }) => title,
  )
  expect(titles.slice(0, 3)).toEqual(['تسديد على الحساب', 'ردّ رصيد نقدًا', 'صك مرتجع 77'])
})
