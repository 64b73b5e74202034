import { dayOf, dayParts, daysInMonth, type IsoDay, startOfMonth, weekdayOf } from '@/core/values/days'

export type MonthGrid = {
  /** Empty cells before the 1st. A calendar's weeks begin on Sunday, unlike those of the reports. */
  readonly blanks: number
  readonly days: readonly IsoDay[]
}

/** The calendar page of the month in which a day lies. */
export function monthGrid(dayInMonth: IsoDay): MonthGrid {
  const { year, month } = dayParts(dayInMonth)
  return {
    blanks: weekdayOf(startOfMonth(dayInMonth)),
    days: Array.from({ length: daysInMonth(year, month) }, (_, index) => dayOf(year, month, index + 1)),
  }
}
