/** The days that a report covers, their name, and the days that it is compared with. */
import {
  addDays,
  addMonths,
  dayOf,
  dayParts,
  daysBetween,
  type IsoDay,
  isIsoDay,
  monthEnd,
  monthName,
  startOfMonth,
  startOfWeek,
} from '@/core/values/days'
import type { ReportKind } from './reportKinds'

/**
 * Both ends belong to the range, so a single day has the same day at each end.
 */
type Range = { readonly from: IsoDay; readonly to: IsoDay }

/**
 * `from` is absent for a period without a beginning, and `previous` where there is nothing to
 * compare with. namedPeriod gives `previous` its label.
 */
type Preset = {
  readonly from?: IsoDay
  readonly to: IsoDay
  readonly label: string
  readonly previous?: Range
  readonly versus?: string
}

/** Each on a day of reference. Running periods are compared with the same stretch of the one before. */
const PRESETS = {
  today: (day) => ({ ...oneDay(day), versus: 'عن أمس' }),
  yesterday: (day) => ({ ...oneDay(addDays(day, -1)), versus: 'عن اليوم السابق' }),
  this_week: (day) => ({ ...week(startOfWeek(day), day), versus: 'عن الأسبوع الماضي' }),
  last_week(day) {
    const from = addDays(startOfWeek(day), -7)
    return { ...week(from, addDays(from, 6)), versus: 'عن الأسبوع السابق' }
  },
  // On 17 December this is compared with 1 to 17 November, not with the whole of November.
  this_month: (day) => ({ ...months(startOfMonth(day), day, 1, monthLabel(day)), versus: 'عن الشهر الماضي' }),
  last_month(day) {
    const from = shiftMonths(startOfMonth(day), -1)
    return { ...months(from, monthEnd(from), 1, monthLabel(from)), versus: 'عن الشهر السابق' }
  },
  this_quarter: (day) => ({
    ...months(quarterStart(day), day, 3, quarterLabel(day)),
    versus: 'عن الربع الماضي',
  }),
  last_quarter(day) {
    // Stepping back from the first day of the quarter lands on the first day of the one before.
    // Two months on is its last month, whose end closes the range.
    const from = addMonths(quarterStart(day), -3)
    return {
      ...months(from, monthEnd(addMonths(from, 2)), 3, quarterLabel(from)),
      versus: 'عن الربع السابق',
    }
  },
  this_year: (day) => ({ ...months(yearStart(day), day, 12, yearLabel(day)), versus: 'عن السنة الماضية' }),
  last_year(day) {
    const from = addMonths(yearStart(day), -12)
    return {
      ...months(from, monthEnd(addMonths(from, 11)), 12, yearLabel(from)),
      versus: 'عن السنة السابقة',
    }
  },
  last_7_days: (day) => lastDays(day, 7, 'آخر 7 أيام'),
  last_30_days: (day) => lastDays(day, 30, 'آخر 30 يومًا'),
  last_90_days: (day) => lastDays(day, 90, 'آخر 3 أشهر'),
  // Without a start there is no stretch of equal length before it, so no comparison is given.
  all: (day) => ({ to: day, label: untilLabel(day) }),
} satisfies Record<string, (day: IsoDay) => Preset>

export type ReportPreset = keyof typeof PRESETS

export const REPORT_PERIODS = Object.keys(PRESETS) as readonly ReportPreset[]

/** "as_of" reports on one moment, which may be chosen; "today_only" on the present alone. */
export type DefaultPeriod = ReportPreset | 'as_of' | 'today_only'

/**
 * The Record type demands an entry for each report kind, so a kind added to the gates does not
 * compile until it has a period here.
 */
export const DEFAULT_PERIOD: Readonly<Record<ReportKind, DefaultPeriod>> = {
  income_statement: 'this_month',
  balance_sheet: 'as_of',
  cash_flow: 'this_month',
  trial_balance: 'this_month',
  account_ledger: 'this_month',
  journal: 'this_month',
  receivables_aging: 'today_only',
  payables_aging: 'today_only',
  customer_statement: 'all',
  supplier_statement: 'all',
  overdue: 'today_only',
  sales: 'this_month',
  purchases: 'this_month',
  expenses: 'this_month',
  returns: 'this_month',
  margins: 'this_month',
  quotes: 'today_only',
  stock_value: 'today_only',
  stock_moves: 'all',
  slow_stock: 'today_only',
  low_stock: 'today_only',
  cash_position: 'as_of',
  cheques: 'today_only',
  payroll: 'this_month',
  projects: 'all',
  kpis: 'this_month',
  forecast: 'today_only',
  checks: 'this_month',
  activity: 'this_month',
  tax: 'this_year',
  recipe_costs: 'today_only',
  menu_engineering: 'this_month',
  consumption: 'this_month',
  zakat: 'as_of',
  fx_position: 'today_only',
  landed_costs: 'last_90_days',
  invoices: 'all',
  channels: 'today',
  sales_by_rep: 'this_month',
  sales_by_group: 'this_month',
  sales_by_route: 'this_month',
  period_close: 'this_month',
}

