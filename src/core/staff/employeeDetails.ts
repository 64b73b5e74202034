/** An employee's optional details: the lines that his page tells of him, and the text fields of his form. */
import { type FactLine, linesOf } from '@/core/parties/facts'
import { cleanWholeText } from '@/core/records/fieldCleaners'
import { type DateFormat, formatDay } from '@/core/values/days'
import type { Employee, EmployeeInput } from './employee'

/** In the order of the form. */
export const EMPLOYEE_EXTRAS = ['nationalId', 'address', 'payDay', 'bankDetails', 'note'] as const

/**
 * Built from the list above, so a name added there becomes a required text here, and
 * employeeExtras looks it up on the employee.
 */
export type EmployeeExtras = Readonly<Record<(typeof EMPLOYEE_EXTRAS)[number], string>>

/**
 * A missing employee or field gives empty text, and a pay day of 25 becomes '25'.
 */
export function employeeExtras(employee: Employee | undefined): EmployeeExtras {
  const texts = EMPLOYEE_EXTRAS.map((field) => [field, String(employee?.[field] ?? '')])
  return Object.fromEntries(texts) as EmployeeExtras
}

/**
 * Only the pay day needs parsing. An empty one stays in the result as a named key holding
 * undefined, which is how employeeRecord is told to clear a field.
 */
export function employeeExtrasInput({
  payDay,
  ...texts
}: EmployeeExtras): Omit<EmployeeInput, 'name' | 'salary'> {
  return { ...texts, payDay: cleanWholeText(payDay) }
}

const payDayLabel = (day: number | string) => `يوم ${day} من كل شهر`

/** No later than the shortest month has days. */
const LAST_PAY_DAY = 28

/**
 * The values are texts, to match those of employeeExtras. `before` runs from 0 to 27, which gives
 * '1' to '28'.
 */
export const PAY_DAYS = [
  { value: '', label: 'غير محدّد' },
  ...Array.from({ length: LAST_PAY_DAY }, (_, before) => ({
    value: String(before + 1),
    label: payDayLabel(before + 1),
  })),
]

/**
 * The HR file is not read here, so its identity number and bank details appear only if the caller
 * has merged them in with withHrFile.
 */
export function employeeFacts(employee: Employee, format?: DateFormat): FactLine[] {
  const { active, endedAt, payDay } = employee
  return linesOf([
    ['phone', 'الهاتف', 'phone', employee.phone],
    ['nationalId', 'الرقم الوطني', 'figure', employee.nationalId],
    ['address', 'العنوان', 'long', employee.address],
    ['bank', 'حساب الراتب', 'long', employee.bankDetails],
    ['payDay', 'يوم صرف الراتب', 'text', payDay === undefined ? undefined : payDayLabel(payDay)],
    ['endedAt', 'غادر في', 'figure', !active && endedAt ? formatDay(endedAt, format) : undefined],
    ['note', 'ملاحظة', 'long', employee.note],
  ])
}
