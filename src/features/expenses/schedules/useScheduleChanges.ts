/** What is done to a recurring expense from its page and from the list of them. */
import { useState } from 'react'

import {
  deleteExpenseSchedule,
  pauseExpenseSchedule,
  restoreExpenseSchedule,
} from '@/books/expenses/schedules'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { alertRefusal } from '@/ui/notices/refusals'
import { confirmDelete } from '@/ui/rows/rowActions'

type Named = Pick<ExpenseSchedule, 'id' | 'name'>

export function askToDeleteSchedule(
  { id, name }: Named,
  onDeleted: (schedule: ExpenseSchedule) => void,
): void {
  confirmDelete(`حذف ${name}؟`, 'تبقى الدفعات المسجّلة كما هي.', async () => {
    const deleted = await deleteExpenseSchedule(id)
    if (deleted) onDeleted(deleted)
  })
}

export function pauseSchedule({ id, name }: Named, onDone: (message: string) => void): Promise<void> {
  return pauseExpenseSchedule(id).then(
    () => onDone(`أُوقف ${name} مؤقتًا`),
    (error) => alertRefusal(error, 'تعذّر الإيقاف'),
  )
}

/** The last deletion, for as long as it can be taken back. */
export function useDeletedSchedule() {
  const [deleted, setDeleted] = useState<ExpenseSchedule>()
  const forget = () => setDeleted(undefined)
  const restore = () =>
    deleted && restoreExpenseSchedule(deleted).then(forget, (error) => alertRefusal(error, 'تعذّر التراجع'))
  return { deleted, setDeleted, forget, restore }
}
