/*
 * Pins how typed text finds parties and products, and when it may stand for one of them. The party
 * and the product hold digits and letters spelled otherwise than some queries, so a match proves
 * that both sides are brought to the same keys. A shelf of similar names then checks the ranking,
 * and the last test checks that no guess is made between namesakes.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import {
  alikeParty,
  bestMatches,
  partyMatches,
  partyMeant,
  productBegins,
  productMatches,
  productsFound,
} from './search'

const party = { name: 'أحمد', contactName: 'فاطمة', phone2: '0912345678', taxNumber: 'TX-٧٧' }

// A blank query is trimmed to an empty one, which lets everybody through. "0" must find nobody,
// although the stored phone starts with it.
it.each([
  { query: ' ', found: true },
  { query: 'احمد', found: true },
  { query: 'فاطمه', found: true },
  { query: '+218 91 234 5678', found: true },
  { query: '٠٩١٢٣٤', found: true },
  { query: 'tx-77', found: true },
  { query: '+218 91234', found: false },
  { query: '0', found: false },
  { query: 'سالم', found: false },
])('finds a party by "$query": $found', ({ query, found }) => {
  expect(partyMatches(party, query)).toBe(found)
})

const product = {
  name: 'مسكّن 500 ملغ',
  altNames: ['حبوب صداع'],
  // As it was typed, before such digits were turned into these.
  barcode: '٦٠٠١',
  code: 'AB-12',
  packs: [{ barcode: '7002' }],
}

// "600" fails because a barcode counts only whole here, and "12" because the code "ab-12" has to
// be matched from its beginning.
it.each([
  { query: 'مسكن', found: true },
  { query: 'صداع', found: true },
  { query: 'مسكن ٥٠٠', found: true },
  { query: '٦٠٠١', found: true },
  { query: '6001', found: true },
  { query: '7002', found: true },
  { query: 'ab-١', found: true },
  { query: '600', found: false },
  { query: '12', found: false },
])('finds a product by "$query": $found', ({ query, found }) => {
  expect(productMatches(product, query)).toBe(found)
})

// Two parties share a name but for its last letter, so the name alone gives the first of them, and
// only the number in the third case leads to the second. "علي" and a phone short of one digit find
// nobody, since both are compared whole.
it.each([
  { typed: { name: 'علي الفيتورى', phone: '' }, known: 'علي الفيتوري' },
  { typed: { name: 'الفيتوري', phone: '+218 91 234 5678' }, known: 'علي الفيتوري' },
  { typed: { name: 'علي الفيتوري', phone: '0922222222' }, known: 'علي الفيتورى' },
  { typed: { name: 'علي', phone: '091234567' }, known: undefined },
  { typed: { name: '', phone: '' }, known: undefined },
])('finds $known for whoever is typed as $typed', ({ typed, known }) => {
  const parties = [
    { name: 'سالم' },
    { name: 'علي الفيتوري', phone: '0912345678' },
    { name: 'علي الفيتورى', phone: '0922222222' },
  ]
  expect(alikeParty(parties, typed)?.name).toBe(known)
})

// A lone hyphen leaves an empty part key, with which every number would begin, so it must be ruled
// out. "001" stands inside "6001" but doesn't begin it.
it.each([
  { query: '٦٠', found: true },
  { query: '700', found: true },
  { query: '60-0 1', found: true },
  { query: '-', found: false },
  { query: 'مسكن', found: true },
  { query: '001', found: false },
])('finds a product by the beginning of a barcode that is typed, "$query": $found', ({ query, found }) => {
  expect(productBegins(product, query)).toBe(found)
})

it("finds a part by its maker's number without the hyphen that he prints", () => {
  expect(productBegins({ name: 'فلتر زيت', altNames: ['04152-YZZA1'] }, '04152yz')).toBe(true)
})

// Sizes are read from the three-digit group onwards, so "R16" in front does no harm. "195/65 R15"
// and "19565r15" both come down to "1956515".
it.each([
  { name: 'إطار 195/65 R15', queries: ['19565', '١٩٥٦٥', '19565r15', '195/65R15', '1956515'] },
  { name: 'R16 205 55 ميشلان', queries: ['20555', '205/55'] },
])('finds the tyre "$name" however its size is typed', ({ name, queries }) => {
  // Collecting the queries that miss makes a failure show which spelling was not found.
  expect(queries.filter((query) => !productBegins({ name }, query))).toEqual([])
})

// "1/2" shrinks to "12", with which "1257012" does begin, but sizes are compared only from four
// characters up. "9565" is long enough, yet stands inside "1956515" and not at its beginning.
it.each([
  { query: '12', name: 'كوع 1/2' },
  { query: '1/2', name: 'إطار 125/70 R12' },
  { query: '9565', name: 'إطار 195/65 R15' },
])('takes "$query" for no size of "$name"', ({ query, name }) => {
  expect(productBegins({ name }, query)).toBe(false)
})

/**
 * All of them bear the other name "قديم 2.5", so "سلك 1.5" would wrongly answer to "سلك 2.5" if
 * words were gathered from two names.
 */
