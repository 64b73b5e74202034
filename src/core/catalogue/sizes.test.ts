/*
 * Checks how typed sizes are cleaned and sorted.
 */
import { cleanSize, compareSizes } from './sizes'

it.each([
  [' xl ', 'XL'],
  ['xxxl', '3XL'],
  ['2xl', 'XXL'],
  ['xxxxxl', 'XXXXXL'],
  ['٤٢', '42'],
  ['free  size', 'free size'],
  [undefined, ''],
])('cleans the size %p to %p', (typed, size) => {
  expect(cleanSize(typed)).toBe(size)
})

it('sorts letters by their scale, then numbers by their value, then the rest', () => {
  // '1 1/4' counts as 1.25 and '36,5' as 36.5, while 'Free' has no value and goes last.
  const sorted = ['XS', 'L', 'XXXL', '3/4', '1', '1 1/4', '8', '36,5', '42', 'Free']
  expect([...sorted].reverse().sort(compareSizes)).toEqual(sorted)
})
