/** What is done to the expenses from their page, each with a way back. */
import { useState } from 'react'

import { deleteExpense, restoreExpense } from '@/books/expenses/deleteExpense'
import { type DeletedOccurrence, undoDeleteOccurrence } from '@/books/expenses/deleteRun'
import { setExpenseStockPurchase } from '@/books/expenses/saveExpense'
import { deleteExpenseSchedule } from '@/books/expenses/schedules'
import type { Expense } from '@/core/expenses/expense'
import type { RecordId } from '@/core/records/record'
import type { SavedExpense } from '@/features/expenses/editor/useExpenseForm'
import type { PaidRun } from '@/features/expenses/runs/payRun'
import { alertRefusal } from '@/ui/notices/refusals'

export type ExpenseNotice = {
  readonly message: string
  readonly undo?: () => Promise<unknown>
  /** The expense whose voucher it offers. */
  readonly receipt?: RecordId
}

export type ExpenseChanges = ReturnType<typeof useExpenseChanges>

/** Awaits a change, and tells when it was refused. */
async function guarded(change: () => Promise<unknown>): Promise<boolean> {
  try {
    await change()
    return true
  } catch (error) {
    alertRefusal(error, 'تعذّر التغيير')
    return false
  }
}

export function useExpenseChanges() {
  const [notice, setNotice] = useState<ExpenseNotice>()
  const dismiss = () => setNotice(undefined)

  /** The notice goes after the attempt, also where that was refused. */
  const show = ({ undo, ...rest }: ExpenseNotice) =>
    setNotice({ ...rest, undo: undo && (() => guarded(undo).then(dismiss)) })

  return {
    notice,
    dismiss,
    say: (message: string) => show({ message }),

    /** Makes a change, and then shows what was done. */
    async make(change: () => Promise<unknown>, done?: ExpenseNotice) {
      if ((await guarded(change)) && done) show(done)
    },

    /** `before` is the expense as it stood until an edit. */
    showSaved({ id, title, already, createdScheduleId, goodsBefore }: SavedExpense, before?: Expense) {
      const undo = async () => {
        if (before) return restoreExpense(before, goodsBefore)
        await deleteExpense(id)
        if (createdScheduleId) await deleteExpenseSchedule(createdScheduleId)
      }
      show({ message: title, receipt: id, undo: already ? undefined : undo })
    },

    showPaid: ({ expenseId, title, already }: PaidRun) =>
      show({
        message: title,
        receipt: expenseId,
        undo: already ? undefined : () => deleteExpense(expenseId),
      }),

    showDeleted: (deleted: DeletedOccurrence) =>
      show({ message: 'حُذف المصروف', undo: () => undoDeleteOccurrence(deleted) }),

    toggleStock: ({ id, stockPurchase }: Expense) =>
      guarded(() => setExpenseStockPurchase(id, !stockPurchase)),
  }
}
