/*
 * Gives sold lines without a cost the one that became known after the sale, and checks which lines
 * take it, at what amount, and that inventory in the books still matches the shelf. The first
 * tests work on seeded rice documents around the end of a closed period. The later ones build
 * their history through real sales, purchases and returns, because the cost then comes from the
 * shelf and not from the amount that was typed. In the table of histories, live makes the history
 * and applies the cost, and putLateSoldCosts runs before the lines are read.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { putLateSoldCosts } from '@/books/stock/soldCosts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { createCustomerReturn } from './customerReturn'
import { applyCostToPastSales } from './pastCosts'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'

const rice = { productId: 'rice', name: 'أرز', unitPrice: 3_000, costAtSale: undefined }

// The closed sale is dated on the very day through which the books are closed, so that day counts
// as closed. The other sale has one line with a cost and one without, and the return has one
// without.
beforeEach(() =>
  openTestBusiness({
    settings: { booksClosedThrough: '2024-04-30' },
    catalog: [aProduct({ id: 'rice', name: 'أرز' })],
    invoices: [
      anInvoice({ id: 'closed', date: '2024-04-30', items: [anInvoiceLine(rice)] }),
      anInvoice({
        id: 'sale',
        date: '2024-05-01',
        items: [anInvoiceLine({ ...rice, costAtSale: 1_000 }), anInvoiceLine(rice)],
      }),
      anInvoice({ id: 'back', type: 'return', date: '2024-05-02', items: [anInvoiceLine(rice)] }),
    ],
  }),
)

const costsOn = (id: string) => storedRow('invoices', id)?.items.map(({ costAtSale }) => costAtSale)

it('gives the cost to the sold lines that have none, outside the closed period', async () => {
  expect(await applyCostToPastSales('rice', 2_000)).toEqual({ documents: 2, lines: 2, locked: 1 })
  expect([costsOn('closed'), costsOn('sale'), costsOn('back')]).toEqual([
    [undefined],
    [1_000, 2_000],
    [2_000],
  ])
  // Nothing open is left to fill, so the call ends before it writes anything. The closed line is
  // still counted as locked.
  expect(await applyCostToPastSales('rice', 2_500)).toEqual({ documents: 0, lines: 0, locked: 1 })
})

it('gives counted goods the cost at which they have left their shelf, and what came back of them too', async () => {
  await openTestBusiness()
  // Counted goods without a cost: the 5 sold below leave the shelf before any cost is known.
  const id = await saveProduct({ name: 'سكر', trackStock: true, stock: 20, costPrice: 0 })
  const items = [anInvoiceLine({ ...rice, productId: id, qty: 5 })]
  const walkIn = { customerId: undefined, customerName: '' }
  const sale = await saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
  // The cost arrives after the sale. It is this 2,000 that the 5 sold and the 2 returned must
  // take.
  await saveProduct({ id, name: 'سكر', costPrice: 2_000 })
  const allocations = [{ invoiceId: sale, lineIndex: 0, qty: 2 }]
  const back = (await createCustomerReturn(walkIn, { allocations })) ?? ''
  const bought = [aPurchaseItem({ productId: id, qty: 17, unitCost: 3_000 })]
  await savePurchase(aPurchase({ date: isoDay(), items: bought, goodsTotal: 51_000, total: 51_000 }))

  // The 3,000 passed in gives way to the 2,000 of the shelf. Both lines still count as filled,
  // since the result is taken from the plan before the shelf costs are put in.
  expect(await applyCostToPastSales(id, 3_000)).toEqual({ documents: 2, lines: 2, locked: 0 })
  expect([sale, back].map(costsOn)).toEqual([[2_000], [2_000]])
  // 20 - 5 + 2 = 17 at the old cost and 17 bought at 3,000, together 85,000. Sold lines at 3,000
  // would leave a different sum.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(17 * 2_000 + 17 * 3_000)
  await expectStockToHold()
})

describe('a cost that past sales were given', () => {
  const pills = { id: 'pills', name: 'أقراص' }

  const sell = (id: string, qty: number) => {
    const items = [anInvoiceLine({ ...rice, productId: 'pills', qty })]
    return saveInvoice(anInvoiceInput({ id, customerId: undefined, customerName: '', date: isoDay(), items }))
  }

  const buy = (id: string, qty: number, unitCost: number, date = isoDay()) => {
    const items = [aPurchaseItem({ productId: 'pills', qty, unitCost })]
    return savePurchase(aPurchase({ id, date, items, goodsTotal: qty * unitCost }))
  }

  // Passes the product's present cost price, as it stands after the purchases.
  const apply = () => applyCostToPastSales('pills', productNow('pills')?.costPrice ?? 0)

  beforeEach(async () => {
    // Kept before the spy replaces it: the mock calls the real clock, and through Date.now it
    // would call itself without end.
    const clock = Date.now
    let tick = 0
    // Nothing happens twice in one moment.
    jest.spyOn(Date, 'now').mockImplementation(() => clock() + 10 * ++tick)
    await openTestBusiness()
    await saveProduct({ ...pills, trackStock: true, stock: 20 })
    await sell('one', 2)
    await sell('two', 3)
  })
  afterEach(() => jest.restoreAllMocks())

  it.each([
    {
      what: 'stays where a box seems to cost what a piece had, until its bill was corrected',
      // Both versions of the bill come to 36,000, first as 6 × 6,000 and then as 180 × 200. The
      // lines were sold before pieces were counted, so their cost is that of a box, 30 × 200 =
      // 6,000.
      async live() {
        const countedBy = { unit: 'علبة', per: 30 }
        await saveProduct({ ...pills, unit: 'حبة', packs: [countedBy] }, undefined, { countedBy })
        await buy('bill', 6, 6_000)
        await buy('bill', 6 * 30, 200)
        await apply()
      },
      costs: [6_000, 6_000],
    },
    {
      what: 'stays once the average has changed with the quantity of an old sale',
      // The 15 left without a cost take that of the first bill: 25 at 8,000 and 25 at 9,000
      // average 8,500. Raising the old sale from 2 to 4 would make it 23 at 8,000, about 8,521,
      // but the lines keep what they were given.
      async live() {
        await buy('first', 10, 8_000)
        await buy('second', 25, 9_000)
        await apply()
        const { items = [], ...sale } = storedRow('invoices', 'one') ?? anInvoice()
        await saveInvoice({ ...sale, items: items.map((line) => ({ ...line, qty: 4 })) })
      },
      costs: [8_500, 8_500],
    },
    {
      what: 'gives way to that of a bill from before them',
      // Yesterday's bill comes before today's sales, so its 5,000 replaces the 8,000 that had been
      // applied.
      async live() {
        await buy('bill', 10, 8_000)
        await apply()
        await buy('older', 10, 5_000, addDays(isoDay(), -1))
      },
      costs: [5_000, 5_000],
    },
  ])('$what', async ({ live, costs }) => {
    await live()
    await putLateSoldCosts()
    expect(['one', 'two'].flatMap(costsOn)).toEqual(costs)
    const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
    // The average is rounded.
    expect(Math.abs(stockValue(getData().catalog) - inBooks)).toBeLessThan(1)
    await expectStockToHold()
  })
})

// The missing product is tried with a valid cost and the missing cost with a known product, so
// neither refusal can stand in for the other.
it.each([
  ['no cost', 'rice', 0, 'اكتب تكلفة الصنف أولًا.'],
  ['a product that is gone', 'sugar', 2_000, 'هذا الصنف لم يعد في الأصناف.'],
])('refuses %s', async (_, productId, cost, refusal) => {
  await expect(applyCostToPastSales(productId, cost)).rejects.toThrow(refusal)
})

// The seeded rice has lines to fill, and the same call succeeds in the first test: the refusal
// comes from the lost connection alone.
it('leaves the lines alone that another phone may have changed while this one has no line', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  await expect(applyCostToPastSales('rice', 2_000)).rejects.toThrow('اتصل بالإنترنت')
  await setDatabaseLine({ state: 'reachable' })
})
