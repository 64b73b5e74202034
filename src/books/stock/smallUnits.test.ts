/** Goods that are counted in grams, or of which there are tons: a fraction of the smallest amount counts for each. */
import fc from 'fast-check'

import { saveProduct } from '@/books/catalogue/saveProduct'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { packCost } from '@/core/catalogue/packs'
import { ACCOUNT } from '@/core/money/chart'
import { landedCost } from '@/core/purchases/landedCost'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { saveProduction } from './production'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'

/**
 * In grams: the flour test adds one sack to 365.8 kilos and expects 390.8.
 */
const SACK = 25_000
const date = isoDay()

const open = (goods: Parameters<typeof aProduct>[0]) =>
  openTestBusiness({ catalog: [aProduct(goods)], suppliers: [aSupplier({ id: 'supplier' })] })

/**
 * The price is for one sack, so the cost of a gram is a fraction: 10,000 / 25,000 = 0.4. Calling
 * it again with the same id saves the same bill anew, which the random histories below rely on.
 */
function buySacks(sacks: number, price: number, id = 'purchase') {
  const line = { qty: sacks * SACK, unitCost: price / SACK }
  const { goods, lines } = landedCost({ lines: [line], rate: 1 }, 3)
  const items = [aPurchaseItem({ ...line, landedUnitCost: lines[0]?.unitCost })]
  return savePurchase(aPurchase({ id, date, items, goodsTotal: goods }))
}

const onShelf = () => stockValue(getData().catalog)
/**
 * Worked out from the journal and not from the catalogue, so comparing it with the shelf value
 * sets two separate calculations against each other.
 */
const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0

it('has two sacks of salt on the shelf for what was billed', async () => {
  await open({ unit: 'غرام', stock: 0, costPrice: 0 })
  await buySacks(2, 10_000)
  expect(productNow()?.costPrice).toBe(0.4)
  expect([onShelf(), inBooks()]).toEqual([20_000, 20_000])
})

it('leaves nothing in the books of salt that went back for less than it had cost', async () => {
  await open({ unit: 'غرام', stock: 0, costPrice: 0 })
  await buySacks(2, 10_000)
  // The supplier credits 50,000 × 0.38 = 19,000 for salt that cost 20,000. The other 1,000 must
  // leave the inventory account too, or the books would show worth with no goods behind it.
  const items = [aPurchaseItem({ qty: 2 * SACK, unitCost: 0.38 })]
  await savePurchaseReturn({ id: 'return', date, supplierId: 'supplier', items })
  expect([onShelf(), inBooks()]).toEqual([0, 0])
})

it.each(['sold', 'sent back'])(
  'leaves nothing in the books of hay that is %s, whose freight was a fraction of a thousandth for each kilo',
  async (how) => {
    const qty = 100_000
    const extras = [{ label: 'نقل', amount: 45_000, rate: 1 }]
    // Freight adds 45,000 / 100,000 = 0.45 to each kilo, so one costs 1,400.45. Rounded to 1,400,
    // the whole lot would be 45,000 short.
    const { goods, lines } = landedCost({ lines: [{ qty, unitCost: 1_400 }], rate: 1, extras }, 3)
    const items = [aPurchaseItem({ qty, unitCost: 1_400, landedUnitCost: lines[0]?.unitCost })]
    await open({ unit: 'كيلو', stock: 0, costPrice: 0 })
    await savePurchase(aPurchase({ date, items, goodsTotal: goods, extras, extrasTotal: 45_000 }))
    expect([onShelf(), inBooks()]).toEqual([140_045_000, 140_045_000])

    // Takes the average as it stands after the purchase, freight included; a cost without it would
    // leave the 45,000 in the books when all the hay is gone.
    const sold = anInvoiceLine({ productId: 'product', qty, costAtSale: productNow()?.costPrice })
    if (how === 'sold')
      await saveInvoice(anInvoiceInput({ date, customerId: undefined, customerName: '', items: [sold] }))
    else await savePurchaseReturn({ id: 'return', date, supplierId: 'supplier', items })
    expect([onShelf(), inBooks()]).toEqual([0, 0])
  },
)

it('puts right what a strip of pills had cost when it was sold without a line, while their bill was mistyped', async () => {
  await open({ unit: 'حبة', stock: 100, costPrice: 18 })
  const buy = (unitCost: number) => {
    const items = [aPurchaseItem({ qty: 130, unitCost })]
    // Dated yesterday, so that the bill comes before today's sale. Both calls save the same
    // purchase, the second correcting 360 to 36.
    return savePurchase(aPurchase({ date: addDays(date, -1), items, goodsTotal: 130 * unitCost }))
  }
  await buy(360)
  // Read between the two saves, so it holds the mistyped average: (100 × 18 + 130 × 360) / 230,
  // about 211.3. It goes through the cost of a pack of 12 and is split again, as for a strip.
  const costAtSale = packCost(productNow() ?? aProduct(), { per: 12 }) / 12
  await buy(36)
  const items = [anInvoiceLine({ productId: 'product', qty: 12, costAtSale })]
  const move = aStockMove({ invoiceId: 'late', qty: -12, reason: 'sale', date, offline: true })
  // Seeded straight into the store, past saveInvoice, the way a sale arrives from a device that
  // knew only the wrong bill. The move names the invoice, which is how the correction finds the
  // sale to put right.
  await seed({
    invoices: [anInvoice({ id: 'late', date, items, customerId: undefined })],
    stockMoves: [move],
  })
  await putLateSoldCosts()
  // The corrected average is 6,480 / 230, about 28.17.
  expect(storedRow('invoices', 'late')?.items[0]?.costAtSale).toBeCloseTo((100 * 18 + 130 * 36) / 230, 6)
})

