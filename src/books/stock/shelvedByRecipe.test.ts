/*
 * Checks what finished goods without a typed cost are worth when a recipe can price them. The
 * scenarios give bouquets a recipe, a stock, sales and production runs in differing orders, then
 * compare three figures read from the store: the worth of the catalogue, the inventory account and
 * the profit. The tests run once without a stored opening and once with one, starting from 100
 * roses at 2,000. Five roses go into a bouquet, so it should cost 10,000, and a sale at 25,000
 * should earn 15,000.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { nextMoment } from '@/books/testing/nextMoment'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aRecipe } from '@/core/stock/testing/fixtures'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { saveCount } from './adjustments'
import { deleteProduction } from './deleteProduction'
import { saveProduction } from './production'

const bouquet = { id: 'bouquet', name: 'باقة', trackStock: true, salePrice: 25_000 }
/** Its packaging is an expense, and on no shelf. */
const recipe = aRecipe({ rose: 5 }, { extra: 500 })

const typeRose = (costPrice?: number) =>
  saveProduct({ id: 'rose', name: 'وردة', trackStock: true, stock: 100, costPrice })

const sellOne = () => {
  // Read before the invoice is saved, so the line carries what was known at that moment. It may be
  // missing or zero; the scenarios that sell first expect later steps to supply it.
  const costAtSale = productNow('bouquet')?.costPrice
  const items = [anInvoiceLine({ productId: 'bouquet', qty: 1, unitPrice: 25_000, costAtSale })]
  return saveInvoice(anInvoiceInput({ items }))
}

/** The goods, as the shelves have them and as the books do, and what the books take for profit. */
function goods() {
  const journal = journalOfLedger({ ...getData(), settings: getData().settings ?? {} })
  const { balanced, retainedEarnings: profit } = balanceSheet(journal)
  // Checked here so that a scenario can't pass on matching inventory figures while the balance
  // sheet is out.
  expect(balanced).toBe(true)
  return {
    shelves: stockValue(getData().catalog),
    books: balancesOf(journal).get(ACCOUNT.inventory) ?? 0,
    profit,
  }
}

/**
 * One value stands for both sides, so a test fails when shelves and books drift apart even if one
 * of them is right.
 */
const agreed = (value: number, profit = 0) => ({ shelves: value, books: value, profit })

beforeEach(() => openTestBusiness())

