/*
 * Pins down how figures are written and how loose settings and arguments are read. The tables
 * cover the edges: negative and vanishing amounts, decimals out of range, unknown currencies,
 * limits that are no number, and comparisons with nothing, zero or a loss.
 */
import { mergeSettings } from '@/core/settings/settings'
import { currencyCodeOf, decimalsOf, delta, moneyNumber, moneyText, pct, pctText, qty } from './kit'
import { aKit } from './testing/shop'

it('writes a negative figure with a word, never with a sign', () => {
  expect([moneyText(-1_500, 3), moneyText(1_234_567, 2), moneyText(-0, 3)]).toEqual([
    '1.5 بالسالب',
    '1,234.57',
    '0',
  ])
  expect([qty(-2.5), pctText(0.1234), pctText(-0.05)]).toEqual(['2.5 بالسالب', '12.3%', '5% بالسالب'])
  // A thousandth below zero rounds to negative zero at two decimals and must come out as 0.
  expect([moneyNumber(-1, 2), pct(Number.NaN)]).toEqual([0, 0])
})

it.each([
  [5, 3],
  [-1, 0],
  [2.9, 2],
])('reads %d stored decimals as %d', (decimals, read) => {
  expect(decimalsOf({ decimals })).toBe(read)
})

it.each([
  ['$', 'USD'],
  ['د.ل', 'LYD'],
  ['', 'LYD'],
  [' ريال ', 'ريال'],
])('names the currency "%s" %s', (currencySymbol, code) => {
  expect(currencyCodeOf(mergeSettings({ currencySymbol }))).toBe(code)
})

// Whole rows from 1 to 30 are accepted, and whatever gives no positive number falls back to 8.
it.each([
  [100, 30],
  [2.7, 2],
  ['5', 5],
  [0, 8],
  ['many', 8],
  [null, 8],
])('lets the model read %s rows as %d', (limit, rows) => {
  expect(aKit({ limit }).limit).toBe(rows)
})

// Money is in thousandths, so a change of 250,000 is told as 250, while points and counts are
// plain numbers.
it.each([
  [1_120_000, 1_000_000, 'money', 'زاد 12% عن الشهر الماضي'],
  [1_002_000, 1_000_000, 'money', 'بدون تغيير يُذكر عن الشهر الماضي'],
  [250_000, 0, 'money', 'أعلى بـ 250 عن الشهر الماضي'],
  [300_000, -100_000, 'profit', 'أحسن بـ 400 عن الشهر الماضي'],
  [31.4, 29.9, 'points', 'زاد 1.5 نقطة عن الشهر الماضي'],
  [3, 3, 'count', 'بدون تغيير عن الشهر الماضي'],
  [0, 0, 'money', undefined],
  [5, undefined, 'money', undefined],
] as const)('compares %d with %s (%s): %s', (current, previous, kind, sentence) => {
  expect(delta(aKit(), current, previous, kind)).toBe(sentence)
})
