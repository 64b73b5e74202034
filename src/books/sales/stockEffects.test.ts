/*
 * Checks that the average cost of one product and the value of its stock come out right when
 * sales, returns and purchases are saved, edited, deleted and restored. Each test buys goods for
 * an empty shelf, sells some and compares the cost, the shelf and the inventory account with
 * figures worked out by hand. The average depends on the order of these events, so the steps of a
 * test cannot be swapped.
 */
import { saveProduct } from '@/books/catalogue/saveProduct'
import { savePurchase } from '@/books/purchases/savePurchase'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { expectStockToHold, productNow } from '@/books/stock/testing/laws'
import { runBulkDelete } from '@/books/trash/bulkDelete'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { stockValue } from '@/core/reports/stockFigures'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import * as freshness from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { createCustomerReturn } from './customerReturn'
import { deleteInvoice, restoreInvoice } from './deleteInvoice'
import { saveInvoice } from './saveInvoice'

const today = isoDay()

const buy = (id: string, qty: number, unitCost: number) =>
  savePurchase(
    aPurchase({ id, date: today, items: [aPurchaseItem({ qty, unitCost })], goodsTotal: qty * unitCost }),
  )

/**
 * The cost is read when this is called, not when the sale is saved, so a sale built before a
 * purchase carries the older cost.
 */
const sale = (qty: number, fields = {}) =>
  anInvoiceInput({
    customerId: undefined,
    customerName: '',
    date: today,
    items: [anInvoiceLine({ productId: 'product', qty, costAtSale: productNow()?.costPrice })],
    ...fields,
  })

/** The cost of a unit, and what the shelf is worth by it and by the books. */
function worth() {
  // The shelf is worked out from the catalogue and this from the journal of the whole ledger, so
  // equal figures show that the two agree.
  const inBooks = balancesOf(journalOfLedger(getData())).get(ACCOUNT.inventory) ?? 0
  return { cost: productNow()?.costPrice, shelf: stockValue(getData().catalog), inBooks }
}

/**
 * Saving under the stored id makes it an edit. Each line takes the new quantity and keeps its
 * stored costAtSale.
 */
const edit = (id: string, qty: number) => {
  const stored = storedRow('invoices', id)
  const items = stored?.items.map((line) => ({ ...line, qty })) ?? []
  return saveInvoice(sale(qty, { id, date: stored?.date, items }))
}

beforeEach(() => {
  // What is written in one and the same instant has no order.
  let now = Date.now()
  jest.spyOn(Date, 'now').mockImplementation(() => ++now)
  return openTestBusiness({ catalog: [aProduct({ stock: 0, costPrice: 0 })] })
})

afterEach(() => jest.restoreAllMocks())

// In the first case, 10 at 50,000 and 10 at 90,000 average 70,000, and 12 stay. The second saves
// the bill 'first' again, which replaces it: 10 at 9,000, of which 2 stay.
it.each([
  { what: 'others came in', next: () => buy('second', 10, 90_000), left: 12 * 70_000 },
  { what: 'their bill was corrected', next: () => buy('first', 10, 9_000), left: 2 * 9_000 },
])('takes goods out at what they cost now, where $what while the sale was being typed', async (late) => {
  await buy('first', 10, 50_000)
  const typed = sale(8)
  await late.next()
  const id = await saveInvoice(typed)
  expect(worth()).toMatchObject({ shelf: late.left, inBooks: late.left })

  const cost = worth().cost
  // This moves the average, yet saving the sale again with a mere note must not give it the new
  // cost.
  await buy('third', 10, 60_000)
  await saveInvoice({ ...typed, ...storedRow('invoices', id), notes: 'سلّمها أحمد' })
  expect(storedRow('invoices', id)?.items[0]?.costAtSale).toBe(cost)
})

