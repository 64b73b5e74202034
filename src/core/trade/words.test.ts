/*
 * Checks the phrases that are put together from a place noun, and which trades depart from the
 * common wording.
 */
import { WORDS } from './words'

it('builds the phrases of a place from its noun', () => {
  expect(WORDS.cafe).toMatchObject({
    placeName: 'اسم المقهى',
    placeNameYour: 'اسم مقهاك',
    placeNameAsk: 'ما اسم مقهاك؟',
    placeDetails: 'بيانات المقهى',
    book: 'دفتر المقهى',
    owner: 'صاحب المقهى',
  })
  // The book is built from the noun, but the owner is set after those phrases are spread and so
  // replaces the built one.
  expect(WORDS.rentals).toMatchObject({ book: 'دفتر النشاط', owner: 'المالك' })
})

it.each([
  { have: 'no place', field: 'placeThe', value: undefined, types: ['freelance', 'personal'] },
  { have: 'files for projects', field: 'projects', value: 'الملفات', types: ['services'] },
  { have: 'a menu', field: 'items', value: 'المنيو', types: ['cafe', 'restaurant'] },
  {
    have: 'a feminine place',
    field: 'placeFeminine',
    value: true,
    types: ['contracting', 'personal', 'pharmacy', 'wholesale'],
  },
] as const)('only $types have $have', ({ field, value, types }) => {
  // A trade that lacks the field matches undefined here. The result is sorted, so `types` must be
  // listed alphabetically.
  const having = Object.entries(WORDS).filter(([, words]) => words[field] === value)
  expect(having.map(([type]) => type).sort()).toEqual(types)
})
