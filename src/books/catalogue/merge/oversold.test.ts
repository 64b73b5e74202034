/*
 * Checks that merging two products lets goods sold beyond one product's stock take their cost from
 * the other's bills, and that undoing the merge restores what stood before. The tests go through
 * the same save and delete functions for sales, bills, counts and productions, while a mocked
 * clock that they share sets the order and the day. The figures helper is the common measure: it
 * first proves that stock and ledger agree, then returns shelf worth, spending and product states
 * for comparison. Many tests take it apart, merged, undone and merged again, so a leftover from
 * the first round would show. The suites in describe.each run with either product as the one that
 * stays, since the money must come out alike.
 */
import { newProducts } from '@/books/catalogue/newProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveSettings } from '@/books/frame/settings'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { deleteProduction } from '@/books/stock/deleteProduction'
import { movesWhere } from '@/books/stock/postMoves'
import { saveProduction } from '@/books/stock/production'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { goodsEntered } from '@/core/accounting/firstGoods'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { mergePreview } from '@/core/stock/merge/mergePlan'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { pointLateReferences } from './lateReferences'
import { mergeProducts } from './mergeProducts'
import { withSoldCounted } from './soldUncounted'
import { undoMergeOf } from './unmergeProducts'

/**
 * Shared by all tests and not reset between them, so time only moves forward. Helpers add whole
 * days to it to reach a later date.
 */
let now = Date.now()
// What is written within one millisecond has no order.
beforeEach(() => jest.spyOn(Date, 'now').mockImplementation(() => ++now))

/**
 * Sells at the cost the product has at this moment, so the order of steps matters: a sale made
 * before any cost is known is stored with the cost of zero that openShop gave it.
 */
const sell = (productId: string, qty: number, date = isoDay()) => {
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
  return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date, items }))
}

/**
 * The default id draws on the clock, so two bills never share one by accident. A test that passes
 * an id used before is correcting that bill rather than adding another. The landed cost equals the
 * unit cost, which keeps the expected sums free of extra charges.
 */
function buy(productId: string, qty: number, unitCost: number, id = `bill ${++now}`, date = isoDay()) {
  const items = [aPurchaseItem({ productId, qty, unitCost, landedUnitCost: unitCost })]
  return savePurchase(aPurchase({ id, date, items, goodsTotal: qty * unitCost }))
}

/**
 * The day has to move first: closing through yesterday then covers the steps before it, while the
 * merge that follows falls on an open day.
 */
async function closeMonth() {
  now += DAY_MS
  await saveSettings({ booksClosedThrough: addDays(isoDay(), -1) })
}

/** Once the shelves are worth what the books say. */
async function figures() {
  // These checks run on every call, so a bare call to figures with its result ignored still
  // asserts that stock and books agree.
  await expectStockToHold()
  const balances = balancesOf(journalOfLedger(getData()))
  const shelves = stockValue(getData().catalog)
  // An account without entries is missing from the map, which counts as zero here.
  expect(balances.get(ACCOUNT.inventory) ?? 0).toBe(shelves)
  // The order matters to every expected pair in the tests: cost of goods sold comes first,
  // inventory loss second.
  const spent = [ACCOUNT.cogs, ACCOUNT.inventoryLoss].map((account) => balances.get(account) ?? 0)
  // The order is fixed whichever product stays. Some tests open a business without all three, and
  // a product that is not found stays as an empty entry instead of failing.
  const products = ['sold', 'bought', 'bread'].map((id) => productNow(id))
  return { shelves, spent, products: products.map((each) => each && [each.stock, each.costPrice]) }
}

/**
 * One loaf of bread uses one unit of sold, so baking can oversell that product just as a sale can.
 * The cost given here belongs to sold alone; the other two start at zero.
 */
const openShop = (costPrice = 0) =>
  openTestBusiness({
    catalog: [
      aProduct({ id: 'sold', stock: 0, costPrice }),
      aProduct({ id: 'bought', stock: 0, costPrice: 0 }),
      aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ sold: 1 }) }),
    ],
  })