it('shares the cost of later goods anew when an older sale is edited, deleted or restored', async () => {
  await buy('first', 40, 10_000)
  const id = await saveInvoice(sale(36))
  await buy('second', 10, 45_000)
  // 4 left at 10,000 and 10 at 45,000 make 490,000, which is 35,000 for each of the 14.
  const sold = { cost: 35_000, shelf: 490_000, inBooks: 490_000 }
  expect(worth()).toEqual(sold)

  await edit(id, 30)
  expect(worth()).toEqual({ cost: 27_500, shelf: 550_000, inBooks: 550_000 })
  await edit(id, 36)
  expect(worth()).toEqual(sold)

  // Without the sale all 40 are back: 400,000 + 450,000 is 850,000, or 17,000 for each of 50.
  await deleteInvoice(id)
  expect(worth()).toEqual({ cost: 17_000, shelf: 850_000, inBooks: 850_000 })
  await restoreTrash(await storedTrash())
  expect(worth()).toEqual(sold)
  await expectStockToHold()
})

it('takes more of the same goods for an older sale at the cost that they had in its place', async () => {
  await buy('first', 20, 60_000)
  const id = await saveInvoice(sale(5))
  await buy('second', 10, 90_000)
  // Typed at 72,000, the average of the 15 left and the 10 new ones, yet stored at 60,000: the
  // sale has its place before the second purchase.
  const added = anInvoiceLine({ productId: 'product', qty: 5, costAtSale: productNow()?.costPrice })
  await saveInvoice(sale(5, { id, items: [...(storedRow('invoices', id)?.items ?? []), added] }))
  expect(storedRow('invoices', id)?.items.map(({ costAtSale }) => costAtSale)).toEqual([60_000, 60_000])
  expect(worth()).toEqual({ cost: 75_000, shelf: 1_500_000, inBooks: 1_500_000 })
})

it('takes what a return had brought out of the average cost with it, and puts it back', async () => {
  await buy('first', 40, 10_000)
  const invoiceId = await saveInvoice(sale(36))
  await buy('second', 10, 45_000)
  const allocations = [{ invoiceId, lineIndex: 0, qty: 6 }]
  const back = await createCustomerReturn({ customerId: undefined, customerName: '' }, { allocations })
  // The 6 come back at the 10,000 of their sale: 490,000 + 60,000 is 550,000 for 20 units.
  const returned = { cost: 27_500, shelf: 550_000, inBooks: 550_000 }
  expect(worth()).toEqual(returned)
  await deleteInvoice(back ?? '')
  expect(worth()).toEqual({ cost: 35_000, shelf: 490_000, inBooks: 490_000 })
  await restoreTrash(await storedTrash())
  expect(worth()).toEqual(returned)
})

it.each([
  { order: 'oldest', inOrder: <Row>(rows: readonly Row[]) => rows },
  { order: 'newest', inOrder: <Row>(rows: readonly Row[]) => [...rows].reverse() },
])(
  'finds one cost for sales that are deleted and restored together, the $order first',
  async ({ inOrder }) => {
    await buy('first', 40, 10_000)
    const older = await saveInvoice(sale(20))
    await buy('second', 20, 40_000)
    const newer = await saveInvoice(sale(10))
    // 20 left at 10,000 and 20 at 40,000 average 25,000, and the newer sale leaves 30 of these 40.
    const sold = { cost: 25_000, shelf: 750_000, inBooks: 750_000 }
    expect(worth()).toEqual(sold)
    await runBulkDelete(inOrder([older, newer]).map((id) => ({ kind: 'invoice', id })))
    expect(worth()).toEqual({ cost: 20_000, shelf: 1_200_000, inBooks: 1_200_000 })
    const trash = await storedTrash()
    await restoreTrash(inOrder([older, newer]).flatMap((id) => trash.filter(({ docId }) => docId === id)))
    expect(worth()).toEqual(sold)
  },
)

