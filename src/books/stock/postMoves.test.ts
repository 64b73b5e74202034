/*
 * Drives stock changes through a small open business and reads the product back from the store.
 * Each change runs in its turn and as one batch, and its follow-ups have finished by the time it
 * resolves, so recipe costs and expiry can be checked straight after the await. Three products
 * hang together: the pot takes 4 of the plain product, and the plate takes half a pot. A fresh
 * business is opened before each test, and some tests seed over it.
 */
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { aBatch, aProduct, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { isoTime } from '@/core/values/days'
import * as freshness from '@/store/live/freshness'
import { getData, subscribeData } from '@/store/state/snapshot'
import { beginFirstLoad, cancelFirstLoad } from '@/store/sync/progress'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { repairStockFromMoves } from './adjustments'
import { postCostedMoves, postMoves, type StockChange } from './postMoves'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'

/**
 * Passes no `recost` by itself, so average costs stand unless the change names products to replay.
 */
const post = (change: StockChange) => inTurn(() => together((writes) => postMoves(writes, change)))

const postCosted = (change: StockChange) =>
  inTurn(() => together((writes) => postCostedMoves(writes, change)))

/**
 * On the 10 in stock at 2000 this gives (10 × 2000 + 10 × 4000) / 20 = 3000.
 */
const bought = aStockMove({ id: 'bought', reason: 'purchase', qty: 10, unitCost: 4_000 })
/**
 * The cost of 1 matches no expected figure, so a recipe cost that was not worked out anew would
 * show.
 */
const madeToOrder = { trackStock: false, stock: 0, costPrice: 1 }

beforeEach(() =>
  openTestBusiness({
    catalog: [
      aProduct({ stock: 10, costPrice: 2_000 }),
      aProduct({ ...madeToOrder, id: 'plate', recipe: aRecipe({ pot: 0.5 }) }),
      aProduct({ ...madeToOrder, id: 'pot', recipe: aRecipe({ product: 4 }) }),
    ],
  }),
)

// A load left open would keep later tests from recosting, as costs are replayed only once the
// moves have arrived.
afterEach(cancelFirstLoad)

describe('costed moves', () => {
  it('blend the cost, fix the anchor and carry the cost up through two recipes', async () => {
    await postCosted({ written: [bought] })
    // The anchor holds quantity and cost from before the purchase; replaying from it is what lets
    // the removal below return to exactly 2000.
    expect(productNow()).toMatchObject({ stock: 20, costPrice: 3_000, costAnchor: { qty: 10, cost: 2_000 } })
    // 4 × 3000 = 12000 for the pot, and half of that for the plate.
    expect([productNow('pot')?.costPrice, productNow('plate')?.costPrice]).toEqual([12_000, 6_000])

    await postCosted({ removed: [bought] })
    expect(productNow()).toMatchObject({ stock: 10, costPrice: 2_000 })
    expect(productNow('plate')?.costPrice).toBe(4_000)
  })

  it('never show the goods without their cost, so that none is missing where the app is closed at once', async () => {
    const shown = new Set<string>()
    // Stock written ahead of its cost would add "20 at 2000" to the set.
    const stop = subscribeData(() => shown.add(`${productNow()?.stock} at ${productNow()?.costPrice}`))
    await postCosted({ written: [bought] })
    stop()
    expect([...shown]).toEqual(['20 at 3000'])
  })

  it('carry it on through goods that are yet to be made, until their first run gives them a cost', async () => {
    const recipe = aRecipe({ product: 1 }, { extra: 500 })
    const box = aRecipe({ ground: 0.1 }, { extra: 250 })
    await openTestBusiness({
      catalog: [
        aProduct({ stock: 0, costPrice: 0 }),
        aProduct({ id: 'ground', stock: 0, costPrice: 0, recipe }),
        aProduct({ ...madeToOrder, id: 'box', recipe: box }),
      ],
    })
    const costs = () => [productNow('ground')?.costPrice, productNow('box')?.costPrice]
    await postCosted({ written: [{ ...bought, unitCost: 20_000 }] })
    // Ground keeps its own cost of 0, yet the box counts it at 20000 + 500: a tenth of that is
    // 2050, and 250 extra makes 2300.
    expect(costs()).toEqual([0, 2_300])

    await saveProduction({ productId: 'ground', qty: 1 })
    await postCosted({ written: [{ ...bought, id: 'dearer', unitCost: 60_000 }] })
    // The run has cost ground at 20000, without the extra 500, and the dearer purchase no longer
    // reaches it: 2000 + 250 = 2250.
    expect(costs()).toEqual([20_000, 2_250])
  })

  it('leave what looks like drift to the repair, which is asked for', async () => {
    await seed({ catalog: [aProduct({ stock: 7, costAnchor: { qty: 10, cost: 2_000 } })] })
    await postCosted({ written: [bought] })
    // Posting adds 10 to the stored 7, whereas the repair counts from the anchor: 10 + 10 = 20.
    expect(productNow()?.stock).toBe(17)

    await repairStockFromMoves()
    expect(productNow()?.stock).toBe(20)
  })

  it.each([
    { who: 'a manager', role: 'manager', grants: {}, costPrice: 3_000 },
    { who: 'an accountant', role: 'accountant', grants: {}, costPrice: 3_000 },
    { who: 'a cashier', role: 'cashier', grants: {}, costPrice: 2_000 },
    { who: 'a cashier who sees costs', role: 'cashier', grants: { seeCost: true }, costPrice: 3_000 },
  ] as const)(
    'of $who without a line move the stock and leave a cost of $costPrice',
    async ({ role, grants, costPrice }) => {
      await continueAs(role, { grants })
      const line = jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
      await postCosted({ written: [bought] })
      line.mockRestore()
      expect(productNow()).toMatchObject({ stock: 20, costPrice })
      // The product is seeded without an anchor, so having one shows that the cost was replayed.
      expect('costAnchor' in (productNow() ?? {})).toBe(costPrice === 3_000)
    },
  )
})

describe('while the moves are still downloading', () => {
  beforeEach(async () => {
    // The 40 beyond the anchor stand for moves that have yet to arrive.
    await seed({ catalog: [aProduct({ stock: 50, costAnchor: { qty: 10, cost: 2_000 } })] })
    beginFirstLoad(['stockMoves'])
  })

  it('new moves add to the stock, the missing ones are not taken for drift, and the cost follows once all are there', async () => {
    await postCosted({ written: [{ ...bought, createdAt: isoTime() }] })
    expect(productNow()).toMatchObject({ stock: 60, costPrice: 2_000 })

    cancelFirstLoad()
    await putLateSoldCosts()
    // The replay blends the anchor's 10 with the 10 bought. Blending over the stock of 50 would
    // give about 2333.
    expect(productNow()).toMatchObject({ stock: 60, costPrice: 3_000 })
  })

  it('a repair is refused', async () => {
    await expect(repairStockFromMoves()).rejects.toThrow('لم تكتمل قراءة حركات المخزون بعد. حاول بعد لحظة.')
    expect(productNow()?.stock).toBe(50)
  })
})

describe('plain moves', () => {
  it('change stock, usage and expiry, but not the cost', async () => {
    await seed({
      batches: [
        aBatch({ id: 'early', opening: 4, expiresAt: '2030-01-01' }),
        aBatch({ id: 'late', opening: 6, expiresAt: '2031-01-01' }),
      ],
    })
    const usage = { usageCount: 1, lastUsedAt: '2024-06-01T08:00:00.000Z' }
    const sold = aStockMove({ reason: 'sale', qty: -3, batchId: 'early' })

    await post({ written: [sold], usage: new Map([['product', usage]]) })
    expect(productNow()).toMatchObject({ ...usage, stock: 7, costPrice: 2_000, expiresAt: '2030-01-01' })

    // Taking back 3 and writing 4 is one step of -1. It also empties the early batch of 4, so the
    // expiry moves on to the late one.
    await post({ removed: [sold], written: [{ ...sold, id: 'edited', qty: -4 }] })
    expect(productNow()).toMatchObject({ stock: 6, expiresAt: '2031-01-01' })
  })

  it('keep the stock in step where each takes a fraction of a gram', async () => {
    await seed({ catalog: [aProduct({ costAnchor: { qty: 10, cost: 2_000 } })] })
    // Rounding each step to three decimals would drift from the sum of the moves; the exact total
    // is 4 × 0.0125 = 0.05.
    for (const id of ['1', '2', '3', '4']) {
      await post({ written: [aStockMove({ id, reason: 'sale', qty: -0.0125 })] })
      await expectStockToHold()
    }
    expect(productNow()?.stock).toBeCloseTo(9.95, 6)
  })

  it('of a deleted product are kept without bringing it back', async () => {
    // The stock step and the replay both skip a product without a catalogue row, even when
    // `recost` names it.
    await post({ written: [aStockMove({ productId: 'deleted' })], recost: ['deleted'] })
    expect(getData().stockMoves).toHaveLength(1)
    expect(productNow('deleted')).toBeUndefined()
  })
})
