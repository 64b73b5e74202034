/** Paying a salary or giving an advance, and taking either back. */

import { refuseIfDrawerNamed } from '@/books/frame/deletion'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { deleteWithTrail, untrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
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
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/**
 * Beyond these four, a missing id or date gets a default, and a missing project or creation time
 * can come from the stored row.
 */
export type PayrollInput = Pick<PayrollEntry, 'employeeId' | 'kind' | 'amount' | 'methodId'> &
  Partial<PayrollEntry>

/**
 * The checks have passed by the time a caller holds this. Nothing is saved until `write` is called
 * with the caller's batch.
 */
export type PlannedPayroll = { readonly id: RecordId; readonly write: (writes: WriteBatch) => void }

/** Saving a deleted row again as it was undoes the deletion: it counts once more in the drawer of its time. */
export function savePayroll(input: PayrollInput): Promise<RecordId> {
  return inTurn(async () => {
    // plannedPayroll takes no turn of its own, so planning and writing both sit inside this one.
    const { id, write } = await plannedPayroll(input)
    await together(write)
    return id
  })
}

/** For an operation that has more to write. */
export async function plannedPayroll(input: PayrollInput): Promise<PlannedPayroll> {
  requireUid()
  const { booksClosedThrough } = await getSettings()
  const employee = storedRow('employees', input.employeeId)
  if (!employee) throw new LedgerRefusal('هذا الموظف غير موجود.')
  const { id = newId(), date = isoDay() } = input
  const stored = storedRow('payroll', id)
  // Without the row itself, or an edited salary would find its own deduction already taken from
  // the advance.
  const others = getData().payroll?.filter((row) => row.id !== id)
  refuseIf(payrollProblem({ ...input, date }, advanceOutstanding(others, employee.id), booksClosedThrough))
  // Both days must be open: the one it gets and, for an edit, the one it leaves.
  await assertPeriodOpen(date, stored?.date)

  // The name is copied from the employee as he is now. A project named as empty is cleared, and
  // one not named keeps the stored value. The creation time is the stored one first, then the
  // input's, which a restored row brings along, and otherwise now.
  const row: PayrollEntry = {
    id,
    employeeId: employee.id,
    employeeName: employee.name,
    kind: input.kind,
    date,
    ...payrollFigures(input),
    methodId: input.methodId,
    bankAccountId: bankFor(input.methodId, input.bankAccountId, 'out'),
    drawerOf: input.drawerOf,
    memo: cleanText(input.memo),
    projectId: 'projectId' in input ? input.projectId || undefined : stored?.projectId,
    createdAt: stored?.createdAt ?? input.createdAt ?? isoTime(),
    createdBy: input.createdBy,
    createdByName: input.createdByName,
  }
  return {
    id,
    // Taking the trail entry away in the same batch keeps a restored row from also standing as
    // deleted.
    write(writes) {
      batchPut(writes, 'payroll', withoutAbsent(row))
      untrail(writes, 'payroll', id)
    },
  }
}

export function deletePayroll(id: RecordId): Promise<PayrollEntry | undefined> {
  return inTurn(async () => {
    requireUid()
    const row = storedRow('payroll', id)
    // Nothing to delete is no refusal; the caller gets undefined.
    if (!row) return undefined
    refuseIfDrawerNamed([row])
    await assertPeriodOpen(row.date)
    // Judged against the whole payroll: an advance of 300,000 from which a salary has kept back
    // 200,000 cannot go before that salary.
    refuseIf(payrollDeleteProblem(getData().payroll, row))
    await together((writes) => deleteWithTrail(writes, 'payroll', row))
    // The row as it was before the deletion, fit to be handed to savePayroll to undo it.
    return row
  })
}
