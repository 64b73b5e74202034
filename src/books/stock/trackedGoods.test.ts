/** Papers of goods whose stock was kept when they were written, and is not by the time they are corrected. */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { saveCount } from './adjustments'
import { saveProduction } from './production'
import { expectStockToHold, productNow } from './testing/laws'

/** A bill that keeps its batch when it is saved again. */
const buy = (supplierRef?: string, qty = 10) => {
  const item = aPurchaseItem({ unitCost: 1_000, expiresAt: '2030-01-01', batchCode: 'B7' })
  // The stored line is laid over the fresh one, so a second call keeps what the purchase already
  // had, such as its batch. `qty` comes last so that the new quantity wins over the stored one. On
  // the first call nothing is stored yet, and the fresh line stands.
  const items = [{ ...item, ...getData().purchases?.[0]?.items[0], qty }]
  return savePurchase(aPurchase({ date: isoDay(), items, goodsTotal: qty * 1_000, supplierRef }))
}

const sell = (productId: string, qty: number, notes?: string) => {
  const items = [anInvoiceLine({ productId, qty, costAtSale: 1_000 })]
  // The id is fixed, so calling this again corrects the one sale instead of adding another.
  return saveInvoice(anInvoiceInput({ id: 'sale', date: isoDay(), items, notes }))
}

/**
 * Neither stock nor cost is given, so nothing is counted or priced together with the switch.
 */
const follow = (trackStock: boolean) => saveProduct({ id: 'product', name: 'أرز', trackStock })

/** The books without what was typed beside the goods, and when. */
const goodsInBooks = () => {
  const { catalog, purchases, invoices, batches, siteIssues, stockMoves } = getData()
  const books = { catalog, purchases, invoices, batches, siteIssues, stockMoves }
  // Matches the beginning of a field's name, so anything that starts with "updated" is left out as
  // well.
  const beside = /^(updated|notes|supplierRef)/
  // A replacer that returns undefined drops the field. Parsing the text again gives a copy that
  // later saves cannot touch, which a comparison of before and after needs.
  return JSON.parse(JSON.stringify(books, (field, value) => (beside.test(field) ? undefined : value)))
}

beforeEach(async () => {
  await openTestBusiness({
    catalog: [
      aProduct({ stock: 0, costPrice: 0 }),
      aProduct({ id: 'dish', trackStock: false, stock: 0, recipe: aRecipe({ product: 1 }) }),
    ],
    suppliers: [aSupplier({ id: 'supplier' })],
    projects: [aProject({ id: 'villa' })],
  })
  // Each test begins with 10 on the shelf at 1,000. The dish has no shelf of its own, and one of
  // it takes one of these.
  await buy()
})

it.each([
  { what: 'a purchase', save: buy },
  {
    what: 'a purchase sent to a site',
    // With its own id, the second save corrects this purchase and leaves the one from the setup
    // alone.
    save: (supplierRef?: string) =>
      savePurchase({ ...aPurchase({ id: 'sent', supplierRef, projectId: 'villa' }), delivery: 'site' }),
  },
  { what: 'a sale', save: (note?: string) => sell('product', 3, note) },
  { what: 'a sale of dishes', save: (note?: string) => sell('dish', 3, note) },
])('leaves all goods as they are when a note is typed on $what', async ({ save }) => {
  await save()
  await follow(false)
  // Taken after the switch is off, so that only the second save can make a difference.
  const [before, product] = [goodsInBooks(), productNow()]
  await save('12')
  expect(goodsInBooks()).toEqual(before)
  await follow(true)
  // Following again must not bring in late what the corrected paper held back.
  expect(productNow()).toMatchObject({ stock: product?.stock, costPrice: product?.costPrice })
  await expectStockToHold()
})

it('corrects the quantities of old papers, and moves nothing for new ones', async () => {
  await sell('product', 3)
  await follow(false)
  await buy(undefined, 12)
  await sell('product', 4)
  // No purchase with this id was stored while the goods were followed, so it has nothing to
  // correct and must move nothing.
  await savePurchase(aPurchase({ id: 'new', date: isoDay() }))
  await follow(true)
  // The 10 bought became 12 and the 3 sold became 4, both on papers that had moved goods before
  // the pause: 12 - 4 = 8.
  expect(productNow()).toMatchObject({ stock: 8, costPrice: 1_000 })
  await expectStockToHold()
})

it.each([
  { what: 'that of the bill since', typed: {}, cost: 2_000 },
  { what: 'the one that is typed', typed: { costPrice: 1_500 }, cost: 1_500 },
])(
  'gives goods that are counted again after a pause one cost, on the shelf and in the books: $what',
  async (each) => {
    await follow(false)
    // These come during the pause and move nothing. With the 10 from before and the 20 sold next,
    // they make up the 90 that are typed: 10 + 100 - 20.
    const items = [aPurchaseItem({ qty: 100, unitCost: 2_000 })]
    await savePurchase(aPurchase({ id: 'since', date: isoDay(), items, goodsTotal: 200_000 }))
    await sell('product', 20)
    await saveProduct({ id: 'product', name: 'أرز', trackStock: true, stock: 90, ...each.typed })
    expect(productNow()).toMatchObject({ stock: 90, costPrice: each.cost })
    // All 90 go at one cost, also the 10 once bought at 1,000: 180,000 by the bill, or 135,000 at
    // the typed 1,500.
    expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(90 * each.cost)
    await expectStockToHold()
  },
)

it('leaves in the books what is on the shelf, where a count finds that as it stands after a pause', async () => {
  await follow(false)
  const items = [aPurchaseItem({ qty: 100, unitCost: 1_000 })]
  await savePurchase(aPurchase({ id: 'since', date: isoDay(), items, goodsTotal: 100_000 }))
  await follow(true)
  // The count agrees with the 10 that stood there before the pause, so the quantity does not
  // change. The 100,000 of the later bill must still not stay in the inventory account.
  await saveCount([{ productId: 'product', counted: 10 }])
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(10_000)
  await expectStockToHold()
})

it('keeps what goods had cost when they are followed again, whatever their recipe costs by then', async () => {
  await seed({ catalog: [aProduct({ id: 'kit', stock: 0, costPrice: 0, recipe: aRecipe({ product: 2 }) })] })
  const followKit = (trackStock: boolean, stock?: number) =>
    saveProduct({ id: 'kit', name: 'طقم', trackStock, stock })
  // Four kits take 8 of the 10 products at 1,000, so each kit costs 2,000.
  await saveProduction({ productId: 'kit', qty: 4 })
  const items = [aPurchaseItem({ qty: 2, unitCost: 3_000 })]
  await savePurchase(aPurchase({ id: 'dearer', date: isoDay(), items, goodsTotal: 6_000 }))
  await followKit(false)
  // Without a shelf, a kit costs what its recipe does now. The 2 left at 1,000 and the 2 bought at
  // 3,000 average 2,000, and a kit takes two.
  expect(productNow('kit')?.costPrice).toBe(4_000)
  await sell('kit', 1)
  // Read before the kits are followed again, since the switch itself must not change what the
  // books hold.
  const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)
  // As the form says it, where the shelf shows with the switch.
  await followKit(true, 4)
  expect(productNow('kit')).toMatchObject({ stock: 4, costPrice: 2_000 })
  expect(stockValue(getData().catalog)).toBe(inBooks)
  await expectStockToHold()
})
