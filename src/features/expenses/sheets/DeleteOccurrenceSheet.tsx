/*
 * Asks before a recorded expense is deleted and settles what becomes of its due date. The outer
 * component shows the sheet while there is an expense; the inner one holds the choice, runs the
 * deletion and hands the result to onDeleted before closing. An expense without a schedule offers
 * no choice.
 */
import { useState } from 'react'

import { type DeletedOccurrence, deleteOccurrence } from '@/books/expenses/deleteRun'
import type { Expense } from '@/core/expenses/expense'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { Hint } from '@/ui/forms/Hint'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

const OPTIONS = [
  { value: 'due', label: 'ويعود موعدها إلى المستحق' },
  { value: 'skip', label: 'وتخطَّ هذا الموعد' },
] as const

type DeleteOccurrenceSheetProps = {
  /** The sheet shows while there is one. */
  expense: Expense | undefined
  schedule: ExpenseSchedule | undefined
  onClose: () => void
  onDeleted: (deleted: DeletedOccurrence) => void
}

export function DeleteOccurrenceSheet(props: DeleteOccurrenceSheetProps) {
  const { expense, schedule, onClose } = props
  return (
    <ExpenseSheet
      visible={Boolean(expense)}
      title="حذف هذه الدفعة؟"
      description={schedule ? `من المصروف الدوري: ${schedule.name}` : 'يعود المبلغ إلى الربح في التقارير.'}
      onClose={onClose}
    >
      <Deletion {...props} />
    </ExpenseSheet>
  )
}

/** Begins anew each time the sheet opens. */
function Deletion({ expense, schedule, onClose, onDeleted }: DeleteOccurrenceSheetProps) {
  const [choice, setChoice] = useState<'due' | 'skip'>('due')
  const { isBusy, error, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر حذف المصروف. حاول مجددًا.'),
  )
  const remove = () =>
    submit(async () => {
      // An automatic schedule skips whatever the choice says, since its run would otherwise be
      // recorded again. A manual one skips only if that was chosen, and without a schedule this is
      // false.
      const skip = Boolean(schedule && (schedule.auto || choice === 'skip'))
      const deleted = expense && (await deleteOccurrence(expense.id, { skip }))
      if (deleted) onDeleted(deleted)
      // Closing comes after the awaited deletion, so a failure skips it and the sheet stays open
      // with the reason.
      onClose()
    })
  return (
    <>
      {schedule?.auto && <Hint>هذا مصروف يُسجَّل تلقائيًا، فيُتخطّى موعده كي لا يُسجَّل مرة أخرى.</Hint>}
      {schedule && !schedule.auto && <OptionRows value={choice} onChange={setChoice} options={OPTIONS} />}
      <RefusalNote text={error} />
      <SheetButtons label="نعم، احذف" danger busy={isBusy} onPress={remove} onClose={onClose} />
    </>
  )
}
