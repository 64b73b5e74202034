/** The rhythm of a recurring invoice: how it is stored, when it runs next, and how it is said. */
import {
  addDays,
  addMonths,
  dayOf,
  dayParts,
  daysBetween,
  formatDay,
  type IsoDay,
  isoDay,
  MONTHS_AR,
  monthName,
  monthsApart,
  startOfMonth,
  weekdayName,
} from '@/core/values/days'
import { clamp, isFiniteNumber, isWholeBetween } from '@/core/values/numbers'

export type RhythmKey = 'w1' | 'w2' | 'm1' | 'm2' | 'm3' | 'm6' | 'y1'

export type Cadence = 'monthly' | 'yearly'

/** Weekly rhythms are stored under "monthly" too. */
export type CadenceFields = {
  readonly cadence: Cadence
  /** 1 to 4; only with "monthly". */
  readonly everyWeeks?: number
  /** 2 to 12; only with "monthly" and without `everyWeeks`. */
  readonly everyMonths?: number
}

export type Rhythm = CadenceFields & {
  /** 1 to `MAX_DAY_OF_MONTH`. A weekly row has one too, and ignores it. */
  readonly dayOfMonth: number
  /** Of a yearly row; January is 1. */
  readonly month?: number
}

/** `nextRunOn` fixes the weekday of a weekly rhythm, and the months of one that skips some. */
type AnchoredRhythm = Rhythm & { readonly nextRunOn?: IsoDay }

export type DayChoice = { readonly iso: IsoDay; readonly label: string }

/** The last day that every month has. */
export const MAX_DAY_OF_MONTH = 28

export const CADENCE_LABEL: Readonly<Record<Cadence, string>> = { monthly: 'كل شهر', yearly: 'كل سنة' }

/** In the order of the picker. */
export const RHYTHMS: readonly { readonly key: RhythmKey; readonly label: string }[] = [
  { key: 'w1', label: 'كل أسبوع' },
  { key: 'w2', label: 'كل أسبوعين' },
  { key: 'm1', label: CADENCE_LABEL.monthly },
  { key: 'm2', label: 'كل شهرين' },
  { key: 'm3', label: 'كل 3 أشهر' },
  { key: 'm6', label: 'كل 6 أشهر' },
  { key: 'y1', label: CADENCE_LABEL.yearly },
]

const FIELDS_BY_KEY = new Map<string, CadenceFields>([
  ['w1', { cadence: 'monthly', everyWeeks: 1 }],
  ['w2', { cadence: 'monthly', everyWeeks: 2 }],
  ['m2', { cadence: 'monthly', everyMonths: 2 }],
  ['m3', { cadence: 'monthly', everyMonths: 3 }],
  ['m6', { cadence: 'monthly', everyMonths: 6 }],
  ['y1', { cadence: 'yearly' }],
])

/** A key that is not known is plain monthly. */
export function rhythmFields(key: string): CadenceFields {
  return FIELDS_BY_KEY.get(key) ?? { cadence: 'monthly' }
}

export function isWeekly(key: string): boolean {
  return key === 'w1' || key === 'w2'
}

/** The weeks between two runs, or null for a row that does not run by the week. */
export function weekInterval({ cadence, everyWeeks }: CadenceFields): number | null {
  return cadence === 'monthly' && isWholeBetween(everyWeeks, 1, 4) ? everyWeeks : null
}

/** The months between two runs of a row that skips some; null for any other. */
export function monthInterval(row: CadenceFields): number | null {
  if (row.cadence !== 'monthly' || weekInterval(row)) return null
  return isWholeBetween(row.everyMonths, 2, 12) ? row.everyMonths : null
}

/** Every rhythm but plain monthly and yearly. */
export function isLongRhythm(row: CadenceFields): boolean {
  return weekInterval(row) !== null || monthInterval(row) !== null
}

/** Intervals that the picker does not offer take the key of a neighbour. */
export function rhythmOf(row: CadenceFields): RhythmKey {
  const [weeks, months] = [weekInterval(row), monthInterval(row)]
  if (weeks) return weeks === 1 ? 'w1' : 'w2'
  if (months === 2 || months === 3 || months === 6) return `m${months}`
  return row.cadence === 'yearly' ? 'y1' : 'm1'
}

