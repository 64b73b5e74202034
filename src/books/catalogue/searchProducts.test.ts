/*
 * Seeds a small catalogue into a new test business and checks the order in which `searchProducts`
 * gives ids. One table covers the ranking and the limit, the other how the sizes of a style stay
 * together among other products.
 */
import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { searchProducts } from './searchProducts'

it.each([
  { why: 'the most sold without a text', text: ' ', limit: 2, ids: ['d', 'a'] },
  { why: 'beginnings before other matches', text: 'ارز', limit: 8, ids: ['c', 'a', 'b'] },
  { why: 'no more than the limit', text: 'ارز', limit: 2, ids: ['c', 'a'] },
])('finds $why', async ({ text, limit, ids }) => {
  await openTestBusiness({
    catalog: [
      aProduct({ id: 'a', name: 'دقيق أرز', usageCount: 2 }),
      aProduct({ id: 'b', name: 'بسمتي', altNames: ['أرز هندي'] }),
      aProduct({ id: 'c', name: 'أرز' }),
      aProduct({ id: 'd', name: 'سكر', usageCount: 9 }),
    ],
  })
  expect((await searchProducts(text, limit)).map(({ id }) => id)).toEqual(ids)
})

it.each(['قميص', ''])('lists the sizes of a shirt in the order of its style for «%s»', async (text) => {
  const sizes = ['S', 'M', 'L']
  const variants = sizes.map((size) => ({ size, productId: size }))
  // Both names contain the shirt's word without beginning with it, so with a text they follow the
  // sizes. Without one, «أ» sorts before the shirt and «ي» after it.
  const others = ['أ', 'ي'].map((name) => aProduct({ id: name, name: `${name} قميص` }))
  await openTestBusiness({
    catalog: [...['L', 'S', 'M'].map((id) => aProduct({ id, name: `قميص، مقاس ${id}` })), ...others],
    styles: [{ id: 'shirt', name: 'قميص', sizes, colours: [], variants }],
  })
  const found = (await searchProducts(text)).map(({ id }) => id)
  expect(found).toEqual(text ? [...sizes, 'أ', 'ي'] : ['أ', ...sizes, 'ي'])
})
