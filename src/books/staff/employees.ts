/** Saving and deleting employees. One who was ever paid is stopped instead, and his record stays. */

import { refuseUntilArrived } from '@/books/frame/arrival'
import { putRebuilt } from '@/books/frame/putEdited'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { newId, type RecordId } from '@/core/records/record'
import { type EmployeeInput, employeeRecord } from '@/core/staff/employee'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { amountLimitProblem } from '@/core/values/typedLimits'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { assertHrFilesLoaded, type PrivateDetails, putPrivateDetails } from './hrFiles'

/** The national id and the bank details go to his private file, never onto the row that the team reads. */
export function saveEmployee(input: EmployeeInput & { readonly id?: RecordId }): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    if (!input.name.trim()) throw new LedgerRefusal('اكتب اسم الموظف.')
    if (input.salary < 0) throw new LedgerRefusal('الراتب لا يكون بالسالب.')
    // The two details are split off here, so `open`, from which the row is built, carries neither.
    // The defaults also turn a detail that is named as undefined into an empty string, which
    // clears it.
    const { id = newId(), nationalId = '', bankDetails = '', ...open } = input
    const stored = storedRow('employees', id)
    // The limit is asked only of a salary that changes. An old one above it does not block an edit
    // of the name, while a new employee has no stored salary and is always checked.
    if (input.salary !== stored?.salary) refuseIf(amountLimitProblem(input.salary, 'الراتب'))
    // Presence of the key decides, not its value: `{ bankDetails: undefined }` gives `{
    // bankDetails: '' }`, and an input without the key gives nothing, which leaves that detail
    // alone.
    const details: PrivateDetails = {
      ...('nationalId' in input && { nationalId }),
      ...('bankDetails' in input && { bankDetails }),
    }
    const namesDetails = Object.keys(details).length > 0
    // Asked before anything is written. A save that names no detail does not need the files.
    if (namesDetails) assertHrFilesLoaded()

    const employee = employeeRecord(id, open, stored, isoDay(), isoTime())
    // Row and file share one batch. The row goes in first, because putPrivateDetails may then
    // merge the removal of old details into that same row.
    await together((writes) => {
      putRebuilt(writes, 'employees', employee, stored)
      if (namesDetails) putPrivateDetails(writes, id, details)
    })
    return id
  })
}

/** His private file stays. */
export async function deleteEmployee(id: RecordId): Promise<void> {
  requireUid()
  // Must come before the search below: a list that is absent or partial would find no entry and
  // let a paid employee be deleted.
  refuseUntilArrived(['payroll'], 'لم تكتمل قراءة الرواتب بعد. حاول بعد لحظة.')
  if (getData().payroll?.some(({ employeeId }) => employeeId === id)) {
    throw new LedgerRefusal('لهذا الموظف رواتب أو سلف مسجّلة، فلا يُحذف. أوقفه بدل الحذف، ويبقى سجلّه.')
  }

  const employee = storedRow('employees', id)
  // An employee who is already gone is no error; nothing is written.
  if (employee) await together((writes) => deleteWithTrail(writes, 'employees', employee))
}
