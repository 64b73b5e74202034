/** Deleting an expense with all that hangs on it, and bringing it back. */
import { reopenChequeFor } from '@/books/frame/moneyRecords'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { trailDelete, untrail } from '@/books/frame/trail'
import { unvoidMoney, voidIfLastOfSerial } from '@/books/frame/voids'
import { clearTrash, writeTrash } from '@/books/frame/writeTrash'
import type { Expense } from '@/core/expenses/expense'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { exchangeDifferencesOf } from '@/core/trash/companions'
import type { TrashGroup } from '@/core/trash/trashItem'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { removeDoc } from '@/store/writes/primitives'
import { putExpense } from './saveExpense'

type DeleteExpenseOptions = {
  /** The caller deletes a whole payout voucher, and voids its number himself. */
  readonly voidedByCaller?: boolean
  readonly trash?: TrashGroup
}

/** The trail row that it leaves also keeps a schedule from recording the same run again by itself. */
export async function deleteExpense(
  id: RecordId,
  { voidedByCaller, trash }: DeleteExpenseOptions = {},
): Promise<Expense | undefined> {
  requireUid()
  const before = getData()
  const expense = storedRow('expenses', id)
  await assertPeriodOpen(expense?.date)

  await removeDoc('expenses', id)
  if (expense) {
    await trailDelete('expenses', expense)
    await voidIfLastOfSerial(before, expense, voidedByCaller)
  }
  const entries = exchangeDifferencesOf(before, id)
  for (const entry of entries) await removeDoc('entries', entry.id)
  await reopenChequeFor(id)
  if (expense) await writeTrash(before, { kind: 'expense', id }, { kind: 'expense', expense, entries }, trash)
  return expense
}

/** Undoes a deletion or an edit. The exchange difference is worked out anew, since the debt may have moved. */
export async function restoreExpense(expense: Expense): Promise<void> {
  requireUid()
  const stored = storedRow('expenses', expense.id)
  await assertPeriodOpen(expense.date, stored?.date)

  // A voucher that was printed after the edit keeps its number.
  await putExpense(withoutAbsent({ ...expense, payoutNumber: stored?.payoutNumber ?? expense.payoutNumber }))
  await untrail('expenses', expense.id)
  await unvoidMoney(expense)
  await clearTrash('expense', expense.id)
}