function fromOneTo(highest: number, stored: number | undefined): number {
  return isFiniteNumber(stored) ? clamp(Math.trunc(stored), 1, highest) : 1
}

/** A day of the month, brought to one that every month has. */
export function runDayOfMonth(dayOfMonth: number): number {
  return fromOneTo(MAX_DAY_OF_MONTH, dayOfMonth)
}

function nextWeeklyRun(anchor: IsoDay, weeks: number, after: IsoDay): IsoDay {
  const step = 7 * weeks
  return addDays(anchor, (Math.floor(daysBetween(anchor, after) / step) + 1) * step)
}

function nextMonthlyRun(anchor: IsoDay, months: number, after: IsoDay): IsoDay {
  const latestStep = addMonths(anchor, Math.floor(monthsApart(anchor, after) / months) * months)
  return latestStep > after ? latestStep : addMonths(latestStep, months)
}

/** The first run strictly after the day. Runs that were missed before it are passed over. */
export function nextRunAfter(row: AnchoredRhythm, after: IsoDay): IsoDay {
  const weeks = weekInterval(row)
  if (weeks) return nextWeeklyRun(row.nextRunOn || addDays(after, 1), weeks, after)

  const day = runDayOfMonth(row.dayOfMonth)
  if (row.cadence === 'yearly') {
    return nextMonthlyRun(dayOf(dayParts(after).year, fromOneTo(12, row.month), day), 12, after)
  }
  const months = monthInterval(row)
  const { year, month } = dayParts((months && row.nextRunOn) || after)
  return nextMonthlyRun(dayOf(year, month, day), months ?? 1, after)
}

/** The first run on or after today. */
export function firstRunOn(row: AnchoredRhythm, today: IsoDay = isoDay()): IsoDay {
  return nextRunAfter(row, addDays(today, -1))
}

export function isSameRhythm(a: Rhythm, b: Rhythm): boolean {
  return (
    rhythmOf(a) === rhythmOf(b) &&
    a.dayOfMonth === b.dayOfMonth &&
    (a.cadence !== 'yearly' || a.month === b.month)
  )
}

/**
 * The run of the same period under another rhythm. Null where periods become longer: a month or a year may be billed in
 * part, and nobody can say how much of it is left.
 */
export function runMovedTo(rhythm: Rhythm, row: Rhythm & { readonly nextRunOn: IsoDay }): IsoDay | null {
  const { nextRunOn } = row
  if (weekInterval(rhythm)) return nextRunOn
  const isYearly = rhythm.cadence === 'yearly'
  if (weekInterval(row) || (isYearly && row.cadence !== 'yearly')) return null
  // A year that begins in another month is the one that begins nearest.
  return firstRunOn({ ...rhythm, nextRunOn }, isYearly ? addMonths(nextRunOn, -6) : startOfMonth(nextRunOn))
}

/** The days on which a long rhythm may begin. Plain monthly and yearly leave nothing to choose. */
export function firstRunChoices(key: string, dayOfMonth: number, today: IsoDay = isoDay()): DayChoice[] {
  if (isWeekly(key)) {
    return Array.from({ length: 7 }, (_, daysAhead) => runChoice(key, addDays(today, daysAhead)))
  }
  const first = firstRunOn({ cadence: 'monthly', dayOfMonth }, today)
  return Array.from({ length: rhythmFields(key).everyMonths ?? 0 }, (_, monthsAhead) =>
    runChoice(key, addMonths(first, monthsAhead)),
  )
}

export function runChoice(key: string, iso: IsoDay): DayChoice {
  return { iso, label: isWeekly(key) ? `${weekdayName(iso)} ${formatDay(iso)}` : formatDay(iso, 'long') }
}

export function describeCadence(row: AnchoredRhythm): string {
  const key = rhythmOf(row)
  const label = RHYTHMS.find((rhythm) => rhythm.key === key)?.label ?? CADENCE_LABEL.monthly
  if (isWeekly(key)) return row.nextRunOn ? `${label} يوم ${weekdayName(row.nextRunOn)}` : label

  const day = runDayOfMonth(row.dayOfMonth)
  return key === 'y1' ? `${label} في ${day} ${monthName(fromOneTo(12, row.month))}` : `${label} يوم ${day}`
}

export function monthOptions(): { readonly value: number; readonly label: string }[] {
  return MONTHS_AR.map((label, at) => ({ value: at + 1, label }))
}