it('takes back what was edited without a line at no cost that the goods never had', async () => {
  await buy('first', 40, 10_000)
  const id = await saveInvoice(sale(36))
  await buy('second', 10, 45_000)
  // Only the first edit runs while the data does not count as fresh. The second must reach the
  // same 35,000 as if the quantity had stayed 36 throughout.
  const line = jest.spyOn(freshness, 'isServerFresh').mockReturnValue(false)
  await edit(id, 5)
  line.mockRestore()
  await edit(id, 36)
  expect(worth().cost).toBe(35_000)
})

it('finds the way back, also where more was sold since, which follows', async () => {
  await buy('first', 40, 10_000)
  const id = await saveInvoice(sale(36))
  await buy('second', 10, 45_000)
  const later = await saveInvoice(sale(5))
  // Pairs the average with the cost stored on the later sale, which has to move along with it.
  const costs = () => [worth().cost, storedRow('invoices', later)?.items[0]?.costAtSale]
  expect(costs()).toEqual([35_000, 35_000])

  const deleted = await deleteInvoice(id)
  expect(costs()).toEqual([17_000, 17_000])
  if (deleted) await restoreInvoice(deleted)
  expect(costs()).toEqual([35_000, 35_000])
})

// The goods average 17,000 before either sale. One is dated the day before the purchases, the
// other carries a cost that is not the average.
it.each([
  { what: 'a sale had found that is dated back', date: addDays(today, -1), costAtSale: 17_000 },
  { what: 'is not the one typed on the sale', date: today, costAtSale: 12_000 },
])('leaves the cost alone that $what', async ({ date, costAtSale }) => {
  await buy('first', 40, 10_000)
  await buy('second', 10, 45_000)
  const items = [anInvoiceLine({ productId: 'product', qty: 36, costAtSale })]
  await expectCostToStay(await saveInvoice(sale(36, { date, items, asWritten: true })), 17_000)
})

it('shares it anew also where a cost was typed before the sale', async () => {
  await buy('first', 40, 8_000)
  await saveProduct({ ...aProduct(), ...productNow(), costPrice: 10_000 })
  const id = await saveInvoice(sale(36))
  await buy('second', 10, 45_000)
  // The 40 count at the typed 10,000, not at the 8,000 of their bill, which would give 15,400.
  await deleteInvoice(id)
  expect(worth()).toEqual({ cost: 17_000, shelf: 850_000, inBooks: 850_000 })
})

it('leaves a cost alone that was typed for goods bought since', async () => {
  await buy('first', 40, 10_000)
  const id = await saveInvoice(sale(36))
  await buy('second', 10, 45_000)
  // Typed after the second purchase, this replaces the average of 35,000, and no change to the
  // older sale may work it out anew.
  await saveProduct({ ...aProduct(), ...productNow(), costPrice: 20_000 })
  await expectCostToStay(id, 20_000)
})

/**
 * The last step restores whatever the trash holds, so a test that calls this should have deleted
 * nothing else before.
 */
async function expectCostToStay(id: string, cost: number) {
  await edit(id, 30)
  expect(worth().cost).toBe(cost)
  await deleteInvoice(id)
  expect(worth().cost).toBe(cost)
  await restoreTrash(await storedTrash())
  expect(worth().cost).toBe(cost)
}

it('costs goods that are counted in another unit by that, also once their bill is saved again', async () => {
  await buy('first', 60, 12_000)
  await saveInvoice(sale(4))
  // The 56 left are worth 672,000, and so are 1,400 at 480: one old unit is 25 new ones.
  await saveProduct({ id: 'product', name: 'شحم', unit: 'علبة', stock: 1_400, costPrice: 480 })
  for (const _ of ['one note', 'another']) {
    await saveInvoice(sale(50))
    // The bill still speaks of 60 at 12,000 in the old unit. Saving it again must neither add
    // stock nor bring that cost back, so two sales of 50 leave 1,300.
    await buy('first', 60, 12_000)
  }
  expect(worth()).toEqual({ cost: 480, shelf: 1_300 * 480, inBooks: 1_300 * 480 })
})
