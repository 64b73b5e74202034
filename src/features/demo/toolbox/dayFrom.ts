import { addDays, type IsoDay, isoDay } from '@/core/values/days'

/** So many days from today; below zero, days ago. */
export type DayFrom = (offset: number) => IsoDay

export function dayFrom(today: IsoDay = isoDay()): DayFrom {
  return (offset) => addDays(today, offset)
}
