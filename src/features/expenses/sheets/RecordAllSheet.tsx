/*
 * Records a batch of due runs in one go, dated either today or on their own days. The outer sheet
 * sorts out the runs whose amount varies and sums up the rest; the inner form holds the date
 * choice and hands those same runs to postDue. The result can be mixed, so runs that were posted
 * are reported and runs that were refused are listed in the sheet.
 */
import { useState } from 'react'

import { postDue } from '@/books/expenses/postRuns'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import type { ScheduleOccurrence } from '@/core/expenses/occurrences'
import type { ById } from '@/core/records/lists'
import { counted, NOUNS } from '@/core/values/counted'
import { sumOf } from '@/core/values/numbers'
import { useMoneyText } from '@/store/views/moneyText'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

const DATES = [
  { value: 'today', label: 'اليوم' },
  { value: 'runOn', label: 'في مواعيدها' },
] as const

type RecordAllSheetProps = {
  visible: boolean
  onClose: () => void
  due: readonly ScheduleOccurrence[]
  schedules: ById<ExpenseSchedule>
  /** Out of whose drawer the cash comes, where that is not the writer's. */
  drawerOf: string | undefined
  onDone: (message: string) => void
}

/** Records all runs whose amount is known. */
export function RecordAllSheet({ visible, due, ...form }: RecordAllSheetProps) {
  const written = useMoneyText()
  // A run whose schedule is not in the map is kept, because only a schedule that is found and
  // marked as varying takes its run out.
  const runs = due.filter(({ scheduleId }) => !form.schedules.get(scheduleId)?.varies)
  // Count and total cover the filtered runs only. With five due, one of them varying, the title
  // says 4, the total leaves the fifth out and the description adds a remark about it.
  const total = `المجموع ${written(sumOf(runs, ({ amount }) => amount))}`
  return (
    <ExpenseSheet
      visible={visible}
      title={`سجّل الكل (${runs.length})`}
      description={runs.length < due.length ? `${total}، وما يتغيّر مبلغه يُسجَّل وحده` : total}
      onClose={form.onClose}
    >
      <Recording runs={runs} {...form} />
    </ExpenseSheet>
  )
}

type RecordingProps = Omit<RecordAllSheetProps, 'visible' | 'due'> & { runs: readonly ScheduleOccurrence[] }

/** Begins anew each time the sheet opens. */
function Recording({ runs, schedules, drawerOf, onClose, onDone }: RecordingProps) {
  const [dated, setDated] = useState<'today' | 'runOn'>('today')
  const { isBusy, error, setError, submit } = useSubmit((failure) =>
    refusalText(failure, 'تعذّر التسجيل. حاول مجددًا.'),
  )
  // The hint matters only when runs keep their own dates and at least one of them is paid in cash:
  // the cash still counts against the drawer open now, not that of the earlier day.
  const asksForDrawer =
    dated === 'runOn' && runs.some(({ scheduleId }) => schedules.get(scheduleId)?.method === 'cash')

  const record = () =>
    submit(async () => {
      // Refused runs come back as part of the result instead of as a thrown error, so the rest of
      // the batch still counts. A thrown failure goes to the handler of useSubmit.
      const { posted, movedToToday, refused } = await postDue(runs, dated, drawerOf)
      const moved =
        movedToToday > 0 ? `، ${counted(movedToToday, NOUNS.expense)} بتاريخ اليوم لأن فترتها مقفلة` : ''
      if (posted.length > 0) onDone(`سُجّل ${counted(posted.length, NOUNS.expense)}${moved}`)
      // The sheet closes only if nothing was refused. If four of five runs are posted, onDone
      // reports the four and the sheet stays open with one line for the fifth.
      if (refused.length === 0) return onClose()
      const lines = refused.map(
        ({ scheduleId, reason }) => `${schedules.get(scheduleId)?.name ?? ''}: ${reason}`,
      )
      // Set by hand, since no error was thrown that useSubmit could turn into text.
      setError(lines.join('\n'))
    })

  return (
    <>
      <Field label="التاريخ">
        <OptionRows value={dated} onChange={setDated} options={DATES} />
      </Field>
      {asksForDrawer && <Hint>النقد يُحسب على درج الوردية المفتوحة الآن مهما كان التاريخ</Hint>}
      <RefusalNote text={error} />
      <SheetButtons
        label="سجّل"
        busy={isBusy}
        disabled={runs.length === 0}
        onPress={record}
        onClose={onClose}
      />
    </>
  )
}
