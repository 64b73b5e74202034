/** Deleting an expense with all that hangs on it, and bringing it back. */

import { followPurchase } from '@/books/frame/boughtGoods'
import type { DeletionOptions } from '@/books/frame/deletion'
import { addDeletion, chequesGoneWith, clearChequesAgain, closedSinceProblem } from '@/books/frame/deletion'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { unvoidMoney } from '@/books/frame/voids'
import { clearTrash } from '@/books/frame/writeTrash'
import { type GoodsPaid, nameTypedGoods } from '@/books/stock/typedGoods'
import { daysOfGoods } from '@/core/accounting/boughtByAmount'
import type { Expense } from '@/core/expenses/expense'
import type { Cheque } from '@/core/money/cheques'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putExpense } from './saveExpense'

/** The trail row that it leaves also keeps a schedule from recording the same run again by itself. */
export function deleteExpense(id: RecordId, options: DeletionOptions = {}): Promise<Expense | undefined> {
  return inTurn(async () => {
    requireUid()
    const expense = storedRow('expenses', id)
    if (!expense) return undefined
    await assertPeriodOpen(expense.date, ...daysOfGoods(id, getData().stockMoves))
    await together((writes) => addDeletion(writes, 'expense', id, options))
    return expense
  })
}

/** Undoes a deletion or an edit. The exchange difference is worked out anew, since the debt may have moved. */
export function restoreExpense(
  expense: Expense,
  given: { readonly cheques?: readonly Cheque[] } & GoodsPaid = {},
): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const stored = storedRow('expenses', expense.id)
    const cheques = given.cheques ?? (stored ? undefined : await chequesGoneWith('expense', expense.id))
    await assertPeriodOpen(expense.date, stored?.date, ...daysOfGoods(expense.id, getData().stockMoves))
    refuseIf(closedSinceProblem(cheques, expense))
    await together((writes) => {
      putExpenseBack(writes, expense, cheques)
      nameTypedGoods(writes, expense, given)
    })
  })
}

/** For an operation that has passed these checks, and has more to write. */
export function putExpenseBack(writes: WriteBatch, expense: Expense, cheques?: readonly Cheque[]): void {
  const stored = storedRow('expenses', expense.id)
  // A voucher that was printed after the edit keeps its number.
  const { payoutNumber, series } = stored?.payoutNumber ? stored : expense
  if (!stored) followPurchase(writes, { after: expense })
  putExpense(writes, withoutAbsent({ ...expense, payoutNumber, series }))
  clearChequesAgain(writes, cheques)
  untrail(writes, 'expenses', expense.id)
  unvoidMoney(writes, expense)
  clearTrash(writes, 'expense', expense.id)
}
