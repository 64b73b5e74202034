import { newProducts } from '@/books/catalogue/newProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import * as followUps from '@/books/frame/followUps'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { deleteInvoice } from '@/books/sales/deleteInvoice'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { deleteProduction, saveProduction } from '@/books/stock/production'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { newImportMark } from '@/core/records/marks'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aRecipe } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { deletePurchase } from './deletePurchase'
import { savePurchase } from './savePurchase'

const walkIn = { customerId: undefined, customerName: '' }

const sell = (qty: number, date = isoDay(), costAtSale?: number) =>
  saveInvoice(
    anInvoiceInput({ ...walkIn, date, items: [anInvoiceLine({ productId: 'product', qty, costAtSale })] }),
  )

const billOf = (date: string, id?: string) => ({
  ...aPurchase({ date, items: [aPurchaseItem({ qty: 100, unitCost: 1_500 })], total: 150_000 }),
  id,
  newProducts: newProducts([]),
})

const bill = (uncounted?: string[]) => savePurchase({ ...billOf(isoDay()), uncounted })

const costOn = (saleId: string) => storedRow('invoices', saleId)?.items[0]?.costAtSale

const inTheBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)

// As it was typed on a sale.
beforeEach(() => openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0 })] }))

it('counts goods that were only typed on sales from their first bill on, less what was sold of them since', async () => {
  const earlier = await sell(20, addDays(isoDay(), -1))
  const sales = [await sell(30)]
  await bill()
  expect(productNow()).toMatchObject({ trackStock: true, stock: 70, costPrice: 1_500 })
  sales.push(await sell(10))
  expect([earlier, ...sales].map(costOn)).toEqual([undefined, 1_500, 1_500])
  expect(inTheBooks()).toBe(60 * 1_500)
  await expectStockToHold()
})

describe('the stock account is the worth of the shelf', () => {
  const steps = {
    sell: () => sell(20, isoDay(), productNow()?.costPrice),
    bill: () => bill(),
    count: () => saveCount([{ productId: 'product', counted: 45 }]),
    'type a quantity': () => saveProduct({ id: 'product', name: 'جزر', trackStock: true, stock: 50 }),
    'type a cost': () => saveProduct({ id: 'product', name: 'جزر', costPrice: 2_000 }),
    'tell the sales': () => applyCostToPastSales('product', productNow()?.costPrice ?? 0),
    'delete a sale': () => deleteInvoice('earlier'),
    'put it back': async () => restoreTrash(await storedTrash()),
  }

  // The sale of yesterday, which has no cost, was of other goods than the bill of today.
  it.each<{ does: (keyof typeof steps)[] }>([
    { does: ['bill', 'count', 'tell the sales', 'delete a sale', 'put it back'] },
    { does: ['bill', 'tell the sales', 'type a quantity', 'type a cost', 'count'] },
    { does: ['bill', 'delete a sale', 'put it back', 'type a cost', 'tell the sales', 'delete a sale'] },
    { does: ['type a quantity', 'sell', 'bill', 'tell the sales', 'count'] },
    { does: ['type a quantity', 'sell', 'bill', 'type a cost', 'tell the sales', 'delete a sale'] },
  ])('after each step: $does', async ({ does }) => {
    const items = [anInvoiceLine({ productId: 'product', qty: 20 })]
    await saveInvoice(anInvoiceInput({ ...walkIn, id: 'earlier', date: addDays(isoDay(), -1), items }))
    for (const step of does) {
      // What happens within one millisecond has no order.
      await new Promise((resolve) => setTimeout(resolve, 2))
      await steps[step]()
      // The average is rounded.
      expect(Math.abs(stockValue(getData().catalog) - (inTheBooks() ?? 0))).toBeLessThan(100)
    }
    await expectStockToHold()
  })
})

it.each([
  { what: 'a sale', isReturn: false },
  { what: 'a return', isReturn: true },
])('counts $what that lay in the trash when the first bill was typed', async ({ isReturn }) => {
  const saleId = await sell(30)
  const allocations = [{ invoiceId: saleId, lineIndex: 0, qty: 10 }]
  const returnId = isReturn && (await createCustomerReturn(walkIn, { allocations }))
  await deleteInvoice(returnId || saleId)
  await bill()
  await restoreTrash(await storedTrash())
  const left = isReturn ? 80 : 70
  expect(productNow()?.stock).toBe(left)
  expect(inTheBooks()).toBe(left * 1_500)
  await expectStockToHold()
})

