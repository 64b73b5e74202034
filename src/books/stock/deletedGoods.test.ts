/*
 * Deletes a product and then checks that neither its stock moves nor the inventory account keep
 * anything of it, whatever becomes of its papers afterwards. Small helpers buy, sell, send back
 * and take back through the functions that save such papers, so a business has to be opened before
 * they are called. Bills and sales get their ids from `place`, and a second call with the same one
 * corrects the paper instead of adding another. Results are read from the journal of the whole
 * ledger and from the sum of all moves. Fixed cases come first, then random changes that are made
 * once before the deletion and once after it.
 */
import fc from 'fast-check'

import { deleteProducts, undoDeleteProducts } from '@/books/catalogue/deleteProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { deleteSiteIssue, saveSiteIssue } from '@/books/projects/siteIssues'
import { deletePurchase } from '@/books/purchases/deletePurchase'
import { deletePurchaseReturn, savePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProject } from '@/core/projects/testing/fixtures'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { saveCount } from './adjustments'
import { writeOffLate } from './deletedGoods'
import { saveProduction } from './production'

const productId = 'product'
const projectId = 'villa'
const walkIn = { customerId: undefined, customerName: '' }
const today = isoDay()
const yesterday = addDays(today, -1)

// What is saved within one millisecond has no order.
let time = Date.now()
// Each reading of the clock is one millisecond later than the last, and the counter runs on from
// test to test, so it never goes back.
beforeEach(() => {
  jest.spyOn(Date, 'now').mockImplementation(() => ++time)
})

/**
 * The product starts with none, so that whatever is on the shelf has come by a bill whose cost the
 * test knows.
 */
const openShop = () =>
  openTestBusiness({
    catalog: [aProduct({ stock: 0 })],
    suppliers: [aSupplier({ id: 'supplier' })],
    projects: [aProject({ id: projectId })],
  })

/**
 * Bills lie on a fixed day long past, before any sale here. Calling it again for a place changes
 * cost or quantity of the same bill: `buy(0, 200)` turns 10 at 1,000 into 10 at 200.
 */
function buy(place: number, unitCost: number, qty = 10) {
  const items = [aPurchaseItem({ qty, unitCost })]
  return savePurchase(
    aPurchase({ id: `bill-${place}`, date: '2024-05-01', items, goodsTotal: qty * unitCost }),
  )
}

function sell(place: number, qty: number, date = today) {
  const id = `sale-${place}`
  // A corrected sale keeps the cost that it was saved with. Only a new one takes the cost price of
  // now, which needs the product to be there still.
  const costAtSale = storedRow('invoices', id)?.items[0]?.costAtSale ?? productNow()?.costPrice
  const items = [anInvoiceLine({ productId, qty, costAtSale })]
  return saveInvoice(anInvoiceInput({ ...walkIn, id, date, items }))
}

/**
 * The cost is given, not read from the product, so this works once the product is deleted.
 */
const sellAt = (costAtSale: number) => {
  const items = [anInvoiceLine({ productId, qty: 2, costAtSale })]
  return saveInvoice(anInvoiceInput({ ...walkIn, id: 'copy', date: today, items }))
}

function sendBack(qty: number) {
  const items = [aPurchaseItem({ qty, unitCost: 1_000 })]
  return savePurchaseReturn({ id: 'sent back', date: today, supplierId: 'supplier', items })
}

const takeBack = (place: number, qty: number) =>
  createCustomerReturn(walkIn, { allocations: [{ invoiceId: `sale-${place}`, lineIndex: 0, qty }] })

const balances = () => Object.fromEntries(balancesOf(journalOfLedger(getData())))
const goodsInBooks = () => balances()[ACCOUNT.inventory] ?? 0
/**
 * Opening stock that no move tells of is not counted here.
 */
const goodsMoved = () => sumOf(getData().stockMoves, ({ qty }) => qty)

