/** The rent periods of a lease: when each begins, what it costs, and which are to be billed now. */

import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { periodBilledBy, type RecurringInvoice, salesIssuedBy } from '@/core/sales/recurring'
import { type DayChoice, type Rhythm, runDayOfMonth } from '@/core/sales/rhythm'
import {
  addDays,
  addMonths,
  dayOf,
  dayParts,
  formatDay,
  formatDayShort,
  type IsoDay,
  monthsApart,
} from '@/core/values/days'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { roundHalfUp, withoutDust } from '@/core/values/numbers'
import { periodLockProblem } from '@/core/values/refusal'
import { type Lease, type LeaseTerm, leaseLastDay, type RentTerms } from './leases'

export type LeasePeriod = {
  /** 0 for the first. */
  readonly index: number
  readonly start: IsoDay
  /** Included. */
  readonly end: IsoDay
  /** A month that has begun is billed whole. */
  readonly months: number
  /** The rent in force on `start`. */
  readonly monthly: MoneyAmount
  readonly amount: MoneyAmount
}

export type PlannedRentBill = {
  readonly period: LeasePeriod
  readonly date: IsoDay
  readonly dueDate: IsoDay
  readonly line: InvoiceLine
}

export type LeaseRunPlan = {
  readonly bills: readonly PlannedRentBill[]
  readonly nextRunOn: IsoDay
  /** No period is left to bill. */
  readonly done: boolean
}

/** What a stored bill asks for. Its own day may have been changed since. */
export type BilledMonths = {
  readonly invoiceId: RecordId
  readonly from: IsoDay
  readonly months: number
}

export type FirstBillChoice = DayChoice

/** A month of rent, counted from the first one, which is 0. It is billed once, in whichever period it comes to lie. */
type Month = number

type PeriodGrid = Pick<Lease, 'startOn' | 'every'>
type RentHistory = RentTerms & Pick<Lease, 'renewals'>
type PricedTerm = PeriodGrid & LeaseTerm & RentHistory
type BilledLease = PricedTerm & Pick<Lease, 'firstBillOn' | 'graceDays'>
type RentSchedule = Pick<RecurringInvoice, 'nextRunOn' | 'lastInvoiceId'>

export const DEFAULT_GRACE_DAYS = 5

/** The most bills that one run plans for one lease; the next run goes on from there. */
export const MAX_CATCH_UP = 18

/** A month is whole once its day comes round again. */
export function wholeMonths(from: IsoDay, to: IsoDay): number {
  return monthsApart(from, to) - (dayParts(to).day < dayParts(from).day ? 1 : 0)
}

export function leaseBillDay(lease: Pick<Lease, 'startOn'>): number {
  return runDayOfMonth(dayParts(lease.startOn).day)
}

/** A lease that starts after the 28th has its first period, like all the others, begin on the 28th. */
export function periodStart(lease: PeriodGrid, index: number): IsoDay {
  const { year, month } = dayParts(lease.startOn)
  return dayOf(year, month + index * lease.every, leaseBillDay(lease))
}

/**
 * The last day of a usual term. One that starts after the 28th ends with its last whole month of rent: the few days up
 * to the same date of the month would be billed as one more.
 */
export function leaseTermEnd(startOn: IsoDay, months: number): IsoDay {
  return addDays(periodStart({ startOn, every: 1 }, months), -1)
}

/** The period that holds the day; negative before the first. */
export function periodIndexOf(lease: PeriodGrid, day: IsoDay): number {
  return Math.floor(wholeMonths(periodStart(lease, 0), day) / lease.every)
}

/** A renewal agreed early changes nothing for the days that are left of the old term. */
function termsOn(lease: RentHistory, day: IsoDay): RentTerms {
  let terms: RentTerms = lease
  for (const { fromEnd, before } of [...(lease.renewals ?? [])].reverse()) {
    if (!before || day > fromEnd) break
    terms = before
  }
  return terms
}

/** The monthly rent on a day. A rent that has risen is asked in whole units of the currency. */
export function rentOn(lease: RentHistory, day: IsoDay): MoneyAmount {
  const { rent, rentFrom, increasePct = 0 } = termsOn(lease, day)
  const years = Math.floor(wholeMonths(rentFrom, day) / 12)
  if (!(increasePct > 0 && years > 0)) return rent
  const risen = rent * (1 + increasePct / 100) ** years
  // 1.15 is not exact in binary, and 50 at 15% would fall a hair short of the half that goes up.
  return roundHalfUp(withoutDust(risen) / SCALE) * SCALE
}