// Both directions run on the same steps. The steps name the products by their fixed ids, and only
// the merge and what follows it use keepId.
describe.each([
  ['sold', 'bought'],
  ['bought', 'sold'],
] as const)('where the %s one of two products stays', (keepId, dropId) => {
  // Each before holds functions, so the steps run after the shop is open and not while the table
  // is built. With 98 sold and 100 bought at 12, 2 are left and 98 * 12 is spent. With ten bought
  // at 5 and twenty sold, only the ten that were missing take the cost of 12. Of 98 loaves 50 are
  // sold, so only 50 * 12 is spent and the rest stays in the bread. In the closed month the 98
  // sales keep their cost of 10, and the missing 2 for each goes to loss.
  it.each([
    { what: 'some are left', before: [() => sell('sold', 98)], left: 2, spent: [98 * 12, 0] },
    { what: 'none is left', before: [() => sell('sold', 100)], left: 0, spent: [100 * 12, 0] },
    { what: 'more are yet to come', before: [() => sell('sold', 120)], left: -20, spent: [120 * 12, 0] },
    {
      what: 'a wrong cost was known',
      cost: 10,
      before: [() => sell('sold', 98)],
      left: 2,
      spent: [98 * 12, 0],
    },
    {
      what: 'some had been bought under its own name',
      before: [() => buy('sold', 10, 5), () => sell('sold', 20)],
      left: 90,
      spent: [10 * 5 + 10 * 12, 0],
    },
    {
      what: 'only its own bill had told what they had cost, and is gone',
      before: [() => buy('sold', 5, 10, 'gone'), () => sell('sold', 3), () => deletePurchase('gone')],
      left: 97,
      spent: [3 * 12, 0],
    },
    {
      what: 'bread was baked of them',
      cost: 10,
      before: [() => saveProduction({ productId: 'bread', qty: 98 }), () => sell('bread', 50)],
      left: 2,
      spent: [50 * 12, 0],
    },
    {
      what: 'the books were closed since',
      cost: 10,
      before: [() => sell('sold', 98), closeMonth],
      left: 2,
      spent: [98 * 10, 98 * 2],
    },
  ])('gives what was oversold the cost of the other: $what', async ({ cost, before, left, spent }) => {
    await openShop(cost)
    for (const step of before) await step()
    await buy('bought', 100, 12)
    // Taken after the bill but before the merge, as this is the state that undoing must bring
    // back.
    const apart = await figures()

    // The preview reads the current data, so it has to be asked before the merge changes them. It
    // must promise what the merge then does.
    expect(mergePreview(getData(), keepId, dropId)).toMatchObject({ stockAfter: left, costAfter: 12 })
    await mergeProducts(keepId, dropId)
    expect(productNow(keepId)).toMatchObject({ stock: left, costPrice: 12 })
    const together = await figures()
    expect(together.spent).toEqual(spent)

    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)

    // A second merge after the undo must give the same result, which fails if the undo leaves
    // anything behind or the first merge was counted twice.
    await mergeProducts(keepId, dropId)
    expect(await figures()).toEqual(together)
    await sell(keepId, 1)
    // One more sale from the merged shelf adds exactly 12, which shows that the new cost also
    // serves later sales.
    expect((await figures()).spent[0]).toBe((spent[0] ?? 0) + 12)
  })

  // A cost the oversold goods already have is kept, so 3 stays 3. Only where it is zero do they
  // take the 2 of the goods that are not counted.
  it.each([
    { cost: 3, taken: 3 },
    { cost: 0, taken: 2 },
  ])(
    'has what was oversold at $cost cost $taken beside goods that nobody counts, which cost 2',
    async ({ cost, taken }) => {
      await openShop(cost)
      await saveProduct({ id: 'bought', name: 'bought', trackStock: false, costPrice: 2 })
      await sell('sold', 10)
      const apart = await figures()
      await mergeProducts(keepId, dropId)
      expect(productNow(keepId)).toMatchObject({ stock: -10, costPrice: taken })
      // Ten are owed to the shelf, so its worth is negative by the same amount that the sales have
      // cost, and the two cancel out.
      expect(await figures()).toMatchObject({ shelves: -10 * taken, spent: [10 * taken, 0] })
      await undoMergeOf(dropId)
      expect(await figures()).toEqual(apart)

      await mergeProducts(keepId, dropId)
      await buy(keepId, 10, 4)
      const { shelves, spent } = await figures()
      // The bill brings the shelf to exactly zero, so all 40 paid must be spent. Only the sum is
      // checked, since the part above the earlier cost may stand in either account: at a cost of 3
      // that is 30 and another 10.
      expect([shelves, sumOf(spent, (amount) => amount)]).toEqual([0, 10 * 4])
    },
  )

  // Three of each, at 2 and at 4, so a result shows from its cost which product's goods were used.
  async function openBoth() {
    await openShop()
    await buy('sold', 3, 2)
    await buy('bought', 3, 4)
  }

  // Four of three and two of three are sold, which leaves -1 and 1, so the merged shelf is empty.
  // Baking takes it to -1 at the last cost of 4, and the loaf worth 4 cancels the -4.
  it('bakes at the cost of the last goods where none are left of either', async () => {
    await openBoth()
    await sell('sold', 4)
    await sell('bought', 2)
    await mergeProducts(keepId, dropId)
    await saveProduction({ productId: 'bread', qty: 1 })
    expect(productNow(keepId)).toMatchObject({ stock: -1, costPrice: 4 })
    expect((await figures()).shelves).toBe(0)
  })

  // The same test runs with sales and with baking, as either can take the goods off the shelf.
  it.each([
    { what: 'sold', take: (qty: number) => sell('sold', qty) },
    { what: 'baked', take: (qty: number) => saveProduction({ productId: 'bread', qty }) },
  ])(
    'parts them at their own cost where less had been $what than it seemed when they were merged',
    async ({ take }) => {
      await openBoth()
      await take(3)
      const apart = await figures()

      // The shop is opened anew for the second run. It holds one mistaken sale or baking more at
      // the time of the merge, and removing that before the undo must lead to the figures of the
      // first run.
      await openBoth()
      const mistaken = await take(1)
      await take(3)
      await mergeProducts(keepId, dropId)
      // The id alone does not tell what it belongs to. Only the run with sales has invoices, so
      // their presence decides which delete applies.
      await (getData().invoices?.length ? deleteInvoice(mistaken) : deleteProduction(mistaken))
      await undoMergeOf(dropId)
      expect(await figures()).toEqual(apart)
    },
  )

  // With nothing in stock and no bill, the merged product still takes the cost of 2 from the
  // other. One sale then brings the shelf to -1, worth -2, and costs 2.
  it('knows the cost of an empty shelf from goods that nobody counts', async () => {
    await openShop()
    await saveProduct({ id: 'bought', name: 'bought', trackStock: false, costPrice: 2 })
    const apart = await figures()
    await mergeProducts(keepId, dropId)
    await sell(keepId, 1)
    expect(await figures()).toMatchObject({ shelves: -2, spent: [2, 0] })
    expect(productNow(keepId)).toMatchObject({ stock: -1, costPrice: 2 })
    await deleteInvoice(getData().invoices?.[0]?.id ?? '')
    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)
  })
})