describe('the goods of a deleted product', () => {
  // By the deletion, 10 have come, 3 were sold and 4 sent back, so 3 are written off. Each change
  // shifts that rest, and the write-off has to follow.
  it.each([
    { paper: 'its bill is deleted', change: () => deletePurchase('bill-0') },
    { paper: 'its bill is corrected', change: () => buy(0, 200) },
    { paper: 'a sale is deleted', change: () => deleteInvoice('sale-0') },
    { paper: 'sold ones come back', change: () => takeBack(0, 3) },
    { paper: 'a copied invoice sells them once more', change: () => sellAt(500) },
    { paper: 'some were not sent back after all', change: () => deletePurchaseReturn('sent back') },
  ])('come to nothing in the books where $paper', async ({ change }) => {
    await openShop()
    await buy(0, 1_000)
    await sell(0, 3)
    await sendBack(4)
    await deleteProducts([productId])
    await change()
    expect([goodsMoved(), goodsInBooks()]).toEqual([0, 0])
    await expectStockToHold()
  })

  it('are written off on the day on which they come back, and a closed period keeps its figures', async () => {
    await openShop()
    await buy(0, 2_000)
    await sell(0, 3, '2024-05-02')
    await deleteProducts([productId])
    const [writtenOff] = getData().stockMoves?.filter(({ deleted }) => deleted) ?? []
    // The write-off of 7 is moved to yesterday, so that closing the books through yesterday covers
    // it.
    const before = { ...aStockMove(), ...writtenOff, date: yesterday }
    await seed({ stockMoves: [before], settings: { booksClosedThrough: yesterday } })
    await takeBack(0, 2)
    // The closed write-off stays at -7, and the 2 that come back are written off by a move of
    // today: 10 - 3 - 7 + 2 - 2 = 0.
    expect(getData().stockMoves).toContainEqual(expect.objectContaining({ id: before.id, qty: -7 }))
    expect(getData().stockMoves).toContainEqual(
      expect.objectContaining({ date: today, qty: -2, reason: 'adjust' }),
    )
    expect([goodsMoved(), goodsInBooks()]).toEqual([0, 0])
  })

  it('are forgotten where they had come with it, and none were sold after all', async () => {
    await openTestBusiness({ catalog: [aProduct({ stock: 5 })] })
    await sell(0, 2)
    await deleteProducts([productId])
    await deleteInvoice('sale-0')
    // The first 5 have no move, so with the sale gone only their write-off of -5 is left in the
    // sum.
    expect([goodsMoved(), goodsInBooks(), balances()[ACCOUNT.openingEquity] ?? 0]).toEqual([-5, 0, 0])
  })

  it('leave nothing in the books where another cost had been typed for them', async () => {
    await openTestBusiness({ catalog: [aProduct({ costAnchor: { qty: 10, cost: 2_000 } })] })
    // Ten at 2,000 were worth 20,000, and at the typed cost they are worth 15,000. The 5,000
    // between them must not stay behind in the account.
    await saveProduct({ ...productNow(), name: 'rice', costPrice: 1_500 })
    await deleteProducts([productId])
    expect(goodsInBooks()).toBe(0)
  })

  it('learn their cost from a bill that comes after it, and what was baked of them does as well', async () => {
    const bread = aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 1 }) })
    await openTestBusiness({ catalog: [aProduct({ stock: 10, costPrice: 0 }), bread] })
    await saveProduction({ productId: 'bread', qty: 4 })
    await deleteProducts([productId])
    const items = [aPurchaseItem({ qty: 5, unitCost: 1_000 })]
    await savePurchase(aPurchase({ date: today, items, goodsTotal: 5_000 }))
    // Four loaves took 4 of the goods while these had no cost. The bill tells 1,000 for each, so
    // the bread holds 4,000, and nothing remains of the deleted goods themselves.
    expect([productNow('bread')?.costPrice, goodsInBooks()]).toEqual([1_000, 4_000])
  })

  it.each([10, 0])('are written off as another phone has sold some before it knew, of %i', async (bought) => {
    await openShop()
    if (bought > 0) await buy(0, 2_000, bought)
    await deleteProducts([productId])
    const sale = { invoiceId: 'late', reason: 'sale' } as const
    // Only the move of the sale is there, without its invoice. Where none had been bought, the
    // deletion must still have left a move of its own, or the late sale would not be known as one
    // of deleted goods.
    await seed({ stockMoves: [...(getData().stockMoves ?? []), aStockMove({ ...sale, qty: -2 })] })
    await writeOffLate()
    expect(goodsMoved()).toBe(0)
  })
})