it('has neither cost nor gain by a sale that had come back when the first bill was typed', async () => {
  const yesterday = addDays(isoDay(), -1)
  const saleId = await sell(10, yesterday)
  await createCustomerReturn(walkIn, { allocations: [{ invoiceId: saleId, lineIndex: 0, qty: 10 }] })
  await savePurchase(billOf(yesterday))
  const balances = balancesOf(journalOfLedger(getData()))
  const accounts = [ACCOUNT.inventory, ACCOUNT.cogs, ACCOUNT.inventoryLoss, ACCOUNT.openingEquity]
  expect(accounts.map((account) => balances.get(account) ?? 0)).toEqual([150_000, 0, 0, 0])
  await expectStockToHold()
})

it('counts what dishes have taken that day', async () => {
  await seed({ catalog: [aProduct({ id: 'juice', trackStock: false, recipe: aRecipe({ product: 0.2 }) })] })
  const items = [anInvoiceLine({ productId: 'juice', qty: 10 })]
  const saleId = await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  await bill()
  expect([productNow()?.stock, costOn(saleId)]).toEqual([98, 300])
  expect(inTheBooks()).toBe(98 * 1_500)
  await expectStockToHold()
})

it('counts what was baked of them that day, and lets the bread and its sales follow their cost', async () => {
  const yeast = aProduct({ id: 'yeast', stock: 100, costPrice: 1_000 })
  const recipe = aRecipe({ product: 0.5, yeast: 0.1 })
  await seed({ catalog: [yeast, aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe })] })
  const bake = (date?: string) => saveProduction({ productId: 'bread', qty: 10, date })
  const figures = () => [productNow()?.stock, productNow('bread')?.costPrice, costOn(saleId)]
  // Those of yesterday were of other flour, and half of the bread is theirs.
  await bake(addDays(isoDay(), -1))
  const run = await bake()
  const items = [anInvoiceLine({ productId: 'bread', qty: 4, costAtSale: 100 })]
  const saleId = await saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
  const purchaseId = await bill()
  expect(figures()).toEqual([95, 475, 475])
  expect(inTheBooks()).toBe(stockValue(getData().catalog))

  await deletePurchase(purchaseId)
  expect(figures()).toEqual([-5, 475, 475])
  expect(inTheBooks()).toBe(stockValue(getData().catalog))
  await restoreTrash(await storedTrash())
  expect(figures()).toEqual([95, 475, 475])
  await deleteProduction(run)
  expect(productNow()?.stock).toBe(100)
  await expectStockToHold()
})

it('knows how much was baked before the bread was counted in another unit', async () => {
  await seed({
    catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 0.5 }) })],
  })
  await saveProduction({ productId: 'bread', qty: 24 })
  await saveProduct({ id: 'bread', name: 'خبز', unit: 'كرتونة' }, undefined, { unitsInOne: 1 / 12 })
  await bill()
  expect([productNow()?.stock, productNow('bread')]).toMatchObject([88, { stock: 2, costPrice: 9_000 }])
})

