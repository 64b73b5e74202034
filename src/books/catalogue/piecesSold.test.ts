import { saveClosing } from '@/books/parties/closings'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import * as sales from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { onFoundDifferences } from '@/books/stock/foundDifferences'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { lineQtyText } from '@/core/catalogue/packs'
import { ACCOUNT } from '@/core/money/chart'
import { consolidate } from '@/core/parties/consolidation'
import { aClosing, aCustomer, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { piecesSold } from './piecesSold'
import { laterMoment, saveProduct } from './saveProduct'

const nails = aProduct({
  name: 'مسامير',
  unit: 'علبة',
  stock: 20,
  costPrice: 25_000,
  salePrice: 100,
  createdAt: isoTime(Date.now() - DAY_MS),
  costAnchor: { qty: 20, cost: 25_000 },
})

const BOX = { per: 500, price: 50_000 }

const sell = (qty: number, unitPrice: number, fields = {}) => {
  const line = { productId: nails.id, name: nails.name, qty, unitPrice, costAtSale: 25_000 }
  return sales.saveInvoice(anInvoiceInput({ items: [anInvoiceLine(line)], ...fields }))
}

const countPieces = () =>
  saveProduct({ id: nails.id, name: nails.name, unit: 'حبة', salePrice: 100 }, undefined, {
    unitsInOne: 500,
    pricedPack: BOX,
  })

const soldOn = (id: string) => storedRow('invoices', id)?.items.map(lineQtyText)

afterEach(() => jest.restoreAllMocks())

it('leaves sales of packs, and what came back or is closed, as they are', async () => {
  await openTestBusiness({ catalog: [nails] })
  const closed = await sell(1, 100, { date: '2024-04-07' })
  const pieces = await sell(10, 100, { paymentType: 'cash', initialPaid: 1_000 })
  const packs = await sell(2, 35_000)
  const back = await sell(3, 100)
  const quote = await sell(7, 100, { type: 'quote' })
  const buyer = { customerId: 'customer-1', customerName: 'سالم' }
  await createCustomerReturn(buyer, { allocations: [{ invoiceId: back, lineIndex: 0, qty: 1 }] })
  await seed({ settings: { booksClosedThrough: '2024-04-30' } })
  await countPieces()
  expect([closed, pieces, packs, back, quote].map(soldOn)).toEqual([
    ['1 علبة'],
    ['10 حبة'],
    ['2 علبة'],
    ['3 علبة'],
    ['7 حبة'],
  ])
  expect(productNow()?.stock).toBe((20 - 1 - 2 - 3 + 1) * 500 - 10)
  expect(getData().payments).toMatchObject([{ amount: 1_000, invoiceId: pieces }])
  await expectStockToHold()
})

it('leaves the shelf as somebody has counted it since, and asks nothing', async () => {
  const asked = jest.fn()
  const end = onFoundDifferences(asked)
  await openTestBusiness({ catalog: [nails] })
  await sell(10, 100, { date: isoDay() })
  await laterMoment()
  await saveCount([{ productId: nails.id, counted: 19 }])
  await laterMoment()
  await sell(5, 100, { date: isoDay() })
  expect(piecesSold(productNow() ?? nails, BOX)).toBe(5)
  await countPieces()
  expect(productNow()?.stock).toBe(19 * 500 - 5)
  expect(asked).not.toHaveBeenCalled()
  end()
  await expectStockToHold()
})

it('puts a sale right that a final invoice gathers, which bills as many for the same money', async () => {
  await openTestBusiness({ catalog: [nails], customers: [aCustomer()] })
  const id = await sell(10, 100, { date: isoDay(), discount: { mode: 'percent', value: 7 } })
  await saveClosing(aClosing({ invoiceIds: [id], totalSales: 930, totalPaid: 0 }))
  const billed = () => consolidate(getData().invoices ?? [])
  const before = billed()
  expect(piecesSold(productNow() ?? nails, BOX)).toBe(10)
  await countPieces()
  expect(productNow()?.stock).toBe(9_990)
  expect(billed()).toEqual({
    ...before,
    lines: [{ ...before.lines[0], asSold: { qty: 10, unit: 'حبة', unitPrice: 100 } }],
  })
  await expectStockToHold()
})

it('goes on with the sales that an interruption has left', async () => {
  await openTestBusiness({ catalog: [nails] })
  const ids = [await sell(10, 100), await sell(20, 100)]
  const { plannedInvoice } = sales
  jest
    .spyOn(sales, 'plannedInvoice')
    .mockImplementationOnce(plannedInvoice)
    .mockRejectedValueOnce(new Error('the app was closed'))
  await expect(countPieces()).rejects.toThrow('closed')
  expect(productNow()).toMatchObject({ unit: 'علبة', stock: 20 - 10 - 0.04 })
  await countPieces()
  expect(ids.flatMap(soldOn)).toEqual(['10 حبة', '20 حبة'])
  expect(productNow()).toMatchObject({ unit: 'حبة', stock: 9_970 })
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.cogs)).toBe(1_500)
  await expectStockToHold()
})