function monthStart({ startOn }: Pick<Lease, 'startOn'>, month: Month): IsoDay {
  return periodStart({ startOn, every: 1 }, month)
}

/**
 * The first month that begins on that day or later. By the contract, the months of a lease from the 31st begin on the
 * last day of each calendar month, though they are billed on the 28th.
 */
function monthFrom({ startOn }: Pick<Lease, 'startOn'>, day: IsoDay): Month {
  const month = monthsApart(startOn, day)
  return day > addMonths(startOn, month) ? month + 1 : month
}

const monthAfter = (lease: PeriodGrid, { start, months }: LeasePeriod): Month =>
  monthFrom(lease, start) + months

/**
 * What one bill asks for from that month on: the rest of its period, up to where a renewal changed the rent or a month
 * is billed already. Null past the lease's last day.
 */
function periodFrom(lease: PricedTerm, month: Month, isBilled = (_: Month) => false): LeasePeriod | null {
  const start = monthStart(lease, month)
  const lastDay = leaseLastDay(lease)
  if (start > lastDay) return null

  const monthly = monthlyRent(lease, month)
  const index = Math.floor(month / lease.every)
  const isOfNext = (each: Month) =>
    isBilled(each) || (beginsRenewedTerm(lease, each) && monthlyRent(lease, each) !== monthly)
  let following = month + 1
  while (following < (index + 1) * lease.every && !isOfNext(following)) following++

  const next = monthStart(lease, following)
  const end = next <= lastDay ? addDays(next, -1) : lastDay
  const months = wholeMonths(start, end) + 1
  return { index, start, end, months, monthly, amount: monthly * months }
}

function monthlyRent(lease: PricedTerm, month: Month): MoneyAmount {
  return rentOn(lease, addMonths(lease.startOn, month))
}

/** A renewal from before terms were kept with it leaves the periods as they were billed. */
function beginsRenewedTerm(lease: PricedTerm, month: Month): boolean {
  return (lease.renewals ?? NO_ROWS).some(
    ({ fromEnd, before }) => before && monthFrom(lease, addDays(fromEnd, 1)) === month,
  )
}

/** Null past the lease's last day. */
export function leasePeriod(lease: PricedTerm, index: number): LeasePeriod | null {
  return periodFrom(lease, index * lease.every)
}

export function leasePeriods(lease: PricedTerm, max = 120): LeasePeriod[] {
  const periods: LeasePeriod[] = []
  let next = periodFrom(lease, 0)
  while (next && periods.length < max) {
    periods.push(next)
    next = periodFrom(lease, monthAfter(lease, next))
  }
  return periods
}

/** The rhythm of the lease's row among the recurring invoices. */
export function leaseRhythm(lease: PeriodGrid): Rhythm {
  const dayOfMonth = leaseBillDay(lease)
  if (lease.every === 12) return { cadence: 'yearly', dayOfMonth, month: dayParts(lease.startOn).month }
  if (lease.every === 3 || lease.every === 6)
    return { cadence: 'monthly', dayOfMonth, everyMonths: lease.every }
  return { cadence: 'monthly', dayOfMonth }
}

export function rentLine({ start, end, months, monthly }: LeasePeriod, title: string): InvoiceLine {
  const name = `إيجار ${title} (من ${formatDayShort(start)} إلى ${formatDayShort(end)})`
  return { name, qty: months, unit: 'شهر', unitPrice: monthly, costAtSale: 0 }
}

/** The days that a rent line names in brackets; nothing for the line of another bill. */
export function rentDaysIn(lineName: string): string | undefined {
  return /\((من [^()]* إلى [^()]*)\)/.exec(lineName)?.[1]
}

