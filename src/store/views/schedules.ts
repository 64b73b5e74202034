/** The runs of recurring expenses: those that are due, those to come, and the whole plan of one schedule. */

import {
  dueExpenses,
  planSchedule,
  type ScheduleContext,
  upcomingExpenses,
} from '@/core/expenses/occurrences'
import { canBePlanned } from '@/core/expenses/recordedRuns'
import { byId, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sharedView, viewHook } from './view'

/** Without any of the three, a run that was paid, deleted or locked would look due. */
const scheduleContext = sharedView(
  ({ expenses, trail, settings, hasSettings, today }): ScheduleContext | undefined =>
    expenses && trail && hasSettings
      ? { today, expenses, trail, closedThrough: settings.booksClosedThrough }
      : undefined,
)

export const useScheduleContext = viewHook(scheduleContext)

export const useDueExpenses = viewHook((books) => {
  const context = scheduleContext(books)
  const schedules = books.expenseSchedules?.filter(canBePlanned)
  return context && schedules && dueExpenses(schedules, context)
})

export const useUpcomingExpenses = viewHook((books, days?: number) => {
  const context = scheduleContext(books)
  const schedules = books.expenseSchedules?.filter(canBePlanned)
  return context && schedules && upcomingExpenses(schedules, context, days)
})

export const useSchedulePlan = viewHook((books, scheduleId: RecordId | undefined, days?: number) => {
  if (!scheduleId) return null
  if (!books.expenseSchedules) return undefined
  const schedule = byId(books.expenseSchedules).get(scheduleId)
  if (!schedule) return null
  const context = scheduleContext(books)
  return context && (canBePlanned(schedule) ? planSchedule(schedule, context, days) : NO_ROWS)
})
