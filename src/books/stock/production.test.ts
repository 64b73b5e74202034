/*
 * Runs bread and other goods through production against an in-memory set of books, then compares
 * stock, cost price, sales costs and the inventory account with figures worked out by hand. Each
 * case starts from the same small catalogue, which a case may extend with its own goods before it
 * bakes, sells, bills or deletes. The middle part bakes with flour whose cost is unknown and
 * checks that the cost, once learned, reaches the loaves and the sales already made of them. Cases
 * that depend on the day move the clock by replacing Date.now, and have to put it back. The order
 * of steps within a case is what is being tested, so it can't be rearranged.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { newProducts } from '@/books/catalogue/newProducts'
import { plannedProduct, saveProduct } from '@/books/catalogue/saveProduct'
import * as followUps from '@/books/frame/followUps'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import {
  aBatch,
  aProduct,
  aPurchase,
  aPurchaseItem,
  aRecipe,
  aSerialUnit,
} from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, type IsoDay, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { useCostCoverage } from '@/store/views/takings'
import { deleteProduction, trackedByRun } from './deleteProduction'
import { movesWhere } from './postMoves'
import { saveProduction } from './production'
import { deleteUnit } from './serialUnits'
import { costBakedLate } from './uncountedGoods'

// Flour is the one ingredient with a known cost, and later cases count on its 5 at 2,000. Bread
// carries a stock of 40 that nobody follows, which a first run must not count in. Ring lists
// itself as an ingredient, for the refusal of loops.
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

// Three loaves take 3 × 2 = 6 flour from 5, which leaves -1. They cost 2 × 2,000 = 4,000 each: the
// extra 500 of the recipe is on no shelf and stays out while bread is tracked.
it('begins to track what it makes, takes an ingredient below zero, and can be deleted', async () => {
  const run = await saveProduction({ productId: 'bread', qty: 3 })
  expect(productNow('bread')).toMatchObject({ trackStock: true, stock: 3, costPrice: 4_000 })
  expect(productNow('flour')).toMatchObject({ stock: -1, costPrice: 2_000 })
  // One move for the flour and one for the bread, tied together by the run's id. The note is the
  // default one, since none was typed.
  expect(getData().stockMoves).toMatchObject(Array(2).fill({ productionId: run, note: 'إنتاج: خبز' }))
  await expectStockToHold()

  const another = await saveProduction({ productId: 'bread', qty: 1 })
  // The first deletion gives back both moves of the run. The second run keeps bread tracked, with
  // its single loaf.
  expect(await deleteProduction(run)).toHaveLength(2)
  expect(productNow('bread')).toMatchObject({ trackStock: true, stock: 1, costPrice: 4_000 })
  // Deleting the same run twice does nothing, so the flour can't be given back a second time.
  expect(await deleteProduction(run)).toEqual([])
  await deleteProduction(another)
  // With the last run gone, bread is made to order again, and its cost is that of the recipe: 2 ×
  // 2,000 + 500 = 4,500.
  expect(productNow('bread')).toMatchObject({ trackStock: false, stock: 0, costPrice: 4_500 })
  expect(productNow('flour')?.stock).toBe(5)
  await expectStockToHold()
})

// Both recounts turn 3 loaves into 30: by 3 × 10 smaller units, or by 27 more. Only the smaller
// unit divides the cost, 4,500 / 10 = 450; the growth leaves it at 4,500.
it.each([
  { counted: 'in another unit', unit: 'رغيف', times: { unitsInOne: 10 }, costPrice: 450 },
  { counted: 'in packs that hold more', unit: undefined, times: { growth: 27 }, costPrice: 4_500 },
])('makes to order again what a mistaken run had made, also once it is counted $counted', async (anew) => {
  const run = await saveProduction({ productId: 'bread', qty: 3 })
  await saveProduct({ id: 'bread', name: 'خبز', unit: anew.unit }, undefined, anew.times)
  expect(productNow('bread')?.stock).toBe(30)
  await deleteProduction(run)
  expect(productNow('bread')).toMatchObject({ trackStock: false, costPrice: anew.costPrice })
  await expectStockToHold()
  // A new run starts from an empty shelf. Were anything left over from the 30, this would not come
  // to 2.
  await saveProduction({ productId: 'bread', qty: 2 })
  expect(productNow('bread')?.stock).toBe(2)
  await expectStockToHold()
})

it('goes on tracking what has been sold from the shelf, at what its goods cost, once the run is deleted', async () => {
  // The cost is read at the moment of each sale, so that the second sale carries whatever the
  // deletion of the run has left as the cost.
  const sell = () => {
    const costAtSale = productNow('bread')?.costPrice
    return saveInvoice(anInvoiceInput({ items: [anInvoiceLine({ productId: 'bread', qty: 1, costAtSale })] }))
  }
  // The balance has no entry for an account without postings, which counts as zero.
  const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
  const before = inBooks()
  const run = await saveProduction({ productId: 'bread', qty: 2 })
  await sell()
  // The sale is the other move: it is why bread stays tracked after the run is deleted, unlike in
  // the first case.
  expect(trackedByRun(run)).toMatchObject({ product: { id: 'bread' }, hasOtherMoves: true })
  await deleteProduction(run)
  await sell()
  // 2 made, 1 sold, the 2 taken away again and 1 more sold: -2. The cost stays at 4,000 and does
  // not go back to the recipe's 4,500.
  expect(productNow('bread')).toMatchObject({ trackStock: true, stock: -2, costPrice: 4_000 })
  // Their packaging has never been on a shelf.
  expect(inBooks() - before).toBe(-2 * 4_000)
  await expectStockToHold()
})

// Two phones in stock and two numbers leave no piece without a number, so the set is refused.
// Deleting one number frees one piece for a single run; after that, 1 phone and 1 number refuse
// the next.
it('takes no device whose number would stay for sale', async () => {
  await seed({
    settings: { modules: ['serials'] },
    catalog: [
      aProduct({ id: 'phone', name: 'هاتف', stock: 2, serialized: true }),
      aProduct({ id: 'set', stock: 0, recipe: aRecipe({ phone: 1 }) }),
    ],
    serialUnits: [
      aSerialUnit({ id: 'one', productId: 'phone' }),
      aSerialUnit({ id: 'two', productId: 'phone' }),
    ],
  })
  await expect(saveProduction({ productId: 'set', qty: 1 })).rejects.toThrow('لأجهزة «هاتف» أرقام.')
  await deleteUnit('one')
  await saveProduction({ productId: 'set', qty: 1 })
  expect(productNow('phone')?.stock).toBe(1)
  await expect(saveProduction({ productId: 'set', qty: 1 })).rejects.toThrow('لأجهزة «هاتف» أرقام.')
})

// Cake is made before its dough. The dough goes to -2 at 2,000, the cost of its recipe, so cake
// costs 2,000 + 2,000 = 4,000.
it('takes what is yet to be made at the cost of its recipe, which counts once when it is made', async () => {
  const [dough, cake] = [aRecipe({ flour: 1 }), aRecipe({ dough: 1, flour: 1 })]
  await seed({
    catalog: [
      aProduct({ id: 'dough', stock: 0, costPrice: 0, recipe: dough }),
      aProduct({ id: 'cake', stock: 0, costPrice: 0, recipe: cake }),
    ],
  })
  // The total must not move with either run. Flour starts at 5 × 2,000 = 10,000. After the cake it
  // is 6,000 of flour, -4,000 of dough and 8,000 of cake; after the dough, 2,000, 0 and 8,000.
  const worth = stockValue(getData().catalog)
  for (const productId of ['cake', 'dough']) {
    await saveProduction({ productId, qty: 2 })
    expect([productNow('cake')?.costPrice, productNow('dough')?.costPrice]).toEqual([4_000, 2_000])
    expect(stockValue(getData().catalog)).toBe(worth)
  }
  await expectStockToHold()
})

it('leaves the cost of flour to its own bill, typed late, where another had named it by mistake', async () => {
  // Kept before the spy is set, because the replacement calls it: calling Date.now there would
  // call itself without end.
  const clock = Date.now
  // Taken before the clock moves on, so that the last bill is typed a day later and still dated
  // before the baking.
  const today = isoDay()
  const bill = (id: string, productId: string, qty: number, unitCost: number) => {
    const total = qty * unitCost
    const items = [aPurchaseItem({ productId, qty, unitCost })]
    return savePurchase(aPurchase({ id, date: today, items, goodsTotal: total, total }))
  }
  await seed({
    catalog: [
      aProduct({ id: 'flour', stock: 0, costPrice: 0 }),
      aProduct({ id: 'sugar', stock: 0, costPrice: 0 }),
      aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1 }) }),
    ],
  })
  // Flour in, in order: 6 by mistake, 2 sold, the 6 taken back when the same bill is saved with
  // sugar, 3 baked and 100 from its own bill: 6 - 2 - 6 - 3 + 100 = 95. The 5,400 must leave no
  // trace in flour or bread.
  await bill('mistaken', 'flour', 6, 5_400)
  await saveInvoice(
    anInvoiceInput({ items: [anInvoiceLine({ productId: 'flour', qty: 2, costAtSale: 5_400 })] }),
  )
  await bill('mistaken', 'sugar', 6, 5_400)
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + DAY_MS)
  await saveProduction({ productId: 'bread', qty: 3 })
  await bill('right', 'flour', 100, 3_300)
  jest.restoreAllMocks()
  expect(productNow('flour')).toMatchObject({ stock: 95, costPrice: 3_300 })
  expect(productNow('bread')).toMatchObject({ stock: 3, costPrice: 3_300 })
  await expectStockToHold()
})

describe('what is baked of flour without a cost', () => {
  const clock = Date.now
  // Counts from the real clock and not from the last shift, so calling it twice does not add up.
  const afterDays = (days: number) =>
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS)
  // Without this, a shifted clock would carry over into the cases that follow.
  afterEach(() => jest.restoreAllMocks())

  const sell = async (productId: string, date = isoDay()) => {
    const costAtSale = productNow(productId)?.costPrice
    const items = [anInvoiceLine({ productId, qty: 1, unitPrice: 9_000, costAtSale })]
    return saveInvoice(anInvoiceInput({ date, items }))
  }
  // Reads the stored invoices anew at each call, since a cost learned late is written into sales
  // that were saved before.
  const costsOf = (saleIds: string[]) => saleIds.map((id) => storedRow('invoices', id)?.items[0]?.costAtSale)

  it.each([
    { is: 'counted', trackStock: true },
    { is: 'not counted', trackStock: false },
  ])('has no certain cost until that is typed, where the flour is $is', async ({ trackStock }) => {
    await seed({
      catalog: [
        aProduct({ id: 'flour', costPrice: 0, trackStock }),
        aProduct({ id: 'yeast', costPrice: 100 }),
        aProduct({ id: 'bread', stock: 11, costPrice: 300, recipe: aRecipe({ flour: 1, yeast: 1 }) }),
        aProduct({ id: 'toast', stock: 0, costPrice: 0, recipe: aRecipe({ bread: 1 }) }),
      ],
    })
    const earlier = await sell('bread', addDays(isoDay(), -1))
    await saveProduction({ productId: 'bread', qty: 10 })
    await saveProduction({ productId: 'toast', qty: 5 })
    const later = [await sell('bread'), await sell('toast')]
    // The sale of yesterday takes 1 of 11 loaves at 300. The run adds 10 at 100, the yeast alone,
    // to the 10 left: (3,000 + 1,000) / 20 = 200, which the toast made of them takes over.
    expect(costsOf([earlier, ...later])).toEqual([300, 200, 200])
    // Each sale is for 9,000. Only the first has a certain cost, so its 9,000 - 300 = 8,700 is the
    // profit, and the other two make up the 18,000 that is missing.
    expect(useCostCoverage.read()).toMatchObject({ costed: 9_000, missing: 18_000, profit: 8_700 })

    await saveProduct({ id: 'flour', name: 'دقيق', costPrice: 2_000 })
    // The run now costs 2,100 a loaf: (10 × 300 + 10 × 2,100) / 20 = 1,200. The toast follows
    // through the bread, and the sale from before the baking keeps its 300.
    expect(costsOf([earlier, ...later])).toEqual([300, 1_200, 1_200])
    expect(useCostCoverage.read()?.missing).toBe(0)
    // A cost typed on a later day is a new price, not the one the loaves were baked at. Were it
    // applied to them, the sales would move to (3,000 + 31,000) / 20 = 1,700.
    afterDays(1)
    await saveProduct({ id: 'flour', name: 'دقيق', costPrice: 3_000 })
    expect(costsOf(later)).toEqual([1_200, 1_200])
    await expectStockToHold()
  })

  // The loaf costs the flour plus 100 of yeast: 2,000 + 100 where the unit stays. Where flour is
  // counted in halves, the one unit in a loaf has become two, so 2 × 2,000 + 100 = 4,100.
  it.each([
    { is: 'counted as before', unitsInOne: 1, cost: 2_100 },
    { is: 'counted in halves since', unitsInOne: 2, cost: 4_100 },
  ])('has a certain cost once a first bill tells that of the flour, $is', async ({ unitsInOne, cost }) => {
    await seed({
      catalog: [
        aProduct({ id: 'flour', stock: 50, costPrice: 0 }),
        aProduct({ id: 'yeast', costPrice: 100 }),
        aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1, yeast: 1 }) }),
      ],
    })
    await saveProduction({ productId: 'bread', qty: 10 })
    const sale = await sell('bread')
    if (unitsInOne > 1)
      await saveProduct({ id: 'flour', name: 'دقيق', unit: 'نصف' }, undefined, { unitsInOne })
    const items = [{ productId: 'flour', name: 'دقيق', qty: 5, unitCost: 2_000, landedUnitCost: 2_000 }]
    const bill = aPurchase({ date: isoDay(), items, supplierId: undefined })
    // The same bill is saved twice with only its note changed. The second save must not put the
    // cost of the flour on the loaves again.
    for (const note of ['', 'كما كانت']) {
      await savePurchase({ ...bill, note })
      expect(costsOf([sale])).toEqual([cost])
    }
    expect(useCostCoverage.read()).toMatchObject({ missing: 0, profit: 9_000 - cost })
    // What the late cost adds has to show up in the inventory account as well as on the shelves.
    const inTheBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
    expect(inTheBooks).toBe(stockValue(getData().catalog))
    // The bill was the only source of the flour's cost. Without it the sale falls back to the 100
    // of yeast, and its whole 9,000 counts as lacking a cost again.
    await deletePurchase('purchase')
    expect(costsOf([sale])).toEqual([100])
    expect(useCostCoverage.read()?.missing).toBe(9_000)
    await expectStockToHold()
  })

  describe('whose quantity nobody follows', () => {
    const uncounted = { trackStock: false, stock: 0 }
    const typeCost = (costPrice: number) => saveProduct({ id: 'flour', name: 'دقيق', costPrice })
    const bake = (date?: IsoDay) => saveProduction({ productId: 'bread', qty: 10, date })
    const bill = (id: string, daysAgo: number, cost: number) => {
      const items = [{ productId: 'flour', name: 'دقيق', qty: 50, unitCost: cost, landedUnitCost: cost }]
      const date = addDays(isoDay(), -daysAgo)
      return savePurchase({
        ...aPurchase({ id, date, items, goodsTotal: 50 * cost }),
        newProducts: newProducts([]),
      })
    }
    // Nothing but the bread is followed here, so the cost of the flour can reach the loaves only
    // through what the run itself noted of the goods it took.
    beforeEach(() =>
      seed({
        catalog: [
          aProduct({ id: 'flour', ...uncounted, costPrice: 0 }),
          aProduct({ id: 'better', ...uncounted, costPrice: 6_000 }),
          aProduct({ id: 'yeast', ...uncounted, costPrice: 100 }),
          aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ flour: 1, yeast: 1 }) }),
        ],
      }),
    )

    // All of these must end at 6,000 for flour and 100 for yeast. The steps are functions, since
    // each has to run against the books and the clock that the one before it left.
    it.each([
      { cost: 'put right at once', live: [() => bake(), () => typeCost(7_000), () => typeCost(6_000)] },
      {
        cost: 'put right days later, where it had a digit too many',
        live: [() => bake(), () => typeCost(60_000), () => afterDays(3), () => typeCost(6_000)],
      },
      {
        cost: 'put right after the baking',
        live: [() => typeCost(60_000), () => bake(), () => typeCost(6_000)],
      },
      {
        cost: 'known at the baking, whatever is typed the next day',
        live: [() => typeCost(6_000), () => bake(), () => afterDays(1), () => typeCost(60_000)],
      },
      {
        cost: 'risen since',
        live: [() => bake(), () => typeCost(6_000), () => afterDays(1), () => typeCost(7_000)],
      },
      {
        cost: 'that of the flour into which it was merged',
        live: [() => bake(), () => mergeProducts('better', 'flour')],
      },
      {
        cost: 'that of flour which was merged into it',
        live: [() => bake(), () => mergeProducts('flour', 'better')],
      },
      {
        cost: 'typed after another recipe',
        live: [
          () => bake(),
          () => saveProduct({ id: 'bread', name: 'خبز', recipe: aRecipe({ yeast: 1 }) }),
          () => typeCost(6_000),
        ],
      },
    ])('has its cost: $cost', async ({ live }) => {
      for (const step of live) await step()
      expect(productNow('bread')?.costPrice).toBe(6_100)
      await expectStockToHold()
    })

    // The cost of 2,000 is for the new unit, while the loaves were baked by the old one. One old
    // unit holds 50 new: 50 × 2,000 + 100 = 100,100. One fiftieth: 2,000 / 50 + 100 = 140. One
    // twentieth: 100 + 100 = 200. Without a factor only the name changes.
    it.each([
      { before: 'شكارة', unit: 'شوال', cost: 2_100 },
      { before: 'كيس', unit: 'كيلو', unitsInOne: 50, cost: 100_100 },
      { before: 'كيلو', unit: 'شوال', unitsInOne: 1 / 50, cost: 140 },
      { before: undefined, unit: 'كرتونة', unitsInOne: 1 / 20, cost: 200 },
    ])('learns the cost of a $unit, baked by the $before', async ({ before, unit, unitsInOne, cost }) => {
      await saveProduct({ id: 'flour', name: 'دقيق', unit: before })
      await bake()
      await saveProduct({ id: 'flour', name: 'دقيق', unit }, undefined, { unitsInOne })
      await typeCost(2_000)
      expect(productNow('bread')?.costPrice).toBe(cost)
      await expectStockToHold()
    })

    // Baked yesterday, billed today, then billed once more with a date before the baking. The
    // older bill replaces the first cost, giving 3,100, and is not added to it, which would give
    // 5,100.
    it('learns that from a later first bill, and once only where an older one turns up', async () => {
      await bake(addDays(isoDay(), -1))
      for (const [id, daysAgo, cost] of [
        ['first', 0, 2_000],
        ['older', 2, 3_000],
      ] as const) {
        await bill(id, daysAgo, cost)
        await costBakedLate()
        expect(productNow('bread')?.costPrice).toBe(cost + 100)
      }
      await expectStockToHold()
    })
  })

  it('learns the costs of several ingredients from one list, and the quantity of one with its cost', async () => {
    const unknown = { trackStock: false, stock: 0, costPrice: 0 }
    const recipe = aRecipe({ flour: 1, salt: 1 })
    await seed({
      catalog: [
        aProduct({ id: 'flour', ...unknown }),
        aProduct({ id: 'salt', ...unknown }),
        aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe }),
      ],
    })
    await saveProduction({ productId: 'bread', qty: 10 })
    // Both changes are planned before either is written and go out in one batch, so neither plan
    // knows of the other's cost. The loaves must still get both: 2,000 + 500.
    const flour = await plannedProduct({
      id: 'flour',
      name: 'دقيق',
      costPrice: 2_000,
      trackStock: true,
      stock: 50,
    })
    const salt = await plannedProduct({ id: 'salt', name: 'ملح', costPrice: 500 })
    await inTurn(() => together((writes) => [flour, salt].map(({ write }) => write(writes))))
    expect(productNow('bread')?.costPrice).toBe(2_500)
    // The 50 typed along with the cost is what is there now. The 10 baked earlier are not taken
    // off it.
    expect(productNow('flour')).toMatchObject({ stock: 50, costPrice: 2_000 })
  })
})

it.each([
  { recipe: aRecipe({ flour: 1, salt: 1 }), next: 'nothing', write: () => undefined, cost: 2_500 },
  {
    recipe: aRecipe({ flour: 1 }),
    next: 'another cost',
    // Typed on the same day, 1,900 replaces the 2,000 that had not reached the loaves yet.
    write: () => saveProduct({ id: 'flour', name: 'دقيق', costPrice: 1_900 }),
    cost: 1_900,
  },
  {
    recipe: aRecipe({ flour: 1, yeast: 1 }),
    next: 'the bill of another ingredient',
    write: () =>
      savePurchase(
        aPurchase({ items: [aPurchaseItem({ productId: 'yeast', unitCost: 100 })], goodsTotal: 500 }),
      ),
    cost: 2_100,
  },
  {
    recipe: aRecipe({ flour: 1 }),
    next: 'a merge',
    // Flour goes into yeast, so the run's ingredient now goes by another product, and its 2,000
    // has to be found there.
    write: () => mergeProducts('yeast', 'flour'),
    cost: 2_000,
  },
  {
    recipe: aRecipe({ flour: 1, sugar: 1 }),
    next: 'the deletion of the bill of another ingredient',
    // Sugar is 5 at 100 and 5 at 500, so 300 on average. Without the bill only the 100 remains:
    // 2,000 + 100.
    write: () => deletePurchase('sugar'),
    cost: 2_100,
  },
  {
    recipe: aRecipe({ flour: 1, sugar: 1 }),
    next: 'the right cost of another ingredient',
    // Corrects the first 100 to 200 and leaves the bill alone: (5 × 200 + 5 × 500) / 10 = 350, and
    // 2,000 of flour on top.
    write: () => saveProduct({ id: 'sugar', name: 'سكر', costPrice: 200 }, '', { isCostMistyped: true }),
    cost: 2_350,
  },
])(
  'learns first costs later, where the app was shut down right after they were typed, and $next comes first',
  async ({ recipe, write, cost }) => {
    await seed({
      catalog: [
        aProduct({ id: 'flour', stock: 0, costPrice: 0 }),
        aProduct({ id: 'salt', costPrice: 0 }),
        aProduct({ id: 'yeast', stock: 0, costPrice: 0 }),
        aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe }),
      ],
    })
    await saveProduct({ id: 'sugar', name: 'سكر', trackStock: true, stock: 5, costPrice: 100 })
    const items = [aPurchaseItem({ productId: 'sugar', unitCost: 500 })]
    await savePurchase(aPurchase({ id: 'sugar', date: isoDay(), items, goodsTotal: 2_500 }))
    await saveProduction({ productId: 'bread', qty: 10 })
    // With no follow-ups, the typed costs are written but nothing passes them on to the loaves.
    // That is the state a shutdown leaves behind.
    const following = jest.spyOn(followUps, 'followUpsOf').mockReturnValue([])
    const flour = await plannedProduct({ id: 'flour', name: 'دقيق', costPrice: 2_000 })
    const salt = await plannedProduct({ id: 'salt', name: 'ملح', costPrice: 500 })
    await inTurn(() => together((writes) => [flour, salt].map((typed) => typed.write(writes))))
    // Restored before the next write, which has to run with its own follow-ups.
    following.mockRestore()
    // As much as the sugar in it.
    expect(productNow('bread')?.costPrice).toBeLessThan(500)
    await write()
    // Does the work that was cut off. The result must be the same whether or not the write before
    // it has already done a part.
    await costBakedLate()
    expect(productNow('bread')?.costPrice).toBe(cost)
    await expectStockToHold()
  },
)

// 0.60005 loaves take 1.2001 flour. The batch of April has expired by the day of the run and is
// passed over; the one of June gives its 1 and the one of July 0.2001.
it('takes from the goods that expire first, to the tenth of a gram, and gives back to them', async () => {
  const flour = { productId: 'flour', opening: 1 }
  await seed({
    batches: [
      aBatch({ ...flour, id: 'gone', expiresAt: '2024-04-30' }),
      aBatch({ ...flour, id: 'late', expiresAt: '2024-07-01' }),
      aBatch({ ...flour, id: 'soon', expiresAt: '2024-06-01' }),
    ],
  })
  // A batch that is used up is absent from the map, hence undefined and not 0. The 0.7999 left of
  // the July batch reads as 0.8.
  const held = () => ['gone', 'soon', 'late'].map((id) => batchesLeftNow().get(id))
  const small = await saveProduction({ productId: 'bread', qty: 0.60005, date: '2024-05-01' })
  const taken = movesWhere(({ productId }) => productId === 'flour')
  expect(sumOf(taken, ({ qty }) => qty)).toBeCloseTo(-1.2001, 6)
  expect(held()).toEqual([1, undefined, 0.8])
  // Needs 2, more than the July batch still has. The rest comes out of the 2 flour that belong to
  // no batch, and the expired one stays whole.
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
  // A refused run must leave no trace: bread has not begun to be tracked.
  expect(productNow('bread')?.trackStock).toBe(false)
})

// The day is closed only after the run is saved, as a run can't be saved on a closed day either.
// The closing day itself counts as closed.
it('keeps a run whose day has been closed', async () => {
  const run = await saveProduction({ productId: 'bread', qty: 1, date: '2024-05-01' })
  await seed({ settings: { booksClosedThrough: '2024-05-01' } })
  await expect(deleteProduction(run)).rejects.toThrow('الدفاتر مقفلة')
})
