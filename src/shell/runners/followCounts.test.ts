import { saveCount } from '@/books/stock/adjustments'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { isoTime } from '@/core/values/days'
import { getData, whenData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { followCounts } from './followCounts'

it('corrects a count as soon as an older sale comes in', async () => {
  jest.spyOn(Math, 'random').mockReturnValue(0)
  const createdAt = isoTime()
  await openTestBusiness({ catalog: [aProduct({ stock: 10 })] })
  await saveCount([{ productId: 'product', counted: 8 }])
  const stop = followCounts()
  await seed({
    stockMoves: [
      aStockMove({ id: 'late', qty: -2, reason: 'sale', device: 'other', offline: true, createdAt }),
    ],
    catalog: [aProduct({ stock: 6 })],
  })
  await whenData(({ catalog }) => catalog?.[0]?.stock === 8, 20_000)
  stop()
  expect(getData()).toMatchObject({ catalog: [{ stock: 8 }] })
})
