/*
 * Checks the label, the starting rate and the arriving amount of a transfer together, since all
 * three depend on which side is the home currency.
 */
import { aPersonalRate, worthBooks } from '@/core/personal/testing/fixtures'
import { transferRateFor, transferRateLabel, transferToAmount } from './transfers'

const book = worthBooks({
  rates: [aPersonalRate({ rate: 9.85 }), aPersonalRate({ currency: 'EUR', rate: 10.6 })],
})

// Into dollars the price divides: 1,000,000 / 9.85 is 101,522.8, so 101,523 arrives. Between two
// foreign currencies the prices are divided: 10.6 / 9.85 gives 1.0761.
it.each([
  { from: 'LYD', to: 'USD', label: 'سعر الدولار بالدينار', rate: 9.85, arrives: 101_523 },
  { from: 'USD', to: 'LYD', label: 'سعر الدولار بالدينار', rate: 9.85, arrives: 9_850_000 },
  { from: 'EUR', to: 'USD', label: 'كم دولار مقابل يورو واحد', rate: 1.0761, arrives: 1_076_100 },
  { from: 'USD', to: 'USD', label: '', rate: null, arrives: 1_000_000 },
  { from: 'XOF', to: 'LYD', label: 'سعر XOF بالدينار', rate: null, arrives: null },
])('sends 1,000 from $from to $to', ({ from, to, label, rate, arrives }) => {
  expect(transferRateLabel(from, to, 'LYD')).toBe(label)
  expect(transferRateFor(book, from, to)).toBe(rate)
  expect(transferToAmount(1_000_000, from, to, 'LYD', rate)).toBe(arrives)
})