describe('a shelf begins with the oldest of its bills', () => {
  const daysAgo = (days: number) => addDays(isoDay(), -days)

  // Yesterday, 20 were sold and 5 baked.
  it.each([
    {
      what: 'the first is put right to an earlier day',
      typed: [
        { id: 'a', ago: 0 },
        { id: 'a', ago: 2 },
      ],
      left: 75,
    },
    {
      what: 'an older one is typed later',
      typed: [
        { id: 'a', ago: 0 },
        { id: 'b', ago: 2 },
      ],
      left: 175,
    },
    {
      what: 'the first is put right to a later day',
      typed: [
        { id: 'a', ago: 2 },
        { id: 'a', ago: 0 },
      ],
      left: 100,
    },
    {
      what: 'another stays where the first was',
      typed: [
        { id: 'a', ago: 2 },
        { id: 'b', ago: 2 },
        { id: 'a', ago: 0 },
      ],
      left: 175,
    },
  ])('where $what', async ({ typed, left }) => {
    await seed({
      catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 0.5 }) })],
    })
    const saleId = await sell(20, daysAgo(1))
    await saveProduction({ productId: 'bread', qty: 10, date: daysAgo(1) })
    for (const { id, ago } of typed) await savePurchase(billOf(daysAgo(ago), id))
    const isTaken = left % 100 > 0
    expect([productNow()?.stock, costOn(saleId) ?? 0, productNow('bread')?.costPrice]).toEqual(
      isTaken ? [left, 1_500, 750] : [left, 0, 0],
    )
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })

  it('where that is deleted, until it is put back', async () => {
    await seed({
      catalog: [aProduct({ id: 'bread', stock: 0, costPrice: 0, recipe: aRecipe({ product: 0.5 }) })],
    })
    const sales = [await sell(20, daysAgo(1)), await sell(10)]
    await saveProduction({ productId: 'bread', qty: 10, date: daysAgo(1) })
    await savePurchase(billOf(daysAgo(2), 'a'))
    await savePurchase(billOf(isoDay(), 'b'))
    const figures = () => [productNow()?.stock, ...sales.map(costOn), productNow('bread')?.costPrice]
    expect(figures()).toEqual([165, 1_500, 1_500, 750])

    await deletePurchase('a')
    expect(figures()).toEqual([90, 0, 1_500, 0])
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await restoreTrash(await storedTrash())
    expect(figures()).toEqual([165, 1_500, 1_500, 750])
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })

  it('from the next start on, where the app was shut down right after an older one was saved', async () => {
    const saleId = await sell(20, daysAgo(1))
    await savePurchase(billOf(isoDay(), 'a'))
    const following = jest.spyOn(followUps, 'followUpsOf').mockReturnValue([])
    await savePurchase(billOf(daysAgo(2), 'b'))
    following.mockRestore()

    await settleCounts()
    expect([productNow()?.stock, costOn(saleId)]).toEqual([180, 1_500])
    expect(inTheBooks()).toBe(stockValue(getData().catalog))
    await expectStockToHold()
  })

  it('but not before somebody has counted it', async () => {
    await sell(20, daysAgo(1))
    await savePurchase(billOf(isoDay(), 'a'))
    await saveCount([{ productId: 'product', counted: 90 }])
    await savePurchase(billOf(daysAgo(2), 'a'))
    expect(productNow()?.stock).toBe(90)
    expect(inTheBooks()).toBe(90 * 1_500)
    await expectStockToHold()
  })

  it('also with papers from before it that were edited since', async () => {
    const listed = { imported: newImportMark('قائمة'), costPrice: 1_000 }
    await openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, ...listed })] })
    const saleId = await sell(20, daysAgo(1), 1_000)
    await savePurchase(billOf(isoDay(), 'a'))
    await deleteInvoice(saleId)
    await savePurchase(billOf(daysAgo(2), 'a'))
    expect(inTheBooks()).toBe(100 * 1_500)
    await restoreTrash(await storedTrash())
    expect([productNow()?.stock, inTheBooks()]).toEqual([80, 80 * 1_500])
    await expectStockToHold()
  })
})

it('leaves out what was sold while somebody had stopped counting', async () => {
  await bill()
  await saveProduct({ id: 'product', name: 'جزر', trackStock: false })
  await sell(20)
  await saveProduct({ id: 'product', name: 'جزر', trackStock: true })
  await settleCounts()
  expect(productNow()?.stock).toBe(100)
  await expectStockToHold()
})

it('counts devices by their numbers alone', async () => {
  await seed({ catalog: [aProduct({ trackStock: false, stock: 0, costPrice: 0, serialized: true })] })
  await sell(1)
  const entries = ['SN01', 'SN02'].map((serial) => ({ serial }))
  const items = [aPurchaseItem({ qty: 2, unitCost: 1_500 })]
  await savePurchase({
    ...aPurchase({ date: isoDay(), items }),
    newProducts: newProducts([]),
    received: [{ productId: 'product', entries }],
  })
  expect(productNow()?.stock).toBe(2)
})

it('tells what they cost where nobody is to count them', async () => {
  await sell(30)
  await bill(['product'])
  expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: 1_500 })
  await expectStockToHold()
})

describe('goods from a price list that says what they cost', () => {
  const listed = { imported: newImportMark('قائمة'), costPrice: 1_000 }

  beforeEach(() => openTestBusiness({ catalog: [aProduct({ trackStock: false, stock: 0, ...listed })] }))

  it('are counted from their first bill on, too', async () => {
    const sales = [await sell(20, addDays(isoDay(), -1), 1_000), await sell(30, isoDay(), 1_000)]
    await bill()
    expect(productNow()).toMatchObject({ trackStock: true, stock: 70, costPrice: 1_500 })
    expect(sales.map(costOn)).toEqual([1_000, 1_500])
    await expectStockToHold()
    await saveProduct({ id: 'product', name: 'جزر', stock: 45 })
    expect(inTheBooks()).toBe(45 * 1_500)
    await expectStockToHold()
  })

  it('stay uncounted once somebody has said so', async () => {
    await bill(['product'])
    await bill()
    expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: 1_500 })
    await saveProduct({ id: 'product', name: 'جزر', trackStock: true, stock: 5 })
    await saveProduct({ id: 'product', name: 'جزر', trackStock: false })
    await bill()
    expect(productNow()?.trackStock).toBe(false)
    await expectStockToHold()
  })
})
