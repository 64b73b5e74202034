/** The money that drivers carry for the orders they took out, and its handover at the till. */
import type { Shift } from '@/core/money/shift'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareNames, compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoTime } from '@/core/values/days'
import { formatMoney, type MoneyAmount } from '@/core/values/money'
import { deliveryState, isDeliveryOrder, type LiveInvoices, orderTotal } from './delivery'
import type { CounterOrder } from './order'

/**
 * The total is kept beside the order, so the amount shown for one order and the driver's sum come
 * from the same calculation.
 */
export type HeldOrder = { readonly order: CounterOrder; readonly total: MoneyAmount }

/** What one driver carries: his orders that are neither billed nor cancelled, the oldest trip first. */
export type DriverHolding = {
  readonly driverId: string
  readonly driverName: string
  readonly orders: readonly HeldOrder[]
  readonly total: MoneyAmount
}

/** How missing money is written down. */
export type ShortfallAs = 'expense' | 'advance'

export type HandoverPlan = {
  readonly due: MoneyAmount
  readonly counted: MoneyAmount
  readonly shortfall: MoneyAmount
  /** Stays in the drawer, and is written nowhere. */
  readonly over: MoneyAmount
  /** Why it can't be saved yet. */
  readonly blocking?: string
}

export type HandoverTerms = {
  readonly shortfallAs?: ShortfallAs
  /** Of a driver who is on the payroll. */
  readonly employeeId?: RecordId
  /** Whether whoever settles may give advances. */
  readonly canAdvance?: boolean
}

/** One driver in a cashier's shift: what he handed over in it, and what he still carries. */
export type DriverSettlement = {
  readonly driverId: string
  readonly driverName: string
  readonly settled: number
  readonly settledTotal: MoneyAmount
  readonly holding: number
  readonly holdingTotal: MoneyAmount
}

/**
 * Groups the orders by driver id in a single pass, keeping only deliveries that have a driver and
 * whose state is out or delivered. A Map keeps the order of insertion, so the drivers come out by
 * their oldest trip, and each driver's orders do too.
 */
export function driverHoldings(
  orders: Rows<CounterOrder>,
  live: LiveInvoices,
  decimals: number,
  taxRate = 0,
): DriverHolding[] {
  const holdings = new Map<string, DriverHolding>()
  // Copied first, because sort works in place and would reorder the caller's list. A missing list
  // counts as empty.
  const byTrip = [...(orders ?? [])].sort((a, b) => compareText(leftAt(a), leftAt(b)))
  for (const order of byTrip) {
    const { driverId, driverName = '' } = order
    if (!driverId || !isDeliveryOrder(order)) continue
    const state = deliveryState(order, live)
    if (state !== 'out' && state !== 'delivered') continue

    const total = orderTotal(order, decimals, taxRate)
    // The name is taken from the driver's oldest trip and stays, whatever name his later orders
    // carry.
    const before = holdings.get(driverId) ?? { driverId, driverName, orders: [], total: 0 }
    holdings.set(driverId, {
      ...before,
      orders: [...before.orders, { order, total }],
      total: before.total + total,
    })
  }
  return [...holdings.values()]
}

/**
 * An order with no time of leaving takes its place by when it was opened.
 */
function leftAt({ outAt, openedAt }: CounterOrder): IsoTime {
  return outAt ?? openedAt
}

export function holdingLine({ driverName, orders, total }: DriverHolding, decimals: number): string {
  const carried = `${counted(orders.length, NOUNS.order)} بقيمة ${formatMoney(total, decimals)}`
  return `السائق ${driverName || 'بدون اسم'} معه ${carried}`
}

/** No amount counted yet is one below zero. */
export function handoverPlan(
  due: MoneyAmount,
  counted: MoneyAmount,
  terms: HandoverTerms = {},
): HandoverPlan {
  // At most one of the two is above zero: 100 due and 80 counted gives a shortfall of 20, and 120
  // counted gives 20 over. Before an amount is entered, a count of -1 gives a shortfall of 101,
  // which means nothing, but blocking is then set.
  const shortfall = Math.max(0, due - counted)
  const over = Math.max(0, counted - due)
  const blocking = blockingOf(due, counted, terms)
  // The key is left out altogether when nothing blocks.
  return { due, counted, shortfall, over, ...(blocking && { blocking }) }
}

