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

it('lists the sizes of a shirt in the order of its style', async () => {
  const sizes = ['S', 'M', 'L']
  const variants = sizes.map((size) => ({ size, productId: size }))
  await openTestBusiness({
    catalog: ['L', 'S', 'M'].map((id) => aProduct({ id, name: `قميص، مقاس ${id}` })),
    styles: [{ id: 'shirt', name: 'قميص', sizes, colours: [], variants }],
  })
  expect((await searchProducts('قميص')).map(({ id }) => id)).toEqual(sizes)
})
