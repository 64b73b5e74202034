import { anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { applyCostToPastSales } from './pastCosts'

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
