import {
  addDays,
  clockOf,
  type DateFormat,
  dayHeading,
  formatDay,
  type IsoTime,
  isoDay,
} from '@/core/values/days'
import { useCurrentDay } from '@/store/views/currentDay'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The day and the time of an instant, by the device's clock. It may stand inside a line of text. */
export function When({ at, dateFormat }: { at: IsoTime; dateFormat?: DateFormat }) {
  const today = useCurrentDay()
  const figures = { size: 11, tone: useTheme().c.muted }
  const day = isoDay(new Date(at))
  const hasWord = day === today || day === addDays(today, -1)
  const written = hasWord ? dayHeading(day, today) : formatDay(day, dateFormat)
  return (
    <Muted size={11}>
      {/* The long format names the month, and reads from the right like any other words. */}
      {hasWord || dateFormat === 'long' ? written : <Num {...figures}>{written}</Num>}{' '}
      <Num {...figures}>{clockOf(at)}</Num>
    </Muted>
  )
}
