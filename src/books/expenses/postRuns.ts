/** Recording the runs of a schedule as expenses. A run's expense has an id of its own, so none is recorded twice. */

import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { assertChequeMayMove, moveCheque } from '@/books/money/cheques'
import { type Expense, expenseProblem } from '@/core/expenses/expense'
import { autoProblem } from '@/core/expenses/expenseSchedule'
import { type OccurrenceOptions, occurrenceExpense } from '@/core/expenses/recordedRuns'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { periodKey, runDays } from '@/core/sales/runDays'
import { type IsoDay, isoDay } from '@/core/values/days'
import { LedgerRefusal, periodLockProblem, refuseIf } from '@/core/values/refusal'
import { hasLoaded, storedRow } from '@/store/state/snapshot'
import { requireUid, userDoc } from '@/store/writes/paths'
import { mergeDoc } from '@/store/writes/primitives'
import { reasonOf } from '@/store/writes/refusalCode'
import { plannedExpense, putExpense } from './saveExpense'
import { findSchedule, postedExpenseId, requireSchedule } from './storedSchedule'

export type RunPayment = OccurrenceOptions & {
  /** The pending cheque that pays the run, and is cleared by it. */
  readonly chequeId?: RecordId
}

export type PostedOccurrence = { readonly expenseId: RecordId; readonly already?: true }

export type DueRun = { readonly scheduleId: RecordId; readonly runOn: IsoDay }

export type PostDueResult<Run extends DueRun> = {
  readonly posted: readonly RecordId[]
  /** How many of those are dated today because their own day is closed. */
  readonly movedToToday: number
  readonly refused: readonly (Run & { readonly reason: string })[]
}

/** Recording a run by hand lifts the mark of an earlier deletion. The automatic `runner` never does. */
export function postOccurrence(
  scheduleId: RecordId,
  runOn: IsoDay,
  payment: RunPayment = {},
  { runner = false }: { readonly runner?: boolean } = {},
): Promise<PostedOccurrence> {
  return inTurn(async () => {
    requireUid()
    const { bankAccounts } = await getSettings()
    const schedule = requireSchedule(scheduleId)
    const [run] = runDays(schedule, runOn, runOn)
    if (!run) throw new LedgerRefusal('هذا اليوم ليس من مواعيد هذا المصروف.')
    const recordedId = postedExpenseId(schedule, run.key)
    if (recordedId) return { expenseId: recordedId, already: true }
    if (schedule.overrides?.[run.key]?.skip)
      throw new LedgerRefusal('تُخطّي هذا الموعد؛ ألغِ التخطّي قبل تسجيله.')

    const due = asOfToday(occurrenceExpense(schedule, run, payment))
    if (due.bankAccountId && !byId(bankAccounts).has(due.bankAccountId)) {
      throw new LedgerRefusal('الحساب المصرفي المحدّد حُذف؛ اختر حسابًا آخر.')
    }
    refuseIf(expenseProblem(due))
    const { chequeId } = payment
    if (chequeId) assertChequeMayMove(chequeId, 'cleared')

    const expense = await plannedExpense(due)
    await together((writes) => {
      if (chequeId) moveCheque(writes, chequeId, 'cleared', expense.id)
      putExpense(writes, expense)
      if (!runner) untrail(writes, 'expenses', expense.id)
    })
    return { expenseId: expense.id }
  })
}

/** No money leaves in the future, nor for a supplier who was deleted after the schedule was made. */
function asOfToday(expense: Expense): Expense {
  const { date, paidToSupplierId } = expense
  const isGone = paidToSupplierId && hasLoaded('suppliers') && !storedRow('suppliers', paidToSupplierId)
  return { ...expense, date: notAfterToday(date), paidToSupplierId: isGone ? undefined : paidToSupplierId }
}

function notAfterToday(day: IsoDay): IsoDay {
  const today = isoDay()
  return day > today ? today : day
}

/** Records each run dated today, or on its own day. One that fails does not stop the others. */
export async function postDue<Run extends DueRun>(
  runs: readonly Run[],
  dated: 'today' | 'runOn',
  drawerOf?: string,
): Promise<PostDueResult<Run>> {
  requireUid()
  const today = isoDay()
  const { booksClosedThrough } = await getSettings()
  const posted: RecordId[] = []
  const refused: (Run & { reason: string })[] = []
  let movedToToday = 0

  for (const run of runs) {
    const wanted = dated === 'runOn' ? notAfterToday(run.runOn) : today
    const date = periodLockProblem(wanted, booksClosedThrough) ? today : wanted
    try {
      refuseIf(autoProblem({ varies: findSchedule(run.scheduleId)?.varies }))
      const { expenseId, already } = await postOccurrence(run.scheduleId, run.runOn, { date, drawerOf })
      if (already) continue
      posted.push(expenseId)
      if (date !== wanted) movedToToday++
    } catch (error) {
      refused.push({ ...run, reason: runFailureReason(error) })
    }
  }
  return { posted, movedToToday, refused }
}

export function runFailureReason(error: unknown): string {
  return reasonOf(error, 'تعذّر تسجيل المصروف.')
}

/** Lets an expense that was typed by hand stand for a run. No money moves, so its day may be closed. */
export async function linkExpenseToOccurrence(
  expenseId: RecordId,
  scheduleId: RecordId,
  runOn: IsoDay,
): Promise<void> {
  requireUid()
  // A merge would bring back a deleted one without its amount.
  if (hasLoaded('expenses') && !storedRow('expenses', expenseId)) {
    throw new LedgerRefusal('هذا المصروف لم يعد موجودًا.')
  }
  const schedule = requireSchedule(scheduleId)
  const recordedId = postedExpenseId(schedule, periodKey(schedule.every, runOn))
  if (recordedId && recordedId !== expenseId) throw new LedgerRefusal('هذا الموعد مسجّل بمصروف آخر.')
  await mergeDoc(userDoc('expenses', expenseId), { scheduleId, runOn })
}