/**
 * Moves the clock past the time in which a merge can be undone. Tests that call it expect earlier
 * sales to keep the cost they had.
 */
const passTrash = () => {
  now += 16 * DAY_MS
}

describe.each([
  ['sold', 'bought'],
  ['bought', 'sold'],
] as const)(
  'where the %s one of two products stays, and more was sold of both than there was',
  (keepId, dropId) => {
    const merge = () => mergeProducts(keepId, dropId)
    const soldOut = [() => buy('bought', 10, 12), () => sell('bought', 10)]
    // The sales keep the cost known at the merge, and the next bill at 20 books the difference as
    // loss. In the first case 15 sold cost 12 each, and the 5 still missing add 5 * (20 - 12) =
    // 40. Where both were short, each pair is measured from its own cost: 2 * (20 - 6) + 2 * (20 -
    // 12) = 44.
    it.each([
      {
        what: 'one was never bought',
        before: [() => sell('sold', 5), ...soldOut],
        spent: [15 * 12, 5 * (20 - 12)],
      },
      {
        what: 'one was never bought, and the other was short',
        before: [() => sell('sold', 5), ...soldOut, () => sell('bought', 7)],
        spent: [22 * 12, 12 * (20 - 12)],
      },
      {
        what: 'both were short',
        before: [() => buy('sold', 1, 6), () => sell('sold', 3), ...soldOut, () => sell('bought', 2)],
        spent: [3 * 6 + 12 * 12, 2 * (20 - 6) + 2 * (20 - 12)],
      },
    ])('books on its day what the next bill tells of them: $what', async ({ before, spent }) => {
      const comes = () => buy(keepId, 20, 20)
      // Opens a new shop on each call, so the same steps can be replayed with the merge and
      // without it.
      const after = async (steps: readonly (() => unknown)[]) => {
        await openShop()
        for (const step of steps) await step()
        return figures()
      }
      expect((await after([...before, merge, comes])).spent).toEqual(spent)
      await undoMergeOf(dropId)
      const parted = await figures()
      // Had the merge never happened, the same bill would have given these figures. The undo must
      // therefore also take back what the bill told about the other product's goods.
      expect(await after([...before, comes])).toEqual(parted)

      await after(before)
      const shown = mergePreview(getData(), keepId, dropId)
      await merge()
      expect(productNow(keepId)).toMatchObject({ stock: shown?.stockAfter, costPrice: shown?.costAfter })
    })

    // One and ten bought less nine sold leaves 2. The sales keep their 9 * 1,200, so the corrected
    // bill has to put the rest into loss: the 121 now paid, less 24 on the shelf, less those
    // 10,800, which is a negative amount.
    it('books what a bill from before had told wrongly, once the merge can no more be taken back', async () => {
      await openShop()
      await buy('sold', 1, 1)
      await buy('bought', 10, 1_200, 'mistyped')
      await sell('bought', 9)
      await merge()
      passTrash()
      // The same id corrects the bill, and its date goes back by the 16 days that passTrash has
      // added, so it stays on its first day.
      await buy(keepId, 10, 12, 'mistyped', addDays(isoDay(), -16))
      expect(await figures()).toMatchObject({
        shelves: 2 * 12,
        spent: [9 * 1_200, 1 + 10 * 12 - 2 * 12 - 9 * 1_200],
      })

      // Without that bill the shelf stands at 1 - 9 = -8. The next ten bring it to 2, and they
      // must be worth the new cost of 30.
      await deletePurchase('mistyped')
      await buy(keepId, 10, 30)
      expect(await figures()).toMatchObject({ shelves: 2 * 30 })
    })
  },
)

