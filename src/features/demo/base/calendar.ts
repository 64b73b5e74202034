/** The days on which the base ledger's records stand: all of them are counted back from today. */
import { addDays, dayOf, dayParts, type IsoDay, isoDay } from '@/core/values/days'

export function ago(days: number): IsoDay {
  return addDays(isoDay(), -days)
}

/** In the month before last, in which the books of the demo begin. */
export function inFirstMonth(day: number): IsoDay {
  const { year, month } = dayParts(isoDay())
  return dayOf(year, month - 2, day)
}
