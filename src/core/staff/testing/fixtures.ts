/** Complete records of the staff, for tests that state only the fields they are about. */

import type { Employee } from '@/core/staff/employee'
import type { HrFile } from '@/core/staff/hrFile'
import type { PayrollEntry } from '@/core/staff/payroll'
import { type Punch, punchId } from '@/core/staff/punches'
import { standardSchedule, type WorkSchedule } from '@/core/staff/workSchedules'

export function anEmployee(fields: Partial<Employee> = {}): Employee {
  return {
    id: 'employee-1',
    name: 'خالد',
    salary: 1_000_000,
    startedAt: '2024-01-01',
    active: true,
    ...fields,
  }
}

/** A salary; what was paid follows from the amount and what was kept back. */
export function aPayrollEntry(fields: Partial<PayrollEntry> = {}): PayrollEntry {
  const { amount = 1_000_000, deducted = 0 } = fields
  return {
    id: 'payroll-1',
    employeeId: 'employee-1',
    employeeName: 'خالد',
    kind: 'salary',
    date: '2024-05-07',
    methodId: 'cash',
    amount,
    deducted,
    net: amount - deducted,
    ...fields,
  }
}

export function anHrFile(fields: Partial<HrFile> = {}): HrFile {
  const { employeeId = 'employee-1' } = fields
  return { id: employeeId, employeeId, ...fields }
}

export function aWorkSchedule(fields: Partial<WorkSchedule> = {}): WorkSchedule {
  return { id: 'schedule-1', ...standardSchedule('دوام الصباح', '08:00', '16:00'), ...fields }
}

/** From a device, unless the fields say otherwise. */
export function aPunch(fields: Partial<Punch> & Pick<Punch, 'at'>): Punch {
  const punch = { employeeId: 'employee-1', source: 'device' as const, ...fields }
  return { id: punchId(punch), ...punch }
}
