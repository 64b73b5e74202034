/** The people around a food business. Everybody is invented. */
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { Employee } from '@/core/staff/employee'
import { payrollFigures } from '@/core/staff/payroll'
import { addMonths, daysBetween } from '@/core/values/days'
import { d, monthEnd } from '@/features/demo/toolbox/amounts'
import { phone } from '@/features/demo/toolbox/shopPeople'
import { OFFICE } from '@/features/demo/toolbox/stamps'
import type { PayrollSpec } from './finishedBooks'
import type { FoodKit } from './foodKit'

/** The salary is in dinars. The first three have the staff files of the base ledger. */
export type StaffRow = readonly [name: string, title: string, salary: number, monthsHere: number]

export function addParties(
  { customers, suppliers, at }: FoodKit,
  rows: { readonly customers: readonly CustomerRecord[]; readonly suppliers: readonly SupplierRecord[] },
): void {
  const written = { createdAt: at(-60, 9), ...OFFICE }
  suppliers.push(
    ...rows.suppliers.map((row, place) => ({
      phone: phone(201 + place),
      billKind: 'goods' as const,
      ...row,
      ...written,
    })),
  )
  customers.push(...rows.customers.map((row, place) => ({ phone: phone(301 + place), ...row, ...written })))
}

export function staffOf({ today, at }: FoodKit, rows: readonly StaffRow[]): Employee[] {
  return rows.map(([name, title, salary, monthsHere], place) => ({
    id: `emp-${place + 1}`,
    name,
    title,
    phone: phone(401 + place),
    salary: d(salary),
    payDay: 28,
    startedAt: addMonths(today, -monthsHere),
    active: true,
    createdAt: at(-60, 9),
    ...OFFICE,
  }))
}

/** In dinars. It comes off his salary in three parts, and the last one is still to come. */
const ADVANCE = 600

/** The salaries of the last two months. The last of the staff had an advance before the first of them. */
export function salariesOf({ today }: FoodKit, staff: readonly Employee[]): PayrollSpec[] {
  const months = [-2, -1].map((month) => daysBetween(today, monthEnd(month, today)))
  const salaries = months.flatMap((n, month) =>
    staff.map(({ id: employeeId, salary }, place) => ({
      id: `pay-${month + 1}-${employeeId}`,
      employeeId,
      kind: 'salary' as const,
      n,
      methodId: 'bank',
      ...payrollFigures({
        kind: 'salary',
        amount: salary,
        deducted: place === staff.length - 1 ? d(ADVANCE / 3) : 0,
      }),
    })),
  )
  const advance = staff.slice(-1).map(({ id: employeeId }) => ({
    id: 'pay-advance',
    employeeId,
    kind: 'advance' as const,
    n: (months[0] ?? 0) - 9,
    methodId: 'cash',
    memo: 'سلفة لظرف عائلي',
    ...payrollFigures({ kind: 'advance', amount: d(ADVANCE) }),
  }))
  return [...advance, ...salaries]
}
