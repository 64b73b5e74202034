import { cleanTypedNumber } from './typedNumbers'

it.each([
  { typed: '١٢٫٥.۳', kind: 'decimal', signed: false, kept: '12.53' },
  { typed: '1,250.', kind: 'decimal', signed: false, kept: '1250.' },
  { typed: '−4', kind: 'decimal', signed: true, kept: '-4' },
  { typed: '−4', kind: 'decimal', signed: false, kept: '4' },
  { typed: '12.5', kind: 'integer', signed: false, kept: '125' },
  { typed: ' +218 91+234', kind: 'phone', signed: false, kept: '+21891234' },
] as const)('a $kind field keeps $kept of $typed', ({ typed, kind, signed, kept }) => {
  expect(cleanTypedNumber(typed, kind, signed)).toBe(kept)
})
