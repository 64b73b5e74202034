/*
 * Mounts the shelf hook over a small test business and reads the product ids as one string, so a
 * whole order is checked in a single comparison. The same mounted hook is read before and after a
 * change to the catalogue, then a second mount shows the order that a new count would begin with.
 */
import { act, renderHook } from '@testing-library/react-native'

import { aStyle } from '@/core/catalogue/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useShelves } from './useShelves'

it('lists a style colour by colour and size by size among the names, and moves no shelf during the count', async () => {
  const cells = [
    { productId: 'a', colour: 'أسود', size: '10' },
    { productId: 'b', colour: 'أبيض', size: '9' },
    { productId: 'c', colour: 'أسود', size: '9' },
    { productId: 'd', colour: 'أبيض', size: '10' },
  ]
  // Sizes and colours are given in the style's own order, black before white, so its cells come
  // out as c, a, b, d.
  const shoe = aStyle({ name: 'حذاء', sizes: ['9', '10'], colours: ['أسود', 'أبيض'], variants: cells })
  await openTestBusiness({
    styles: [shoe],
    catalog: [
      ...cells.map(({ productId: id, colour, size }) =>
        aProduct({ id, name: `حذاء ${colour}، مقاس ${size}` }),
      ),
      aProduct({ id: 'e', name: 'قبعة' }),
      aProduct({ id: 'f', name: 'جورب' }),
      aProduct({ id: 'g', name: 'توصيل', trackStock: false }),
    ],
  })
  const { result } = renderHook(useShelves)
  const order = () => result.current?.map(({ id }) => id).join('')
  expect(order()).toBe('fcabde')

  // Renaming e to a first letter and adding 1 leaves the mounted list alone except for 1 at its
  // end; only the fresh mount sorts both to the front.
  await act(() => seed({ catalog: [aProduct({ id: 'e', name: 'أ' }), aProduct({ id: '1', name: 'ب' })] }))
  expect(order()).toBe('fcabde1')
  expect(
    renderHook(useShelves)
      .result.current?.map(({ id }) => id)
      .join(''),
  ).toBe('e1fcabd')
})
