/*
 * Checks the lookup of a category by typed text, and the choice of built-in categories still to be
 * added. Both compare names in normalized form, so the rows mix spellings, articles, kinds and an
 * archived entry.
 */
import { aPersonalCategory } from '@/core/personal/testing/fixtures'
import { findCategory, missingSeeds, PF_SEED_GENERATION } from './categories'

it.each([
  { text: 'هدية', kind: undefined, id: 'gift' },
  { text: 'هدية', kind: 'expense', id: 'wedding' },
  { text: 'الأكل', kind: undefined, id: 'food' },
  { text: 'سفر', kind: undefined, id: undefined },
  { text: ' ', kind: undefined, id: undefined },
] as const)('finds $id by $text', ({ text, kind, id }) => {
  // The order matters: "wedding" stands before "gift" and starts with the searched word, yet the
  // whole name wins when no kind is given.
  const categories = [
    aPersonalCategory(),
    aPersonalCategory({ id: 'wedding', name: 'هدية عرس' }),
    aPersonalCategory({ id: 'gift', name: 'هديه', kind: 'income' }),
    aPersonalCategory({ id: 'travel', name: 'سفر', archived: true }),
  ]
  expect(findCategory(categories, text, kind)?.id).toBe(id)
})

describe('missingSeeds', () => {
  // Each row tests one rule: a renamed seed is known by its id, another spelling by its folded
  // name, and the same name under the other kind does not count.
  const own = [
    aPersonalCategory({ id: 'seed-travel', name: 'رحلات' }),
    aPersonalCategory({ id: 'mine', name: 'الرسوم المصرفيه' }),
    aPersonalCategory({ id: 'sold', name: 'أثاث', kind: 'income' }),
  ]

  it('gives an empty space all of them, whatever it had before', () => {
    const keys = missingSeeds([], PF_SEED_GENERATION).map(({ key }) => key)
    expect(keys).toEqual(expect.arrayContaining(['food', 'other', 'bankFees']))
  })

  it('adds only later ones that are not there under their id or name', () => {
    const keys = missingSeeds(own).map(({ key }) => key)
    expect(['food', 'travel', 'bankFees', 'furniture'].filter((key) => keys.includes(key))).toEqual([
      'furniture',
    ])
    expect(missingSeeds(own, PF_SEED_GENERATION)).toEqual([])
  })
})