// Here sold is not counted when its sales are made, so its own stock says nothing about them. The
// merge has to find them and decide which came off the other's shelf.
describe.each([
  ['sold', 'bought'],
  ['bought', 'sold'],
] as const)('where the %s one of two products stays, and that was only typed on sales', (keepId, dropId) => {
  const yesterday = () => addDays(isoDay(), -1)
  // Sales from a day before the bill stay off the shelf and cost nothing. A count settles what
  // came before it: of 10, 3 are sold and 7 are found, so these 3 stand as lost, and only the 2
  // sold afterwards come off, leaving 5. Selling 12 of 10 leaves -2. In a closed month the sales
  // cannot take a cost any more, so their 2 * 12 goes to loss.
  it.each([
    { what: 'since the others came', before: [() => sell('sold', 2)], left: 8, spent: [2 * 12, 0] },
    {
      what: 'before they came',
      before: [() => sell('sold', 5, yesterday()), () => sell('sold', 2)],
      left: 8,
      spent: [2 * 12, 0],
    },
    {
      what: 'before somebody counted these',
      before: [
        () => sell('sold', 3),
        () => saveCount([{ productId: 'bought', counted: 7 }]),
        () => sell('sold', 2),
      ],
      left: 5,
      spent: [2 * 12, 3 * 12],
    },
    { what: 'more often than these', before: [() => sell('sold', 12)], left: -2, spent: [12 * 12, 0] },
    {
      what: 'while these were sold out',
      before: [() => sell('bought', 10), () => sell('sold', 1)],
      left: -1,
      spent: [11 * 12, 0],
    },
    {
      what: 'before the month was closed',
      before: [() => sell('sold', 2), closeMonth],
      left: 8,
      spent: [0, 2 * 12],
    },
  ])('takes off the shelf what was sold $what', async ({ before, left, spent }) => {
    await openShop()
    await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
    await buy('bought', 10, 12)
    for (const step of before) await step()
    const apart = await figures()
    // The undo writes the product again, so its time of change may differ while all else must be
    // equal.
    const soldApart = { ...productNow('sold'), updatedAt: expect.any(String) }

    // The preview gets data in which the uncounted sales are already taken in, or it would promise
    // a stock without them.
    const shown = mergePreview(withSoldCounted(getData(), [keepId, dropId]), keepId, dropId)
    expect(shown).toMatchObject({ stockAfter: left, costAfter: 12 })
    await mergeProducts(keepId, dropId)
    const together = await figures()
    expect(productNow(keepId)).toMatchObject({ stock: left, costPrice: 12 })
    expect(together.spent).toEqual(spent)

    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)
    expect(productNow('sold')).toEqual(soldApart)

    await mergeProducts(keepId, dropId)
    expect(await figures()).toEqual(together)
    // The bill comes on a later day than the merge, and the sales already taken off must not be
    // taken off again: 8 left and 20 bought make 28.
    now += DAY_MS
    await buy(keepId, 20, 12)
    expect(productNow(keepId)?.stock).toBe(left + 20)
  })

  // Gives the goods a stock and a cost by hand, so no bill tells when they came.
  const type = () => saveProduct({ id: 'bought', name: 'bought', trackStock: true, stock: 10, costPrice: 12 })
  // Ten flour at 12 become ten of bought at 12 and leave no flour. The worth of all shelves is
  // then that of the merged product alone.
  async function bake() {
    await saveProduct({ id: 'flour', name: 'flour', trackStock: true, stock: 10, costPrice: 12 })
    await saveProduct({ id: 'bought', name: 'bought', trackStock: true, recipe: aRecipe({ flour: 1 }) })
    await saveProduction({ productId: 'bought', qty: 10 })
  }
  // What counts is whether a sale came after the goods. Three sold later leave 7, while three sold
  // before the stock was typed leave all 10. Where a count has already found 7, the same three
  // must not be taken off twice.
  it.each([
    { what: 'since they were baked', steps: [bake, () => sell('sold', 3)], left: 7 },
    { what: 'since they were typed', steps: [type, () => sell('sold', 3)], left: 7 },
    { what: 'before they were typed', steps: [() => sell('sold', 3), type], left: 10 },
    {
      what: 'since they were typed, and counted',
      steps: [type, () => sell('sold', 3), () => saveCount([{ productId: 'bought', counted: 7 }])],
      left: 7,
    },
  ])('takes off a shelf without a bill what was sold $what', async ({ steps, left }) => {
    await openTestBusiness()
    await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
    for (const step of steps) await step()
    const apart = await figures()
    await mergeProducts(keepId, dropId)
    // Settling the counts after the merge must not change the result, also where one of the steps
    // was a count.
    await settleCounts()
    expect((await figures()).shelves).toBe(left * 12)
    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)

    await mergeProducts(keepId, dropId)
    now += DAY_MS
    await buy(keepId, 20, 12)
    expect((await figures()).shelves).toBe((left + 20) * 12)
  })

  // Sold was counted with 20 at 20 and then no longer, while bought has 20 at 40. Sales since then
  // use up the cheaper goods first of all: 5 sold leave 15 * 20 + 20 * 40 = 1,100, and 20 sold
  // leave 800.
  it.each([0, 5, 20])(
    'keeps goods that were counted for a while, but for %i that were sold since',
    async (qty) => {
      const save = (typed = {}, units = {}) =>
        saveProduct({ id: 'sold', name: 'sold', ...typed }, undefined, units)
      await openTestBusiness()
      // The unit changes from a box to a piece, with 20 in one, before any stock is typed. The
      // later 20 must stay 20 and not be converted.
      await save({ unit: 'علبة' })
      await save({ unit: 'حبة' }, { unitsInOne: 20 })
      await save({ trackStock: true, stock: 20, costPrice: 20 })
      await save({ trackStock: false })
      await saveProduct({ id: 'bought', name: 'bought', trackStock: true, stock: 20, costPrice: 40 })
      if (qty > 0) await sell('sold', qty)
      const shown = mergePreview(withSoldCounted(getData(), [keepId, dropId]), keepId, dropId)
      expect(shown?.stockAfter).toBe(40 - qty)
      await mergeProducts(keepId, dropId)
      expect(productNow(keepId)?.stock).toBe(40 - qty)
      const worth = (20 - qty) * 20 + 20 * 40
      expect((await figures()).shelves).toBe(worth)
      await undoMergeOf(dropId)
      expect(productNow('sold')).toMatchObject({ trackStock: false, stock: 20, costPrice: 20 })
      // The account is read directly because sold shows its old stock of 20 again while no longer
      // counted, and the inventory account still holds the goods less those sold.
      expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(worth)
      await expectStockToHold()
    },
  )

  // The count finds 7 of 10, so three stand as lost while their sale has no cost. Once the sale is
  // given 12, the same 36 moves from loss to cost of sales. Deleting the sale leaves the three
  // missing without a reason, so they are lost again.
  it('takes what a count had missed for sold, and no longer for lost, once its sale learns the cost', async () => {
    await openShop()
    await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
    await buy('bought', 10, 12)
    const sale = await sell('sold', 3)
    await saveCount([{ productId: 'bought', counted: 7 }])
    await mergeProducts(keepId, dropId)
    expect((await figures()).spent).toEqual([0, 3 * 12])
    await applyCostToPastSales(keepId, 12)
    expect((await figures()).spent).toEqual([3 * 12, 0])
    // No goods may have been made up to cover the sale, which would hide that the count and the
    // sale speak of the same three.
    expect(goodsEntered(getData()).beyond).toBe(0)
    await deleteInvoice(sale)
    expect((await figures()).spent).toEqual([0, 3 * 12])
  })

  // Ten typed and twenty billed less three sold makes 27. However the count splits them between
  // the two names, the total is complete, so no loss may remain.
  it.each([
    { bought: 27, sold: 0 },
    { bought: 0, sold: 27 },
    { bought: 13, sold: 14 },
  ])(
    'has lost none where all were found, $bought under one name and $sold under the other',
    async (found) => {
      await openTestBusiness()
      await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
      await type()
      await sell('sold', 3)
      now += DAY_MS
      const items = [aPurchaseItem({ productId: 'sold', qty: 20, unitCost: 12 })]
      const bill = aPurchase({ date: isoDay(), items, goodsTotal: 240 })
      await savePurchase({ ...bill, newProducts: newProducts([]) })
      // The keys of each row are product ids, so both products are counted in one call.
      await saveCount(Object.entries(found).map(([productId, counted]) => ({ productId, counted })))
      const apart = await figures()
      await mergeProducts(keepId, dropId)
      await applyCostToPastSales(keepId, 12)
      now += DAY_MS
      await settleCounts()
      expect(await figures()).toMatchObject({ shelves: 27 * 12, spent: [3 * 12, 0] })
      await undoMergeOf(dropId)
      expect((await figures()).shelves).toBe(apart.shelves)
    },
  )

  // Three are explained by the count and one was sold after it. At the merge only that one costs
  // 12, and the three stay lost until past sales take the cost, which makes 4 * 12.
  it('does so too where more were sold since, and their cost had been typed before', async () => {
    await openShop()
    await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
    await buy('bought', 10, 12)
    await sell('sold', 3)
    await saveCount([{ productId: 'bought', counted: 7 }])
    await sell('sold', 1)
    await saveProduct({ id: 'sold', name: 'sold', costPrice: 12 })
    await mergeProducts(keepId, dropId)
    expect((await figures()).spent).toEqual([12, 3 * 12])
    await applyCostToPastSales(keepId, 12)
    expect((await figures()).spent).toEqual([4 * 12, 0])
    const together = await figures()
    await undoMergeOf(dropId)
    // Counts are settled while the two are apart, and a second merge must still arrive at the
    // figures of the first.
    await settleCounts()
    await mergeProducts(keepId, dropId)
    expect(await figures()).toEqual(together)
  })
})

