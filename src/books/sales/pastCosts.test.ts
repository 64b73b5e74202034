import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { expectStockToHold } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { createCustomerReturn } from './customerReturn'
import { applyCostToPastSales } from './pastCosts'
import { saveInvoice } from './saveInvoice'
import { anInvoiceInput } from './testing/fixtures'

const rice = { productId: 'rice', name: 'أرز', unitPrice: 3_000, costAtSale: undefined }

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
  expect(await applyCostToPastSales('rice', 2_500)).toEqual({ documents: 0, lines: 0, locked: 1 })
})

it('gives counted goods the cost at which they have left their shelf, and what came back of them too', async () => {
  await openTestBusiness()
  const id = await saveProduct({ name: 'سكر', trackStock: true, stock: 20, costPrice: 0 })
  const items = [anInvoiceLine({ ...rice, productId: id, qty: 5 })]
  const walkIn = { customerId: undefined, customerName: '' }
  const sale = await saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
  await saveProduct({ id, name: 'سكر', costPrice: 2_000 })
  const allocations = [{ invoiceId: sale, lineIndex: 0, qty: 2 }]
  const back = (await createCustomerReturn(walkIn, { allocations })) ?? ''
  const bought = [aPurchaseItem({ productId: id, qty: 17, unitCost: 3_000 })]
  await savePurchase(aPurchase({ date: isoDay(), items: bought, goodsTotal: 51_000, total: 51_000 }))

  expect(await applyCostToPastSales(id, 3_000)).toEqual({ documents: 2, lines: 2, locked: 0 })
  expect([sale, back].map(costsOn)).toEqual([[2_000], [2_000]])
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory)).toBe(17 * 2_000 + 17 * 3_000)
  await expectStockToHold()
})

it.each([
  ['no cost', 'rice', 0, 'اكتب تكلفة الصنف أولًا.'],
  ['a product that is gone', 'sugar', 2_000, 'هذا الصنف لم يعد في الأصناف.'],
])('refuses %s', async (_, productId, cost, refusal) => {
  await expect(applyCostToPastSales(productId, cost)).rejects.toThrow(refusal)
})

it('leaves the lines alone that another phone may have changed while this one has no line', async () => {
  await setDatabaseLine({ state: 'unreachable' })
  await expect(applyCostToPastSales('rice', 2_000)).rejects.toThrow('اتصل بالإنترنت')
  await setDatabaseLine({ state: 'reachable' })
})
