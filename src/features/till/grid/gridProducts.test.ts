/*
 * Checks the rules of the till's grid against plain, slower versions of themselves and against
 * small worked cases. A property test compares the cut lists with a full sort, and the other tests
 * fix the search order, the offered categories, the tile sizes and the colours.
 */
import fc from 'fast-check'

import { aProduct } from '@/core/stock/testing/fixtures'
import { compareNames } from '@/core/values/arabicText'
import { categoryColour, gridCategories, gridProducts, tileRoom } from './gridProducts'

const names = (products: readonly { name: string }[]) => products.map(({ name }) => name)

// Five names and four usage counts over up to 300 rows give many ties, so the order among equals
// is tested as well as both limits, 48 and 240.
it('lists the first of the sorted products, however many there are', () => {
  const product = fc.record({ name: fc.constantFrom('أ', 'ب', 'ج', 'ح', 'خ'), usageCount: fc.nat(3) })
  fc.assert(
    fc.property(fc.array(product, { maxLength: 300 }), (fields) => {
      const products = fields.map((some, at) => aProduct({ id: `${at}`, ...some }))
      const byName = [...products].sort((a, b) => compareNames(a.name, b.name))
      // Sorting is stable, so starting from the list by name leaves equal sellers in name order.
      const bySales = [...byName].sort((a, b) => b.usageCount - a.usageCount)
      expect(gridProducts(products, 'all', '')).toEqual(byName.slice(0, 240))
      expect(gridProducts(products, 'top', '')).toEqual(bySales.slice(0, 48))
    }),
  )
})

it('answers a search in the order of the till, names that begin with it first, whatever the tab', () => {
  const products = [
    aProduct({ id: '1', name: 'خبز', packs: [{ unit: 'كيس', per: 5, barcode: '12' }] }),
    aProduct({ id: '2', name: '12 بيضة' }),
    aProduct({ id: '3', name: 'أرز', code: '12-A' }),
  ]
  // The same number in Latin and in Arabic digits must find the same rows. No product is in
  // 'drinks', so an answer at all shows that the tab is passed over.
  for (const query of ['12', '١٢'])
    expect(names(gridProducts(products, 'drinks', query))).toEqual(['12 بيضة', 'خبز', 'أرز'])
})

it('offers the categories under which something is sold', () => {
  const category = (id: string, fields = {}) => ({
    id,
    name: id,
    kind: 'product' as const,
    createdAt: '',
    ...fields,
  })
  const categories = [
    category('rent', { kind: 'expense' }),
    category('old', { archived: true }),
    category('unused'),
    category('food'),
  ]
  // 'rent' and 'old' do have products, so they drop out by kind and by archiving alone; 'unused'
  // drops out for want of one.
  const products = ['rent', 'old', 'food'].map((categoryId) => aProduct({ id: categoryId, categoryId }))
  expect(gridCategories(products, categories)).toEqual([category('food')])
})

// At 390 the room is 366: 374 / 120 gives 3 columns of (366 - 16) / 3, cut to 116. At 200 only one
// column would fit, so the minimum of two narrows the tiles to 84.
it.each([
  { width: 390, size: 'compact', room: { columns: 3, width: 116, height: 92 } },
  { width: 360, size: 'large', room: { columns: 2, width: 164, height: 112 } },
  { width: 200, size: 'compact', room: { columns: 2, width: 84, height: 92 } },
] as const)('fits $size tiles into $width points', ({ width, size, room }) => {
  expect(tileRoom(width, size)).toEqual(room)
})

it('gives a category its colour by its id alone', () => {
  // 'a' is 97, which leaves 1 of 8. The long one passes 2^32 many times.
  expect([categoryColour('a'), categoryColour('zzzzzzzzzzzzzzzzzzzz')]).toEqual(['#12a150', '#2f6fe4'])
})
