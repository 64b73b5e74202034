/*
 * Changes what a recurring expense costs, either for one run or from the next run onwards. The run
 * concerned is the occurrence handed in or, without one, the run that useNextRun finds; its lines
 * fill the drafts and its amount is shown as the current one. The scope decides both the input
 * shown and the write made: one run gets an override, while a lasting change goes to the schedule
 * itself. After a successful write the caller gets a message first and then the sheet closes.
 */
import { useState } from 'react'

import { changeScheduleAmount, setRunOverride } from '@/books/expenses/runAmounts'
import type { ExpenseSchedule } from '@/core/expenses/expenseSchedule'
import { isOpen, type ScheduleOccurrence } from '@/core/expenses/occurrences'
import { runOf } from '@/core/expenses/runWords'
import { nextRunOf } from '@/core/sales/runDays'
import { addDays, formatDay, isoDay } from '@/core/values/days'
import { formatMoney, parseMoney } from '@/core/values/money'
import { LedgerRefusal } from '@/core/values/refusal'
import { LinesEditor } from '@/features/expenses/lines/LinesEditor'
import { draftsToLines, draftsTotal, linesToDrafts } from '@/features/expenses/lines/lineDrafts'
import { useSchedulePlan } from '@/store/views/schedules'
import { useSettings } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { NumericInput } from '@/ui/forms/Input'
import { OptionRows } from '@/ui/forms/OptionRows'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { ExpenseSheet } from '@/ui/sheets/ExpenseSheet'
import { SheetButtons } from './SheetButtons'

const SCOPES = [
  { value: 'from', label: 'من الموعد القادم فصاعدًا' },
  { value: 'once', label: 'هذا الموعد فقط' },
] as const

type AmountChangeSheetProps = {
  schedule: ExpenseSchedule
  /** Given where only this run is to cost another amount. */
  occ?: ScheduleOccurrence
  onClose: () => void
  onDone: (message: string) => void
}

/** Mounted for one change: what was typed goes with it. */
export function AmountChangeSheet({ schedule, occ, onClose, onDone }: AmountChangeSheetProps) {
  const { decimals, currencySymbol, dateFormat } = useSettings()
  const next = useNextRun(schedule)
  const start = occ ?? next
  // With an occurrence given, the scope begins as a single run and the choice is not shown, so it
  // cannot become a lasting change.
  const [scope, setScope] = useState<'from' | 'once'>(occ ? 'once' : 'from')
  const [typed, setTyped] = useState('')
  // The drafts are filled once, on mounting. A later change of the next run does not overwrite
  // what was typed.
  const [drafts, setDrafts] = useState(() => linesToDrafts(start?.lines, decimals))
  // Lines can be edited only for a lasting change to a run that has them. A single run takes one
  // total, because its override carries an amount and no lines.
  const editsLines = !occ && scope === 'from' && Boolean(start?.lines)
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ. حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      // With lines the total is derived from the drafts, so amount and lines cannot disagree.
      // Lines of 30 and 20, for instance, save an amount of 50.
      const amount = editsLines ? draftsTotal(drafts, decimals) : parseMoney(typed, decimals)
      if (!start) return
      if (amount <= 0) throw new LedgerRefusal('المبلغ يجب أن يكون أكبر من صفر.')
      if (scope === 'once') await setRunOverride(schedule.id, start.key, { amount })
      else {
        const lines = editsLines ? draftsToLines(drafts, decimals) : undefined
        // Without line editing, lines is undefined and only the amount is handed over. The change
        // counts from the day of the run shown, not from today.
        await changeScheduleAmount(schedule.id, start.runOn, amount, lines)
      }
      onDone(scope === 'once' ? 'تغيّر مبلغ هذا الموعد' : 'تغيّر المبلغ من الموعد القادم')
      onClose()
    })

  const now =
    start &&
    `${schedule.name} · الموعد ${formatDay(start.runOn, dateFormat)}، المبلغ الحالي ${formatMoney(start.amount, decimals)}`
  return (
    <ExpenseSheet
      visible
      title={occ ? 'غيّر مبلغ هذا الموعد فقط' : 'غيّر المبلغ'}
      description={now ?? 'انتهى هذا المصروف الدوري، فلا موعد قادم.'}
      busy={isBusy}
      onClose={onClose}
    >
      {!occ && (
        <Field label="ينطبق على">
          <OptionRows value={scope} onChange={setScope} options={SCOPES} />
        </Field>
      )}
      {editsLines ? (
        <LinesEditor drafts={drafts} onChange={setDrafts} decimals={decimals} symbol={currencySymbol} />
      ) : (
        <Field label={`المبلغ الجديد (${currencySymbol})`}>
          <NumericInput placeholder="0" value={typed} onChangeText={setTyped} />
        </Field>
      )}
      <Hint>الدفعات المسجّلة لا تتغيّر.</Hint>
      <RefusalNote text={error} />
      <SheetButtons label="حفظ" busy={isBusy} disabled={!start} onPress={save} onClose={onClose} />
    </ExpenseSheet>
  )
}

/** No rhythm leaves more days between two runs. */
const LONGEST_WAIT_DAYS = 5 * 366

/** The first run that is still to be paid. While the expense is paused, the one that would come next. */
function useNextRun(schedule: ExpenseSchedule): ScheduleOccurrence | undefined {
  // The first open run of the plan wins over a computed one, and the window of 5 × 366 = 1830 days
  // is wide enough to reach the next run of the rarest rhythm.
  const planned = useSchedulePlan(schedule.id, LONGEST_WAIT_DAYS)?.find(isOpen)
  // Yesterday is passed as the starting day so that a run falling today is still within reach.
  const later = nextRunOf(schedule, addDays(isoDay(), -1))
  // When there is neither a planned nor a later run the result is undefined, which disables the
  // save button and makes the sheet say that the expense has ended.
  return planned ?? (later ? runOf(schedule, later) : undefined)
}
