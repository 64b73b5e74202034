/*
 * Follows card payments from the books to the list of pending items, then to its summary, wording
 * and lateness. The first test runs that whole path on one set of books. The later ones call the
 * wording and the lateness check directly, with dates chosen around the limits.
 */
import { aPendingItem, aSettlement } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { ageWords, isLate, onTheWay, onTheWayLine, pendingOn } from './onTheWay'
import { CARD_RAIL } from './rails'

// The last three payments are each left out for a different reason: covered by a payout, paid from
// a balance, or made by another method. The settlement without `paymentIds` shows that a payout
// may lack the list.
it('lists the card payments that no payout covers, refunds against the rest', () => {
  const pending = pendingOn(CARD_RAIL, {
    customers: [aCustomer({ name: 'سالم المبروك' })],
    invoices: [
      anInvoice(),
      anInvoice({ id: 'return-1', type: 'return', customerId: undefined, customerName: '' }),
    ],
    payments: [
      aPayment({ id: 'b', method: 'card', amount: 5_000 }),
      aPayment({ id: 'a', method: 'card', amount: 3_000 }),
      aPayment({ id: 'refund', method: 'card', amount: 1_000, invoiceId: 'return-1', date: '2024-05-04' }),
      aPayment({ id: 'settled', method: 'card' }),
      aPayment({ id: 'from credit', method: 'card', fromBalance: true }),
      aPayment({ id: 'cash' }),
    ],
    settlements: [aSettlement({ paymentIds: ['settled'] }), aSettlement({ paymentIds: undefined })],
  })

  // The refund leads because of its earlier date. The other two share a day, so their ids decide,
  // although `b` was given first.
  expect(pending.map(({ paymentId, amount, who }) => [paymentId, amount, who])).toEqual([
    ['refund', -1_000, undefined],
    ['a', 3_000, 'سالم المبروك'],
    ['b', 5_000, 'سالم المبروك'],
  ])
  // The total is 5,000 + 3,000 - 1,000, while the count leaves the refund out. The refund's date
  // still sets the age: 4 May to 8 May is four days.
  const summary = onTheWay(pending, '2024-05-08')
  expect(summary).toMatchObject({ total: 7_000, count: 2, refunds: 1, newest: '2024-05-07' })
  expect(onTheWayLine(summary)).toBe('عمليتين · أقدمها منذ 4 أيام')
})

it('words the age of fresh money', () => {
  expect([ageWords(0, 1), ageWords(0, 2), ageWords(1, 1)]).toEqual(['اليوم', 'كلها من اليوم', 'منذ أمس'])
})

// Without stated terms the wait allowed is five days, and money is late from the sixth. Terms of
// 61 or 2.5 days are ignored, not rounded or capped: at four days old, 2.5 would have made the
// money late.
it.each([
  { money: 'five days old', today: '2024-05-06', amount: 100, lateDays: undefined, late: false },
  { money: 'six days old', today: '2024-05-07', amount: 100, lateDays: undefined, late: true },
  { money: 'that is all refunds', today: '2024-06-01', amount: -100, lateDays: undefined, late: false },
  { money: 'within stated terms', today: '2024-05-07', amount: 100, lateDays: 60, late: false },
  { money: 'under terms too long to hold', today: '2024-05-07', amount: 100, lateDays: 61, late: true },
  { money: 'under terms of half days', today: '2024-05-05', amount: 100, lateDays: 2.5, late: false },
])('says whether card money $money is late', ({ today, amount, lateDays, late }) => {
  const summary = onTheWay([aPendingItem({ date: '2024-05-01', amount })], today)
  expect(isLate(summary, CARD_RAIL, { railTerms: { card: { lateDays } } })).toBe(late)
})