/**
 * Dates are compared as text in year-first form, so the default lies after any date used here.
 * Accounts at zero are dropped, so one that has returned to zero equals one that was never
 * touched.
 */
const balancesNow = (until = '9999') => {
  const entries = journalOfLedger(getData()).filter(({ date }) => date < until)
  return Object.fromEntries([...balancesOf(entries)].filter(([, amount]) => amount !== 0))
}

describe.each([
  ['sold', 'bought'],
  ['bought', 'sold'],
] as const)('where the %s one of two products stays, and nobody has followed that', (keepId, dropId) => {
  // Sold is added by saving it with a cost of 12 and without asking for it to be counted, so its
  // sales have a cost from the start.
  async function openBeside() {
    await openTestBusiness({ catalog: [aProduct({ id: 'bought', stock: 0, costPrice: 0 })] })
    await saveProduct({ id: 'sold', name: 'sold', costPrice: 12 })
  }
  const count = (counted: number) => saveCount([{ productId: 'bought', counted }])
  const sellBoth = () => {
    const items = ['sold', 'bought'].map((productId) => anInvoiceLine({ productId, qty: 3, costAtSale: 12 }))
    return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
  }
  // A count is charged only with what sales do not explain. With 3 sold and 6 of 10 found, four
  // are missing, of which one is lost. Bills of the uncounted product add to the shelf: 5 bought
  // and 9 found make 14. Different prices are averaged: 10 * 12 + 5 * 20 + 5 * 8 = 260 for 20
  // goods, which is 13 each.
  it.each([
    { what: 'was sold', before: [() => sell('sold', 3)], left: 7, spent: [3 * 12, 0] },
    {
      what: 'was sold, and missed',
      before: [() => sell('sold', 3), () => count(7)],
      left: 7,
      spent: [3 * 12, 0],
    },
    {
      what: 'was sold in a month that is closed, and missed',
      before: [() => sell('sold', 3), () => count(6), closeMonth],
      left: 6,
      spent: [3 * 12, 12],
    },
    { what: 'was bought', before: [() => buy('sold', 5, 12), () => count(9)], left: 14, spent: [0, 12] },
    {
      what: 'was bought and sold',
      before: [() => buy('sold', 5, 12), () => sell('sold', 2), () => count(9)],
      left: 12,
      spent: [2 * 12, 12],
    },
    { what: 'was sold beside the other', before: [sellBoth], left: 4, spent: [6 * 12, 0] },
    {
      what: 'was bought for more, and once for less',
      before: [() => buy('sold', 5, 20), () => buy('sold', 5, 8)] as readonly (() => unknown)[],
      left: 20,
      cost: 13,
      spent: [0, 0],
    },
  ])('has all on one shelf that $what', async ({ before, left, cost = 12, spent }) => {
    await openBeside()
    await buy('bought', 10, 12)
    for (const step of before) await step()
    const apart = balancesNow()
    // Leaves out today, so it holds what was booked up to the day before the merge.
    const closed = balancesNow(isoDay())
    const soldApart = productNow('sold')

    const shown = mergePreview(withSoldCounted(getData(), [keepId, dropId]), keepId, dropId)
    expect(shown).toMatchObject({ stockAfter: left, costAfter: cost })
    await mergeProducts(keepId, dropId)
    const together = await figures()
    expect(productNow(keepId)).toMatchObject({ stock: left, costPrice: cost })
    expect(together.spent).toEqual(spent)
    // The lookup compares functions, which works because the row lists closeMonth itself and not a
    // new function around it.
    if (before.includes(closeMonth)) expect(balancesNow(isoDay())).toEqual(closed)

    await undoMergeOf(dropId)
    // Whole ledger balances are compared, so an amount left in any account would show, not just
    // one in the three that figures reads.
    expect(balancesNow()).toEqual(apart)
    expect(productNow('sold')).toEqual({ ...soldApart, updatedAt: expect.any(String) })
    await mergeProducts(keepId, dropId)
    expect(await figures()).toEqual(together)
  })

  // The bill is deleted after the merge, so its goods must leave the merged shelf: 9 counted and 5
  // from the remaining bill make 14. The one missing at the count stays lost.
  it('loses the goods of a bill that had been typed twice', async () => {
    await openBeside()
    await buy('bought', 10, 12)
    await buy('sold', 5, 12)
    await buy('sold', 5, 12, 'again')
    await count(9)
    await mergeProducts(keepId, dropId)
    await deletePurchase('again')
    expect(await figures()).toMatchObject({ shelves: 14 * 12, spent: [0, 12] })
  })

  // Both sales happen under the merged product. After the undo they must still be missing from the
  // ten that were bought as bought, whichever id stayed.
  it('leaves what was sold since the merge off the shelf on which it stood', async () => {
    await openBeside()
    await buy('bought', 10, 12)
    await mergeProducts(keepId, dropId)
    await sell(keepId, 2)
    await undoMergeOf(dropId)
    expect(await figures()).toMatchObject({ shelves: 8 * 12, spent: [2 * 12, 0] })
  })

  // The sale of 3 came when just the other product had goods, so it comes off those ten. The later
  // bill adds 5, which makes 12.
  it('takes off the shelf what was sold before its own first bill', async () => {
    await openShop()
    await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
    await buy('bought', 10, 12)
    await sell('sold', 3)
    now += DAY_MS
    const items = [aPurchaseItem({ productId: 'sold', qty: 5, unitCost: 12 })]
    await savePurchase({
      ...aPurchase({ date: isoDay(), items, goodsTotal: 60 }),
      newProducts: newProducts([]),
    })
    const apart = await figures()
    const shown = mergePreview(withSoldCounted(getData(), [keepId, dropId]), keepId, dropId)
    expect(shown?.stockAfter).toBe(12)
    await mergeProducts(keepId, dropId)
    expect(await figures()).toMatchObject({ shelves: 12 * 12, spent: [3 * 12, 0] })
    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)
  })

  // The return comes after the first bill of sold, while its sale came before. Ten and five less
  // the sale plus the one returned is 16 - sold. With 3 sold, 13 are on the shelf and 2 * 12 is
  // spent; with 1 sold, nothing is spent.
  it.each([1, 3])('puts back what one of %i customers returns since its own first bill', async (sold) => {
    await openShop()
    await saveProduct({ id: 'sold', name: 'sold', trackStock: false })
    await buy('bought', 10, 12)
    const items = [anInvoiceLine({ productId: 'sold', qty: sold, costAtSale: 0 })]
    const sale = anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items })
    await saveInvoice({ ...sale, id: 'sale' })
    now += DAY_MS
    const billed = [aPurchaseItem({ productId: 'sold', qty: 5, unitCost: 12 })]
    await savePurchase({
      ...aPurchase({ date: isoDay(), items: billed, goodsTotal: 60 }),
      newProducts: newProducts([]),
    })
    now += DAY_MS
    const allocations = [{ invoiceId: 'sale', lineIndex: 0, qty: 1 }]
    const back = { id: 'back', date: isoDay(), allocations, refundCash: 0, method: 'cash' } as const
    await createCustomerReturn({ customerName: '' }, back)
    const apart = await figures()
    await mergeProducts(keepId, dropId)
    expect(await figures()).toMatchObject({ shelves: (16 - sold) * 12, spent: [(sold - 1) * 12, 0] })
    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)
  })

  // Each product has been counted, with 8 and 7 found, so the merged shelf must hold 15. The 5
  // sold earlier lie before both counts and may change neither the shelf nor what was spent.
  it.each([
    { what: 'came with a price list', costPrice: 12, typed: 0 },
    { what: 'was only typed on sales', costPrice: 0, typed: 10 },
  ])(
    'keeps the worth of both where somebody has counted them, and one $what',
    async ({ costPrice, typed }) => {
      const imported = costPrice > 0 ? { batch: 'list', at: isoTime() } : undefined
      const sold = aProduct({ id: 'sold', trackStock: false, stock: 0, costPrice, imported })
      // With nothing typed the cost is zero as well, and the bill further down brings the ten
      // goods instead.
      const bought = aProduct({ id: 'bought', stock: typed, costPrice: typed && 12 })
      await openTestBusiness({ catalog: [sold, bought] })
      if (typed === 0) await buy('bought', 10, 12)
      await sell('sold', 5)
      now += DAY_MS
      const items = [aPurchaseItem({ productId: 'sold', qty: 10, unitCost: 12 })]
      const bill = aPurchase({ date: isoDay(), items, goodsTotal: 120 })
      await savePurchase({ ...bill, newProducts: newProducts([]) })
      await saveCount([{ productId: 'sold', counted: 8 }])
      await count(7)
      const apart = await figures()
      await mergeProducts(keepId, dropId)
      expect(await figures()).toMatchObject({ shelves: 15 * 12, spent: apart.spent })
      await undoMergeOf(dropId)
      expect(await figures()).toEqual(apart)
    },
  )
})

