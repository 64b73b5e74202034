/**
 * Deliveries become sales when their money is handed over. A driver's handover is one batch: the sales, their orders,
 * and the money that was missing.
 */

import { plannedExpense, putExpense } from '@/books/expenses/saveExpense'
import { billProblem } from '@/books/food/billProblem'
import { shortfallRemoval } from '@/books/food/shortfall'
import { storedOrder } from '@/books/food/storedOrder'
import { refuseIfDrawerNamed } from '@/books/frame/deletion'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { inUnitsNow } from '@/books/sales/copyInvoice'
import { type PlannedInvoice, plannedInvoice } from '@/books/sales/saveInvoice'
import { plannedPayroll } from '@/books/staff/payroll'
import { orderDiscount, orderItems, orderSaleId, orderTotal } from '@/core/food/delivery'
import { type DeliveryDriver, driverEmployeeId } from '@/core/food/drivers'
import { handoverPlan, type ShortfallAs } from '@/core/food/handover'
import { type CounterOrder, liveLine, orderLines } from '@/core/food/order'
import type { RecordId } from '@/core/records/record'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { getCapabilities } from '@/store/team/capabilities'
import { batchMerge } from '@/store/writes/batch'
import { currentActor, requireUid } from '@/store/writes/paths'

export type BillInput = {
  readonly orderId: RecordId
  readonly date?: IsoDay
  /** Cash unless it was paid in another way. */
  readonly method?: string
  readonly bankAccountId?: RecordId
}

export type HandoverInput = {
  readonly driver: Pick<DeliveryDriver, 'id' | 'name'>
  readonly orderIds: readonly RecordId[]
  readonly counted: MoneyAmount
  readonly shortfallAs?: ShortfallAs
  readonly date?: IsoDay
  /** In whose drawer his cash counts, if not in that of whoever settles with him. */
  readonly drawerOf?: string
}

export type Handover = {
  readonly invoiceIds: readonly RecordId[]
  readonly due: MoneyAmount
  readonly shortfall: MoneyAmount
  readonly over: MoneyAmount
  /** Where the missing money was written down. */
  readonly expenseId?: RecordId
  readonly payrollId?: RecordId
}

const NO_SUCH_ORDER = 'هذا الطلب غير موجود.'
const EMPTY_ORDER = 'الطلب فارغ.'
const NOT_HIS_SHORTFALL = 'سجّل غيرك عجز هذه الطلبات من قبل، وتغييره يحتاج صلاحية المصروفات.'

export function billOrder({
  orderId,
  ...payment
}: BillInput): Promise<{ readonly invoiceId: RecordId; readonly total: MoneyAmount }> {
  return inTurn(async () => {
    requireUid()
    const order = await storedOrder(orderId)
    if (!order) throw new LedgerRefusal(NO_SUCH_ORDER)
    refuseIf(billProblem(order))
    const { invoice, write } = await plannedBill(order, payment)
    await together(write)
    return { invoiceId: invoice.id, total: invoice.total }
  })
}

export function handoverDriver(input: HandoverInput): Promise<Handover> {
  return inTurn(async () => {
    requireUid()
    const { driver, counted, shortfallAs, drawerOf, date = isoDay() } = input
    const found = await Promise.all([...new Set(input.orderIds)].map(storedOrder))
    const orders = found.flatMap((order) => order ?? [])
    const unpaid = orders.filter((order) => !billProblem(order))
    // Another cashier was quicker. That he chose no order would be no answer.
    if (unpaid.length === 0 && orders[0]) refuseIf(billProblem(orders[0]))

    const { decimals, defaultTaxRate } = await getSettings()
    const due = sumOf(unpaid, (order) => orderTotal(order, decimals, defaultTaxRate))
    const employeeId = driverEmployeeId(driver.id)
    const canAdvance = getCapabilities().manageExpenses
    const plan = handoverPlan(due, counted, { shortfallAs, employeeId, canAdvance })
    refuseIf(plan.blocking)
    const { shortfall, over } = plan

    const missing =
      shortfall > 0 ? await plannedShortfall(input, { shortfall, date, orders: unpaid }) : undefined
    const removeOutdated = await outdatedShortfall(unpaid, missing?.ids)
    const writtenDown = missing?.ids.expenseId ?? missing?.ids.payrollId
    const bills: PlannedInvoice[] = []
    for (const order of unpaid)
      bills.push(await plannedBill(order, { date, drawerOf, shortfallId: writtenDown }, bills.at(-1)))
    await together((writes) => {
      const [first, ...others] = bills
      first?.write(writes)
      // Should the batch be too long for the database, the missing money stays with the first sale.
      missing?.write(writes)
      removeOutdated(writes)
      for (const bill of others) bill.write(writes)
    })
    return { invoiceIds: bills.map(({ invoice }) => invoice.id), due, shortfall, over, ...missing?.ids }
  })
}

