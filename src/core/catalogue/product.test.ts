/*
 * Checks the low-stock warning and the cleaning of a product's names, at the edges where rounding
 * or a limit decides.
 */
import { cleanAltNames, cleanScientificName, isLow } from './product'

it.each([
  { cans: 10, low: true },
  { cans: 11, low: false },
])('warns of $cans cans of a carton: $low, where it is to warn at 10', ({ cans, low }) => {
  // 10 / 24 is stored as 0.417, above the level of 0.416667 until `isLow` rounds that to 0.417
  // too; 11 / 24 gives 0.458.
  const stock = Math.round((cans / 24) * 1_000) / 1_000
  expect(isLow({ trackStock: true, stock, lowStockAt: 0.416667 })).toBe(low)
})

it('keeps eight other names, blanks and repeats not counted', () => {
  expect(cleanAltNames([' a ', 'a', '', undefined, ...'bcdefghi'])).toEqual([...'abcdefgh'])
  expect(cleanAltNames([' '])).toBeUndefined()
})

it.each([
  { typed: 'on two lines', name: ' Paracetamol \n 500 ', stored: 'Paracetamol 500' },
  { typed: 'too long, cut at a space', name: `${'a'.repeat(119)} b`, stored: 'a'.repeat(119) },
  { typed: 'blank', name: '  ', stored: undefined },
])('cleans a scientific name typed $typed', ({ name, stored }) => {
  expect(cleanScientificName(name)).toBe(stored)
})
