/*
 * Settles delivery drivers against a test business and checks that orders, sales, drawer, stock
 * and missing money agree afterwards. Orders are placed and sent out first, then settled together
 * by a handover or billed one at a time. Each order's sale has an id derived from the order's own,
 * which lets the cases delete, restore and look up sales by order. The orders are read from a live
 * window, so it must be held and filled before a case begins, and it is let go after each one.
 */
import { restoreExpense } from '@/books/expenses/deleteExpense'
import { cancelDelivery, placeDeliveryOrder, sendOut } from '@/books/food/deliveries'
import { deleteInvoice, restoreInvoice } from '@/books/sales/deleteInvoice'
import { savePayroll } from '@/books/staff/payroll'
import { openShift } from '@/books/till/shifts'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { COLLECTIONS } from '@/core/books'
import { orderSaleId } from '@/core/food/delivery'
import { employeeDriverId, memberDriverId } from '@/core/food/drivers'
import { driverReconciliation } from '@/core/food/handover'
import type { RecordId } from '@/core/records/record'
import { DEFAULT_SETTINGS } from '@/core/settings/settings'
import { advanceOutstanding } from '@/core/staff/payroll'
import { anEmployee } from '@/core/staff/testing/fixtures'
import { aBatch, aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { drawerCount } from '@/core/till/drawer'
import { markShotsBuild, setDemoFlag } from '@/store/demo/demoMode'
import { holdOrders, orderById, whenOrders } from '@/store/live/ordersWindow'
import { seedStore } from '@/store/live/sync'
import { getData, storedRow } from '@/store/state/snapshot'
import {
  continueAs,
  continueAsUser,
  openTestBusiness,
  seed,
  writesAnswered,
} from '@/store/testing/testBusiness'
import { billOrder, type Handover, handoverDriver } from './handover'

const EMPLOYEE = anEmployee({ id: 'ali', name: 'علي', title: 'سائق' })
/**
 * The driver's id is built from the id of the employee above, which is how an advance finds its
 * way to his payroll. The member below has no employee record, so he cannot be given one.
 */
const ALI = { id: employeeDriverId('ali'), name: 'علي' }
const MEMBER = { id: memberDriverId('omar'), name: 'عمر' }

/**
 * A burger has no counted stock of its own and takes half a unit of meat, so the meat shows how
 * many were sold.
 */
const BOOKS = {
  catalog: [
    aProduct({ id: 'meat', name: 'لحم', stock: 10, costPrice: 4_000 }),
    aProduct({
      id: 'burger',
      name: 'برغر',
      trackStock: false,
      costPrice: 2_000,
      recipe: aRecipe({ meat: 0.5 }),
    }),
    aProduct({ id: 'cola', name: 'كولا', stock: 48, costPrice: 500 }),
  ],
  employees: [EMPLOYEE],
}

let letGo: () => void

beforeEach(async () => {
  await openTestBusiness(BOOKS)
  // Held after the business is open and awaited before any order is sent, since the cases read
  // orders back through this window. The function that it returns ends the hold and must be kept
  // for the cleanup.
  letGo = holdOrders()
  await whenOrders()
})
afterEach(() => letGo())

/** A burger for so much, taken out by the driver. */
async function sentOut(id: RecordId, price: number, driver = ALI, fields = {}): Promise<RecordId> {
  const line = { key: 'a', productId: 'burger', name: 'برغر', qty: 1, unitPrice: price, cost: 0 }
  // The extra fields come last, so a case can replace the lines altogether. The price passed to
  // this helper then counts for nothing.
  const cart = { id, lines: [line], discount: { mode: 'amount', value: 0 } as const, ...fields }
  await placeDeliveryOrder({ cart, name: 'سالم', address: { text: 'السراج' } })
  await sendOut(id, driver)
  return id
}

/**
 * Works the cash out from the journal of the whole ledger as it stands at the call, so sales,
 * expenses and advances are all in it. Call it again after each change.
 */
const drawer = (from: string) => drawerCount(journalOfLedger(getData()), 0, from).expected

const statusOf = (id: RecordId) => orderById(id)?.status

it('settles three deliveries of a driver who is short by five: sales, drawer and advance agree', async () => {
  await openShift({ float: 0, by: 'owner' })
  const orderIds = [await sentOut('o1', 20_000), await sentOut('o2', 15_000), await sentOut('o3', 10_000)]
  const handover = await handoverDriver({ driver: ALI, orderIds, counted: 40_000, shortfallAs: 'advance' })

  // The three orders come to 20,000, 15,000 and 10,000, so 45,000 is due, and 40,000 counted
  // leaves 5,000 missing.
  expect(handover).toMatchObject({ due: 45_000, shortfall: 5_000, over: 0 })
  expect(getData().invoices?.map(({ number, total, notes }) => [number, total, notes])).toEqual([
    ['1', 20_000, 'طلب رقم 1'],
    ['2', 15_000, 'طلب رقم 2'],
    ['3', 10_000, 'طلب رقم 3'],
  ])
  expect(advanceOutstanding(getData().payroll, 'ali')).toBe(5_000)
  // Sales of 45,000 less the advance of 5,000 give exactly the cash that was counted. Without the
  // advance the drawer would expect money that nobody handed in.
  expect(drawer(getData().shifts?.[0]?.openedAt ?? '')).toBe(40_000)
  // Three burgers at half a unit each take 1.5 from the 10.
  expect(storedRow('catalog', 'meat')?.stock).toBe(8.5)
  expect(orderIds.map(statusOf)).toEqual(['closed', 'closed', 'closed'])
  // None of the orders is open any more, so there is nothing to settle and the whole handover is
  // refused.
  await expect(handoverDriver({ driver: ALI, orderIds, counted: 45_000 })).rejects.toThrow(
    'تمت محاسبته من قبل',
  )
})

// The same cashier may write the loss down as an expense but not as an advance. The member is
// refused an advance for another reason: he is no employee. Leaving the way out is refused too, as
// money is missing.
it.each([
  { way: 'an expense', shortfallAs: 'expense', driver: MEMBER, problem: undefined },
  { way: 'an advance on a member', shortfallAs: 'advance', driver: MEMBER, problem: 'ليس موظفًا مسجّلًا' },
  {
    way: 'an advance, which he may not give',
    shortfallAs: 'advance',
    driver: ALI,
    problem: 'صلاحية المصروفات',
  },
  { way: 'nothing at all', shortfallAs: undefined, driver: ALI, problem: 'اختر كيف يُسجَّل العجز' },
] as const)("writes a cashier's missing money down as $way", async ({ shortfallAs, driver, problem }) => {
  const orderIds = [await sentOut('o1', 20_000, driver)]
  await continueAs('cashier')
  const settled = handoverDriver({ driver, orderIds, counted: 18_000, shortfallAs })
  if (problem) {
    await expect(settled).rejects.toThrow(problem)
    // The sale must fail together with the missing money. A sale stored alone would show the full
    // 20,000 as received.
    expect(getData()).toMatchObject({ invoices: [], payments: [], expenses: [], payroll: [] })
    return
  }
  expect(await settled).toMatchObject({ expenseId: getData().expenses?.[0]?.id })
  // The expense keeps the driver's id next to his name, so the loss can be traced to him without
  // reading the note.
  expect(getData().expenses).toMatchObject([
    { amount: 2_000, method: 'cash', note: 'عجز سائق: عمر', shortfallOf: 'm:omar' },
  ])
})

it('writes no sale where the advance is refused, and the driver can be settled all the same', async () => {
  // The id has the form of an employee's, but no such employee is in the books, so the advance
  // fails while an expense can still be written.
  const gone = { id: employeeDriverId('gone'), name: 'خالد' }
  const orderIds = [await sentOut('o1', 20_000, gone), await sentOut('o2', 5_000, gone)]
  const handover = { driver: gone, orderIds, counted: 24_000 }
  await expect(handoverDriver({ ...handover, shortfallAs: 'advance' })).rejects.toThrow(
    'هذا الموظف غير موجود.',
  )
  // Both orders are still open with no sale stored, which is what allows the later attempts with
  // the same orders.
  expect([getData().invoices, orderIds.map(statusOf)]).toEqual([[], ['open', 'open']])

  // Closing the books far into the future puts today inside the closed period, so a handover and a
  // single bill are both refused. The date in 2000 further down opens today again.
  await seed({ settings: { booksClosedThrough: '2999-01-01' } })
  await expect(handoverDriver({ ...handover, shortfallAs: 'expense' })).rejects.toThrow('مقفلة')
  await expect(billOrder({ orderId: 'o1' })).rejects.toThrow('مقفلة')
  expect(orderIds.map(statusOf)).toEqual(['open', 'open'])

  await seed({ settings: { booksClosedThrough: '2000-01-01' } })
  expect(await handoverDriver({ ...handover, shortfallAs: 'expense' })).toMatchObject({ due: 25_000 })
})

it('leaves out what was billed or called off meanwhile', async () => {
  const orderIds = [await sentOut('o1', 20_000), await sentOut('o2', 5_000), await sentOut('o3', 7_000)]
  await billOrder({ orderId: 'o1', method: 'card' })
  // The sale came first, so the cancellation must fail whole: the order stays closed and its line
  // is not voided.
  await expect(cancelDelivery('o1', 'رفض الزبون الاستلام')).rejects.toThrow('طلب رقم 1 تمت محاسبته من قبل.')
  expect(statusOf('o1')).toBe('closed')
  expect(orderById('o1')?.lines.a).not.toHaveProperty('void')
  await cancelDelivery('o2', 'رفض الزبون الاستلام')
  // Orders already billed or cancelled are passed over as long as one is left to settle. That is
  // o3 at 7,000, so 8,000 counted is 1,000 too much, which is reported and not refused.
  expect(await handoverDriver({ driver: ALI, orderIds, counted: 8_000 })).toEqual({
    invoiceIds: [orderSaleId('o3')],
    due: 7_000,
    shortfall: 0,
    over: 1_000,
  })
  // Billing a single order passes over nothing: one already billed, one cancelled and one that
  // does not exist are each refused with a reason of their own.
  await expect(billOrder({ orderId: 'o1' })).rejects.toThrow('طلب رقم 1 تمت محاسبته من قبل.')
  await expect(billOrder({ orderId: 'o2' })).rejects.toThrow('هذا الطلب ملغى.')
  await expect(billOrder({ orderId: 'o4' })).rejects.toThrow('هذا الطلب غير موجود.')
})

it('waits for its money again when its sale is deleted, and is not sold twice by a restore', async () => {
  await sentOut('o1', 20_000)
  const { invoiceId } = await billOrder({ orderId: 'o1' })
  const first = await deleteInvoice(invoiceId)
  // Deleting the sale undoes the closing but not the delivery: the goods are still out with the
  // driver, and the time of closing is removed.
  expect(orderById('o1')).toMatchObject({ status: 'open', stage: 'out' })
  expect(orderById('o1')).not.toHaveProperty('closedAt')

  if (first) await restoreInvoice(first)
  expect([statusOf('o1'), getData().invoices?.length]).toEqual(['closed', 1])
  await expect(billOrder({ orderId: 'o1' })).rejects.toThrow('تمت محاسبته من قبل')

  const second = await deleteInvoice(invoiceId)
  await handoverDriver({ driver: ALI, orderIds: ['o1'], counted: 20_000 })
  // The order was settled anew after this deletion, so its sale exists again. Restoring the
  // deleted one would count the same money twice.
  if (second) await expect(restoreInvoice(second)).rejects.toThrow('سُجّل هذا من جديد بعد حذفه')
  // The writes are waited for before counting, so that the numbers below are not read too early.
  await writesAnswered()
  expect([statusOf('o1'), getData().invoices?.length, getData().payments?.length]).toEqual(['closed', 1, 1])
})

it.each(['expense', 'advance'] as const)(
  'is short by an %s for as long as one of the sales stands, whichever comes back first',
  async (shortfallAs) => {
    await openShift({ float: 0, by: 'owner' })
    const expected = () => drawer(getData().shifts?.[0]?.openedAt ?? '')
    const orderIds = [await sentOut('o1', 20_000), await sentOut('o2', 15_000)]
    await handoverDriver({ driver: ALI, orderIds, counted: 30_000, shortfallAs })
    const first = await deleteInvoice(orderSaleId('o1'))
    // The 20,000 of the first sale is gone, but the shortfall of 5,000 stays with the other:
    // 15,000 less 5,000.
    expect(expected()).toBe(10_000)
    const last = await deleteInvoice(orderSaleId('o2'))
    // With the last sale gone the missing money goes too. Had it stayed, the drawer would expect
    // 5,000 less than nothing.
    expect([expected(), getData().expenses, getData().payroll]).toEqual([0, [], []])

    if (first) await restoreInvoice(first)
    // The shortfall comes back with the first sale restored, though it went with the other one:
    // 20,000 less 5,000. The second restore adds its 15,000 and must not bring the shortfall
    // again.
    expect(expected()).toBe(15_000)
    if (last) await restoreInvoice(last)
    expect(expected()).toBe(30_000)
    expect(orderById('o2')).not.toHaveProperty('lostShortfall')
    expect(getData().trail).toEqual([])
  },
)

it.each(['expense', 'advance'] as const)(
  'counts in the drawer of the cashier who took the money, less what was missing as an %s',
  async (shortfallAs) => {
    const { uid: cashier } = await continueAs('cashier')
    const shift = storedRow('shifts', await openShift({ float: 0, by: cashier }))
    await continueAsUser()
    const orderIds = [await sentOut('o1', 20_000), await sentOut('o2', 15_000)]
    // Somebody other than the cashier settles here. Naming the drawer is what puts the money in
    // the cashier's shift.
    await handoverDriver({ driver: ALI, orderIds, counted: 30_000, shortfallAs, drawerOf: cashier })

    const journal = journalOfLedger(getData())
    // The last argument narrows the count to the cashier's drawer: 35,000 in sales less the 5,000
    // missing.
    expect(drawerCount(journal, 0, shift?.openedAt ?? '', undefined, cashier).expected).toBe(30_000)
    const orders = orderIds.flatMap((id) => orderById(id) ?? [])
    const sales = new Set(orderIds.map(orderSaleId))
    const [driver] = shift ? driverReconciliation(orders, shift, sales, () => 0, 3) : []
    expect(driver?.settled).toBe(2)
  },
)

/** As when two phones each delete one of the last two sales without a line: what was missing stays behind. */
async function deleteSaleAlone({ invoiceIds: [saleId = ''], expenseId = '', payrollId = '' }: Handover) {
  // Both rows are read before the delete, which would take them away with the last sale. Written
  // back afterwards, they are left without a sale.
  const [expense, advance] = [storedRow('expenses', expenseId), storedRow('payroll', payrollId)]
  await deleteInvoice(saleId)
  if (expense) await restoreExpense(expense)
  if (advance) await savePayroll(advance)
}

// The first handover is always 2,000 short. In the second, the amount counted decides anew what is
// missing: 2,000, 3,000 or nothing.
it.each([
  { first: 'expense', again: 'advance', counted: 18_000 },
  { first: 'advance', again: 'expense', counted: 17_000 },
  { first: 'expense', again: undefined, counted: 20_000 },
  { first: 'advance', again: undefined, counted: 20_000 },
] as const)('counts missing money once: $first, and after the sale was deleted $again', async (handover) => {
  const { first, again, counted } = handover
  await openShift({ float: 0, by: 'owner' })
  const settled = { driver: ALI, orderIds: [await sentOut('o1', 20_000)] }
  await deleteSaleAlone(await handoverDriver({ ...settled, counted: 18_000, shortfallAs: first }))
  await handoverDriver({ ...settled, counted, shortfallAs: again })
  // The entry left over must give way to the new one. If both counted, the first row would give
  // 20,000 less twice 2,000, so 16,000 and not the 18,000 in the drawer.
  expect(drawer(getData().shifts?.[0]?.openedAt ?? '')).toBe(counted)
  expect(advanceOutstanding(getData().payroll, 'ali')).toBe(again === 'advance' ? 2_000 : 0)
})

it("leaves another's missing money to whoever may change it", async () => {
  const settled = { driver: ALI, orderIds: [await sentOut('o1', 20_000)] }
  await deleteSaleAlone(await handoverDriver({ ...settled, counted: 18_000, shortfallAs: 'expense' }))
  await continueAs('cashier')
  // The full 20,000 is handed in, so the old expense would have to go, but somebody else wrote it.
  // The handover is refused whole: no sale is stored and the expense stays.
  await expect(handoverDriver({ ...settled, counted: 20_000 })).rejects.toThrow('سجّل غيرك عجز هذه الطلبات')
  expect(getData()).toMatchObject({ invoices: [], expenses: [{ amount: 2_000 }] })
})

it('takes what a line sells from the shelf: packs as packs, the omitted not at all', async () => {
  const omit = { kind: 'omit', label: 'بدون لحم', productId: 'meat' } as const
  const pack = { unit: 'كرتون', per: 24 }
  const lines = [
    { key: 'a', productId: 'cola', name: 'كولا', qty: 1, unitPrice: 24_000, cost: 12_000, pack },
    {
      key: 'b',
      productId: 'burger',
      name: 'برغر، بدون لحم',
      qty: 1,
      unitPrice: 9_000,
      cost: 0,
      options: [omit],
    },
  ]
  // The price of 0 is not used, as the lines are replaced by the two above.
  await sentOut('o1', 0, ALI, { lines })
  await billOrder({ orderId: 'o1' })
  // One carton takes 24 of the 48 bottles. The burger was ordered without meat, so the meat stays
  // at 10.
  expect(getData().catalog?.map(({ id, stock }) => [id, stock])).toEqual([
    ['burger', 10],
    ['cola', 24],
    ['meat', 10],
  ])
  // The line costs 12,000 for a carton of 24, and the invoice keeps 500, the cost of one bottle.
  expect(getData().invoices?.[0]).toMatchObject({ total: 33_000, items: [{ costAtSale: 500 }, {}] })
})

// Both orders are settled in one handover, so the second sale has to see what the first has just
// drawn. Otherwise both would take from the old batch, which holds a single bottle.
it('draws on the next batch of bottles once the orders before have emptied the first', async () => {
  const dated = { productId: 'cola', receivedAt: '2024-01-01' }
  await seed({
    batches: [
      aBatch({ ...dated, id: 'old', opening: 1, expiresAt: '2998-01-01' }),
      aBatch({ ...dated, id: 'new', opening: 47, expiresAt: '2999-01-01' }),
    ],
  })
  const lines = [{ key: 'a', productId: 'cola', name: 'كولا', qty: 1, unitPrice: 2_000, cost: 500 }]
  const orderIds = [await sentOut('o1', 0, ALI, { lines }), await sentOut('o2', 0, ALI, { lines })]
  await handoverDriver({ driver: ALI, orderIds, counted: 4_000 })
  const drawnOn = getData().stockMoves?.map(({ batchId, qty }) => [batchId, qty])
  expect(drawnOn).toEqual([
    ['old', -1],
    ['new', -1],
  ])
})

it('goes the same way in a demo', async () => {
  markShotsBuild()
  setDemoFlag(true)
  // Every collection gets an empty list before the books are laid over it, so the demo starts with
  // just those goods and that employee.
  const empty = Object.fromEntries(COLLECTIONS.map((name) => [name, []]))
  seedStore({ ...empty, ...BOOKS, settings: DEFAULT_SETTINGS })
  const orderIds = [await sentOut('o1', 20_000), await sentOut('o2', 15_000)]
  await handoverDriver({ driver: ALI, orderIds, counted: 30_000, shortfallAs: 'advance' })
  expect([getData().invoices?.length, advanceOutstanding(getData().payroll, 'ali')]).toEqual([2, 5_000])
  await deleteInvoice(orderSaleId('o1'))
  // Deleting one sale reopens its own order and leaves the other closed, as it does outside the
  // demo.
  expect(orderIds.map(statusOf)).toEqual(['open', 'closed'])
})
