import { isolate } from '@/core/values/arabicText'
import { formatDay, type IsoDay } from '@/core/values/days'
import { useSetting } from '@/store/views/settings'
import { Num } from './Num'

type DayProps = { of: IsoDay; size?: number; tone?: string }

/** A day in the business's format. That may name the month, and then runs like the text around it. */
export function Day({ of: day, ...look }: DayProps) {
  return <Num {...look}>{isolate(formatDay(day, useSetting('dateFormat')))}</Num>
}
