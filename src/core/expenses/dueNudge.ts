/** The nudge about recurring expenses that are due: until they are recorded, the profit reads too high. */
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { ScheduleOccurrence } from './occurrences'

type DueRun = Pick<ScheduleOccurrence, 'scheduleId' | 'key' | 'name' | 'amount' | 'state'>

type DueFigures = { readonly count: number; readonly total: MoneyAmount; readonly overdue: number }

export type DueSummary = DueFigures & { readonly schedules: number }

export type DueNudgeState = DueFigures & {
  /** Some run is due that the user has not put off yet. */
  readonly show: boolean
  /** To be remembered as seen when he puts the nudge off. */
  readonly keys: readonly string[]
  readonly names: readonly string[]
}

export const DUE_NUDGE_TITLE = 'مصروفات دورية لم تُسجَّل'

const NAMES_SHOWN = 3

function dueFigures(runs: readonly DueRun[]): DueFigures {
  return {
    count: runs.length,
    total: sumOf(runs, (run) => run.amount),
    overdue: runs.filter((run) => run.state === 'overdue').length,
  }
}

export function dueSummary(runs: readonly DueRun[]): DueSummary {
  return { ...dueFigures(runs), schedules: new Set(runs.map((run) => run.scheduleId)).size }
}

export function dueNudge(due: readonly DueRun[], seenKeys: Iterable<string> = []): DueNudgeState {
  const seen = new Set(seenKeys)
  const keys = due.map((run) => `${run.scheduleId}|${run.key}`).sort()
  const names = [...new Set(due.map((run) => run.name))]
  return { show: keys.some((key) => !seen.has(key)), keys, names, ...dueFigures(due) }
}

export function dueNudgeBody(names: readonly string[]): string {
  const listed = names.slice(0, NAMES_SHOWN).join('، ') + (names.length > NAMES_SHOWN ? ' وغيرها' : '')
  return `${listed}: حان موعدها ولم تُسجَّل، فالربح في التقارير أعلى من حقيقته حتى تُسجَّلها.`
}
