/**
 * Calendar days. A day is text, and is moved and measured on its digits alone:
 * only `isoDay` knows of a time zone, so a change of the clocks never shifts a result.
 */

/** A day of the phone's local calendar as "YYYY-MM-DD". Days compare and sort as text. */
export type IsoDay = string

/** A calendar month as "YYYY-MM". */
export type IsoMonth = string

/** An instant as ISO 8601 text in UTC, with milliseconds. */
export type IsoTime = string

export type DateFormat = 'dmy-slash' | 'dmy-dash' | 'dmy-dot' | 'ymd-dash' | 'long'

/** `month` counts from 1. */
export type DayParts = { readonly year: number; readonly month: number; readonly day: number }

// biome-ignore format: a calendar reads better in rows
export const MONTHS_AR = [
  'يناير', 'فبراير', 'مارس', 'أبريل', 'مايو', 'يونيو',
  'يوليو', 'أغسطس', 'سبتمبر', 'أكتوبر', 'نوفمبر', 'ديسمبر',
] as const

/** Sunday first, as `weekdayOf` counts. */
export const WEEKDAYS_AR = ['الأحد', 'الاثنين', 'الثلاثاء', 'الأربعاء', 'الخميس', 'الجمعة', 'السبت'] as const

export const DAY_MS = 86_400_000

export const WEEK_DAYS = 7

const twoDigits = (value: number) => String(value).padStart(2, '0')

const write = (year: number, month: number, day: number): IsoDay =>
  `${String(year).padStart(4, '0')}-${twoDigits(month)}-${twoDigits(day)}`

function utcMidnight({ year, month, day }: DayParts): Date {
  const date = new Date(0)
  // Date.UTC would read the years 0 to 99 as 1900 to 1999.
  date.setUTCFullYear(year, month - 1, day)
  return date
}

/** The local day of an instant. */
export function isoDay(instant: Date | number = Date.now()): IsoDay {
  const date = new Date(instant)
  return write(date.getFullYear(), date.getMonth() + 1, date.getDate())
}

/** The local time of an instant as "HH:MM"; empty for one that cannot be read. */
export function clockOf(instant: IsoTime | number): string {
  const date = new Date(instant)
  return Number.isNaN(date.getTime()) ? '' : `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

export function isoTime(instant: Date | number = Date.now()): IsoTime {
  return new Date(instant).toISOString()
}

/** The numbers of a day as they are written. A missing month or day counts as 1. */
export function dayParts(day: IsoDay): DayParts {
  const [year = Number.NaN, month = 1, dayOfMonth = 1] = day.split('-').map(Number)
  return { year, month, day: dayOfMonth }
}

/** The day with these numbers. What overflows is carried: month 13 is January, day 0 the month's eve. */
export function dayOf(year: number, month: number, day: number): IsoDay {
  const date = utcMidnight({ year, month, day })
  return write(date.getUTCFullYear(), date.getUTCMonth() + 1, date.getUTCDate())
}

/** True for any "YYYY-MM-DD" text, whether or not the calendar has that day. */
export function hasDayShape(value: unknown): value is IsoDay {
  return typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value)
}

/** True only for "YYYY-MM-DD" text of a day that exists. */
export function isIsoDay(value: unknown): value is IsoDay {
  return hasDayShape(value) && addDays(value, 0) === value
}

export function daysInMonth(year: number, month: number): number {
  return utcMidnight({ year, month: month + 1, day: 0 }).getUTCDate()
}

export function addDays(from: IsoDay, days: number): IsoDay {
  const { year, month, day } = dayParts(from)
  return dayOf(year, month, day + days)
}

/** Moves by whole months, either way. A month that is too short gives its last day. */
export function addMonths(from: IsoDay, months: number): IsoDay {
  const { year, month, day } = dayParts(from)
  return dayOf(year, month + months, Math.min(day, daysInMonth(year, month + months)))
}

/** Positive when `to` is the later day. */
export function daysBetween(from: IsoDay, to: IsoDay): number {
  return (utcMidnight(dayParts(to)).getTime() - utcMidnight(dayParts(from)).getTime()) / DAY_MS
}

/** Both included. */
export function daysThrough(first: IsoDay, last: IsoDay): IsoDay[] {
  return Array.from({ length: 1 + daysBetween(first, last) }, (_, at) => addDays(first, at))
}

/** Counts calendar months alone: from 31 January to 1 February is 1. */
export function monthsApart(from: IsoDay, to: IsoDay): number {
  const [start, end] = [dayParts(from), dayParts(to)]
  return (end.year - start.year) * 12 + end.month - start.month
}

export function laterDay(a: IsoDay, b: IsoDay): IsoDay {
  return a > b ? a : b
}

/** Sunday is 0, Saturday 6. */
export function weekdayOf(day: IsoDay): number {
  return utcMidnight(dayParts(day)).getUTCDay()
}

export function weekdayName(day: IsoDay): string {
  return WEEKDAYS_AR[weekdayOf(day)] ?? ''
}

/** January is 1. */
export function monthName(month: number): string {
  return MONTHS_AR[month - 1] ?? ''
}

/** The Saturday on or before the day. */
export function startOfWeek(day: IsoDay): IsoDay {
  return addDays(day, -((weekdayOf(day) + 1) % 7))
}

export function monthOf(day: IsoDay): IsoMonth {
  return day.slice(0, 7)
}

export function startOfMonth(day: IsoDay): IsoDay {
  return `${monthOf(day)}-01`
}

/** The last day of the month in which the day lies. */
export function monthEnd(day: IsoDay): IsoDay {
  const { year, month } = dayParts(day)
  return dayOf(year, month + 1, 0)
}

/** Of values that each hold from their day on, the one that holds on `day`. */
export function inForceOn<Value>(
  valueFrom: Readonly<Record<IsoDay, Value>> | undefined,
  day: IsoDay,
): Value | undefined {
  const begun = Object.keys(valueFrom ?? {}).filter((from) => from <= day)
  const latest = begun.sort().at(-1)
  return latest === undefined ? undefined : valueFrom?.[latest]
}

/** Writes a day in the business's format. Text that is no day, a half-typed one say, comes back as it is. */
export function formatDay(text: IsoDay, format: DateFormat = 'dmy-slash'): string {
  const [year, month, day] = text.split('-').map(Number)
  if (!year || !month || !day) return text

  const [dd, mm] = [twoDigits(day), twoDigits(month)]
  switch (format) {
    case 'dmy-dash':
      return `${dd}-${mm}-${year}`
    case 'dmy-dot':
      return `${dd}.${mm}.${year}`
    case 'ymd-dash':
      return `${year}-${mm}-${dd}`
    case 'long': {
      // Spelled here: the phone's engine may lack the Arabic calendar data.
      const carried = dayParts(dayOf(year, month, day))
      return `${carried.day} ${MONTHS_AR[carried.month - 1]} ${carried.year}`
    }
    default:
      return `${dd}/${mm}/${year}`
  }
}

export function formatDayShort(day: IsoDay): string {
  return formatDay(day)
}

/** Without the year, where that goes without saying: "5/3". */
export function dayAndMonth(text: IsoDay): string {
  const { day, month } = dayParts(text)
  return `${day}/${month}`
}

/** The heading of one day's rows in a list. */
export function dayHeading(day: IsoDay, today: IsoDay = isoDay()): string {
  if (day === today) return 'اليوم'
  return day === addDays(today, -1) ? 'أمس' : formatDay(day)
}
