/** The rent periods of a lease: when each begins, what it costs, and which are to be billed now. */
import type { InvoiceLine } from '@/core/sales/invoice'
import type { RecurringInvoice } from '@/core/sales/recurring'
import { type DayChoice, type Rhythm, runDayOfMonth } from '@/core/sales/rhythm'
import { addDays, dayOf, dayParts, formatDayShort, type IsoDay, monthsApart } from '@/core/values/days'
import { type MoneyAmount, SCALE } from '@/core/values/money'
import { roundHalfUp, roundTo } from '@/core/values/numbers'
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

export type FirstBillChoice = DayChoice

type PeriodGrid = Pick<Lease, 'startOn' | 'every'>
type RentHistory = RentTerms & Pick<Lease, 'renewals'>
type PricedTerm = PeriodGrid & LeaseTerm & RentHistory
type BilledLease = PricedTerm & Pick<Lease, 'firstBillOn' | 'graceDays'>
type RentSchedule = Pick<RecurringInvoice, 'nextRunOn'>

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
  return roundHalfUp(roundTo(risen, 6) / SCALE) * SCALE
}

/** Null past the lease's last day. */
export function leasePeriod(lease: PricedTerm, index: number): LeasePeriod | null {
  const start = periodStart(lease, index)
  const lastDay = leaseLastDay(lease)
  if (start > lastDay) return null

  const next = periodStart(lease, index + 1)
  const end = next <= lastDay ? addDays(next, -1) : lastDay
  const months = wholeMonths(start, end) + 1
  const monthly = rentOn(lease, start)
  return { index, start, end, months, monthly, amount: monthly * months }
}

function periodsFrom(lease: PricedTerm, firstIndex: number, max: number): LeasePeriod[] {
  const periods: LeasePeriod[] = []
  while (periods.length < max) {
    const period = leasePeriod(lease, firstIndex + periods.length)
    if (!period) break
    periods.push(period)
  }
  return periods
}

export function leasePeriods(lease: PricedTerm, max = 120): LeasePeriod[] {
  return periodsFrom(lease, 0, max)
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

/** The first period that starts neither before the schedule's day nor before the first bill's. */
function firstUnbilledIndex(lease: BilledLease, row: RentSchedule | undefined): number {
  const from = row && row.nextRunOn > lease.firstBillOn ? row.nextRunOn : lease.firstBillOn
  return Math.max(periodIndexOf(lease, addDays(from, -1)) + 1, 0)
}

export function nextLeaseBill(lease: BilledLease, row?: RentSchedule): LeasePeriod | null {
  return leasePeriod(lease, firstUnbilledIndex(lease, row))
}

/** The bills of the periods that have begun by the run's day, and where the schedule stands after them. */
export function leaseRunPlan(
  lease: BilledLease,
  row: RentSchedule,
  title: string,
  runDay: IsoDay,
): LeaseRunPlan {
  const firstIndex = firstUnbilledIndex(lease, row)
  const graceDays = Math.max(lease.graceDays ?? DEFAULT_GRACE_DAYS, 0)
  const bills = periodsFrom(lease, firstIndex, MAX_CATCH_UP)
    .filter((period) => period.start <= runDay)
    .map((period) => ({
      period,
      date: period.start,
      dueDate: addDays(period.start, graceDays),
      line: rentLine(period, title),
    }))
  const nextRunOn = periodStart(lease, firstIndex + bills.length)
  return { bills, nextRunOn, done: nextRunOn > leaseLastDay(lease) }
}
