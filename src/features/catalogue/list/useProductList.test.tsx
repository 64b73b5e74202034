/*
 * Checks the order of the ids the hook hands out: a garment's sizes keep the order of their style
 * while the garment takes its place among the other goods by name.
 */
import { renderHookAsync } from '@testing-library/react-native'

import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { useProductList } from './useProductList'

it('lists the sizes of a garment from the smallest on, among the other goods by name', async () => {
  const sizes = ['4', '6', '8', '10']
  // As plain text, size 10 would come before size 4.
  const goods = [...sizes.map((size) => `فستان، مقاس ${size}`), 'حذاء', 'قميص']
  await openTestBusiness({
    catalog: goods.map((name) => aProduct({ id: name, name })),
    styles: [aStyle({ sizes, variants: sizes.map((size) => ({ productId: `فستان، مقاس ${size}`, size })) })],
  })
  const { result } = await renderHookAsync(useProductList)
  const [shoe, ...others] = result.current.ids
  expect([shoe, others]).toEqual(['حذاء', goods.filter((name) => name !== 'حذاء')])
})
