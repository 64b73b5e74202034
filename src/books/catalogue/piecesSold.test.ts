/*
 * Changes a product's unit from a box to the 500 pieces in it, in test businesses where sales
 * carry the price of a piece under the name of a box. Goods are sold, returned, counted or billed,
 * the product is saved in pieces, and the checks read the lines, totals, stock and cost of goods
 * that come out. The tests share one product and its box price, but each opens a business of its
 * own. Where the sales are another phone's, they are seeded after the change and the two late
 * steps are called by hand.
 */
import { saveClosing } from '@/books/parties/closings'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import * as sales from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { saveCount } from '@/books/stock/adjustments'
import { onFoundDifferences } from '@/books/stock/foundDifferences'
import { settleCounts } from '@/books/stock/settleCounts'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { lineQtyText } from '@/core/catalogue/packs'
import { ACCOUNT } from '@/core/money/chart'
import { consolidate } from '@/core/parties/consolidation'
import { aClosing, aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { closedPieces, piecesSold, putPiecesSoldLate } from './piecesSold'
import { laterMoment, saveProduct } from './saveProduct'

/**
 * The sale price is that of a piece although the unit is a box, so 10 sold at 100 are booked as 10
 * boxes. A box costs 25,000, which makes a piece 25,000 / 500 = 50.
 */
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

/**
 * The cost on the line is that of a whole box whatever the price, so for pieces it has to come
 * right through the correction.
 */
const sell = (qty: number, unitPrice: number, fields = {}) => {
  const line = { productId: nails.id, name: nails.name, qty, unitPrice, costAtSale: 25_000 }
  return sales.saveInvoice(anInvoiceInput({ items: [anInvoiceLine(line)], ...fields }))
}

/**
 * The price of a box tells the two apart: a line at 100 is of pieces, one at 35,000 of boxes. The
 * sales are corrected within this save and before the goods are counted anew, so a failure there
 * rejects it with the old unit still in place.
 */
const countPieces = () =>
  saveProduct({ id: nails.id, name: nails.name, unit: 'حبة', salePrice: 100 }, undefined, {
    unitsInOne: 500,
    pricedPack: BOX,
  })

const totalOf = ({ qty, unitPrice }: { qty: number; unitPrice: number }) => ({
  subtotal: qty * unitPrice,
  total: qty * unitPrice,
})

const soldOn = (id: string) => storedRow('invoices', id)?.items.map(lineQtyText)

afterEach(() => jest.restoreAllMocks())

it('leaves sales of packs, and what is closed, as they are, and puts what came back right with its sale', async () => {
  await openTestBusiness({ catalog: [nails] })
  // Falls into the period that is closed further down, so it keeps its 4 boxes.
  const closed = await sell(4, 100, { date: '2024-04-07' })
  const date = isoDay()
  const pieces = await sell(10, 100, { date, paymentType: 'cash', initialPaid: 1_000 })
  const packs = await sell(2, 35_000)
  const sold = await sell(3, 100, { date, taxRate: 5 })
  const quote = await sell(7, 100, { type: 'quote' })
  const buyer = { customerId: 'customer-1', customerName: 'سالم' }
  const takeBack = (invoiceId: string, qty: number) =>
    createCustomerReturn(buyer, { allocations: [{ invoiceId, lineIndex: 0, qty }], refundCash: 50 })
  // The first belongs to the sale that gets closed and stays as it is with it. The second belongs
  // to an open sale and is corrected along with that.
  const returns = [await takeBack(closed, 1), await takeBack(sold, 2)]
  await seed({ settings: { booksClosedThrough: '2024-04-30' } })
  const totals = () => getData().invoices?.map(({ id, total }) => [id, total])
  const before = totals()
  expect(closedPieces(nails.id, BOX)).toMatchObject([{ id: returns[0] }, { id: closed }])
  // The quote has moved no stock, the 2 at 35,000 are real boxes, and the closed sale is left out
  // together with its return.
  expect(piecesSold(productNow() ?? nails, BOX)).toBe(10 + 3 - 2)
  await countPieces()
  expect([closed, pieces, packs, sold, quote, ...returns].map((id = '') => soldOn(id))).toEqual([
    ['4 علبة'],
    ['10 حبة'],
    ['2 علبة'],
    ['3 حبة'],
    ['7 حبة'],
    ['1 علبة'],
    ['2 حبة'],
  ])
  expect(totals()).toEqual(before)
  // 15 boxes are 7,500 pieces, and the 11 that were sold singly leave 7,489.
  expect(productNow()?.stock).toBe((20 - 4 + 1 - 2) * 500 - 10 - 3 + 2)
  await expectStockToHold()
})

it('says which invoice refuses, and leaves the unit until that is settled', async () => {
  await openTestBusiness({ catalog: [nails] })
  const id = await sell(10, 100)
  const refusal = new LedgerRefusal('احذف الفاتورة النهائية أولًا.')
  jest.spyOn(sales, 'plannedInvoice').mockRejectedValueOnce(refusal)
  const { number } = storedRow('invoices', id) ?? {}
  await expect(countPieces()).rejects.toThrow(
    `الفاتورة ${number} مع الوحدة، ولا يمكن ذلك الآن. ${refusal.message}`,
  )
  expect(productNow()).toMatchObject({ unit: 'علبة', stock: 10 })
  // The refusal was mocked for one call, so this time the sale is corrected: 20 * 500 - 10 =
  // 9,990.
  await countPieces()
  expect(productNow()).toMatchObject({ unit: 'حبة', stock: 9_990 })
})

it('reads what a phone has sold that had not heard of the new unit', async () => {
  await openTestBusiness({ catalog: [nails] })
  await countPieces()
  const createdAt = isoTime()
  const date = isoDay()
  const stock = productNow()?.stock ?? 0
  const late = [
    { id: 'pieces', qty: 10, unitPrice: 100 },
    { id: 'packs', qty: 2, unitPrice: 45_000 },
  ]
  // Both lines still name the box, and their moves take 10 and 2 from a stock that is in pieces by
  // now. The catalogue row is therefore seeded 12 lower.
  await seed({
    invoices: late.map(({ id, ...sold }) => {
      const line = { productId: nails.id, name: nails.name, unit: 'علبة', costAtSale: 25_000, ...sold }
      return anInvoice({ id, date, createdAt, items: [anInvoiceLine(line)], ...totalOf(sold) })
    }),
    stockMoves: late.map(({ id, qty }) =>
      aStockMove({
        id: `${id}-0`,
        invoiceId: id,
        productId: nails.id,
        date,
        createdAt,
        qty: -qty,
        unitCost: 25_000,
        reason: 'sale',
        device: 'other',
        offline: true,
      }),
    ),
    catalog: [{ ...nails, ...productNow(), stock: stock - 12 }],
  })
  // Has to come first, as putPiecesSoldLate looks only at moves whose id has the ending of settled
  // ones.
  await settleCounts()
  await putPiecesSoldLate()
  expect(['pieces', 'packs'].map(soldOn)).toEqual([['10 حبة'], ['2 علبة']])
  expect(productNow()?.stock).toBe(18 * 500 - 10)
  // Two boxes at 25,000 and ten pieces at 50.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.cogs)).toBe(50_500)
})

it('leaves the shelf as somebody has counted it since, and asks nothing', async () => {
  const asked = jest.fn()
  const end = onFoundDifferences(asked)
  await openTestBusiness({ catalog: [nails] })
  await sell(10, 100, { date: isoDay() })
  // The count must fall between the two sales in time, since what was sold before it is already
  // missing from the 19 that were found.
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

it('counts pieces of a late sale that was only typed once the shelf had been counted', async () => {
  await openTestBusiness({ catalog: [nails] })
  await saveCount([{ productId: nails.id, counted: 18 }])
  await laterMoment()
  // Dated the day before the count but typed after it. The count cannot have allowed for it, so
  // its 10 pieces still come off.
  await sell(10, 100, { date: isoDay(Date.now() - DAY_MS) })
  expect(piecesSold(productNow() ?? nails, BOX)).toBe(10)
  await countPieces()
  expect(productNow()?.stock).toBe(18 * 500 - 10)
})

it('puts a sale right that a final invoice gathers, which bills as many for the same money', async () => {
  await openTestBusiness({ catalog: [nails], customers: [aCustomer()] })
  const id = await sell(10, 100, { date: isoDay(), discount: { mode: 'percent', value: 7 } })
  // 10 * 100 less 7 percent is 930.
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

it('puts two sales right whose goods came back together, within a final invoice', async () => {
  const salem = aCustomer()
  await openTestBusiness({ catalog: [nails], customers: [salem] })
  const buyer = { customerId: salem.id, customerName: salem.name }
  const sold = [await sell(10, 100, buyer), await sell(5, 120, buyer)]
  // One return holds 2 at 100 and 2 at 120, which makes 440. It is reached once for each sale, and
  // only the line of that sale changes then.
  const allocations = sold.map((invoiceId) => ({ invoiceId, lineIndex: 0, qty: 2 }))
  const back = (await createCustomerReturn(buyer, { allocations })) ?? ''
  await saveClosing(aClosing({ invoiceIds: [...sold, back] }))
  await countPieces()
  expect([...sold, back].map(soldOn)).toEqual([['10 حبة'], ['5 حبة'], ['2 حبة', '2 حبة']])
  expect(storedRow('invoices', back)?.total).toBe(440)
  expect(productNow()?.stock).toBe(10_000 - 15 + 4)
})

it('goes on with the sales that an interruption has left', async () => {
  await openTestBusiness({ catalog: [nails] })
  const ids = [await sell(10, 100), await sell(20, 100)]
  // Taken before the spy is in place, as the name would give the mock itself afterwards.
  const { plannedInvoice } = sales
  jest
    .spyOn(sales, 'plannedInvoice')
    .mockImplementationOnce(plannedInvoice)
    .mockRejectedValueOnce(new Error('the app was closed'))
  await expect(countPieces()).rejects.toThrow('closed')
  // The later sale went first: its 20 pieces are 20 / 500 = 0.04 of a box, while the other still
  // counts as 10 boxes.
  expect(productNow()).toMatchObject({ unit: 'علبة', stock: 20 - 10 - 0.04 })
  await countPieces()
  expect(ids.flatMap(soldOn)).toEqual(['10 حبة', '20 حبة'])
  expect(productNow()).toMatchObject({ unit: 'حبة', stock: 9_970 })
  // All 30 pieces at 50, so the sale that was done before the interruption has not been divided
  // again.
  expect(balancesOf(journalOfLedger(getData())).get(ACCOUNT.cogs)).toBe(1_500)
  await expectStockToHold()
})
