/** What a demo pays its staff. */
import type { Employee } from '@/core/staff/employee'
import type { PayrollEntry } from '@/core/staff/payroll'
import { d } from './amounts'
import { ACCOUNTS, at } from './stamps'

type PaySpec = Pick<PayrollEntry, 'id' | 'kind' | 'date' | 'methodId' | 'memo' | 'projectId'> & {
  /** In dinars, as is what is kept for an advance. */
  readonly amount: number
  readonly deducted?: number
  readonly hour?: number
}

export function staffPay(
  employee: Employee,
  { amount, deducted = 0, hour = 17, ...spec }: PaySpec,
): PayrollEntry {
  return {
    ...spec,
    employeeId: employee.id,
    employeeName: employee.name,
    amount: d(amount),
    deducted: d(deducted),
    net: d(amount - deducted),
    createdAt: at(spec.date, hour),
    ...ACCOUNTS,
  }
}
