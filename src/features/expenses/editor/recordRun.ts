/*
 * Posts one run of a recurring expense with the date, amount and method typed in its form, then
 * shapes the outcome for the form's host. The posting returns the payment's id and whether the run
 * was already recorded; that flag picks the title, and a run recorded before returns early,
 * without a question about the amount.
 */
import { postOccurrence } from '@/books/expenses/postRuns'
import { runTitle } from '@/core/expenses/runWords'
import { type BankAccountEntry, pickBankAccount } from '@/core/money/paymentMethods'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { ExpenseForm, Money } from './expenseForm'
import type { ExpenseFormMode, SavedExpense } from './useExpenseForm'

/** Records a run with what its form says. Category, payee and name are those of the recurring expense. */
export async function recordRun(
  { schedule, occ }: Extract<ExpenseFormMode, { kind: 'record' }>,
  { date, method, note: typedNote, bankAccountId: chosenBank, drawerOf }: ExpenseForm,
  { amount, lines }: Money,
  { bankAccounts, chequeId }: { bankAccounts: Rows<BankAccountEntry>; chequeId: RecordId | undefined },
): Promise<SavedExpense> {
  // A note of spaces alone is passed on as undefined.
  const note = typedNote.trim() || undefined
  const bankAccountId = pickBankAccount(method, chosenBank, bankAccounts, 'out')
  const payment = { date, amount, lines, method, bankAccountId, drawerOf, note, chequeId }
  const { expenseId: id, already } = await postOccurrence(schedule.id, occ.runOn, payment)
  const title = runTitle(occ, schedule.every)
  const expense = { id, date, amount, categoryId: schedule.categoryId, note, method }
  if (already) return { id, kind: 'record', title: `${title} مسجّل من قبل`, expense, already }

  // A run that asks 5000 and was paid with 6000 returns askNewAmount with 6000, unless its
  // schedule varies.
  const isOther = amount !== occ.amount && !schedule.varies
  return {
    id,
    kind: 'record',
    title: `سُجّل ${title}`,
    expense,
    ...(isOther && { askNewAmount: { scheduleId: schedule.id, runOn: occ.runOn, amount, lines } }),
  }
}
