/*
 * Checks how a rail's fee rate is learned from payouts, chosen over or under a stated one, looked
 * up for a past day, and read from or written as text. The payouts all have a gross of 1,000, so a
 * fee of 12 reads directly as the rate 0.012.
 */
import { aSettlement } from '@/core/money/testing/fixtures'
import { formatRate, learnedRate, parseRate, rateOn, usualRate } from './feeRates'
import { CARD_RAIL } from './rails'

/** Payouts of 1,000 each with these fees, the oldest first. */
const payouts = (...fees: number[]) =>
  fees.map((fee, at) => aSettlement({ date: `2024-05-1${at}`, gross: 1_000, fee }))

// With four payouts the two middle rates are averaged: (0.02 + 0.03) / 2 = 0.025. In the
// seven-payout case the median of all would be 0.09, while the latest five give 0.01.
describe('learnedRate', () => {
  it.each([
    { from: 'the middle one of three', fees: [10, 30, 12], rate: 0.012 },
    { from: 'the middle two of four', fees: [10, 20, 30, 40], rate: 0.025 },
    { from: 'the latest five', fees: [90, 90, 90, 90, 10, 10, 10], rate: 0.01 },
    { from: 'possible fees only', fees: [-5, 1_000, 15], rate: 0.015 },
    { from: 'no implausible median', fees: [500], rate: null },
    { from: 'no payout', fees: [], rate: null },
  ])('is taken from $from', ({ fees, rate }) => {
    // Belongs to another rail, so every case must come out as if it were absent.
    const ofAnApp = aSettlement({ rail: 'app-wasel', fee: 2_000 })
    expect(learnedRate(CARD_RAIL, [...payouts(...fees), ofAnApp])).toBe(rate)
  })
})

// A stated 0 is a real rate and wins over the learned one, whereas 0.5 is implausible and gives
// way to 20 / 1,000.
it.each([
  { stated: 0, fees: [20], usual: { rate: 0, source: 'stated' } },
  { stated: 0.5, fees: [20], usual: { rate: 0.02, source: 'learned' } },
  { stated: undefined, fees: [], usual: { source: 'none' } },
])('takes the usual rate from $usual.source when $stated is stated', ({ stated, fees, usual }) => {
  expect(usualRate(CARD_RAIL, { railTerms: { card: { rate: stated } } }, payouts(...fees))).toEqual(usual)
})

it.each([
  ['2024-12-31', 0.03],
  ['2025-01-01', 0.025],
  ['2025-06-01', 0.02],
])('knows that the rate on %s was %d', (day, rate) => {
  // The `until` day itself already has the next rate. The implausible 7 is skipped, so 2025-01-01
  // falls through to 0.025.
  const history = [
    { until: '2025-01-01', rate: 0.03 },
    { until: '2025-03-01', rate: 7 },
    { until: '2025-06-01', rate: 0.025 },
  ]
  expect(rateOn(CARD_RAIL, { railTerms: { card: { rate: 0.02, history } } }, day)).toBe(rate)
})

// A lone percent sign leaves no text once stripped, and must be refused rather than read as a rate
// of zero.
it.each([
  ['٢٫٥٪', 0.025],
  ['1,25 %', 0.0125],
  ['0', 0],
  ['50', null],
  ['-1', null],
  ['%', null],
  ['نصف', null],
])('reads the typed rate "%s"', (text, rate) => {
  expect(parseRate(text)).toBe(rate)
})

it('writes a rate as a short percentage', () => {
  expect([0.015, 0.02, 0.07, 1 / 6].map(formatRate)).toEqual(['1.5%', '2%', '7%', '16.67%'])
})