// Each tea takes one mint, so 45 of 50 are used without a sale of mint itself. Five and ten make
// 15. Merging, undoing and merging again must take those 45 off just once.
it.each([
  ['mint', 'bought'],
  ['bought', 'mint'],
] as const)(
  'leaves off the shelf of %s what dishes took of mint while nobody counted it',
  async (keepId, dropId) => {
    await openTestBusiness({
      catalog: [
        aProduct({ id: 'mint', trackStock: false, stock: 0, costPrice: 2 }),
        aProduct({ id: 'bought', stock: 0, costPrice: 0 }),
        aProduct({ id: 'tea', trackStock: false, stock: 0, costPrice: 2, recipe: aRecipe({ mint: 1 }) }),
      ],
    })
    await buy('mint', 50, 2)
    await sell('tea', 45)
    await buy('bought', 10, 2)
    await mergeProducts(keepId, dropId)
    await undoMergeOf(dropId)
    await mergeProducts(keepId, dropId)
    expect(productNow(keepId)?.stock).toBe(15)
    expect(await figures()).toMatchObject({ shelves: 15 * 2, spent: [45 * 2, 0] })
  },
)

// Each product is short by 2. The first merge makes -4, two bought make -2, the third product
// makes -4 again, and ten more leave 6 at 30. What the bill at 20 told must survive the second
// merge on the same day.
it('keeps what a bill has told of missing goods when a third product is merged on the same day', async () => {
  await openTestBusiness({
    catalog: ['sold', 'bought', 'third'].map((id) => aProduct({ id, stock: 0, costPrice: 0 })),
  })
  for (const id of ['sold', 'bought', 'third']) {
    await buy(id, 1, 10)
    await sell(id, 3)
  }
  await mergeProducts('bought', 'sold')
  await buy('bought', 2, 20)
  await mergeProducts('bought', 'third')
  await buy('bought', 10, 30)
  expect((await figures()).shelves).toBe(6 * 30)
  await undoMergeOf('third')
  // The result is not used, as the check inside that shelves and books agree is what is wanted
  // after the undo.
  await figures()
})

