/*
 * Checks the member search, the list with its figures, and the revenue of plans, each on a few
 * hand-made records. The dates are chosen to lie right at the limits that the code draws, so
 * moving one by a day can change a result.
 */
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aCheckIn, aSubscription } from '@/core/trade/testing/fixtures'
import { findMembers, memberFigures, memberRows, planRevenue } from './memberList'

describe('findMembers', () => {
  // The guest has 123 in his name and, once its signs are dropped, a phone that begins with 0912.
  // He has no subscription and so ranks last.
  const customers = [
    aCustomer({ id: 'guest', name: 'أحمد 123', phone: '091-234 5678' }),
    aCustomer({ id: 'member', name: 'محمد أحمد', whatsapp: '0912000000' }),
    aCustomer({ id: 'holder', name: 'يوسف' }),
  ]
  const memberSubs = [
    aSubscription({ customerId: 'member' }),
    aSubscription({ customerId: 'holder', cardCode: 'GYM-123' }),
  ]

  it.each([
    { search: 'members before other customers', query: 'احمد', ids: ['member', 'guest'] },
    { search: "a card's holder first, by its digits", query: '123', ids: ['holder', 'guest'] },
    { search: 'either phone', query: '0912', ids: ['member', 'guest'] },
    { search: 'no phone by three digits', query: '091', ids: [] },
    { search: 'nobody by a blank', query: ' ', ids: [] },
  ])('finds $search', ({ query, ids }) => {
    expect(
      findMembers(query, customers, '2024-05-10', { memberSubs }).map((match) => match.customer.id),
    ).toEqual(ids)
  })
})

it('lists each member once, the earliest end first, and counts them by state', () => {
  // On 2024-05-10 an end six days off counts as soon and one seven days off does not. The member
  // with two terms gets one row, from the current one.
  const memberSubs = [
    { customerId: 'seven days', endOn: '2024-05-17' },
    { customerId: 'six days', endOn: '2024-05-16' },
    { customerId: 'six days', startOn: '2024-04-01', endOn: '2024-04-30' },
    { customerId: 'paused', frozenFrom: '2024-05-02' },
    { customerId: 'over', endOn: '2024-05-09' },
  ].map((fields) => aSubscription({ ...fields, customerName: fields.customerId }))
  const books = { memberSubs, checkIns: [aCheckIn({ date: '2024-05-10' }), aCheckIn()] }
  const rows = memberRows('2024-05-10', books, [aCustomer({ id: 'over', name: 'renamed' })])
  // The name in the customer list wins over the one stored in the subscription; members missing
  // from that list keep the stored one.
  expect(rows.map((row) => row.name)).toEqual(['renamed', 'six days', 'seven days', 'paused'])
  // The figures overlap: the member who ends soon is also one of the two active.
  expect(memberFigures(rows, '2024-05-10', books)).toEqual({
    active: 2,
    soon: 1,
    expired: 1,
    frozen: 1,
    upcoming: 0,
    today: 1,
  })
})

it("counts a plan's purchases and renewals within the window", () => {
  const memberSubs = [
    aSubscription({ invoiceId: 'bought', recurringId: 'renewal' }),
    aSubscription({ planName: 'سنوي', invoiceId: 'year' }),
    aSubscription({ planName: 'محذوف', invoiceId: 'deleted' }),
  ]
  // Both ends of the window count, so the renewal of 2024-07-01 is out. Of the other two
  // renewalSales passes on just one, which gives 100 + 90 = 190 for two terms.
  const invoices = [
    anInvoice({ id: 'bought', date: '2024-05-01', total: 100 }),
    anInvoice({ id: 'year', date: '2024-05-01', total: 900 }),
    ...['2024-04-30', '2024-06-01', '2024-07-01'].map((date) =>
      anInvoice({ id: date, date, recurringId: 'renewal', total: 90 }),
    ),
  ]
  // The plan whose invoice is not in the books gets no row at all, rather than one with a total of
  // 0.
  expect(planRevenue('2024-04-01', '2024-06-01', { memberSubs, invoices })).toEqual([
    { plan: 'سنوي', terms: 1, total: 900 },
    { plan: 'شهري', terms: 2, total: 190 },
  ])
})