/**
 * The first reason that applies is returned, so the order of the checks decides what the cashier
 * reads. Undefined means that the handover can be saved.
 */
function blockingOf(
  due: MoneyAmount,
  counted: MoneyAmount,
  { shortfallAs, employeeId, canAdvance }: HandoverTerms,
): string | undefined {
  if (due <= 0) return 'اختر الطلبات التي حاسبت عليها.'
  if (counted < 0) return 'اكتب المبلغ المستلم من السائق.'
  // Comes before the questions about the shortfall: exact or surplus money needs no choice of how
  // to write it down.
  if (counted >= due) return undefined
  if (!shortfallAs) return 'المبلغ ناقص. اختر كيف يُسجَّل العجز.'
  if (shortfallAs === 'expense') return undefined
  if (!employeeId) return 'السائق ليس موظفًا مسجّلًا، فلا تُسجَّل عليه سلفة. سجّل العجز مصروفًا.'
  // Only an explicit false refuses the advance; leaving canAdvance out lets it through.
  return canAdvance === false ? 'تسجيل السلفة يحتاج صلاحية المصروفات. سجّل العجز مصروفًا.' : undefined
}

type OfShift = Pick<Shift, 'openedAt' | 'closedAt' | 'openedBy'>

/** By the drivers' names. */
export function driverReconciliation(
  orders: Rows<CounterOrder>,
  shift: OfShift,
  live: LiveInvoices,
  totalOf: (invoiceId: RecordId) => MoneyAmount,
  decimals: number,
  taxRate = 0,
): DriverSettlement[] {
  const drivers = new Map<string, DriverSettlement>()
  // Adds up figures from both bills and holdings under one driver. Figures left out count as zero,
  // and the first name that isn't empty is kept.
  function add({ driverId = '', driverName = '' }: Partial<DriverHolding>, figures: Figures): void {
    const before = drivers.get(driverId) ?? { driverId, driverName, ...NOTHING }
    drivers.set(driverId, {
      driverId,
      driverName: before.driverName || driverName,
      settled: before.settled + (figures.settled ?? 0),
      settledTotal: before.settledTotal + (figures.settledTotal ?? 0),
      holding: before.holding + (figures.holding ?? 0),
      holdingTotal: before.holdingTotal + (figures.holdingTotal ?? 0),
    })
  }

  // Counts bills, not orders: an order split into two live bills of this shift adds 2 to settled.
  // A bill whose invoice isn't among the live ones is passed over.
  for (const order of (orders ?? []).filter(isDeliveryOrder)) {
    for (const [invoiceId, bill] of Object.entries(order.bills ?? {})) {
      if (order.driverId && live.has(invoiceId) && isOfShift(bill, shift)) {
        add(order, { settled: 1, settledTotal: totalOf(invoiceId) })
      }
    }
  }
  // The shift doesn't limit these: orders still carried from an earlier shift count too, and a
  // driver who settled nothing still gets a row.
  for (const held of driverHoldings(orders, live, decimals, taxRate)) {
    add(held, { holding: held.orders.length, holdingTotal: held.total })
  }
  return [...drivers.values()].sort((a, b) => compareNames(a.driverName, b.driverName))
}

type Figures = Partial<Omit<DriverSettlement, 'driverId' | 'driverName'>>

/**
 * Spread into a driver's first entry, so that every sum starts from a number.
 */
const NOTHING = { settled: 0, settledTotal: 0, holding: 0, holdingTotal: 0 }

/**
 * Both ends of the shift are included, and one that isn't closed has no upper end. The user is
 * compared only when both the bill and the shift name one. Times are compared as they stand, so
 * they must share one format.
 */
function isOfShift(
  { at, by }: { at: IsoTime; by?: string },
  { openedAt, closedAt, openedBy }: OfShift,
): boolean {
  const isWithin = at >= openedAt && (!closedAt || at <= closedAt)
  return isWithin && (!by || !openedBy || by === openedBy)
}
