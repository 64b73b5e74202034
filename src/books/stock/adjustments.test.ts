/*
 * Plays corrections by hand through adjustStock, saveCount and repairStockFromMoves on a test
 * business that is opened afresh before each test with ten of one product. Each test writes, then
 * reads the moves and the stock back from the store's snapshot. Where a move was posted,
 * expectStockToHold usually ends the test. The repair starts from rows seeded with a wrong stock,
 * since a posted move would have changed the stock with it.
 */
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { movesGoods } from '@/core/stock/stockMove'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { adjustStock, repairStockFromMoves, saveCount } from './adjustments'

const costAnchor = { qty: 10, cost: 2_000 }

beforeEach(() => openTestBusiness({ catalog: [aProduct({ stock: 10, costAnchor })] }))

it("records a cashier's adjustment as a move at the product's cost", async () => {
  await continueAs('cashier')
  await adjustStock('product', -2.5, 'عينة')
  expect(getData().stockMoves).toMatchObject([
    { qty: -2.5, reason: 'adjust', unitCost: 2_000, note: 'عينة', date: isoDay() },
  ])
  expect(productNow()?.stock).toBe(7.5)
  await expectStockToHold()
})

// The order of the guards matters: adjustStock returns on a zero before it looks at the closed
// period, while saveCount checks the day whatever the lines say.
it('refuses a closed day, but checks nothing for an adjustment of nothing', async () => {
  await seed({ settings: { booksClosedThrough: isoDay() } })
  await adjustStock('product', 0)
  await expect(adjustStock('product', 1)).rejects.toThrow('الدفاتر مقفلة')
  await expect(saveCount([{ productId: 'product', counted: 1 }])).rejects.toThrow('الدفاتر مقفلة')
  expect(getData().stockMoves).toEqual([])
})

it('moves only the tracked products whose count differs', async () => {
  await seed({
    catalog: [aProduct({ id: 'speck', stock: 0.1 + 0.2 }), aProduct({ id: 'service', trackStock: false })],
  })
  // Only the first line makes a move: 8 counted against 10 gives -2. The sum 0.1 + 0.2 is a hair
  // above 0.3 in floating point and must pass for equal; the service is not tracked, and the
  // deleted product has no row.
  const counts = { product: 8, speck: 0.3, service: 1, deleted: 1 }
  const lines = Object.entries(counts).map(([productId, counted]) => ({ productId, counted }))

  expect(await saveCount(lines, '2024-06-01')).toBe(1)
  expect(getData().stockMoves).toMatchObject([
    { productId: 'product', qty: -2, reason: 'count', date: '2024-06-01' },
  ])
  expect(productNow()?.stock).toBe(8)
  await expectStockToHold()
})

it('adds to a count what has moved since, and corrects the same shelf once', async () => {
  // The shelf held 8 where the books said 10, so 2 are missing. With the 3 taken out afterwards,
  // 10 - 3 - 2 leaves 5. The same id is skipped as saved; a colleague's count under another id
  // finds the 2 already corrected.
  const line = { productId: 'product', counted: 8, goodsThen: 10, id: 'first' }
  await adjustStock('product', -3)
  expect(await saveCount([line])).toBe(1)
  expect(await saveCount([line])).toBe(0)
  expect(await saveCount([{ ...line, id: 'by a colleague' }])).toBe(0)
  expect(productNow()?.stock).toBe(5)
  await expectStockToHold()
})

it('keeps a count that agrees only where a paper of these days may yet be put right', async () => {
  const sold = { productId: 'sold', qty: -1, reason: 'sale' } as const
  await seed({
    catalog: [aProduct({ id: 'sold', stock: 9 }), aProduct({ id: 'idle', stock: 9 })],
    stockMoves: [
      aStockMove({ ...sold, id: 'new', createdAt: isoTime() }),
      aStockMove({ ...sold, id: 'old', productId: 'idle', createdAt: isoTime(Date.now() - 8 * DAY_MS) }),
    ],
  })
  // Neither count changes the stock, so the result is 0, yet the recent sale makes one of them
  // worth keeping as a move of zero.
  expect(await saveCount(['sold', 'idle'].map((productId) => ({ productId, counted: 9 })))).toBe(0)
  const counts = getData().stockMoves?.filter(({ reason }) => reason === 'count') ?? []
  expect(counts).toMatchObject([{ productId: 'sold', qty: 0, shelfCount: { found: 0 } }])
  expect(counts.filter(movesGoods)).toEqual([])
})

it('repairs the anchored products that it is asked about', async () => {
  await seed({
    catalog: [aProduct({ id: 'other', stock: 1, costAnchor }), aProduct({ id: 'unanchored', stock: 99 })],
    stockMoves: [aStockMove({ qty: -4 })],
  })
  expect(await repairStockFromMoves(['product'])).toEqual([
    { productId: 'product', name: 'أرز', from: 10, to: 6 },
  ])
  // The first call has already put the product right, so without a list the other one alone still
  // differs.
  expect(await repairStockFromMoves()).toMatchObject([{ productId: 'other', from: 1, to: 10 }])
  expect(['product', 'other', 'unanchored'].map((id) => productNow(id)?.stock)).toEqual([6, 10, 99])
})

it('saves a count of more products than one batch of the database holds', async () => {
  const catalog = Array.from({ length: 300 }, (_, at) => aProduct({ id: `product-${at}` }))
  await openTestBusiness({ catalog })

  expect(await saveCount(catalog.map(({ id }) => ({ productId: id, counted: 7 })))).toBe(300)
  await expectStockToHold()
  expect(new Set(getData().catalog?.map(({ stock }) => stock))).toEqual(new Set([7]))
})
