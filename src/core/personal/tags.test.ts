/*
 * Checks that spellings with one matching key become one tag, both when stored and when counted.
 */
import { aPersonalTxn } from '@/core/personal/testing/fixtures'
import { allTags, cleanTags } from './tags'

// Blanks and bare # signs vanish before the eight are counted.
it('keeps a tag once, and eight at most', () => {
  expect(cleanTags(['#رحلة', 'رحله', ' ', '##', 'س'.repeat(40)])).toEqual(['رحلة', 'س'.repeat(30)])
  expect(cleanTags([...'abcdefghij'])).toEqual([...'abcdefgh'])
  expect(cleanTags([' '])).toBeUndefined()
})

it('counts the spellings of a tag together', () => {
  expect(allTags([{ tags: ['عيد', 'أسرة'] }, {}, { tags: ['اسره'] }].map(aPersonalTxn))).toEqual([
    { tag: 'أسرة', count: 2 },
    { tag: 'عيد', count: 1 },
  ])
})