const PAPERS = {
  correctBill: (place: number, much: number) => buy(place, much * 100),
  correctQuantity: (place: number, much: number) => buy(place, 1_000, 9 + much),
  deleteBill: (place: number) => deletePurchase(`bill-${place}`),
  correctSale: async (place: number, much: number) => {
    // Without this check, a sale that an earlier change has deleted would be made anew, at a cost
    // that depends on whether the product still exists. The two orders could then not be compared.
    if (storedRow('invoices', `sale-${place}`)) await sell(place, much)
  },
  deleteSale: (place: number) => deleteInvoice(`sale-${place}`),
  takeBack: (place: number) => takeBack(place, 1),
  deleteSentBack: () => deletePurchaseReturn('sent back'),
  deleteIssue: () => deleteSiteIssue('issue'),
  restore: async () => restoreTrash(await storedTrash()),
}

const change = fc.record({
  does: fc.constantFrom(...Object.values(PAPERS)),
  place: fc.nat(1),
  much: fc.integer({ min: 1, max: 6 }),
})

/** The averages of some twenty pieces, each rounded to a thousandth a few times. */
const ROUNDINGS = 60

/**
 * An account that only one side has counts as zero on the other. The figures stand on both sides
 * of the comparison so that a failure prints them all.
 */
function expectNearly(figures: Record<string, number>, expected: Record<string, number>) {
  const accounts = Object.keys({ ...figures, ...expected })
  const astray = accounts.filter((id) => Math.abs((figures[id] ?? 0) - (expected[id] ?? 0)) > ROUNDINGS)
  expect({ astray, figures }).toEqual({ astray: [], figures })
}

it('makes no difference to the books or the product when it was deleted, before its papers were changed or after', () => {
  // Of 20 bought, 5 are sold, 1 is issued and 1 sent back, which leaves 13. The count of 14
  // therefore adds one.
  async function openBusyShop() {
    await openShop()
    for (const place of [0, 1]) await buy(place, 1_000 + place * 1_000)
    for (const place of [0, 1]) await sell(place, 3 - place)
    await saveSiteIssue({ id: 'issue', projectId, direction: 'out', lines: [{ productId, qty: 1 }] })
    await sendBack(1)
    await saveCount([{ productId, counted: 14 }])
  }
  const stand = () => ({ ...balances(), stock: productNow()?.stock ?? 0, cost: productNow()?.costPrice ?? 0 })
  return fc.assert(
    fc.asyncProperty(fc.array(change, { minLength: 1, maxLength: 6 }), async (changes) => {
      const changePapers = async () => {
        for (const { does, place, much } of changes) {
          await does(place, much).catch((error) => {
            // A change that the books refuse is passed over and the next one follows. Any other
            // error fails the run.
            if (!(error instanceof LedgerRefusal)) throw error
          })
        }
      }
      await openBusyShop()
      await changePapers()
      const kept = stand()
      await deleteProducts([productId])
      const deletedAtLast = balances()

      // A fresh shop with the same papers, so that only the order of deletion and changes differs.
      await openBusyShop()
      const deletion = await deleteProducts([productId])
      await changePapers()
      expectNearly(balances(), deletedAtLast)
      await undoDeleteProducts(deletion)
      expectNearly(stand(), kept)
      // The allowance for rounding above would let the stock be wrong by up to 60 pieces, so it is
      // compared exactly here.
      expect(productNow()?.stock).toBe(kept.stock)
      await expectStockToHold()
    }),
    { numRuns: 20 },
  )
})
