import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { stockValue } from '@/core/reports/stockFigures'
import { aBatch, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { movesWhere } from './postMoves'
import { deleteProduction, saveProduction } from './production'

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ id: 'flour', stock: 5, costPrice: 2_000 }),
      aProduct({
        id: 'bread',
        name: 'خبز',
        trackStock: false,
        stock: 40,
        recipe: aRecipe({ flour: 2 }, { extra: 500 }),
      }),
      aProduct({ id: 'ring', recipe: aRecipe({ ring: 1 }) }),
    ],
  }),
)

it('begins to track what it makes, takes an ingredient below zero, and can be deleted', async () => {
  const run = await saveProduction({ productId: 'bread', qty: 3 })
  expect(productNow('bread')).toMatchObject({ trackStock: true, stock: 3, costPrice: 4_000 })
  expect(productNow('flour')).toMatchObject({ stock: -1, costPrice: 2_000 })
  expect(getData().stockMoves).toMatchObject(Array(2).fill({ productionId: run, note: 'إنتاج: خبز' }))
  await expectStockToHold()

  expect(await deleteProduction(run)).toHaveLength(2)
  expect(productNow('bread')).toMatchObject({ trackStock: true, stock: 0 })
  expect(productNow('flour')?.stock).toBe(5)
  expect(await deleteProduction(run)).toEqual([])
})

it('takes what is yet to be made at the cost of its recipe, which counts once when it is made', async () => {
  const [dough, cake] = [aRecipe({ flour: 1 }), aRecipe({ dough: 1, flour: 1 })]
  await seed({
    catalog: [
      aProduct({ id: 'dough', stock: 0, costPrice: 0, recipe: dough }),
      aProduct({ id: 'cake', stock: 0, costPrice: 0, recipe: cake }),
    ],
  })
  const worth = stockValue(getData().catalog)
  for (const productId of ['cake', 'dough']) {
    await saveProduction({ productId, qty: 2 })
    expect([productNow('cake')?.costPrice, productNow('dough')?.costPrice]).toEqual([4_000, 2_000])
    expect(stockValue(getData().catalog)).toBe(worth)
  }
  await expectStockToHold()
})

it('takes from the goods that expire first, to the tenth of a gram, and gives back to them', async () => {
  const flour = { productId: 'flour', opening: 1 }
  await seed({
    batches: [
      aBatch({ ...flour, id: 'gone', expiresAt: '2024-04-30' }),
      aBatch({ ...flour, id: 'late', expiresAt: '2024-07-01' }),
      aBatch({ ...flour, id: 'soon', expiresAt: '2024-06-01' }),
    ],
  })
  const held = () => ['gone', 'soon', 'late'].map((id) => batchesLeftNow().get(id))
  const small = await saveProduction({ productId: 'bread', qty: 0.60005, date: '2024-05-01' })
  const taken = movesWhere(({ productId }) => productId === 'flour')
  expect(sumOf(taken, ({ qty }) => qty)).toBeCloseTo(-1.2001, 6)
  expect(held()).toEqual([1, undefined, 0.8])
  const large = await saveProduction({ productId: 'bread', qty: 1, date: '2024-05-01' })
  expect(held()).toEqual([1, undefined, undefined])
  await expectStockToHold()

  await deleteProduction(small)
  await deleteProduction(large)
  expect(held()).toEqual([1, 1, 1])
  expect(productNow('flour')?.stock).toBe(5)
})

it.each([
  { productId: 'deleted', qty: 1, sentence: 'هذا الصنف غير موجود في الأصناف.' },
  { productId: 'flour', qty: 1, sentence: 'ليس لهذا الصنف مكونات. سجّل مكوناته أولًا.' },
  { productId: 'bread', qty: 0, sentence: 'الكمية يجب أن تكون أكثر من صفر.' },
  { productId: 'ring', qty: 1, sentence: 'لا يمكن أن يكون الصنف من مكوناته.' },
])('refuses to make $qty of $productId', async ({ sentence, ...input }) => {
  await expect(saveProduction(input)).rejects.toThrow(sentence)
  expect(productNow('bread')?.trackStock).toBe(false)
})

it('keeps a run whose day has been closed', async () => {
  const run = await saveProduction({ productId: 'bread', qty: 1, date: '2024-05-01' })
  await seed({ settings: { booksClosedThrough: '2024-05-01' } })
  await expect(deleteProduction(run)).rejects.toThrow('الدفاتر مقفلة')
})
