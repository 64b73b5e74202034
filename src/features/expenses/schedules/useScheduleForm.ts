/*
 * Holds the state of the form that creates or edits a recurring expense and carries it through to
 * saving. The held fields become an input in build, which checks it and resolves the category;
 * save then either writes that input or, for a new schedule with runs already behind it, parks it
 * as a question. The answer to that question finishes the write through answerPast. When a save is
 * refused because the rhythm is set, restart comes on offer, and it ends the old schedule and
 * begins a successor from the same form.
 */
import { useState } from 'react'

import { resolveCategory } from '@/books/expenses/categories'
import { endAndRestartSchedule, saveExpenseSchedule } from '@/books/expenses/schedules'
import { guessExpenseCategory } from '@/core/expenses/categoryGuess'
import {
  type ExpenseSchedule,
  type ExpenseScheduleInput,
  scheduleProblem,
} from '@/core/expenses/expenseSchedule'
import { runOf } from '@/core/expenses/runWords'
import type { RecordId } from '@/core/records/record'
import { pastRuns } from '@/core/sales/runDays'
import { formatDay, type IsoDay, isoDay } from '@/core/values/days'
import { refuseIf } from '@/core/values/refusal'
import { useTender } from '@/features/parties/useTender'
import { isAlike } from '@/store/views/likeness'
import { useExpenseCategories } from '@/store/views/lists'
import { useSettings } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useOpenForm } from '@/ui/forms/useNewDay'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import {
  blankSchedule,
  hasOwnAmounts,
  type ScheduleForm,
  scheduleFormOf,
  scheduleInputOf,
} from './scheduleForm'

type PastQuestion = {
  readonly input: ExpenseScheduleInput
  readonly count: number
  readonly first: IsoDay
  readonly last: IsoDay
}

const EVERY_CATEGORY = { includeArchived: true }

/** The successor begins with what the old one cost by then, not with what it once began with. */
function costFrom(schedule: ExpenseSchedule, day: IsoDay) {
  // Overrides are cleared first, so an amount set for a single run on that day is not taken over
  // as the regular amount of the successor.
  const { amount, lines } = runOf({ ...schedule, overrides: undefined }, day)
  return { amount, lines }
}

/** How the refusal of another rhythm begins: a schedule that has run can only be ended for a successor. */
const RHYTHM_IS_SET = 'لا يمكن تغيير التكرار'

export function useScheduleForm(
  schedule: ExpenseSchedule | undefined,
  onDone: (id: RecordId, message: string) => void,
) {
  const settings = useSettings()
  const categories = useExpenseCategories(EVERY_CATEGORY)
  const {
    opening,
    form: held,
    setForm,
  } = useOpenForm(() => (schedule ? scheduleFormOf(schedule, settings) : blankSchedule(settings)))
  const change = (fields: Partial<ScheduleForm>) => setForm((before) => ({ ...before, ...fields }))
  const idOfNew = useKeptForm(`expense schedule ${schedule?.id}`, held, opening, change)
  const tender = useTender('out', held, change, { usual: schedule?.method })
  const form = { ...held, method: tender.method }
  const [past, setPast] = useState<PastQuestion>()
  const isWritten = !isAlike(held, opening, 1)
  useLeaveQuestion(isWritten)
  // It stays on offer while a successor is put right.
  const [mayRestart, setMayRestart] = useState(false)
  const { isBusy, error, submit } = useSubmit((failure) => {
    const text = refusalText(failure, 'تعذّر الحفظ. حاول مجددًا.')
    // The refusal is recognised by the opening words of its text, so this constant and the wording
    // of the refusal must change together, or restart is never offered.
    if (text.startsWith(RHYTHM_IS_SET)) setMayRestart(true)
    return text
  })

  // The guess from the name fills in only while the form holds no category at all. An empty string
  // counts as a choice, so a cleared category stays empty instead of being guessed again.
  const category = form.category ?? ((form.name && guessExpenseCategory(form.name, categories)) || '')

  const build = async (): Promise<ExpenseScheduleInput> => {
    const input = scheduleInputOf(form, opening, settings, schedule)
    // The check stands before the category is resolved, so an input that is refused never gets as
    // far as resolveCategory.
    refuseIf(scheduleProblem(input, { bankCount: settings.bankAccounts?.length }))
    return { ...input, categoryId: await resolveCategory(category) }
  }

  const write = async (input: ExpenseScheduleInput) => {
    const id = await saveExpenseSchedule(schedule ? { ...input, id: schedule.id } : input, idOfNew)
    onDone(id, schedule ? 'حُفظ التعديل' : `أُضيف ${input.name}`)
  }

  const save = () =>
    submit(async () => {
      setMayRestart(false)
      const input = await build()
      const { count, first, last } = pastRuns(input, isoDay())
      // Only a new schedule is asked about its past runs, and nothing is written until the
      // question is answered. Editing an existing one writes at once, even if its start lies in
      // the past.
      if (!schedule && first && last) setPast({ input, count, first, last })
      else await write(input)
    })

  /** The answer about the runs before today. Those that were settled elsewhere are never planned. */
  const answerPast = (areHandled: boolean) => {
    if (!past) return
    const { input, last } = past
    // The question is cleared before the write begins, so its sheet goes away and a failure shows
    // up as the error of the form. The input written is the one that was built and checked when
    // the question arose.
    setPast(undefined)
    submit(() => write(areHandled ? { ...input, handledThrough: last } : input))
  }

  const restart = () =>
    submit(async () => {
      if (!schedule) return
      const input = await build()
      // Where the old schedule has amounts of its own, the amount and lines it had reached by the
      // start day replace those in the form, because costFrom is spread last.
      const next = hasOwnAmounts(schedule) ? { ...input, ...costFrom(schedule, input.startsOn) } : input
      const { id, endedOn } = await endAndRestartSchedule(schedule.id, next)
      onDone(id, `انتهى القديم في ${formatDay(endedOn, settings.dateFormat)}، وبدأ الجديد`)
    })

  return {
    form,
    change,
    tender,
    category,
    isWritten,
    isBusy,
    error,
    save,
    past,
    answerPast,
    dropPast: () => setPast(undefined),
    restart: mayRestart ? restart : undefined,
  }
}
