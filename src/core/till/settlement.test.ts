/*
 * Checks how a bill is split over what is handed over, and which round amounts are offered for it.
 * Tenders and expected payments are both written as short strings such as 'card:20000 cash:3500',
 * and one helper turns either into rows of method and amount.
 */
import { quickCash, settle } from './settlement'

const paid = (text: string) =>
  text
    .split(' ')
    .filter(Boolean)
    .map((tender) => {
      const [method = '', amount] = tender.split(':')
      return { method, amount: Number(amount) }
    })

describe('settle', () => {
  it.each([
    { total: 23_500, tenders: 'cash:50000', change: 26_500, remaining: 0, payments: 'cash:23500' },
    {
      total: 23_500,
      tenders: 'card:20000 cash:10000',
      change: 6_500,
      remaining: 0,
      payments: 'card:20000 cash:3500',
    },
    {
      total: 23_500,
      tenders: 'cash:10000 card:5000',
      change: 0,
      remaining: 8_500,
      payments: 'cash:10000 card:5000',
    },
    { total: 23_500, tenders: 'card:23500 cash:2000', change: 2_000, remaining: 0, payments: 'card:23500' },
    {
      total: 15_000,
      tenders: 'cash:10000 card:0 cash:5000',
      change: 0,
      remaining: 0,
      payments: 'cash:15000',
    },
    { total: 0, tenders: 'cash:5000', change: 5_000, remaining: 0, payments: '' },
  ])('takes $tenders for $total', ({ tenders, total, payments, ...figures }) => {
    expect(settle(total, paid(tenders))).toMatchObject({
      ...figures,
      payments: paid(payments),
      overpaidNonCash: false,
    })
  })

  // The card's 30000 is above the bill of 23500 by itself, so even the 1000 in cash gives no
  // change.
  it('gives no cash back for a card that paid too much', () => {
    expect(settle(23_500, paid('card:30000 cash:1000'))).toMatchObject({ overpaidNonCash: true, change: 0 })
  })
})

// For 7_250 the notes 1, 5, 10, 50 and 100 round up to 8, 10, 10, 50 and 100; the second 10 goes
// as a duplicate, and the cut at four drops 200 and 500.
it.each([
  { total: 7_250, offers: [8, 10, 50, 100] },
  { total: 23_500, offers: [24, 25, 30, 50] },
  { total: 10_000, offers: [50, 100, 200, 500] },
  { total: 600_000, offers: [1_000] },
  { total: 0, offers: [] },
])('offers $offers for a bill of $total thousandths', ({ total, offers }) => {
  expect(quickCash(total)).toEqual(offers.map((units) => units * 1_000))
})
