/** Work schedules, together with who works by them. */

import { putEdited } from '@/books/frame/putEdited'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { assertHrFilesLoaded, putHrFile } from '@/books/staff/hrFiles'
import { newId, type RecordId } from '@/core/records/record'
import {
  type AttendanceRules,
  cleanSchedule,
  scheduleProblem,
  scheduleUsers,
  type WorkSchedule,
  type WorkScheduleInput,
} from '@/core/staff/workSchedules'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMergeAt } from '@/store/writes/batch'
import { fieldDelete } from '@/store/writes/fieldValues'
import { requireUid, settingsDoc } from '@/store/writes/paths'

/** All who shall work by a schedule, and whether everybody does whose file names none. */
export type ScheduleUse = { readonly employeeIds: readonly RecordId[]; readonly isDefault: boolean }

/**
 * Typed over the keys of AttendanceRules, so a rule added there does not compile until it is
 * listed here too.
 */
const NO_RULES: Readonly<Record<keyof AttendanceRules, undefined>> = {
  graceLateMin: undefined,
  graceEarlyMin: undefined,
  duplicateWindowMin: undefined,
  overtimeAfterMin: undefined,
  missingOut: undefined,
  overtime: undefined,
}

/** A rule that is left out falls back to its default. Without `use`, everybody keeps the schedule that he has. */
export function saveSchedule(input: WorkScheduleInput, use?: ScheduleUse): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseIf(scheduleProblem(input, getData().schedules))
    const stored = input.id ? storedRow('schedules', input.id) : undefined
    if (input.id && !stored) throw new LedgerRefusal('جدول الدوام هذا غير موجود.')
    // putUsers compares each person with his HR file; if the files were not loaded, people who
    // have one would look as if they had none.
    if (use) assertHrFilesLoaded()
    // Read ahead of the batch, whose callback is synchronous and needs the present default.
    const { hr } = await getSettings()

    // A new schedule gets its id before the batch, because the HR files and the default written
    // with it point to that id.
    const { id = newId(), ...cleaned } = cleanSchedule(input)
    const createdAt = stored?.createdAt ?? isoTime()
    // A rule missing from the input stays as a key with undefined, which clears the stored value
    // on an edit: a grace of 300 minutes is gone after a save without it.
    const schedule: WorkSchedule = { ...NO_RULES, ...cleaned, id, createdAt }
    await together((writes) => {
      putEdited(writes, 'schedules', schedule, stored)
      if (!use) return
      putUsers(writes, id, use.employeeIds)
      // Writes only when the default changes. If this schedule is not wanted as default and
      // another one holds that place, both sides are false and the other keeps it.
      if (use.isDefault !== (hr?.defaultScheduleId === id)) {
        // The settings are merged, so leaving the field out would keep the old default; it has to
        // be deleted expressly.
        const defaultScheduleId = use.isDefault ? id : fieldDelete()
        batchMergeAt(writes, settingsDoc(), { hr: { defaultScheduleId }, key: 'app' })
      }
    })
    return id
  })
}

/**
 * Goes through the employees and not their files, so that a person without a file can be given
 * one. Ids that belong to no employee have no effect.
 */
function putUsers(writes: WriteBatch, scheduleId: RecordId, employeeIds: readonly RecordId[]): void {
  const { employees = [], hrFiles = [] } = getData()
  const files = new Map(hrFiles.map((file) => [file.employeeId, file]))
  for (const { id } of employees) {
    const file = files.get(id)
    const uses = employeeIds.includes(id)
    // Skips whoever is already as he should be, including a person who is not chosen and has no
    // file.
    if (uses === (file?.scheduleId === scheduleId)) continue
    // Whoever is taken off the list ends with no schedule of his own and so falls to the default,
    // not to the one he had before.
    putHrFile(writes, id, { scheduleId: uses ? scheduleId : undefined })
  }
}

export function deleteSchedule(id: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const schedule = storedRow('schedules', id)
    // A schedule that is already gone needs no deleting and is no error.
    if (!schedule) return
    // The users are found in the HR files; an unloaded list would make a schedule in use look
    // free.
    assertHrFilesLoaded()
    const { hr } = await getSettings()
    const { employeeIds, isDefault } = scheduleUsers(id, getData().hrFiles, hr)
    // Comes before the count of people, so a default schedule that people also name gets this
    // sentence.
    if (isDefault) {
      throw new LedgerRefusal('هذا هو جدول الدوام الافتراضي. اختر جدولًا افتراضيًا آخر أولًا.')
    }
    if (employeeIds.length === 1) {
      throw new LedgerRefusal('موظف واحد يعمل بهذا الجدول. انقله إلى جدول آخر أولًا.')
    }
    if (employeeIds.length > 1) {
      throw new LedgerRefusal(`${employeeIds.length} موظفين يعملون بهذا الجدول. انقلهم إلى جدول آخر أولًا.`)
    }
    // Reached only when the schedule is neither the default nor named by anybody, so no HR file is
    // left pointing to a missing one.
    await together((writes) => deleteWithTrail(writes, 'schedules', schedule))
  })
}
