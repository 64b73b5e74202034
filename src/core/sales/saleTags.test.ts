/*
 * Checks trimmed tag names, colours given in turn, tags shown on documents and the suggestions
 * that remain.
 */
import { cleanTagName, invoiceTags, newSaleTag, presetsOnOffer, tagColors } from './saleTags'

const tagsNamed = (...names: string[]) => names.map((name) => ({ id: name, name, color: 'slate' }))

// Length counts characters, not string units: 23 letters and one flame make 24, and a cut by units
// would split the flame's surrogate pair.
it.each([
  { typed: '  تم   الترحيل ', name: 'تم الترحيل' },
  { typed: 'م'.repeat(30), name: 'م'.repeat(24) },
  { typed: `${'م'.repeat(23)}🔥🔥`, name: `${'م'.repeat(23)}🔥` },
])('cleans the name "$typed"', ({ typed, name }) => {
  expect(cleanTagName(typed)).toBe(name)
})

// Six colours take turns, so a tag after six others gets 6 % 6 = 0, green again. A given colour
// overrides its turn.
it.each([
  { before: 0, given: undefined, color: 'green' },
  { before: 1, given: undefined, color: 'azure' },
  { before: 6, given: undefined, color: 'green' },
  { before: 1, given: 'pink', color: 'pink' },
])('colours the tag after $before others $color', ({ before, given, color }) => {
  expect(newSaleTag(tagsNamed(...'abcdef'.slice(0, before)), 'جديد', given).color).toBe(color)
})

it("shows a document's tags in the business's order, without the deleted ones", () => {
  const shown = invoiceTags({ tags: ['c', 'gone', 'a'] }, { saleTags: tagsNamed('a', 'b', 'c') })
  expect(shown.map(({ id }) => id)).toEqual(['a', 'c'])
})

it('no longer suggests a name that a tag bears', () => {
  expect(presetsOnOffer(tagsNamed('مهم')).map(({ name }) => name)).toEqual(['تم الترحيل', 'للمراجعة'])
})

it('draws an unknown colour in azure', () => {
  expect(tagColors('teal', true)).toEqual(tagColors('azure', true))
})
