/*
 * Pins down how serial and IMEI numbers are normalised, judged and looked up. Length and lookups
 * work on the normalised form, so typed separators and Arabic digits don't count. The lookups
 * share three units whose numbers overlap, which makes a whole match, an ending and a mere part
 * tell apart.
 */
import { aSerialUnit } from '@/core/stock/testing/fixtures'
import {
  findUnits,
  imeiChecks,
  normalizeSerial,
  searchUnits,
  serialProblem,
  serialTaken,
  unitByScan,
} from './serials'

it('stores a number in one form, however it was typed', () => {
  expect(normalizeSerial(' sn:١٢-۳4_5/6.\n7')).toBe('SN1234567')
})

it.each([
  { text: '- -', problem: 'اكتب الرقم التسلسلي أو رقم IMEI.' },
  { text: '1-2-3', problem: 'الرقم قصير جدًا، تأكّد منه.' },
  { text: '1234', problem: null },
  { text: '1'.repeat(40), problem: null },
  { text: '1'.repeat(41), problem: 'الرقم طويل جدًا، تأكّد منه.' },
])('judges the number $text', ({ text, problem }) => {
  expect(serialProblem(text)).toBe(problem)
})

// Luhn sums to 60 for the first. Swapping its leading 4 and 9 gives 64, which fails. Fourteen
// digits are no IMEI, so nothing is checked.
it.each([
  { number: 'a sound IMEI', text: '490154203237518', passes: true },
  { number: 'one with two digits swapped', text: '940154203237518', passes: false },
  { number: 'a serial of 14 digits', text: '49015420323751', passes: true },
])('checks $number', ({ text, passes }) => {
  expect(imeiChecks(text)).toBe(passes)
})

describe('finding units', () => {
  const units = [
    aSerialUnit({ id: 'middle', serial: 'A12345B', note: 'بطارية جديدة' }),
    aSerialUnit({ id: 'ending', serial: 'X9999', serial2: 'Z12345', productId: 'tablet' }),
    aSerialUnit({ id: 'whole', serial: '12345' }),
  ]

  // `2345` is inside all three, but the two that end with it push out `middle`. `345` is below the
  // minimum of four characters.
  it.each([
    { text: '١٢٣٤٥', ids: ['whole'] },
    { text: '2345', ids: ['ending', 'whole'] },
    { text: '1234', ids: ['middle', 'ending', 'whole'] },
    { text: '345', ids: [] },
  ])('by $text gives the best matches alone', ({ text, ids }) => {
    expect(findUnits(text, units).map(({ id }) => id)).toEqual(ids)
  })

  // Two characters suffice here, and `z` alone is too short to match a number.
  it.each([
    { text: 'z1', ids: ['ending'] },
    { text: 'z', ids: [] },
    { text: 'لوحى', ids: ['ending'] },
    { text: 'بطاريه', ids: ['middle'] },
  ])('in the register by $text', ({ text, ids }) => {
    const nameOf = (productId: string) => (productId === 'tablet' ? 'جهاز لوحي' : undefined)
    expect(searchUnits(text, units, nameOf).map(({ id }) => id)).toEqual(ids)
  })

  it('knows a second number, which is not taken for the unit that carries it', () => {
    expect(unitByScan('z-12345', units)?.id).toBe('ending')
    // Without the excepted id, this would return `ending` itself.
    expect(serialTaken('Z12345', units, 'ending')).toBeNull()
  })
})