// The correction makes all 15 goods cost 6, which is 90 in total. While the merge can be undone
// the 3 sales follow to 6 and 72 stays on the shelf. Later they keep 12, so the shelf holds only
// 90 - 36 = 54.
it.each([
  { when: 'with what was sold before the merge, while that can be taken back', pass: () => {}, sold: 6 },
  { when: 'without it later', pass: passTrash, sold: 12 },
])('corrects the bill that has told what they had cost, $when', async ({ pass, sold }) => {
  await openShop()
  await saveProduct({ id: 'bought', name: 'bought', stock: 10 })
  await sell('sold', 3)
  await buy('bought', 5, 12, 'bill')
  await mergeProducts('bought', 'sold')
  pass()
  await buy('bought', 5, 6, 'bill')
  expect(await figures()).toMatchObject({ shelves: 15 * 6 - 3 * sold, spent: [3 * sold, 0] })
})

// Offline, the merge goes through only where the sales were made on this device. Otherwise it is
// refused and the 98 sales keep their cost of zero.
it.each([
  { what: 'gives the sales of this phone that cost', isOwn: true, cost: 12 },
  { what: 'waits for one where another phone may have changed them', isOwn: false, cost: 0 },
])('without a line, $what', async ({ isOwn, cost }) => {
  await openShop()
  await buy('bought', 100, 12)
  await sell('sold', 98)
  // Marks the stock moves of the sales as coming from another device, with nothing else about them
  // changed.
  if (!isOwn)
    await seed({
      stockMoves: movesWhere((move) => move.invoiceId).map((move) => ({ ...move, device: 'other' })),
    })
  await setDatabaseLine({ state: 'unreachable' })
  const merging = mergeProducts('bought', 'sold')
  // The message asks to connect to the internet. The promise is started before this line, so both
  // outcomes are checked on the same call.
  await (isOwn ? merging : expect(merging).rejects.toThrow('اتصل بالإنترنت'))

  await setDatabaseLine({ state: 'reachable' })
  // Writes made without a line have to be answered before late references are handled and the
  // figures are read.
  await writesAnswered()
  await pointLateReferences()
  expect((await figures()).spent).toEqual([98 * cost, 0])
})