export type ReportPeriod = {
  /** Absent when it begins with the books. */
  readonly from?: IsoDay
  readonly to: IsoDay
  readonly label: string
  /**
   * "custom" marks chosen days and "as_of" one moment; neither is a preset, and pinnedArgs relies
   * on that.
   */
  readonly period: ReportPreset | 'custom' | 'as_of'
  readonly asOf: boolean
  readonly previous?: Range & { readonly label: string }
  /** Ends every sentence that compares with `previous`. */
  readonly versus?: string
}

/**
 * Null and an empty text count as not asked, just as an absent field does.
 */
export type AskedPeriod = {
  readonly period?: string | null
  readonly from?: IsoDay | null
  readonly to?: IsoDay | null
}

export type BadDate = { readonly error: 'bad_date' }

/**
 * The standard period decides how the request is read: "today_only" ignores it, "as_of" takes a
 * moment from it, and a preset serves when neither days nor a known period are asked for.
 */
export function resolvePeriod(
  { period, from, to }: AskedPeriod,
  today: IsoDay,
  standard: DefaultPeriod,
): ReportPeriod | BadDate {
  // Checked before the standard is looked at, so a malformed day is refused even for a report that
  // would ignore it.
  if ([from, to].some((day) => day && !isIsoDay(day))) return { error: 'bad_date' }
  const preset = REPORT_PERIODS.find((name) => name === period)

  if (standard === 'today_only') return until(today)
  if (standard === 'as_of') {
    if (from || to) {
      // Days outrank a preset here. With a start alone the moment is today, and a start after the
      // end is dropped.
      const end = to || today
      return until(end, from && from <= end ? from : undefined)
    }
    // Only the preset's days are kept: last_month asked on 17 December gives 1 to 30 November,
    // without its name or comparison.
    const chosen: Preset = PRESETS[preset ?? 'all'](today)
    return until(chosen.to, chosen.from)
  }
  if (!from && !to) return namedPeriod(preset ?? standard, today)
  // A preset that comes with an end may be a pinned one. If its days fit no reading of that
  // preset, they are taken as chosen days and the name is ignored.
  return (preset && to && recordedPeriod(preset, from, to)) || chosenDays(from, to, today)
}

/** What a view remembers, so that it can be built again on a later day for the same days. */
export function pinnedArgs<Args extends AskedPeriod>(
  args: Args,
  { period, from, to }: ReportPeriod,
  standard: DefaultPeriod,
): Args {
  // The request has no effect on such a report beyond the check of its days, so there is nothing
  // to pin.
  if (standard === 'today_only') return { ...args }
  const isNamed = period !== 'custom' && period !== 'as_of'
  // Nulls overwrite what was asked before; otherwise a stale period or start would survive the
  // spread and change the result.
  return { ...args, period: isNamed ? period : null, from: from ?? null, to }
}

function until(to: IsoDay, from?: IsoDay): ReportPeriod {
  return { ...(from && { from }), to, label: untilLabel(to), period: 'as_of', asOf: true }
}

function namedPeriod(name: ReportPreset, day: IsoDay): ReportPeriod {
  const { previous, ...preset }: Preset = PRESETS[name](day)
  return { ...preset, period: name, asOf: false, ...(previous && { previous: labelled(previous) }) }
}

/** A running period was recorded on its last day, a whole one on the day after. */
function recordedPeriod(
  name: ReportPreset,
  from: IsoDay | null | undefined,
  to: IsoDay,
): ReportPeriod | undefined {
  // For last_month recorded as 1 to 30 November, trying 30 November gives October, and trying 1
  // December gives the match. this_month fits at once, as it ends on the day it is asked.
  return [to, addDays(to, 1)]
    .map((day) => namedPeriod(name, day))
    .find((period) => (period.from ?? null) === (from || null) && period.to === to)
}