/** The sale of an order, paid in full, and the order closed with it. */
async function plannedBill(
  order: CounterOrder,
  {
    date = isoDay(),
    method = 'cash',
    bankAccountId,
    drawerOf,
    shortfallId,
  }: Omit<BillInput, 'orderId'> & Pick<HandoverInput, 'drawerOf'> & Pick<InvoiceRecord, 'shortfallId'>,
  after?: PlannedInvoice,
): Promise<PlannedInvoice> {
  const { decimals, defaultTaxRate: taxRate = 0 } = await getSettings()
  const { id: orderId, createdAt, number, channel, customerId, customerName = '' } = order
  const { items } = inUnitsNow({ id: orderId, createdAt, items: orderItems(order, getData().catalog) })
  if (items.length === 0) throw new LedgerRefusal(EMPTY_ORDER)
  const planned = await plannedInvoice(
    {
      id: orderSaleId(orderId),
      type: 'sale',
      orderId,
      channel,
      shortfallId,
      notes: `طلب رقم ${number}`,
      customerId,
      customerName,
      date,
      items,
      discount: orderDiscount(order),
      taxRate,
      paymentType: 'cash',
      initialPaid: orderTotal(order, decimals, taxRate),
      initialMethod: method,
      initialBankAccountId: bankAccountId,
      initialDrawerOf: drawerOf,
    },
    after,
  )
  const at = isoTime()
  // The driver is listed with the drawer that took his cash.
  const by = drawerOf ?? currentActor()?.uid ?? requireUid()
  const lineKeys = orderLines(order).flatMap(([key, line]) => (liveLine(line) ? key : []))
  const bills = { [planned.invoice.id]: { lineKeys, at, by } }
  return {
    ...planned,
    write(writes) {
      planned.write(writes)
      batchMerge(writes, 'orders', orderId, {
        bills,
        status: 'closed',
        closedAt: at,
        lostShortfall: undefined,
      })
    },
  }
}

type Shortfall = {
  readonly shortfall: MoneyAmount
  readonly date: IsoDay
  readonly orders: readonly CounterOrder[]
}

type PlannedShortfall = {
  readonly ids: Pick<Handover, 'expenseId' | 'payrollId'>
  readonly write: (writes: WriteBatch) => void
}

/** Whatever can refuse it does so before the first sale is written. */
async function plannedShortfall(
  { driver, shortfallAs, drawerOf }: HandoverInput,
  { shortfall: amount, date, orders }: Shortfall,
): Promise<PlannedShortfall> {
  const id = shortfallId(orders)
  const missing = { id, date, amount, drawerOf }
  const employeeId = driverEmployeeId(driver.id)
  if (shortfallAs === 'advance' && employeeId) {
    const { decimals } = await getSettings()
    const memo = `عجز في تسليم طلبات التوصيل (${formatMoney(amount, decimals)})`
    const row = { ...missing, employeeId, kind: 'advance', methodId: 'cash', memo } as const
    const { write } = await plannedPayroll(row)
    return { ids: { payrollId: id }, write }
  }
  const note = `عجز سائق: ${driver.name}`
  const expense = await plannedExpense({ ...missing, method: 'cash', note, shortfallOf: driver.id })
  return { ids: { expenseId: id }, write: (writes) => putExpense(writes, expense) }
}

/**
 * These orders may have been settled before, and their sales deleted since. What was missing then is told anew now:
 * both would be missing from the drawer.
 */
async function outdatedShortfall(
  orders: readonly CounterOrder[],
  { expenseId, payrollId }: PlannedShortfall['ids'] = {},
): Promise<(writes: WriteBatch) => void> {
  const id = shortfallId(orders)
  const told = [storedRow('expenses', id), storedRow('payroll', id)]
  // The server would refuse the sales along with it.
  const isHis = told.every((row) => !row || row.createdBy === currentActor()?.uid)
  if (!isHis && !getCapabilities().manageExpenses) throw new LedgerRefusal(NOT_HIS_SHORTFALL)
  refuseIfDrawerNamed(told.flatMap((row) => row ?? []))
  const expense = expenseId ? undefined : storedRow('expenses', id)
  const advance = payrollId ? undefined : storedRow('payroll', id)
  return shortfallRemoval({ expense, advance })
}

/** From the orders, so that two cashiers who settle them offline write it down once. Whole ids would be too long. */
function shortfallId(orders: readonly CounterOrder[]): RecordId {
  return ['shortfall', ...orders.map(({ id }) => id.slice(-8)).sort()].join('-')
}
