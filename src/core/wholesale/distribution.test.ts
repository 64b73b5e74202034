/*
 * Reports one week of sales, collections and debts by rep, by customer group and by route, from
 * the same books. The fixtures overlap on purpose: one shop lies on two routes of one rep, so the
 * three groupings must count it differently.
 */
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { aRoute } from '@/core/trade/testing/fixtures'
import { type DistributionInput, distributionReport } from './distribution'

/**
 * `by` is left out because each case below supplies it. "too-late" is dated one day past `to` and
 * must not count.
 */
const books: Omit<DistributionInput, 'by'> = {
  from: '2024-05-01',
  to: '2024-05-07',
  customers: [aCustomer({ id: 'shop', group: 'جملة' }), aCustomer({ id: 'cafe' })],
  routes: [
    aRoute({ id: 'east', name: 'الشرق', customerIds: ['shop', 'deleted'], repUid: 'omar' }),
    aRoute({ id: 'west', name: 'الغرب', customerIds: ['shop'], repUid: 'omar' }),
  ],
  reps: [
    { uid: 'idle', name: 'علي' },
    { uid: 'omar', name: 'عمر' },
  ],
  invoices: [
    anInvoice({ id: 'sale', customerId: 'shop', total: 900, createdBy: 'omar' }),
    anInvoice({ id: 'return', type: 'return', customerId: 'shop', total: 100, createdBy: 'omar' }),
    anInvoice({ id: 'at-the-counter', customerId: 'cafe', total: 5_000, createdBy: 'owner' }),
    anInvoice({ id: 'too-late', date: '2024-05-08', createdBy: 'omar' }),
  ],
  payments: [
    aPayment({ invoiceId: 'sale', amount: 300, createdBy: 'omar' }),
    aPayment({ invoiceId: 'return', amount: 100, createdBy: 'omar' }),
  ],
  owed: new Map([
    ['shop', 600],
    ['', 36],
  ]),
}

/**
 * Sales are 900 less the return of 100. The return adds nothing to the count of invoices, and the
 * 100 paid on it leaves the collected 300 unchanged.
 */
const ofShop = { sales: 800, invoices: 1, collected: 300, owed: 600, customers: 1 }

// The rep's row counts the shop once, with 600 owed, though it is on both his routes. By route it
// appears in full twice, so those rows can't be added up. A rep without sales still gets a row,
// ahead of the one for no rep.
it.each([
  {
    by: 'rep',
    rows: [
      { name: 'عمر', ...ofShop },
      { name: 'علي', sales: 0 },
      { name: 'بدون مندوب', sales: 5_000, owed: 0, customers: 0 },
    ],
  },
  {
    by: 'group',
    rows: [
      { name: 'جملة', ...ofShop },
      { name: 'بدون فئة', sales: 5_000, owed: 36, customers: 1 },
    ],
  },
  {
    by: 'route',
    rows: [
      { key: 'east', ...ofShop },
      { key: 'west', ...ofShop },
      { key: '', name: 'بدون خط', owed: 36 },
    ],
  },
] as const)('reports by $by', ({ by, rows }) => {
  // Extra fields in a row are ignored, but the number and order of the rows must match.
  expect(distributionReport({ ...books, by })).toMatchObject(rows)
})
