/** Saving an expense. */

import { followPurchase, takeBackGiven } from '@/books/frame/boughtGoods'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { putEdited, putWhole } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { assertChequeMayMove, moveCheque } from '@/books/money/cheques'
import { type GoodsPaid, nameTypedGoods } from '@/books/stock/typedGoods'
import { daysOfGoods, isBoughtByAmount } from '@/core/accounting/boughtByAmount'
import { type Expense, type ExpenseInput, expenseProblem, expenseRecord } from '@/core/expenses/expense'
import { linesNote } from '@/core/expenses/expenseLines'
import { bankFor } from '@/core/money/paymentMethods'
import { paidDaysProblem } from '@/core/projects/settledDays'
import { cleanFlag } from '@/core/records/fieldCleaners'
import { newId, type RecordId } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'

export type ExpenseOptions = GoodsPaid & {
  /** The cheque that pays it, and is cleared by it. */
  readonly chequeId?: RecordId
}

/** Whether the amount is above zero is for the caller to ask. */
export function saveExpense(
  input: ExpenseInput & { readonly id?: RecordId },
  { chequeId, ...goods }: ExpenseOptions = {},
): Promise<RecordId> {
  return inTurn(async () => {
    const expense = await plannedExpense(input)
    // Those of a closed period would keep their cost, and the others bear it all.
    if (goods.isAllTheirs) await assertPeriodOpen(...daysOfGoods(expense.id, getData().stockMoves))
    const clearCheque = clearingOf(chequeId, expense.id)
    await together((writes) => {
      const isNew = !storedRow('expenses', expense.id)
      if (isNew && isBoughtByAmount(expense) && !goods.goodsIds?.length) takeBackGiven(writes, expense.amount)
      putExpense(writes, expense)
      clearCheque?.(writes)
      nameTypedGoods(writes, expense, goods)
    })
    return expense.id
  })
}

/** Clears the cheque that pays an expense. Nothing is left to do where this expense has cleared it before. */
export function clearingOf(
  chequeId: RecordId | undefined,
  expenseId: RecordId,
): ((writes: WriteBatch) => void) | undefined {
  if (!chequeId || storedRow('cheques', chequeId)?.paymentId === expenseId) return undefined
  assertChequeMayMove(chequeId, 'cleared')
  return (writes) => moveCheque(writes, chequeId, 'cleared', expenseId)
}

/** The record as it will be stored, for an operation that has more to write. */
export async function plannedExpense(input: ExpenseInput & { readonly id?: RecordId }): Promise<Expense> {
  requireUid()
  const id = input.id ?? newId()
  const stored = storedRow('expenses', id)
  await assertPeriodOpen(input.date, stored?.date)
  const expense = expenseRecord(id, { ...input, bankAccountId: bankAccountAfter(input, stored) }, stored)
  refuseIf(expenseProblem(expense, { requirePositive: false }))
  if (stored) refuseIf(paidDaysProblem(getData(), stored, expense))
  const paysOtherwise = (['amount', 'stockPurchase', 'supplierId'] as const).some(
    (field) => stored?.[field] !== expense[field],
  )
  if (paysOtherwise) await assertPeriodOpen(...daysOfGoods(id, getData().stockMoves))
  return expense.note || !expense.lines ? expense : { ...expense, note: linesNote(expense.lines) }
}

/** An edit that names no account keeps the stored one, for as long as the method stays. */
function bankAccountAfter(input: ExpenseInput, stored: Expense | undefined): RecordId | undefined {
  const kept = stored?.method === input.method ? stored.bankAccountId : undefined
  return bankFor(input.method, 'bankAccountId' in input ? input.bankAccountId : kept, 'out')
}

/** Writes it as it is given. */
export function putExpense(writes: WriteBatch, expense: Expense): void {
  const stored = storedRow('expenses', expense.id)
  // What new products took for theirs before it was written was not its money.
  if (stored) followPurchase(writes, { before: stored, after: expense })
  putWhole(writes, 'expenses', expense, stored)
}

/** This moves the amount between the period's costs and the stock, so its day must be open. */
export async function setExpenseStockPurchase(id: RecordId, on: boolean): Promise<void> {
  requireUid()
  const expense = storedRow('expenses', id)
  if (!expense) return
  await assertPeriodOpen(expense.date, ...daysOfGoods(id, getData().stockMoves))
  const changed = { ...expense, stockPurchase: cleanFlag(on) }
  refuseIf(paidDaysProblem(getData(), expense, changed))
  await together((writes) => {
    followPurchase(writes, { before: expense, after: changed })
    putEdited(writes, 'expenses', changed, expense)
  })
}
