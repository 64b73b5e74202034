/** The days on which the work schedules give way: public holidays, and the hours of Ramadan. */
import { cleanText } from '@/core/records/record'
import { dayOf, type IsoDay, isIsoDay } from '@/core/values/days'
import type { HrRules } from './hrFile'
import type { WorkPeriod } from './workSchedules'

export type Holiday = {
  readonly from: IsoDay
  /** The last day; absent for a holiday of one day. */
  readonly to?: IsoDay
  readonly name: string
}

/** The periods that replace those of every working day. A rest day stays one. */
export type RamadanHours = {
  readonly from: IsoDay
  readonly to: IsoDay
  readonly periods: readonly WorkPeriod[]
}

const NATIONAL_HOLIDAYS = [
  { month: 2, day: 17, name: 'ذكرى ثورة 17 فبراير' },
  { month: 5, day: 1, name: 'عيد العمال' },
  { month: 9, day: 16, name: 'يوم الشهيد' },
  { month: 10, day: 23, name: 'يوم التحرير' },
  { month: 12, day: 24, name: 'عيد الاستقلال' },
]

/** Only the holidays with a fixed date: the religious ones are entered once they are announced. */
export function suggestedHolidays(year: number | string): Holiday[] {
  return NATIONAL_HOLIDAYS.map(({ month, day, name }) => ({ from: dayOf(Number(year), month, day), name }))
}

export function holidaysProblem(holidays: readonly Holiday[]): string | null {
  for (const { name, from, to } of holidays) {
    if (!cleanText(name)) return 'اكتب اسم العطلة.'
    if (!isIsoDay(from)) return `«${name}»: اختر تاريخ العطلة.`
    if (to && (!isIsoDay(to) || to < from)) return `«${name}»: آخر يوم قبل أول يوم.`
  }
  return null
}

/** What began in late December and reaches into January is stored under the year before. */
function storedFor<Entry>(day: IsoDay, byYear: Readonly<Record<string, Entry>> | undefined): Entry[] {
  const year = Number(day.slice(0, 4))
  return [byYear?.[year], byYear?.[year - 1]].filter((entry) => entry !== undefined)
}

/** A span that ends before it begins still covers its first day. */
function covers({ from, to = from }: Pick<Holiday, 'from' | 'to'>, day: IsoDay): boolean {
  return (day === from || (from < day && day <= to)) && isIsoDay(from)
}

export function holidayOn(day: IsoDay, rules?: Pick<HrRules, 'holidays'>): Holiday | null {
  const holidays = storedFor(day, rules?.holidays).flat()
  return holidays.find((holiday) => covers(holiday, day)) ?? null
}

export function ramadanOn(day: IsoDay, rules?: Pick<HrRules, 'ramadan'>): RamadanHours | null {
  const applies = (hours: RamadanHours) =>
    covers(hours, day) && isIsoDay(hours.to) && hours.periods.length > 0
  return storedFor(day, rules?.ramadan).find(applies) ?? null
}
