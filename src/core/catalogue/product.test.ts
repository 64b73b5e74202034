import { cleanAltNames, cleanScientificName } from './product'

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
