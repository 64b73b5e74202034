/** Saving an expense, together with the exchange difference that it may carry. */

import { assertPeriodOpen } from '@/books/frame/periodLock'
import { type Expense, type ExpenseInput, expenseProblem, expenseRecord } from '@/core/expenses/expense'
import { linesNote } from '@/core/expenses/expenseLines'
import { bankFor } from '@/core/money/paymentMethods'
import { cleanFlag } from '@/core/records/fieldCleaners'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc } from '@/store/writes/primitives'
import { settleForeignPayment } from './foreignSettlements'

/** Whether the amount is above zero is for the caller to ask. */
export async function saveExpense(input: ExpenseInput & { readonly id?: RecordId }): Promise<RecordId> {
  requireUid()
  const id = input.id ?? newId()
  const stored = storedRow('expenses', id)
  await assertPeriodOpen(input.date, stored?.date)
  const expense = expenseRecord(id, { ...input, bankAccountId: bankAccountAfter(input, stored) }, stored)
  refuseIf(expenseProblem(expense, { requirePositive: false }))

  await putExpense(expense.note || !expense.lines ? expense : { ...expense, note: linesNote(expense.lines) })
  return id
}

/** An edit that names no account keeps the stored one, for as long as the method stays. */
function bankAccountAfter(input: ExpenseInput, stored: Expense | undefined): RecordId | undefined {
  const kept = stored?.method === input.method ? stored.bankAccountId : undefined
  return bankFor(input.method, 'bankAccountId' in input ? input.bankAccountId : kept, 'out')
}

/** Writes it as it is given, and gives it the exchange difference that it has now. */
export async function putExpense(expense: Expense): Promise<void> {
  const before = getData()
  await putDoc('expenses', expense)
  await settleForeignPayment(expense, before)
}

/** This moves the amount between the period's costs and the stock, so its day must be open. */
export async function setExpenseStockPurchase(id: RecordId, on: boolean): Promise<void> {
  requireUid()
  const expense = storedRow('expenses', id)
  if (!expense) return
  await assertPeriodOpen(expense.date)
  await putDoc('expenses', withoutAbsent({ ...expense, stockPurchase: cleanFlag(on) }))
}
