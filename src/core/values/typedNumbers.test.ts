/*
 * Pins three readings of figures: what a field keeps while someone types, how a pasted figure gets
 * its decimal point, and how a printed barcode loses its gaps.
 */
import { cleanTypedNumber, withDecimalPoint, withoutGaps } from './typedNumbers'

// A second point is dropped but its digits stay, and a trailing point survives so that decimals
// can still follow. A plus counts before the first digit alone.
it.each([
  { typed: '١٢٫٥.۳', kind: 'decimal', signed: false, kept: '12.53' },
  { typed: '1,250.', kind: 'decimal', signed: false, kept: '1250.' },
  { typed: '−4', kind: 'decimal', signed: true, kept: '-4' },
  { typed: '−4', kind: 'decimal', signed: false, kept: '4' },
  { typed: '12.5', kind: 'integer', signed: false, kept: '125' },
  { typed: ' +218 91+234', kind: 'phone', signed: false, kept: '+21891234' },
  { typed: '\u202A\u2066+218 91-234', kind: 'phone', signed: false, kept: '+21891234' },
  { typed: '\u2066-5.25\u2069', kind: 'decimal', signed: true, kept: '-5.25' },
] as const)('a $kind field keeps $kept of $typed', ({ typed, kind, signed, kept }) => {
  expect(cleanTypedNumber(typed, kind, signed)).toBe(kept)
})

// "1,250" fits a thousands group and becomes 1250. "-0,750" starts with 0 and "1250,500" has four
// digits before the comma, so there the comma marks decimals.
it.each([
  ['12,5', '12.5'],
  ['-0,750', '-0.750'],
  ['1250,500', '1250.500'],
  ['1.250,500', '1250.500'],
  ['1 250,5', '1250.5'],
  ['1,250', '1250'],
  ['1,250.5', '1250.5'],
  ['1,250,500', '1250500'],
  ['12.5,', '12.5'],
  ['١٬٢٥٠٫٥', '1250.5'],
  ['٧،٢٥', '7.25'],
  ['د.ل 12,5', '12.5'],
  ['12.5 د.ل.', '12.5'],
])('reads the figure %s as %s', (text, figure) => {
  expect(withDecimalPoint(text)).toBe(figure)
})

// A gap goes where a digit follows it, which is why the space at the end of "6221 " stays.
it.each([
  ['٦٢٢١ ٠٣٣', '٦٢٢١٠٣٣'],
  [' 6 221033 001234', '6221033001234'],
  ['6221 ', '6221 '],
  ['AB 12 34', 'AB 12 34'],
])('takes the barcode "%s" as "%s"', (printed, barcode) => {
  expect(withoutGaps(printed)).toBe(barcode)
})
