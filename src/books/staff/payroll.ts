/** Paying a salary or giving an advance, and taking either back. */
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { trailDelete, untrail } from '@/books/frame/trail'
import { bankFor } from '@/core/money/paymentMethods'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import {
  advanceOutstanding,
  type PayrollEntry,
  payrollDeleteProblem,
  payrollFigures,
  payrollProblem,
} from '@/core/staff/payroll'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { getData, storedRow } from '@/store/state/snapshot'
import { requireUid } from '@/store/writes/paths'
import { putDoc, removeDoc } from '@/store/writes/primitives'

export type PayrollInput = Pick<PayrollEntry, 'employeeId' | 'kind' | 'amount' | 'methodId'> &
  Partial<Pick<PayrollEntry, 'id' | 'date' | 'deducted' | 'bankAccountId' | 'memo' | 'projectId'>>

/** Saving a deleted row again under its id undoes the deletion. */
export async function savePayroll(input: PayrollInput): Promise<RecordId> {
  requireUid()
  const { booksClosedThrough } = await getSettings()
  const employee = storedRow('employees', input.employeeId)
  if (!employee) throw new LedgerRefusal('هذا الموظف غير موجود.')
  const { id = newId(), date = isoDay() } = input
  const stored = storedRow('payroll', id)
  const others = getData().payroll?.filter((row) => row.id !== id)
  refuseIf(payrollProblem({ ...input, date }, advanceOutstanding(others, employee.id), booksClosedThrough))
  await assertPeriodOpen(date, stored?.date)

  const row: PayrollEntry = {
    id,
    employeeId: employee.id,
    employeeName: employee.name,
    kind: input.kind,
    date,
    ...payrollFigures(input),
    methodId: input.methodId,
    bankAccountId: bankFor(input.methodId, input.bankAccountId, 'out'),
    memo: cleanText(input.memo),
    projectId: 'projectId' in input ? input.projectId || undefined : stored?.projectId,
    createdAt: stored?.createdAt ?? isoTime(),
  }
  await putDoc('payroll', withoutAbsent(row))
  await untrail('payroll', id)
  return id
}

export async function deletePayroll(id: RecordId): Promise<PayrollEntry | undefined> {
  requireUid()
  const row = storedRow('payroll', id)
  if (!row) return undefined
  await assertPeriodOpen(row.date)
  refuseIf(payrollDeleteProblem(getData().payroll, row))

  await removeDoc('payroll', id)
  await trailDelete('payroll', row)
  return row
}
