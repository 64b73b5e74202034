/** Writing an employee's private file, which takes over whatever private details his open row still shows. */

import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import { type HrFile, type HrFilePatch, hrFileRecord, hrSensitive, pinProblem } from '@/core/staff/hrFile'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { requireEmployee } from './attendance/checks'

export type PrivateDetails = Pick<HrFilePatch, 'nationalId' | 'bankDetails'>

/** A file is written whole, so one that this member could not read would be replaced by a nearly empty one. */
export function assertHrFilesLoaded(): void {
  if (!hasLoaded('hrFiles')) throw new LedgerRefusal('لم تكتمل قراءة ملفات الموظفين بعد. حاول بعد لحظة.')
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

    const file = hrFileRecord(employeeId, changes, hrFileOf(employeeId), isoTime())
    await together((writes) => batchPut(writes, 'hrFiles', file))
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
  batchPut(writes, 'hrFiles', hrFileRecord(employeeId, known, stored, isoTime()))
  if (showsPrivateDetails(employee)) {
    batchMerge(writes, 'employees', employeeId, { nationalId: undefined, bankDetails: undefined })
  }
}

/** Absent while he has none. */
export function hrFileOf(employeeId: RecordId): HrFile | undefined {
  return getData().hrFiles?.find((file) => file.employeeId === employeeId)
}

function showsPrivateDetails(employee: Employee | undefined): boolean {
  return Boolean(employee?.nationalId || employee?.bankDetails)
}
