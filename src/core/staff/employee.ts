/** An employee's row, which the whole team may read. What is private stands in his HR file. */

import { type Cleaners, cleanReference, cleanWhole, editedFields } from '@/core/records/fieldCleaners'
import { cleanName, cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

type EmployeeFields = {
  readonly phone?: string
  /** The job title. */
  readonly title?: string
  readonly note?: string
  readonly address?: string
  /** The day of the month, 1 to 28, on which the salary falls due. */
  readonly payDay?: number
  /** These two stand only on rows older than the HR file. A caller takes them out of its input. */
  readonly nationalId?: string
  readonly bankDetails?: string
}

export type EmployeeInput = EmployeeFields & {
  readonly name: string
  /** For one month. */
  readonly salary: MoneyAmount
  readonly startedAt?: IsoDay
  readonly active?: boolean
}

export type Employee = StoredRecord &
  EmployeeInput & {
    readonly startedAt: IsoDay
    readonly active: boolean
    /** The day he was made inactive. */
    readonly endedAt?: IsoDay
  }

const EMPLOYEE_CLEANERS: Cleaners<EmployeeFields> = {
  phone: cleanText,
  title: cleanText,
  note: cleanText,
  address: cleanText,
  payDay: (day) => cleanWhole(day, 1, 28),
  nationalId: cleanReference,
  bankDetails: cleanText,
}

/** A field that the input names replaces the stored one, or clears it; all others stay. */
export function employeeRecord(
  id: RecordId,
  input: EmployeeInput,
  stored: Employee | undefined,
  today: IsoDay,
  now: IsoTime,
): Employee {
  const active = input.active ?? stored?.active ?? true
  const wasActive = stored !== undefined && stored.active !== false
  const lastDay = wasActive ? today : stored?.endedAt
  return withoutAbsent({
    ...stored,
    id,
    name: cleanName(input.name),
    ...editedFields<EmployeeFields>(EMPLOYEE_CLEANERS, input),
    salary: input.salary,
    startedAt: input.startedAt ?? stored?.startedAt ?? today,
    active,
    endedAt: active ? undefined : lastDay,
    createdAt: stored?.createdAt ?? now,
  })
}
