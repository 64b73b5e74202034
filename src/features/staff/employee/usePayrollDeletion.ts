/*
 * Asks before deleting a payroll entry, deletes it, and keeps the deleted entry so that it can be
 * saved again.
 */
import { useState } from 'react'

import { deletePayroll, savePayroll } from '@/books/staff/payroll'
import type { PayrollEntry } from '@/core/staff/payroll'
import { showAlert } from '@/platform/device/alerts'
import { alertRefusal } from '@/ui/notices/refusals'

// biome-ignore format: a table reads better in rows
const WORDS = {
  salary: { question: 'حذف هذا الراتب؟', consequence: 'يعود الصافي إلى الصندوق، وتعود السلفة المخصومة إلى ما عليه.', done: 'حُذف الراتب' },
  advance: { question: 'حذف هذه السلفة؟', consequence: 'يعود المبلغ إلى الصندوق في الدفاتر، وينقص ما عليه بنفس القدر.', done: 'حُذفت السلفة' },
}

/** Takes a salary or an advance out of the books, and for a moment can put it back. */
export function usePayrollDeletion() {
  // Holds one entry, so a second deletion takes the place of the first and only the latest can be
  // undone.
  const [deleted, setDeleted] = useState<PayrollEntry>()
  const forget = () => setDeleted(undefined)

  const remove = async ({ id }: PayrollEntry) => {
    try {
      const gone = await deletePayroll(id)
      // Without a returned entry there is nothing to restore, so no undo is offered.
      if (gone) setDeleted(gone)
    } catch (error) {
      alertRefusal(error, 'تعذّر الحذف')
    }
  }

  const ask = (entry: PayrollEntry) => {
    const { question, consequence } = WORDS[entry.kind]
    showAlert({
      title: question,
      message: consequence,
      buttons: [
        { text: 'رجوع', style: 'cancel' },
        { text: 'نعم، احذف', style: 'destructive', onPress: () => remove(entry) },
      ],
    })
  }

  return {
    ask,
    undoable: deleted && {
      id: deleted.id,
      message: WORDS[deleted.kind].done,
      // Saves the whole entry again with the id it had. It is forgotten only once the save
      // succeeds; a failure passes to the caller through the returned promise.
      undo: () => savePayroll(deleted).then(forget),
      forget,
    },
  }
}
