/*
 * Checks the bounds of a typed exchange rate and what marks a shop as buying in foreign currency.
 */
import { aPartyEntry } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { rateProblem, shopBuysForeign } from './currencies'

// The home currency passes even at a rate of 0, and 10,000 itself is still allowed. Infinity must
// get the message for a missing rate, so it has to be caught before the upper limit is compared.
it.each([
  { code: 'LYD', rate: 0, problem: null },
  { code: 'USD', rate: 10_000, problem: null },
  { code: 'USD', rate: 10_000.5, problem: 'سعر الصرف يبدو غير معقول. تأكّد من الرقم.' },
  { code: 'USD', rate: -1, problem: 'اكتب سعر الصرف الذي اشتريت به.' },
  { code: 'USD', rate: Number.POSITIVE_INFINITY, problem: 'اكتب سعر الصرف الذي اشتريت به.' },
])('answers a rate of $rate for $code', ({ code, rate, problem }) => {
  expect(rateProblem(code, rate)).toBe(problem)
})

it('knows a shop that buys abroad by its suppliers, not by its customers', () => {
  expect(shopBuysForeign([aPurchase()], [aPartyEntry({ currency: 'USD' })])).toBe(false)
  expect(shopBuysForeign(undefined, [aPartyEntry({ party: 'supplier', currency: 'USD' })])).toBe(true)
})
