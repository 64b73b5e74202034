/*
 * Holds the split of a bill to exact figures in thousandths of the home currency, and to sums that
 * must come out whole for random lines. The last argument gives the decimals of the bill's
 * currency, and is left out where they equal those of the home currency.
 */
import fc from 'fast-check'

import { sumOf } from '@/core/values/numbers'
import { landedCost } from './landedCost'

it('spreads the charges by value, in the home currency', () => {
  const lines = [
    { unitCost: 1_000, qty: 10 },
    { unitCost: 500, qty: 3 },
  ]
  const extras = [
    { amount: 100, rate: 5 },
    { amount: 500, rate: 1 },
  ]
  // The goods are 11,500 at rate 5. Of the charges, 1,000 × 10,000 / 11,500 rounds to 870, and the
  // last line takes the 130 that are left.
  expect(landedCost({ lines, rate: 5, extras }, 3)).toEqual({
    goods: 57_500,
    extras: 1_000,
    landed: 58_500,
    lines: [
      { value: 10_000, extraShare: 870, total: 50_870, unitCost: 5_087 },
      { value: 1_500, extraShare: 130, total: 7_630, unitCost: 2_543 },
    ],
  })
})

// With nothing billed the quantities are the weights. If they are 0 too, the last line still takes
// the whole amount, and its unit cost stays 0 instead of dividing by 0.
it.each([
  { charges: 'by quantity', quantities: [1, 3], shares: [250, 750], unitCosts: [250, 250] },
  {
    charges: 'onto the last line when nothing came',
    quantities: [0, 0],
    shares: [0, 1_000],
    unitCosts: [0, 0],
  },
])('puts the charges on free goods $charges', ({ quantities, shares, unitCosts }) => {
  const free = quantities.map((qty) => ({ unitCost: 0, qty }))
  const { lines } = landedCost({ lines: free, rate: 1, extras: [{ amount: 1_000, rate: 1 }] }, 3)
  expect(lines.map((line) => line.extraShare)).toEqual(shares)
  expect(lines.map((line) => line.unitCost)).toEqual(unitCosts)
})

it.each([
  { bill: 'in dinars', rate: 1 },
  { bill: 'in another currency', rate: 6.853 },
])('loses nothing of a bill $bill, and leaves no line below nothing', ({ rate }) => {
  // At least one line is needed, since charges without a line have nowhere to go and the sums
  // would differ.
  const someLines = fc.array(fc.record({ unitCost: fc.nat(1e6), qty: fc.nat(500) }), { minLength: 1 })
  fc.assert(
    fc.property(someLines, fc.nat(1e7), fc.nat(3), (lines, amount, decimals) => {
      const split = landedCost({ lines, rate, extras: [{ amount, rate: 1 }] }, decimals)
      expect(sumOf(split.lines, (line) => line.extraShare)).toBe(split.extras)
      expect(sumOf(split.lines, (line) => line.total)).toBe(split.landed)
      expect(Math.min(...split.lines.map((line) => line.extraShare))).toBeGreaterThanOrEqual(0)
    }),
  )
})

describe('where whole dinars are shown', () => {
  it('charges each piece its part of a freight that is less than a dinar for each', () => {
    const lines = Array.from({ length: 30 }, () => ({ unitCost: 10_000, qty: 1 }))
    const split = landedCost({ lines, rate: 1, extras: [{ amount: 15_000, rate: 1 }] }, 0)
    // Each share is 500, half a dinar, which rounding to whole dinars would lose.
    expect(new Set(split.lines.map(({ unitCost }) => unitCost))).toEqual(new Set([10_500]))
  })

  it('tells what goods for a few cents cost, as a part of what is billed in dinars', () => {
    const lines = [
      { unitCost: 50, qty: 6 },
      { unitCost: 10_000, qty: 1 },
    ]
    const split = landedCost({ lines, rate: 1.5 }, 0, 2)
    // 10,300 × 1.5 is 15,450, shown as 15,000. The first line gets 15,000 × 300 / 10,300, so 437.
    expect([split.landed, ...split.lines.map(({ total }) => total)]).toEqual([15_000, 437, 14_563])
  })
})
