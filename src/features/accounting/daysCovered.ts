import { formatDayShort } from '@/core/values/days'
import type { DayWindow } from '@/core/values/periods'

/** The days of a page's figures, under its title. */
export function daysCovered({ from, to }: DayWindow): string {
  return from && to ? `${formatDayShort(from)} إلى ${formatDayShort(to)}` : 'كل الحركة'
}