describe.each([
  ['sold', 'bought'],
  ['bought', 'sold'],
] as const)('where the %s one stays of two that somebody has counted apart', (keepId, dropId) => {
  // Apart, one count shows a surplus and the other a shortage: sold goes from -8 up to 2 and
  // bought from 10 down to 0. Together these cancel out, as 10 bought less 8 sold is 2. If only 1
  // is found, one is lost. Five sales in a closed month keep their cost of zero, so their 5 * 12
  // stays in loss and only the last 3 are costed.
  it.each([
    { what: 'all are there', left: 2, spent: [8 * 12, 0] },
    { what: 'one has been lost', left: 1, spent: [8 * 12, 12] },
    { what: 'their cost was known', cost: 12, left: 2, spent: [8 * 12, 0] },
    { what: 'five of the sales are closed', between: closeMonth, left: 2, spent: [3 * 12, 5 * 12] },
  ])('takes goods that were sold for lost no more: $what', async ({ cost, between, left, spent }) => {
    await openShop(cost)
    await buy('bought', 10, 12)
    await sell('sold', 5)
    await between?.()
    await sell('sold', 3)
    await saveCount([{ productId: 'sold', counted: left }])
    await saveCount([{ productId: 'bought', counted: 0 }])
    const apart = await figures()
    await mergeProducts(keepId, dropId)
    // Called for its own checks, so stock and books must already agree before the past sales are
    // given a cost.
    await figures()
    await applyCostToPastSales(keepId, 12)
    expect((await figures()).spent).toEqual(spent)

    await undoMergeOf(dropId)
    expect(await figures()).toEqual(apart)
  })

  // Three were lost a month before the sales, so those sales cannot explain them and 3 * 12 stays
  // lost. Of the 7 left, 5 are sold and 2 found, so the later counts add no loss.
  it('leaves a loss from long before the others were found, and a closed month as it was', async () => {
    await openShop(12)
    await buy('bought', 10, 12)
    await saveCount([{ productId: 'bought', counted: 7 }])
    now += 30 * DAY_MS
    await sell('sold', 5)
    await saveCount([{ productId: 'sold', counted: 2 }])
    await saveCount([{ productId: 'bought', counted: 0 }])
    await closeMonth()
    // Reads the ledger anew on each call. The day does not change between the two calls, so both
    // cover the same closed period.
    const closed = () => balancesOf(journalOfLedger(getData()).filter(({ date }) => date < isoDay()))
    const before = closed()
    await mergeProducts(keepId, dropId)
    expect((await figures()).spent).toEqual([5 * 12, 3 * 12])
    expect(closed()).toEqual(before)
  })
})
