/*
 * Pins how money is read, rounded and written, with amounts in thousandths of a unit, so 1,500 is
 * one and a half. Text goes through a parser into an amount and a formatter brings it back, and
 * the round trips check that a field nobody touched keeps its value. `toBe` tells 0 from -0, so an
 * expected 0 also rules out a signed zero.
 */
import fc from 'fast-check'

import {
  formatMoney,
  lineTotal,
  moneyColumn,
  parseFilled,
  parseMoney,
  parseUnitCost,
  percentOf,
  quantise,
  roundShare,
  toDecimalString,
  unitCostText,
} from './money'

describe('parseMoney', () => {
  // "1.2345" at two decimals is 1,234.5 thousandths, which go to 1,235 and then to 1,240. Rounded
  // once, straight to cents, it would be 1,230.
  it.each([
    { typed: 'Eastern digits and their point', input: '١٢٣٫٤٥٦', decimals: 3, amount: 123_456 },
    { typed: 'grouping marks', input: '1,234 567.5', decimals: 3, amount: 1_234_567_500 },
    { typed: 'a comma, which is never a point', input: '12,5', decimals: 3, amount: 125_000 },
    { typed: 'more digits than cents, rounded twice', input: '1.2345', decimals: 2, amount: 1_240 },
    { typed: 'a negative tie', input: '-0.0005', decimals: 3, amount: -1 },
    { typed: 'a number', input: -2.5, decimals: 0, amount: -3_000 },
  ])('reads $typed', ({ input, decimals, amount }) => {
    expect(parseMoney(input, decimals)).toBe(amount)
  })

  it.each(['', '.', '-', '-0', 'abc', '١٬٢٣٤', '1e308', Number.NaN, undefined])('reads %p as 0', (input) => {
    expect(parseMoney(input)).toBe(0)
  })

  it('reads an untouched field as the very amount that filled it, however few decimals it shows', () => {
    // 1,255 and 7,004 are written "1.26" and "7" at two decimals, so those texts give back the
    // finer amounts. "1.3" matches neither and is parsed. The undefined one is skipped.
    expect(['1.26', '1.3', '7'].map((text) => parseFilled(text, 2, undefined, 1_255, 7_004))).toEqual([
      1_255, 1_300, 7_004,
    ])
  })

  it('reads back every amount that a field was filled with', () => {
    fc.assert(
      fc.property(fc.integer({ min: -1e14, max: 1e14 }), (amount) => {
        expect(parseMoney(toDecimalString(amount))).toBe(amount)
      }),
    )
  })
})

// Below 1,000 a cost is written with six decimals. From there on it gets four if they hold all of
// it, as with 1,062.5, else those of the currency: 18,500.417 is cut to "18.5".
it.each([
  { of: 'a gram', cost: 18.5, decimals: 3, text: '0.0185' },
  { of: 'a gram, on average', cost: 18.333333, decimals: 3, text: '0.018333' },
  { of: 'a pill, in whole dinars', cost: 250, decimals: 0, text: '0.25' },
  { of: 'a sack, on average', cost: 18_500.417, decimals: 2, text: '18.5' },
  { of: 'a cup in dollars', cost: 1_125, decimals: 2, text: '1.125' },
  { of: 'a cup, in whole dinars', cost: 1_062.5, decimals: 0, text: '1.0625' },
])('fills a field with what $of costs, and reads it back untouched', ({ cost, decimals, text }) => {
  expect(unitCostText(cost, decimals)).toBe(text)
  // The third argument is what restores 18,500.417; without it "18.5" reads as 18,500.
  expect(parseUnitCost(text, decimals, cost)).toBe(cost)
  // Typed, it is as fine as it is written.
  expect(unitCostText(parseUnitCost(text, decimals), decimals)).toBe(text)
})

describe('rounding', () => {
  // 0.57 percent of 5,000 may come out a trifle under 28.5, which is mended before the tie goes up
  // to 29. Three at 1,500 are 4,500, a tie in whole units, hence 5,000.
  it.each([
    { of: 'a tie in cents', amount: quantise(1_245, 2), is: 1_250 },
    { of: 'a negative tie, away from zero', amount: quantise(-1_245, 2), is: -1_250 },
    { of: 'a small debt, to a zero without a sign', amount: quantise(-4, 2), is: 0 },
    { of: 'more decimals than are kept', amount: quantise(1_234, 5), is: 1_234 },
    { of: 'a percent whose binary fraction lacks its half', amount: percentOf(5_000, 0.57, 3), is: 29 },
    { of: 'a negative share, whose tie goes up', amount: roundShare(-2.5, 3), is: -2 },
    { of: 'a line in whole units', amount: lineTotal(1_500, 3, 0), is: 5_000 },
    { of: 'a weighed line', amount: lineTotal(1_250, 0.333), is: 416 },
  ])('of $of', ({ amount, is }) => {
    expect(amount).toBe(is)
  })
})

describe('formatMoney', () => {
  it.each([
    { amount: -1_234_500, digits: 3, text: '-1,234.5' },
    { amount: 1_000, digits: 3, text: '1' },
    { amount: 1_005, digits: 2, text: '1.01' },
    { amount: -2_500, digits: 0, text: '-3' },
    { amount: -4, digits: 2, text: '0' },
  ])('writes $amount with $digits digits as $text', ({ amount, digits, text }) => {
    expect(formatMoney(amount, digits)).toBe(text)
  })
})

// The neediest amount sets the decimals: 12,500 needs one, so 5,000 becomes "5.0". Width comes
// from the lowest and the highest, since a minus sign can make the lowest the longest.
it.each([
  { column: 'of whole amounts', amounts: [5_000, 1_250_000], digits: 3, texts: ['    5', '1,250'] },
  { column: 'in which one needs a half', amounts: [5_000, 12_500], digits: 3, texts: [' 5.0', '12.5'] },
  { column: 'in cents', amounts: [1_005, -20_000], digits: 2, texts: ['  1.01', '-20.00'] },
])('a column $column stands unit under unit', ({ amounts, digits, texts }) => {
  const write = moneyColumn(amounts, digits)
  expect(amounts.map((amount) => write(amount).replaceAll('\u00A0', ' '))).toEqual(texts)
})

it('writes all of an amount that stands beside a column of whole ones', () => {
  expect(moneyColumn([15_000, 20_000])(7_500).trim()).toBe('7.5')
})
