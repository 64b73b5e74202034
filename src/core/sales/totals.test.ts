/*
 * Pins the arithmetic of documents: rounding, the order of discount and tax, limits, cost and
 * profit. Amounts are whole thousandths, so 3_750 stands for 3.750, and the number of decimals
 * says how coarsely they are rounded. Most cases compare worked figures; one generates random
 * sales, to prove that the stored totals are enough to find the discount and the tax again.
 */
import fc from 'fast-check'

import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import type { Discount } from './invoice'
import { absorbedOf, breakdownOf, computeTotals, costOf, lineOn, linesLimitProblem, profitOf } from './totals'

const percent = (value: number): Discount => ({ mode: 'percent', value })
const fixed = (value: number): Discount => ({ mode: 'amount', value })

describe('computeTotals', () => {
  // In thousandths, 10% of 3_750 is 375, and 15% of the remaining 3_375 is 506.25, so 506. In
  // cents the discount becomes 380, and 15% of 3_370 is 505.5, so 510. A fixed discount is not
  // rounded to cents, but none exceeds the subtotal.
  it.each([
    { with: 'tax after the discount', discount: percent(10), decimals: 3, rate: 15, is: [375, 506, 3_881] },
    { with: 'both in cents', discount: percent(10), decimals: 2, rate: 15, is: [380, 510, 3_880] },
    { with: 'more than 100 percent off', discount: percent(150), decimals: 3, rate: 15, is: [3_750, 0, 0] },
    { with: 'more off than it costs', discount: fixed(5_000), decimals: 3, rate: 0, is: [3_750, 0, 0] },
    { with: 'a negative discount and rate', discount: fixed(-5), decimals: 3, rate: -5, is: [0, 0, 3_750] },
    {
      with: 'a fixed discount finer than cents',
      discount: fixed(1_234),
      decimals: 2,
      rate: 0,
      is: [1_234, 0, 2_516],
    },
  ])('totals a sale of 3.750 with $with', ({ discount, decimals, rate, is }) => {
    const totals = computeTotals([{ unitPrice: 1_250, qty: 3 }], discount, decimals, rate)
    expect([totals.discountAmount, totals.taxAmount, totals.total]).toEqual(is)
  })

  // In cents each 1_004 becomes 1_000. Added first, they would make 2_008 and round to 2_010.
  it('rounds each line before it adds them', () => {
    const line = { unitPrice: 1_004, qty: 1 }
    expect(computeTotals([line, line], undefined, 2).subtotal).toBe(2_000)
  })

  // Even a discount of 0 brings in the lower bound, so leaving the record out and passing a zero
  // one differ for negative lines.
  it('brings a negative subtotal to zero only where there is a discount record', () => {
    const lines = [{ unitPrice: -1_000, qty: 1 }]
    expect([computeTotals(lines).total, computeTotals(lines, fixed(0)).total]).toEqual([-1_000, 0])
  })

  it('gives figures that are found again from the stored subtotal and total', () => {
    // Quantities run from 0 to 100 in hundredths, so that many lines need rounding.
    const lines = fc.array(fc.record({ unitPrice: fc.nat(1e7), qty: fc.nat(1e4).map((qty) => qty / 100) }))
    // Goes past 100 percent and past what the lines cost, so the capped discounts are covered too.
    const discounts = fc.oneof(fc.nat(120).map(percent), fc.nat(1e8).map(fixed))
    fc.assert(
      fc.property(lines, discounts, fc.nat(3), fc.nat(30), (items, discount, decimals, rate) => {
        const { subtotal, total, discountAmount, taxAmount } = computeTotals(items, discount, decimals, rate)
        // The breakdown gets no discount or tax amount, only the discount record and the rate, and
        // must reach the same figures to the last thousandth.
        expect(breakdownOf({ subtotal, total, discount, taxRate: rate }, decimals)).toMatchObject({
          discountAmount,
          taxAmount,
        })
      }),
    )
  })
})

// In the third case price and quantity each pass alone, and only their product is too large, so
// the message names the total.
it.each([
  { typed: 'a barcode as its price', line: { unitPrice: 6_291_041_500_213_000 }, what: 'سعر «سكر»' },
  { typed: 'a barcode as its quantity', line: { qty: 6_291_041_500_213 }, what: 'عدد «سكر»' },
  { typed: 'too much of both', line: { unitPrice: 900_000_000, qty: 9_000_000 }, what: 'الإجمالي' },
  { typed: 'the most', line: { unitPrice: 999_999_999_000 }, what: undefined },
])('refuses a line with $typed', ({ line, what }) => {
  const lines = [anInvoiceLine(line)]
  const problem = linesLimitProblem(lines, computeTotals(lines).total)
  // The message starts with what is too large, and the text before "أكبر" is that name. Without a
  // problem the result stays undefined.
  expect(problem?.split(' أكبر')[0]).toBe(what)
})

it('takes the total of a document without a subtotal for it', () => {
  expect(breakdownOf({ total: 900 })).toEqual({ discountAmount: 0, taxable: 900, taxAmount: 0 })
})

it('leaves tax and cost out of the profit', () => {
  const dish = anInvoiceLine({
    qty: 2,
    unitPrice: 5_000,
    costAtSale: 3_000,
    recipe: { uses: [], absorbed: 250 },
  })
  // The lines come to 2 × 5_000 + 1_000 = 11_000. Less the cost of 2 × 3_000 that leaves 5_000;
  // the 10% tax doesn't count, and the absorbed 2 × 250 is not taken off a second time.
  const sale = anInvoice({ items: [dish, anInvoiceLine({ unitPrice: 1_000 })], taxRate: 10 })
  expect([costOf(sale), absorbedOf(sale), profitOf(sale)]).toEqual([6_000, 500, 5_000])
})

// The line comes to 0.25 × 5_000 = 1_250, or 1_000 in whole units. No decimals are passed, so only
// the stored subtotal can tell which rounding applied.
it.each([1_000, 1_250])('tells a line by what the document came to when it was written: %i', (subtotal) => {
  const line = anInvoiceLine({ qty: 0.25, unitPrice: 5_000 })
  expect(lineOn(anInvoice({ items: [line], subtotal }), line)).toBe(subtotal)
})
