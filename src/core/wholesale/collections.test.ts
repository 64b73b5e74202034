/*
 * Builds one list of debtors from customers, open invoices, an opening debt and routes, then
 * checks its order and its filters. Separate tables cover the credit warning and the payment
 * terms, which need no rows.
 */
import { deriveAll } from '@/core/sales/paymentState'
import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { aRoute } from '@/core/trade/testing/fixtures'
import { formatMoney } from '@/core/values/money'
import { collectionRows, creditLine, filterCollections, termsDays } from './collections'

const today = '2024-04-01'
/**
 * Both list tests share these rows, which works because filterCollections returns a new array and
 * leaves its input as it was.
 */
const rows = collectionRows({
  today,
  customers: [
    aCustomer({ id: 'old', name: 'قديم', group: 'نص جملة', phone: '091', whatsapp: ' 092 ' }),
    aCustomer({ id: 'over', name: 'متجاوز', creditLimit: 5_000 }),
  ],
  open: deriveAll(
    [
      anInvoice({ customerId: 'over', date: '2024-03-02' }),
      anInvoice({ customerId: undefined, customerName: '', date: '2024-03-30' }),
    ],
    [],
    today,
  ),
  entries: [aPartyEntry({ partyId: 'old', kind: 'opening', amount: 3_000, date: '2024-03-01' })],
  routes: [
    aRoute({ customerIds: ['over'], repUid: 'rep' }),
    aRoute({ id: 'second', customerIds: ['over'], repUid: 'rep' }),
  ],
})

it('lists the debtors by the age of their oldest debt', () => {
  // From 1 March to 1 April is 31 days, and from 2 March 30. The nameless sale finds its age under
  // the empty key. Two routes of one rep give two route ids but one rep uid.
  expect(rows).toMatchObject([
    { name: 'قديم', owed: 3_000, days: 31, phone: '092' },
    { name: 'متجاوز', days: 30, credit: 'over', routeIds: ['route-1', 'second'], repUids: ['rep'] },
    { name: 'بدون اسم', days: 2, routeIds: [] },
  ])
})

// The age must be exceeded, not reached: "late30" leaves out the debt of exactly 30 days, and it
// overrides the `olderThan` of 1, which would have let in three rows.
it.each([
  { filter: { lens: 'late30', olderThan: 1 }, names: ['قديم'] },
  { filter: { olderThan: 2 }, names: ['قديم', 'متجاوز'] },
  { filter: { lens: 'over' }, names: ['متجاوز'] },
  { filter: { group: 'نصف جمله' }, names: ['قديم'] },
  { filter: { repUid: 'rep', routeId: 'second' }, names: ['متجاوز'] },
] as const)('filters by $filter', ({ filter, names }) => {
  expect(filterCollections(rows, filter).map(({ name }) => name)).toEqual(names)
})

// A debt equal to the limit passes, no limit means no warning, and a limit of 0 means cash only.
// Amounts are in thousandths, so 6_000 is shown as 6.
it.each([
  { creditLimit: undefined, warning: null },
  { creditLimit: 6_000, warning: null },
  { creditLimit: 0, warning: 'هذا الزبون للبيع نقدًا فقط، وهذه الفاتورة تترك عليه دينًا.' },
  { creditLimit: 5_000, warning: 'تتجاوز هذه الفاتورة سقف الدين: الرصيد بعدها 6 والسقف 5.' },
])('warns of a debt of 6 under the limit $creditLimit', ({ creditLimit, warning }) => {
  expect(creditLine({ creditLimit }, 6_000, formatMoney)).toBe(warning)
})

// 0 is a valid term, due the same day, and must not fall back to 30.
it('gives 30 days unless the terms are whole days', () => {
  expect([0, 7, 7.5, -3, undefined].map((paymentTermsDays) => termsDays({ paymentTermsDays }))).toEqual([
    0, 7, 30, 30, 30,
  ])
})
