/*
 * Checks that amounts in thousandths and plain rates turn into display text and field text, and
 * that typed text, Arabic digits included, turns back into numbers.
 */
import {
  formatRate,
  monthLabel,
  monthShort,
  parsePf,
  parseRate,
  pfField,
  pfMoneyText,
  rateField,
} from './moneyText'

it.each([
  { currency: 'LYD', shown: '1,234.567 د.ل', read: 12_345 },
  { currency: 'USD', shown: '1,234.57 $', read: 12_350 },
  { currency: 'XOF', shown: '1,234.57 XOF', read: 12_350 },
])('shows and reads $currency with its own decimals', ({ currency, shown, read }) => {
  // 1_234_567 thousandths are 1234.567: three decimals show them whole, two round to 1,234.57.
  // Typed 12.345 likewise stays 12_345 in LYD but becomes 12_350 elsewhere.
  expect(pfMoneyText(1_234_567, currency)).toBe(shown)
  expect(parsePf('١٢٫٣٤٥', currency)).toBe(read)
})

it('fills a field with plain text, and with none for 0', () => {
  expect([pfField(12_000, 'EUR'), pfField(1_234_500, 'LYD'), pfField(0, 'LYD')]).toEqual(['12', '1234.5', ''])
  expect([rateField(4.123456), rateField(5), rateField(null)]).toEqual(['4.1235', '5', ''])
  expect(formatRate(1234.56789)).toBe('1,234.5679')
})

it.each([
  ['٤٫٨٥', 4.85],
  ['1,250', 1250],
  ['0', undefined],
  ['-3', undefined],
  ['سعر', undefined],
  ['', undefined],
])('reads the rate "%s" as %s', (typed, rate) => {
  expect(parseRate(typed)).toBe(rate)
})

it('names a month, and leaves what is none', () => {
  expect([monthLabel('2026-03'), monthShort('2026-03')]).toEqual(['مارس 2026', 'مارس'])
  // Month 0 and a missing month both fail the check for a usable number, so the text itself
  // returns.
  expect(['2026-00', '2026', ''].map(monthLabel)).toEqual(['2026-00', '2026', ''])
})
