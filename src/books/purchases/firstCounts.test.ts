import { newProducts } from '@/books/catalogue/newProducts'
import { saveProduct } from '@/books/catalogue/saveProduct'
import { applyCostToPastSales } from '@/books/sales/pastCosts'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { savePurchase } from './savePurchase'

const sell = (qty: number, date = isoDay()) =>
  saveInvoice(anInvoiceInput({ date, items: [anInvoiceLine({ productId: 'product', qty })] }))

const bill = (uncounted?: string[]) =>
  savePurchase({
    ...aPurchase({ date: isoDay(), items: [aPurchaseItem({ qty: 100, unitCost: 1_500 })], total: 150_000 }),
    newProducts: newProducts([]),
    uncounted,
  })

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

  // Those of yesterday were the owner's. Once somebody has looked at the shelf, their sale may learn what they cost.
  await saveProduct({ id: 'product', name: 'جزر', stock: 45 })
  await applyCostToPastSales('product', 1_500)
  expect(inTheBooks()).toBe(45 * 1_500)
  await expectStockToHold()
})

it('tells what they cost where nobody is to count them', async () => {
  await sell(30)
  await bill(['product'])
  expect(productNow()).toMatchObject({ trackStock: false, stock: 0, costPrice: 1_500 })
  await expectStockToHold()
})
