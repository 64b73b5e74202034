/** Writing an employee's private file, which takes over whatever private details his open row still shows. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import { type HrFile, type HrFilePatch, hrFileRecord, hrSensitive, pinProblem } from '@/core/staff/hrFile'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { requireEmployee } from './attendance/checks'

export type PrivateDetails = Pick<HrFilePatch, 'nationalId' | 'bankDetails'>

/** A file is written whole, so one that this member could not read would be replaced by a nearly empty one. */
export function assertHrFilesLoaded(): void {
  refuseUntilArrived(['hrFiles'], 'لم تكتمل قراءة ملفات الموظفين بعد. حاول بعد لحظة.')
}

/** Only what the changes name is touched; what they name without a value is cleared. */
export function saveHrFile(employeeId: RecordId, changes: HrFilePatch): Promise<void> {
  return inTurn(async () => {
    requireEmployee(employeeId)
    assertHrFilesLoaded()
    refuseIf(pinProblem(changes.pins, employeeId, getData().hrFiles))
    const { scheduleId } = changes
    if (scheduleId && !storedRow('schedules', scheduleId)) {
      throw new LedgerRefusal('جدول الدوام هذا غير موجود.')
    }

    await together((writes) => putHrFile(writes, employeeId, changes))
  })
}

/**
 * The caller has asked `assertHrFilesLoaded`. The employee's form names both details on every save; that alone is no
 * reason to write, or to start, a file.
 */
export function putPrivateDetails(writes: WriteBatch, employeeId: RecordId, details: PrivateDetails): void {
  const stored = hrFileOf(employeeId)
  const employee = storedRow('employees', employeeId)
  const before = hrSensitive(undefined, stored)
  const after = hrSensitive(undefined, hrFileRecord(employeeId, details, stored, isoTime()))
  const isChanged = before.nationalId !== after.nationalId || before.bankDetails !== after.bankDetails
  if (!isChanged && !showsPrivateDetails(employee)) return

  // Fields that the form does not name stay.
  const known = { ...hrSensitive(employee, stored), ...details }
  putHrFile(writes, employeeId, known)
  if (showsPrivateDetails(employee)) {
    batchMerge(writes, 'employees', employeeId, { nationalId: undefined, bankDetails: undefined })
  }
}

/** What else another phone writes into the file meanwhile stays in it. */
export function putHrFile(writes: WriteBatch, employeeId: RecordId, changes: HrFilePatch): void {
  const stored = hrFileOf(employeeId)
  putRebuilt(writes, 'hrFiles', hrFileRecord(employeeId, changes, stored, isoTime()), stored)
}

/** Absent while he has none. */
export function hrFileOf(employeeId: RecordId): HrFile | undefined {
  return getData().hrFiles?.find((file) => file.employeeId === employeeId)
}

function showsPrivateDetails(employee: Employee | undefined): boolean {
  return Boolean(employee?.nationalId || employee?.bankDetails)
}