const SHELF = [
  'لمبة LED 18 واط أبيض',
  'حامل لمبة 18',
  'لمبة 18 واط',
  'لمبة 9 واط',
  'سلك نحاس 2.5 مم أحمر',
  'سلك 1.5',
  'مقبض باب',
  'يد المقبض',
  'ماسورة',
  'خاتم الماس',
].map((name) => aProduct({ id: name, name, altNames: ['قديم 2.5'] }))

it.each([
  { query: 'لمبة 18', best: ['لمبة 18 واط', 'حامل لمبة 18', 'لمبة LED 18 واط أبيض'] },
  { query: '١٨  لمبه', best: ['لمبة LED 18 واط أبيض', 'حامل لمبة 18', 'لمبة 18 واط'] },
  // Of one name each, not of two names together.
  { query: 'سلك 2.5', best: ['سلك نحاس 2.5 مم أحمر'] },
  { query: 'لمبة', best: ['لمبة LED 18 واط أبيض', 'لمبة 18 واط', 'لمبة 9 واط', 'حامل لمبة 18'] },
  { query: 'المقبض', best: ['يد المقبض', 'مقبض باب'] },
  { query: 'مقبض الباب', best: ['مقبض باب'] },
  { query: 'الماس', best: ['خاتم الماس', 'ماسورة'] },
])(
  'finds products by words that stand apart or without their article, behind those that have them as typed: "$query"',
  ({ query, best }) => {
    const names = (products: readonly { name: string }[]) => products.map(({ name }) => name)
    expect(names(bestMatches(SHELF, query, productBegins, 40))).toEqual(best)
    // With room for one, the search still has to pass weaker matches: for "لمبة 18" the first row
    // only has the words, and the name that begins with the query is third.
    expect(names(bestMatches(SHELF, query, productBegins, 1))).toEqual(best.slice(0, 1))
    // The full list keeps the shelf's order among direct matches, without putting names that begin
    // with the query first. Only the rows found by their separate words move to the end.
    const inOrder = SHELF.filter((product) => productBegins(product, query))
    const apart = SHELF.filter((product) => best.includes(product.name) && !inOrder.includes(product))
    expect(productsFound(SHELF, query)).toEqual([...inOrder, ...apart])
  },
)

it('means nobody by words that stand apart in his name, nor by the name of two', () => {
  const cousin = { name: 'محمد علي الفيتوري' }
  expect(partyMeant([cousin], 'محمد الفيتوري')).toBeUndefined()
  expect(partyMeant([{ name: 'محمد الفيتوري وأولاده' }, cousin], 'محمد الفيتوري')?.name).toMatch(/وأولاده/)
  const ali = { name: 'علي' }
  // A name typed exactly wins, although the cousin's name contains it too.
  expect(partyMeant([cousin, ali], 'علي')).toBe(ali)
  // With two exact namesakes even the party already known is not returned.
  expect(partyMeant([ali, cousin, { ...ali, phone: '0912345678' }], 'علي', ali)).toBeUndefined()
})
