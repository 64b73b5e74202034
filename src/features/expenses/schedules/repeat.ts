/** How an expense repeats, as the forms hold it, and the pattern that becomes of it. */
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { RHYTHMS, type RhythmId, rhythmIdOf } from '@/core/expenses/runWords'
import { intervalOf, type RunPattern, type RunUnit } from '@/core/sales/runDays'
import type { IsoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'

export const ENDS = { NEVER: 'never', ON_DATE: 'date', AFTER_COUNT: 'count' } as const

export type Ending = (typeof ENDS)[keyof typeof ENDS]

export type Repeat = {
  readonly rhythm: RhythmId
  /** The unit and the typed interval of a rhythm of one's own. */
  readonly every: RunUnit
  readonly interval: string
  readonly ends: Ending
  readonly endsOn?: IsoDay
  readonly count: string
  readonly auto: boolean
}

export const NO_REPEAT: Repeat = {
  rhythm: 'none',
  every: 'month',
  interval: '',
  ends: ENDS.NEVER,
  count: '',
  auto: false,
}

export function repeatOf(schedule: ExpenseSchedule): Repeat {
  const { every, endsOn, count, auto } = schedule
  const interval = intervalOf(schedule)
  const ending = count ? ENDS.AFTER_COUNT : ENDS.NEVER
  return {
    rhythm: rhythmIdOf(every, interval),
    every,
    interval: String(interval),
    ends: endsOn ? ENDS.ON_DATE : ending,
    endsOn,
    count: count ? String(count) : '',
    auto: Boolean(auto),
  }
}

export function unitOf({ rhythm, every }: Repeat): RunUnit {
  const row = RHYTHMS.find(({ id }) => id === rhythm)
  return row && 'every' in row ? row.every : every
}

/** Each field is named, with no value where it does not apply, so that an edit clears it. */
export function patternOf(
  repeat: Repeat,
): Pick<RunPattern, 'every'> &
  Record<'interval' | 'count', number | undefined> & { endsOn: IsoDay | undefined } {
  const row = RHYTHMS.find(({ id }) => id === repeat.rhythm)
  const interval = row && 'interval' in row ? row.interval : parseQty(repeat.interval)
  const { ends, count } = repeat
  return {
    every: unitOf(repeat),
    interval: interval === 1 ? undefined : interval,
    endsOn: ends === ENDS.ON_DATE ? repeat.endsOn : undefined,
    count: ends === ENDS.AFTER_COUNT && count.trim() ? parseQty(count) : undefined,
  }
}
