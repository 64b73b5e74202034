/*
 * Holds the state of the schedule form from opening to leaving. The opening values are computed
 * once and kept beside the edited ones, and the difference between the two decides whether leaving
 * raises a question. Saving turns the form into a schedule plus its users, stores both in one call
 * and then closes.
 */
import { useState } from 'react'

import { saveSchedule } from '@/books/staff/attendance/schedules'
import type { HrFile, HrRules } from '@/core/staff/hrFile'
import { scheduleUsers, type WorkSchedule } from '@/core/staff/workSchedules'
import { isAlike } from '@/store/views/likeness'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { goBack } from '@/ui/page/goBack'
import { useLeaveQuestion } from '@/ui/page/useLeaveQuestion'
import { type ScheduleForm, scheduleFormOf, scheduleInputOf } from './scheduleForm'

/** A form with the lists in its days. */
const FORM_DEPTH = 5

const toSchedules = () => goBack('/attendance/schedules')

export function useScheduleForm(schedule: WorkSchedule | undefined, files: readonly HrFile[], hr: HrRules) {
  // The initialiser runs on the first render only, so later changes to the files or settings do
  // not disturb what is being typed.
  const [opening] = useState(() => {
    const use = schedule && scheduleUsers(schedule.id, files, hr)
    return scheduleFormOf(schedule, {
      members: use?.employeeIds ?? [],
      isDefault: use?.isDefault ?? !hr.defaultScheduleId,
    })
  })
  const [form, setForm] = useState(opening)
  // Merges into the latest state, so two changes made before a redraw are both kept.
  const change = (fields: Partial<ScheduleForm>) => setForm((before) => ({ ...before, ...fields }))
  useKeptForm(`work schedule ${schedule?.id}`, form, opening, change)
  const leave = useLeaveQuestion(!isAlike(form, opening, FORM_DEPTH))
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ، حاول مجددًا.'))

  const close = () => leave(toSchedules)
  const save = () =>
    submit(async () => {
      const use = { employeeIds: form.members, isDefault: form.isDefault }
      await saveSchedule(scheduleInputOf(form, schedule?.id), use)
      // Reached only once the save has succeeded; a failure skips it, leaving the form open with
      // its error.
      close()
    })

  return { form, change, isBusy, error, save, close }
}
