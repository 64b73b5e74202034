/*
 * Posts one planned run to the books and turns the outcome into a title that can be shown, so that
 * callers need no error handling of their own.
 */
import { postOccurrence } from '@/books/expenses/postRuns'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import { runTitle } from '@/core/expenses/runWords'
import type { RecordId } from '@/core/records/record'
import { alertRefusal } from '@/ui/notices/refusals'

export type PaidRun = { readonly expenseId: RecordId; readonly title: string; readonly already?: true }

/** Records a run as it is planned, with today's date. Nothing comes back where that was refused, and told. */
export async function payRun(
  run: ScheduleOccurrence,
  schedule: ExpenseSchedule,
  drawerOf?: string,
): Promise<PaidRun | undefined> {
  const title = runTitle(run, schedule.every)
  try {
    // The run is named by its planned day, runOn, and not by its key.
    const { expenseId, already } = await postOccurrence(schedule.id, run.runOn, { drawerOf })
    // A run that was recorded before is no failure: its expense id comes back with the flag set
    // and other words.
    if (already) return { expenseId, already, title: `${title} مسجّل من قبل` }
    return { expenseId, title: `سُجّل ${title}` }
  } catch (error) {
    alertRefusal(error, 'تعذّر تسجيل المصروف')
    return undefined
  }
}
