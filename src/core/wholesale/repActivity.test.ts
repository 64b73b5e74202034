/*
 * Checks how invoices, payments and account entries become a rep's figures for one day, and how
 * those figures mark the stops of his round. The same invoices serve most of the tests: payments
 * find their document among them, and the last test reads from them whom the rep has dealt with.
 */
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aRoute } from '@/core/trade/testing/fixtures'
import { repActivity, repDay } from './repActivity'

const day = '2024-05-07'
const createdBy = 'rep'
/**
 * Each of the last two fails one half of the filter, the writer or the day. The plain quote passes
 * it but adds to no figure.
 */
const invoices = [
  anInvoice({ id: 'sale', customerId: 'buyer', total: 9_000, createdBy }),
  anInvoice({ id: 'return', type: 'return', customerId: 'returner', total: 2_000, createdBy }),
  anInvoice({ id: 'order', type: 'quote', salesOrder: true, customerId: 'buyer', createdBy }),
  anInvoice({ id: 'quote', type: 'quote', customerId: 'asker', createdBy }),
  anInvoice({ id: 'of-the-owner', createdBy: 'owner' }),
  anInvoice({ id: 'of-yesterday', date: '2024-05-06', createdBy }),
]

it('counts what the rep wrote that day', () => {
  const activity = repActivity({ invoices }, 'rep', day)
  // Sales are 9,000 less the return of 2,000. The return lowers the sum but not the number of
  // invoices, and the order counts apart from both.
  expect(activity).toMatchObject({ sales: 7_000, invoices: 1, orders: 1 })
  expect(activity.byCustomer.get('buyer')).toEqual({ sales: 9_000, invoices: 1, orders: 1, collected: 0 })
})

it.each([
  { money: 'a payment on a sale', payment: { invoiceId: 'sale' }, collected: 10_000 },
  { money: 'a refund', payment: { invoiceId: 'return' }, collected: 0 },
  { money: 'a payment out of credit', payment: { invoiceId: 'sale', fromBalance: true }, collected: 0 },
  { money: 'money on account', entry: { method: 'cash' }, collected: 10_000 },
  { money: 'credit that was only moved', entry: { method: 'cash', batchId: 'batch' }, collected: 0 },
  { money: 'credit paid back', entry: { method: 'cash', amount: 10_000 }, collected: 0 },
])('collects $collected by $money', ({ payment, entry, collected }) => {
  // A case names either a payment or an entry. The other list stays undefined, which counts as
  // empty.
  const payments = payment && [aPayment({ ...payment, createdBy })]
  const entries = entry && [aPartyEntry({ ...entry, createdBy })]
  expect(repActivity({ invoices, payments, entries }, 'rep', day).collected).toBe(collected)
})

it('takes the money of a returned cheque from the rep who had collected it, whoever writes that down', () => {
  // The payment is of an earlier day and stands only in the whole books, so the entry must find
  // its collector there. The day that counts is that of the entry.
  const payments = [aPayment({ id: 'cheque', invoiceId: 'sale', date: '2024-04-30', createdBy })]
  const entries = [aPartyEntry({ amount: 10_000, method: 'cheque', bounces: ['cheque'], createdBy: 'owner' })]
  const collectedBy = (uid: string) =>
    repActivity({ entries, whole: { invoices, payments, entries } }, uid, day).collected
  expect([collectedBy('rep'), collectedBy('owner')]).toEqual([-10_000, 0])
})

it('stops once at each customer who exists, and knows where the rep has been', () => {
  const { stops, visited } = repDay({
    routes: [
      aRoute({ customerIds: ['returner', 'deleted'] }),
      aRoute({ id: 'second', customerIds: ['asker', 'returner'] }),
    ],
    customers: [aCustomer({ id: 'asker', creditLimit: 0 }), aCustomer({ id: 'returner' })],
    owed: new Map([['asker', 500]]),
    activity: repActivity({ invoices }, 'rep', day),
  })
  // The deleted customer gives no stop, and the returner keeps the route that named him first. His
  // return makes sales of -2,000, and anything but 0 counts as a visit, while a mere quote leaves
  // the asker unvisited.
  expect(stops).toMatchObject([
    { customer: { id: 'returner' }, routeId: 'route-1', owed: 0, visited: true },
    { customer: { id: 'asker' }, routeId: 'second', owed: 500, credit: 'cash-only', visited: false },
  ])
  expect(visited).toBe(1)
})
