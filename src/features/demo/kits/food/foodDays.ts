/** The days and hours of a food business: true instants of its own clock, since kitchen orders are timed by them. */
import { addDays, dayParts, type IsoDay, type IsoTime, isoDay, isoTime } from '@/core/values/days'

const MINUTE = 60_000

export type FoodDays = ReturnType<typeof foodDays>

export function foodDays() {
  const today = isoDay()
  const now = Date.now()
  const day = (offset: number): IsoDay => addDays(today, offset)
  return {
    today,
    /** So many days from today: below zero in the past. */
    day,

    /** That hour on the clock of the shop. */
    at(offset: number, hour: number, minute = 0): IsoTime {
      const { year, month, day: dayOfMonth } = dayParts(day(offset))
      return isoTime(new Date(year, month - 1, dayOfMonth, hour, minute))
    },

    ago: (minutes: number): IsoTime => isoTime(now - minutes * MINUTE),
  }
}
