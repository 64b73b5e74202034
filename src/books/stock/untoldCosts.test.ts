/*
 * Drives purchases, sales and merges through a test business until the inventory account and the
 * worth of the shelf part, then checks what putLateSoldCosts books for the difference. The account
 * balance is compared with stockValue, and the booked moves are found by their untoldCost.
 * Date.now is mocked, so that days can pass between a merge, the correction of a bill and the
 * closing of the books.
 */
import { mergeProducts } from '@/books/catalogue/merge/mergeProducts'
import { undoMergeOf } from '@/books/catalogue/merge/unmergeProducts'
import { closeBooks } from '@/books/frame/periodLock'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem, aStockMove } from '@/core/stock/testing/fixtures'
import { addDays, DAY_MS, isoDay, isoTime } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed } from '@/store/testing/testBusiness'
import { productNow } from '@/store/views/kept/products'
import { movesWhere } from './postMoves'
import { putLateSoldCosts } from './soldCosts'
import { expectStockToHold } from './testing/laws'

/**
 * Kept before the mock goes in: passDays would otherwise call itself through Date.now.
 */
const clock = Date.now
let tick = 0
/**
 * Days count from the real time and not from the last call, so 18 after 16 means two days later.
 * The tick pushes successive readings 10 ms apart.
 */
const passDays = (days: number) =>
  jest.spyOn(Date, 'now').mockImplementation(() => clock() + days * DAY_MS + 10 * ++tick)

beforeEach(() => passDays(0))
afterEach(() => jest.restoreAllMocks())

/**
 * The bill takes its id from the product asked for, so buying the same one twice replaces the
 * first bill. If that product is gone, the goods go to 'kept'.
 */
function buy(id: string, qty: number, unitCost: number) {
  const items = [aPurchaseItem({ productId: productNow(id) ? id : 'kept', qty, unitCost })]
  return savePurchase(aPurchase({ id: `bill of ${id}`, date: isoDay(), items, goodsTotal: qty * unitCost }))
}

function sell(productId: string, qty: number) {
  const items = [anInvoiceLine({ productId, qty, costAtSale: productNow(productId)?.costPrice })]
  return saveInvoice(anInvoiceInput({ customerId: undefined, customerName: '', date: isoDay(), items }))
}

const inBooks = () => balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
const untold = () => movesWhere((move) => move.untoldCost !== undefined)

/** What was sold before a merge keeps the cost of its own product, also where that turns out to have been mistyped. */
async function correctBillOfMerged() {
  const none = { stock: 0, costPrice: 0 }
  await openTestBusiness({ catalog: ['kept', 'dropped'].map((id) => aProduct({ id, ...none })) })
  await buy('kept', 20, 2_500)
  await buy('dropped', 10, 35_000)
  await sell('dropped', 4)
  await mergeProducts('kept', 'dropped')
  // Until then, the merge has to be taken back first.
  passDays(16)
  // The same bill again, now 35,000 in place of 350,000. Its line names 'kept', since the merge
  // took 'dropped' away.
  await buy('dropped', 10, 3_500)
}

it('books once what a shelf and the books differ by, and takes it back when they agree', async () => {
  await correctBillOfMerged()
  // Bought for 50,000 and 35,000, while the 4 sold keep 35,000 each: 85,000 less 140,000 leaves
  // -55,000 with goods still on the shelf.
  expect(inBooks()).toBeLessThan(0)
  await putLateSoldCosts()
  expect(inBooks()).toBe(stockValue(getData().catalog))
  const booked = untold()
  expect(booked).toHaveLength(1)
  await putLateSoldCosts()
  expect(untold()).toEqual(booked)

  await undoMergeOf('dropped')
  // 'dropped' exists again, so the corrected bill and the sale meet in one product and the booked
  // move has to go.
  await buy('dropped', 10, 3_500)
  await putLateSoldCosts()
  expect(untold()).toEqual([])
  await expectStockToHold()
})

it('leaves what was booked in a closed period, and books what differs since on an open day', async () => {
  await correctBillOfMerged()
  await putLateSoldCosts()
  const closed = untold()
  await closeBooks(isoDay(), [])
  passDays(18)
  await putLateSoldCosts()
  expect(untold()).toEqual(closed)

  const kept = productNow('kept') ?? aProduct()
  const found = { date: isoDay(), createdAt: isoTime(), offline: true } as const
  // One more piece on the shelf that the books know no cost of: they fall short by one costPrice,
  // hence the negative untoldCost below.
  await seed({
    stockMoves: [aStockMove({ ...found, productId: 'kept' })],
    catalog: [{ ...kept, stock: kept.stock + 1 }],
  })
  await putLateSoldCosts()
  expect(untold()).toHaveLength(2)
  expect(untold()).toEqual(
    expect.arrayContaining([
      ...closed,
      expect.objectContaining({ date: isoDay(), untoldCost: -Math.round(kept.costPrice) }),
    ]),
  )
})

it('passes by what averages are rounded by', async () => {
  await openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
  // A piece costs 333.33…, which a rounded average cannot hold. What that leaves after 24 sales is
  // below ROUNDED_OFF and counts as no difference.
  const items = [aPurchaseItem({ qty: 240, unitCost: 80_000 / 240 })]
  await savePurchase(aPurchase({ date: addDays(isoDay(), -1), items, goodsTotal: 80_000 }))
  for (let sold = 0; sold < 24; sold++) await sell('product', 1)
  await putLateSoldCosts()
  expect(untold()).toEqual([])
})
