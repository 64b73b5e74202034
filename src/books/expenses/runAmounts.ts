/** What the runs of a schedule cost from a day on, and single runs that cost another amount or are skipped. */
import { together } from '@/books/frame/together'
import { updateStamp } from '@/books/frame/updateStamp'
import { expenseProblem } from '@/core/expenses/expense'
import { cleanLines, type TypedExpenseLine } from '@/core/expenses/expenseLines'
import type { AmountChange, RunOverride } from '@/core/expenses/expenseSchedule'
import { cleanText, type RecordId } from '@/core/records/record'
import type { PeriodKey } from '@/core/sales/runDays'
import { hasDayShape, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { requireUid } from '@/store/writes/paths'
import { setMapKey } from '@/store/writes/primitives'
import {
  addOverride,
  dropOverride,
  postedExpenseId,
  requireSchedule,
  scheduleRef,
  setNow,
} from './storedSchedule'

/**
 * Passed to `setMapKey` beside the change itself. The type rejects a name that `AmountChange`
 * lacks, but doesn't ask for one that is missing, so a new field of a change has to be added here
 * by hand.
 */
const CHANGE_FIELDS: readonly (keyof AmountChange)[] = ['amount', 'lines', 'setAt', 'setByName']

/** The expenses that are recorded already stay as they are. */
export async function changeScheduleAmount(
  id: RecordId,
  fromDay: IsoDay,
  amount: MoneyAmount,
  lines?: readonly TypedExpenseLine[],
): Promise<void> {
  requireUid()
  requireSchedule(id)
  // `fromDay` becomes a key of the `changes` map, so it is checked before anything is written. A
  // second change from the same day goes to the same key.
  if (!hasDayShape(fromDay)) throw new LedgerRefusal('التاريخ غير صحيح.')
  const change = { amount, lines: cleanLines(lines), ...setNow() }
  // Checked by the same rule as an expense, so lines that don't add up to `amount` are refused
  // here and not when a run is recorded.
  refuseIf(expenseProblem(change))

  await setMapKey(scheduleRef(id), 'changes', fromDay, change, CHANGE_FIELDS, updateStamp())
}

/**
 * An override is either a skip with its reason or an amount, never both: with `skip` the amount is
 * ignored, and without it the reason is dropped. A missing amount becomes 0, which
 * `expenseProblem` refuses.
 */
export async function setRunOverride(
  id: RecordId,
  key: PeriodKey,
  { skip, reason, amount = 0 }: Pick<RunOverride, 'skip' | 'reason' | 'amount'>,
): Promise<void> {
  requireUid()
  assertNotRecorded(id, key)
  if (!skip) refuseIf(expenseProblem({ amount }))

  const override = skip ? { skip, reason: cleanText(reason) } : { amount }
  await together((writes) => addOverride(writes, id, key, { ...override, ...setNow() }))
}

/**
 * Lifts either kind of override, so the run follows its schedule again.
 */
export async function clearRunOverride(id: RecordId, key: PeriodKey): Promise<void> {
  requireUid()
  assertNotRecorded(id, key)
  await together((writes) => dropOverride(writes, id, key))
}

/**
 * Once a run has an expense, the amount paid stands there, and an override for its period would
 * contradict it. An expense that was linked by hand counts too.
 */
function assertNotRecorded(id: RecordId, key: PeriodKey): void {
  if (postedExpenseId(requireSchedule(id), key)) throw new LedgerRefusal('هذا الموعد مسجّل؛ عدّل المصروف نفسه.')
}
