/*
 * Runs a table of typed rates against three shared bills and checks which of them bring back an
 * earlier rate as a doubt. A case without `last` expects undefined, so its rate passes.
 */
import { aPurchase } from '@/core/stock/testing/fixtures'
import { rateSlippedFrom } from './slippedRate'

const purchases = [
  aPurchase({ id: 'a', currency: 'USD', date: '2024-05-02', rate: 7.2 }),
  aPurchase({ id: 'b', currency: 'USD', date: '2024-05-01', rate: 73 }),
  aPurchase({ id: 'c', currency: 'TRY', date: '2024-05-03', rate: 0.2 }),
]

// 73 is about ten times 7.2 and is doubted, while 21 is under three times it and passes. With id
// 'a' that bill is skipped, so 7.2 meets the 73 of bill b.
it.each([
  { typed: 'without its point', rate: 73, last: 7.2 },
  { typed: 'with its point too early', rate: 0.73, last: 7.2 },
  { typed: 'as it may have changed', rate: 7.3 },
  { typed: 'as high as ever in a crisis', rate: 21 },
  { typed: 'not yet', rate: 0 },
  { typed: 'on the last bill itself', id: 'a', rate: 7.2, last: 73 },
  { typed: 'in another currency', currency: 'TRY', rate: 0.19 },
  { typed: 'for the first time in a currency', currency: 'EUR', rate: 80 },
])('doubts a rate that was typed $typed: $last', ({ id = 'new', currency = 'USD', rate, last }) => {
  expect(rateSlippedFrom({ id, currency, rate }, purchases)).toBe(last)
})