describe.each([
  { opening: undefined, is: 'told by the products' },
  { opening: { date: '2024-01-01', cash: 0, bank: 0, stock: 0 }, is: 'written down' },
])('beside an opening that is $is', ({ opening }) => {
  beforeEach(async () => {
    // Has to be stored before the roses are typed, so that their 200,000 meets an opening that
    // already states a stock of 0.
    if (opening) await seed({ settings: { opening } })
    await typeRose(2_000)
  })

  it.each([
    { come: 'with their product', found: () => saveProduct({ ...bouquet, recipe, stock: 4 }) },
    {
      come: 'typed later',
      found: async () => {
        await saveProduct({ ...bouquet, recipe })
        // Names neither recipe nor cost. The expected 10,000 a piece comes out only if this save
        // leaves the recipe from the one before in place.
        await saveProduct({ id: 'bouquet', name: 'باقة', stock: 4 })
      },
    },
    {
      come: 'together with their recipe',
      found: async () => {
        await saveProduct(bouquet)
        await saveProduct({ ...bouquet, recipe, stock: 4 })
      },
    },
    {
      come: 'counted',
      found: async () => {
        await saveProduct({ ...bouquet, recipe })
        await saveCount([{ productId: 'bouquet', counted: 4 }])
      },
    },
  ])('values goods without a cost by their recipe, $come', async ({ found }) => {
    await found()
    expect(goods()).toEqual(agreed(200_000 + 4 * 10_000))
    await sellOne()
    expect(goods()).toEqual(agreed(200_000 + 3 * 10_000, 15_000))
    // Takes 4 × 5 = 20 roses, leaving 80 worth 160,000. The 3 bouquets left and the 4 new ones
    // both stand at 10,000, so the average stays there.
    await saveProduction({ productId: 'bouquet', qty: 4 })
    expect(productNow('bouquet')).toMatchObject({ stock: 7, costPrice: 10_000 })
    await sellOne()
    expect(goods()).toEqual(agreed(160_000 + 6 * 10_000, 30_000))
    await expectStockToHold()
  })

  const type = () => saveProduct({ id: 'bouquet', name: 'باقة', stock: 4 })
  const count = () => saveCount([{ productId: 'bouquet', counted: 4 }])
  const withRecipe = () => saveProduct({ ...bouquet, recipe })
  // A run of 100 would need 500 roses where there are 100. Once it is deleted, the full 200,000 of
  // roses is expected back, and no trace of the run in the bouquets' cost.
  const deleteSlip = async () => deleteProduction(await saveProduction({ productId: 'bouquet', qty: 100 }))

  // Selling first takes the stock to -1. The count or typed figure then sets it to 4, not 3, and
  // the sale must still end up with a cost of 10,000.
  it.each([
    { what: 'sold before they were counted', live: [withRecipe, sellOne, count], profit: 15_000 },
    { what: 'sold before they were typed', live: [withRecipe, sellOne, type], profit: 15_000 },
    {
      what: 'sold before they were typed with their recipe',
      live: [() => saveProduct(bouquet), sellOne, () => saveProduct({ ...bouquet, recipe, stock: 4 })],
      profit: 15_000,
    },
    { what: 'counted after a mistyped run was deleted', live: [withRecipe, deleteSlip, count], profit: 0 },
    { what: 'typed after a mistyped run was deleted', live: [withRecipe, deleteSlip, type], profit: 0 },
  ])('values goods by their recipe that were $what', async ({ live, profit }) => {
    // The steps run strictly one after another, because their order in time is what is being
    // tested.
    for (const step of live) {
      await step()
      await nextMoment()
    }
    expect(goods()).toEqual(agreed(200_000 + 4 * 10_000, profit))
    await saveProduction({ productId: 'bouquet', qty: 4 })
    expect(productNow('bouquet')).toMatchObject({ stock: 8, costPrice: 10_000 })
    await expectStockToHold()
  })

  it('values goods at the next run of which some were sold before anybody knew the cost of their ingredient', async () => {
    await saveProduct({ id: 'rose', name: 'وردة', costPrice: 0 })
    await saveProduct({ ...bouquet, recipe, stock: 5 })
    // Sold while roses cost 0, so the recipe gives no cost yet. The profit of 15,000 expected
    // below means that this sale has learnt its 10,000 by then.
    await sellOne()
    await saveProduct({ id: 'rose', name: 'وردة', costPrice: 2_000 })
    await saveProduction({ productId: 'bouquet', qty: 4 })
    expect(productNow('bouquet')).toMatchObject({ stock: 8, costPrice: 10_000 })
    expect(goods()).toEqual(agreed(160_000 + 8 * 10_000, 15_000))
    await expectStockToHold()
  })

  it('values goods at the next run whose ingredient had no cost when they were typed', async () => {
    await saveProduct({ id: 'rose', name: 'وردة', costPrice: 0 })
    await saveProduct({ ...bouquet, recipe, stock: 4 })
    // The roses are worth nothing either at this point, so both sides are at zero and not at
    // 200,000.
    expect(goods()).toEqual(agreed(0))
    await saveProduct({ id: 'rose', name: 'وردة', costPrice: 2_000 })
    await saveProduction({ productId: 'bouquet', qty: 4 })
    expect(productNow('bouquet')?.costPrice).toBe(10_000)
    expect(goods()).toEqual(agreed(160_000 + 8 * 10_000))
    await expectStockToHold()
  })

  it('lets what was made since follow another cost of its ingredient, and the goods from before keep theirs', async () => {
    await saveProduct({ ...bouquet, recipe, stock: 4 })
    await saveProduction({ productId: 'bouquet', qty: 4 })
    await saveProduct({ id: 'rose', name: 'وردة', costPrice: 3_000 })
    // The 4 bouquets that were typed stay at 10,000, while the 4 from the run rise to 5 × 3,000 =
    // 15,000. The 80 roses left are revalued at 3,000, which makes 340,000 in all with no profit
    // or loss.
    expect(goods()).toEqual(agreed(80 * 3_000 + 4 * 10_000 + 4 * 15_000))
    await expectStockToHold()
  })
})