function chosenDays(
  from: IsoDay | null | undefined,
  to: IsoDay | null | undefined,
  today: IsoDay,
): ReportPeriod {
  // ISO days sort correctly as text, so reversed days are put in order. A missing end means today.
  const [start, end] = [from || to || today, to || today].sort() as [IsoDay, IsoDay]
  if (!from) return { to: end, label: untilLabel(end), period: 'custom', asOf: false }
  return {
    from: start,
    to: end,
    label: rangeLabel(start, end),
    period: 'custom',
    asOf: false,
    previous: labelled(before(start, daysBetween(start, end))),
    versus: 'عن الفترة السابقة',
  }
}

const labelled = (range: Range) => ({ ...range, label: rangeLabel(range.from, range.to) })

/**
 * `days` is the distance between the ends, not the number of days: 0 gives one day, and
 * last_7_days passes 6.
 */
function before(start: IsoDay, days: number): Range {
  const to = addDays(start, -1)
  return { from: addDays(to, -days), to }
}

const oneDay = (day: IsoDay) => ({ from: day, to: day, label: dayLabel(day), previous: before(day, 0) })

const week = (from: IsoDay, to: IsoDay) => ({
  from,
  to,
  label: rangeLabel(from, to),
  previous: { from: addDays(from, -7), to: addDays(to, -7) },
})

/**
 * `length` is how many months back the compared range lies: 1, 3 or 12.
 */
const months = (from: IsoDay, to: IsoDay, length: number, label: string) => ({
  from,
  to,
  label,
  previous: { from: shiftMonths(from, -length), to: shiftMonths(to, -length) },
})

function lastDays(to: IsoDay, count: number, label: string) {
  // The last day counts too, so 90 days up to 17 December begin on 19 September, 89 days earlier.
  const from = addDays(to, 1 - count)
  return { from, to, label, previous: before(from, count - 1), versus: 'عن الفترة السابقة' }
}

/** The last day of a month stays the last one. */
export function shiftMonths(day: IsoDay, months: number): IsoDay {
  const shifted = addMonths(day, months)
  // Without this, 28 February 2026 moved back a month would give 28 January and cut three days off
  // the compared month.
  return day === monthEnd(day) ? monthEnd(shifted) : shifted
}

function quarterStart(day: IsoDay): IsoDay {
  const { year, month } = dayParts(day)
  // Takes off the months already passed in the quarter: for December, 11 % 3 is 2, which gives
  // October.
  return dayOf(year, month - ((month - 1) % 3), 1)
}

const yearStart = (day: IsoDay): IsoDay => dayOf(dayParts(day).year, 1, 1)

const QUARTERS = ['الربع الأول', 'الربع الثاني', 'الربع الثالث', 'الربع الرابع'] as const

function quarterLabel(day: IsoDay): string {
  const { year, month } = dayParts(day)
  // Months 1 to 12 map to indexes 0 to 3: December gives 11 / 3, floored to 3, the fourth quarter.
  return `${QUARTERS[Math.floor((month - 1) / 3)]} ${year}`
}

const yearLabel = (day: IsoDay) => `سنة ${dayParts(day).year}`

const nameOfMonth = (day: IsoDay) => monthName(dayParts(day).month)

export function monthLabel(day: IsoDay): string {
  return `${nameOfMonth(day)} ${dayParts(day).year}`
}

export function dayLabel(day: IsoDay): string {
  return `${dayParts(day).day} ${monthLabel(day)}`
}

export function untilLabel(day: IsoDay): string {
  return `حتى ${dayLabel(day)}`
}

/**
 * Goes from the shortest name to the longest and says a month or year once where both ends share
 * it. `from` must not be after `to`, as nothing here puts them in order.
 */
export function rangeLabel(from: IsoDay | undefined, to: IsoDay): string {
  if (!from) return untilLabel(to)
  if (from === to) return dayLabel(from)
  const [first, last] = [dayParts(from), dayParts(to)]
  const isSameYear = first.year === last.year
  // The year has to match as well, or December 2025 and December 2026 would pass for one month.
  const isSameMonth = isSameYear && first.month === last.month
  // Only a whole month or a whole calendar year gets a name of its own. Other runs of whole
  // months, such as July to September, fall through to the wording with both days.
  if (first.day === 1 && to === monthEnd(to)) {
    if (isSameMonth) return monthLabel(from)
    if (isSameYear && first.month === 1 && last.month === 12) return yearLabel(from)
  }
  if (isSameMonth) return `من ${first.day} إلى ${dayLabel(to)}`
  if (isSameYear) return `من ${first.day} ${nameOfMonth(from)} إلى ${dayLabel(to)}`
  return `من ${dayLabel(from)} إلى ${dayLabel(to)}`
}
