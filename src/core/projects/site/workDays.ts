/** What the days of workers and of machines have in common: how they are picked, and named when paid for. */

import { withinProject } from '@/core/projects/project'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import { counted, NOUNS } from '@/core/values/counted'
import { formatDayShort, type IsoDay } from '@/core/values/days'
import { type DayWindow, isInWindow } from '@/core/values/periods'

type Dated = { readonly date: IsoDay }

export function daysWithin<Day extends Dated & { readonly projectId?: RecordId }>(
  days: Rows<Day>,
  window: DayWindow | undefined,
  projectId?: RecordId,
): Day[] {
  return withinProject(days, projectId).filter(({ date }) => isInWindow(date, window))
}

function spanOf(days: readonly Dated[]): string {
  const dates = days.map(({ date }) => date).sort(compareText)
  const [first = '', ...later] = dates.map(formatDayShort)
  return later.length > 0 ? `من ${first} إلى ${later.at(-1)}` : first
}

/** The note of a payment or bill for days of work: what for, how many, when, and where. */
export function workDaysNote(subject: string, days: readonly Dated[], projectName?: string): string {
  const what = `${subject}: ${counted(days.length, NOUNS.day)} ${spanOf(days)}`.trim()
  return projectName ? `${what} · ${projectName}`.trim() : what
}
