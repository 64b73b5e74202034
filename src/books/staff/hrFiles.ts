/** Writing an employee's private file, which takes over whatever private details his open row still shows. */
import type { RecordId } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import { type HrFile, type HrFilePatch, hrFileRecord, hrSensitive } from '@/core/staff/hrFile'
import { isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, hasLoaded, storedRow } from '@/store/state/snapshot'
import { userDoc } from '@/store/writes/paths'
import { mergeDoc, putDoc } from '@/store/writes/primitives'

export type PrivateDetails = Pick<HrFilePatch, 'nationalId' | 'bankDetails'>

/** A file is written whole, so one that this member could not read would be replaced by a nearly empty one. */
export function assertHrFilesLoaded(): void {
  if (!hasLoaded('hrFiles')) throw new LedgerRefusal('لم تكتمل قراءة ملفات الموظفين بعد. حاول بعد لحظة.')
}

/** The caller has asked `assertHrFilesLoaded`. Fields that the patch does not name stay. */
async function writeHrFile(employeeId: RecordId, patch: HrFilePatch): Promise<void> {
  const employee = storedRow('employees', employeeId)
  const stored = hrFileOf(employeeId)
  const file = hrFileRecord(employeeId, { ...hrSensitive(employee, stored), ...patch }, stored, isoTime())
  await putDoc('hrFiles', file)
  if (showsPrivateDetails(employee)) {
    await mergeDoc(userDoc('employees', employeeId), { nationalId: undefined, bankDetails: undefined })
  }
}

/** The employee's form names both details on every save; that alone is no reason to write, or to start, a file. */
export async function writePrivateDetails(employeeId: RecordId, details: PrivateDetails): Promise<void> {
  const stored = hrFileOf(employeeId)
  const before = hrSensitive(undefined, stored)
  const after = hrSensitive(undefined, hrFileRecord(employeeId, details, stored, isoTime()))
  const isChanged = before.nationalId !== after.nationalId || before.bankDetails !== after.bankDetails
  if (isChanged || showsPrivateDetails(storedRow('employees', employeeId)))
    await writeHrFile(employeeId, details)
}

function hrFileOf(employeeId: RecordId): HrFile | undefined {
  return getData().hrFiles?.find((file) => file.employeeId === employeeId)
}

function showsPrivateDetails(employee: Employee | undefined): boolean {
  return Boolean(employee?.nationalId || employee?.bankDetails)
}