it('gives what is cooked by the gram the cost of what went into it', async () => {
  const recipe = aRecipe({ product: 10 }, { yields: SACK })
  const sauce = aProduct({ id: 'sauce', unit: 'غرام', stock: 0, costPrice: 0, recipe })
  await openTestBusiness({ catalog: [aProduct({ stock: 100, costPrice: 1_000 }), sauce] })
  // One batch uses 10 of the 100 units, worth 10,000, and spreads them over 25,000 grams at 0.4.
  // With the 90,000 left over, the total worth stays at 100,000.
  await saveProduction({ productId: 'sauce', qty: SACK })
  expect([onShelf(), inBooks()]).toEqual([100_000, 100_000])
})

it('keeps the worth of flour that is counted in grams, and in kilos again after a sack was bought', async () => {
  await open({ unit: 'كيلو', stock: 365.8, costPrice: 2_024 })
  // A kilo becomes 1,000 units, so 365.8 at 2,024 turns into 365,800 at 2.024. The total,
  // 740,379.2, isn't whole, hence a tolerance below instead of equality.
  await saveProduct({ id: 'product', name: 'دقيق', unit: 'غرام' }, undefined, { unitsInOne: 1000 })
  await buySacks(1, 60_000)
  expect(Math.abs(onShelf() - inBooks())).toBeLessThan(2)
  await saveProduct({ id: 'product', name: 'دقيق', unit: 'كيلو' }, undefined, { unitsInOne: 1 / 1000 })
  expect(productNow()?.costPrice).toBeCloseTo((365.8 * 2_024 + 60_000) / 390.8, 2)
  expect(Math.abs(onShelf() - inBooks())).toBeLessThan(2)
})

/**
 * `at` picks one of three documents of a kind, so a repeated step edits an earlier one instead of
 * adding another. `times` scales the prices and leaves quantities alone.
 */
const WORK = {
  buy: (at: number, much: number, times: number) => buySacks(1 + at, much * 1_700 * times, `bill-${at}`),
  // A history may delete a bill that was never saved or is already gone; such a step does nothing.
  deleteBill: async (at: number) => {
    if (storedRow('purchases', `bill-${at}`)) await deletePurchase(`bill-${at}`)
  },
  sell: (at: number, much: number) => {
    const id = `sale-${at}`
    // An edited sale keeps the cost it was first sold at, and only a new one takes today's
    // average.
    const costAtSale = storedRow('invoices', id)?.items[0]?.costAtSale ?? productNow()?.costPrice
    const items = [anInvoiceLine({ productId: 'product', qty: much * 130, costAtSale })]
    return saveInvoice(anInvoiceInput({ id, date, customerId: undefined, customerName: '', items }))
  },
  deleteSale: async (at: number) => {
    if (storedRow('invoices', `sale-${at}`)) await deleteInvoice(`sale-${at}`)
  },
  sendBack: (at: number, much: number, times: number) => {
    // Priced at 0.5 where the opening goods cost 0.4, so returns seldom match the average and the
    // difference has to be booked.
    const items = [aPurchaseItem({ qty: much * 70, unitCost: 0.5 * times })]
    return savePurchaseReturn({ id: `return-${at}`, date, supplierId: 'supplier', items })
  },
}

// The allowed gap is for rounding and grows far less than the prices: 10,000 times the price, but
// only 25 times the gap.
it.each([
  { of: 'grams', times: 1, most: 20 },
  { of: 'tons', times: 10_000, most: 500 },
])('has the worth of $of in the books, whatever is bought, sold and sent back', ({ times, most }) => {
  const step = fc.record({
    does: fc.constantFrom(...Object.values(WORK)),
    at: fc.nat(2),
    much: fc.integer({ min: 1, max: 20 }),
  })
  return fc.assert(
    fc.asyncProperty(fc.array(step, { minLength: 4, maxLength: 12 }), async (history) => {
      // The opening 100,000 grams outlast any history: three sales of at most 2,600 and three
      // returns of at most 1,400 take 12,000, so stock stays above zero.
      await open({ unit: 'غرام', stock: 4 * SACK, costPrice: 0.4 * times })
      for (const { does, at, much } of history) {
        await does(at, much, times)
        // Compared after each step, so that a gap which a later step would close again still
        // fails.
        expect(Math.abs(onShelf() - inBooks())).toBeLessThan(most)
      }
      await expectStockToHold()
    }),
    { numRuns: 30 },
  )
})