/** Where billing may begin, for a lease that is written down after its start. */
export function firstBillChoices(lease: PeriodGrid & Pick<Lease, 'endOn'>, day: IsoDay): FirstBillChoice[] {
  const first = periodStart(lease, 0)
  const fromTheStart = { iso: first, label: `من بداية العقد (${formatDayShort(first)})` }
  if (day <= first) return [fromTheStart]

  const index = periodIndexOf(lease, day)
  const [current, next] = [periodStart(lease, index), periodStart(lease, index + 1)]
  const choices = [{ iso: current, label: `الفترة الحالية لم تُدفع (تبدأ ${formatDayShort(current)})` }]
  if (next <= lease.endOn)
    choices.push({ iso: next, label: `الفترة الحالية مدفوعة (أول فاتورة ${formatDayShort(next)})` })
  if (first < current) choices.push(fromTheStart)
  return choices
}

/**
 * What is still to be billed from the schedule's day on, one bill after another. A stored bill stands for its months
 * also when the lease has another rhythm or start since, or another phone has issued it.
 */
function openPeriods(
  lease: BilledLease,
  row: RentSchedule | undefined,
  bills: readonly BilledMonths[],
): { first: LeasePeriod | null; after: (period: LeasePeriod) => LeasePeriod | null } {
  // Half a month of room, for a bill whose day was moved a little.
  const firstMonthOf = ({ from }: BilledMonths) => monthFrom(lease, addDays(from, -14))
  const billed = new Set(
    bills.flatMap((bill) => Array.from({ length: bill.months }, (_, at) => firstMonthOf(bill) + at)),
  )
  const openFrom = (from: Month) => {
    let month = from
    while (billed.has(month)) month++
    return periodFrom(lease, month, (each) => billed.has(each))
  }

  const earliest = Math.max(monthFrom(lease, lease.firstBillOn), 0)
  // Rows from before may skip the months between the last bill and the next full period.
  const last = bills.find(({ invoiceId }) => invoiceId === row?.lastInvoiceId)
  const lastEnd = last ? firstMonthOf(last) + last.months : Infinity
  const scheduled = row ? Math.min(monthFrom(lease, row.nextRunOn), lastEnd) : earliest
  return {
    first: openFrom(Math.max(earliest, scheduled)),
    after: (period) => openFrom(monthAfter(lease, period)),
  }
}

/** The months that the lease's stored bills ask for. */
export function billedMonths(leaseId: RecordId, invoices: Rows<InvoiceRecord>): BilledMonths[] {
  return salesIssuedBy(leaseId, invoices).map((sale) => ({
    invoiceId: sale.id,
    from: periodBilledBy(sale),
    months: Math.max(1, Math.ceil(sale.items[0]?.qty ?? 1)),
  }))
}

export function nextLeaseBill(
  lease: BilledLease,
  row?: RentSchedule,
  bills: readonly BilledMonths[] = NO_ROWS,
): LeasePeriod | null {
  return openPeriods(lease, row, bills).first
}

/**
 * Why the rent of a period that has begun is not billed, or null. What follows it waits with it, and the tenant would
 * live there for nothing if nobody said so.
 */
export function heldRentProblem(
  next: Pick<LeasePeriod, 'start'> | undefined,
  today: IsoDay,
  closedThrough: IsoDay | undefined,
): string | null {
  if (!next || next.start > today || !closedThrough) return null
  if (!periodLockProblem(next.start, closedThrough)) return null
  return `إيجار ${formatDay(next.start)} وما بعده لا تصدر فواتيره، لأن الدفاتر مقفلة حتى ${formatDay(closedThrough)}.`
}

/** The bills of the periods that have begun by the run's day, and where the schedule stands after them. */
export function leaseRunPlan(
  lease: BilledLease,
  row: RentSchedule,
  title: string,
  runDay: IsoDay,
  bills: readonly BilledMonths[] = NO_ROWS,
): LeaseRunPlan {
  const { first, after } = openPeriods(lease, row, bills)
  const graceDays = Math.max(lease.graceDays ?? DEFAULT_GRACE_DAYS, 0)
  const planned: PlannedRentBill[] = []
  let nextRunOn = row.nextRunOn
  let next = first
  while (next && next.start <= runDay && planned.length < MAX_CATCH_UP) {
    planned.push({
      period: next,
      date: next.start,
      dueDate: addDays(next.start, graceDays),
      line: rentLine(next, title),
    })
    nextRunOn = monthStart(lease, monthAfter(lease, next))
    next = after(next)
  }
  return { bills: planned, nextRunOn: next?.start ?? nextRunOn, done: !next }
}
