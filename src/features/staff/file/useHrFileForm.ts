/*
 * Holds the private file as texts while it is typed, and writes it back on save. The file becomes
 * texts once, on opening, and those texts are the measure of whether anything was written, which
 * decides if leaving asks first. onDone follows a save that succeeded.
 */
import { useState } from 'react'

import { saveHrFile } from '@/books/staff/hrFiles'
import type { RecordId } from '@/core/records/record'
import type { HrFile } from '@/core/staff/hrFile'
import { isAlike } from '@/store/views/likeness'
import { useHasModule } from '@/store/views/settings'
import { useKeptForm } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { refusalText } from '@/ui/notices/refusals'
import { askToDiscard, useLeaveQuestion } from '@/ui/page/useLeaveQuestion'

const textsOf = (file: HrFile | null) => ({
  contractKind: file?.contractKind ?? '',
  contractEnd: file?.contractEnd ?? '',
  probationEnd: file?.probationEnd ?? '',
  nationality: file?.nationality ?? '',
  pins: file?.pins?.join('، ') ?? '',
  scheduleId: file?.scheduleId ?? '',
  notes: file?.notes ?? '',
})

/** An employee's private file as it is typed, and its saving. */
export function useHrFileForm(employeeId: RecordId, file: HrFile | null, onDone: () => void) {
  const hasAttendance = useHasModule('attendance')
  // Fixed at the first render, so a later change of the stored file does not alter what counts as
  // written.
  const [opened] = useState(() => textsOf(file))
  const [form, setForm] = useState(opened)
  const change = (fields: Partial<typeof form>) => setForm((before) => ({ ...before, ...fields }))
  useKeptForm(`hrFile ${employeeId}`, form, opened, change)
  const isWritten = !isAlike(form, opened, 1)
  useLeaveQuestion(isWritten)
  const { isBusy, error, submit } = useSubmit((failure) => refusalText(failure, 'تعذّر الحفظ، حاول مجددًا.'))

  const save = () =>
    submit(async () => {
      // These three are taken out because each has a rule of its own; the other fields go as
      // typed. An end day is sent for a fixed contract alone, and pins typed as "7، 12" split into
      // 7 and 12, since a run of spaces and commas counts as one break.
      const { pins, scheduleId, contractEnd, ...fields } = form
      await saveHrFile(employeeId, {
        ...fields,
        contractEnd: fields.contractKind === 'fixed' ? contractEnd : undefined,
        // What a form does not show stays as it is stored.
        ...(hasAttendance && { pins: pins.split(/[\s,،]+/), scheduleId }),
      })
      onDone()
    })

  return {
    form,
    change,
    hasAttendance,
    isBusy,
    error,
    save,
    close: () => (isWritten ? askToDiscard(onDone) : onDone()),
  }
}
