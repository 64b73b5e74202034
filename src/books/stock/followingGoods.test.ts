import { savePurchase } from '@/books/purchases/savePurchase'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { exchangeAtTill } from '@/books/till/exchangeAtTill'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import * as freshness from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold, productNow } from './testing/laws'

const productId = 'product'
const walkIn = { customerId: undefined, customerName: '' }

const bill = (unitCost: number) => {
  const items = [aPurchaseItem({ qty: 10, unitCost, landedUnitCost: unitCost })]
  return savePurchase(aPurchase({ items, goodsTotal: 10 * unitCost }))
}

const sell = (qty: number) => {
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow()?.costPrice })]
  return saveInvoice(anInvoiceInput({ ...walkIn, date: isoDay(), items }))
}

const giveBack = async (invoiceId: string) =>
  (await createCustomerReturn(walkIn, { allocations: [{ invoiceId, lineIndex: 0, qty: 1 }] })) ?? ''

const costOf = (id: string) => storedRow('invoices', id)?.items[0]?.costAtSale

beforeEach(open)

function open() {
  return openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
}

function books() {
  return { balances: balancesOf(journalOfLedger(getData())), shelf: stockValue(getData().catalog) }
}

it.each([
  {
    what: 'a sale of which a piece came back',
    work: async () => void (await giveBack(await sell(2))),
    left: 6,
  },
  {
    what: 'a sale of which a piece was exchanged',
    work: async () => {
      const out = [{ productId, qty: 1, unitPrice: 10_000 }]
      const back = [{ lineIndex: 0, qty: 1 }]
      await exchangeAtTill({ saleId: await sell(2), back, out, method: 'cash' })
    },
    left: 5,
  },
])('leaves $what as if the bill had been right from the start', async ({ work, left }) => {
  const booksAfter = async (...costs: readonly [number, ...number[]]) => {
    await open()
    const [first, ...corrected] = costs
    await bill(first)
    await work()
    await sell(3)
    for (const cost of corrected) await bill(cost)
    const then = books()
    await sell(left)
    await expectStockToHold()
    return [then, books()]
  }
  const right = await booksAfter(10_000)
  expect(await booksAfter(100_000, 10_000)).toEqual(right)
  expect(await booksAfter(10_000, 100_000, 10_000)).toEqual(right)
})

it('leaves a sale and what came back of it at one cost where the bill is corrected without a line', async () => {
  await bill(100_000)
  const sale = await sell(2)
  const back = await giveBack(sale)
  jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
  await bill(10_000)
  jest.restoreAllMocks()
  await putLateSoldCosts()
  expect([costOf(sale), costOf(back)]).toEqual([100_000, 100_000])
})
