/** The private file beside each employee, the business's attendance settings, and who may see or change them. */

import { cleanReference } from '@/core/records/fieldCleaners'
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import type { CapabilitySet } from '@/core/team/capabilities'
import { type IsoDay, type IsoTime, inForceOn, isIsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, roundHalfUp } from '@/core/values/numbers'
import type { Employee } from './employee'
import type { Holiday, RamadanHours } from './holidays'
import type { AttendanceRules } from './workSchedules'

export type ContractKind = 'open' | 'fixed'

export type Nationality = 'libyan' | 'foreign'

/** The salary in force from each day on. */
type SalaryHistory = Readonly<Record<IsoDay, MoneyAmount>>

type HrFields = {
  readonly contractKind?: ContractKind
  /** Never beside an open contract. */
  readonly contractEnd?: IsoDay
  readonly probationEnd?: IsoDay
  readonly nationality?: Nationality
  /** Empty text says that it was cleared, and hides what an older employee record still holds. */
  readonly nationalId?: string
  /** Empty text says the same as for `nationalId`. */
  readonly bankDetails?: string
  readonly salaryHistory?: SalaryHistory
  /** The employee's numbers in the attendance devices. */
  readonly pins?: readonly string[]
  /** Absent: the business's default schedule. */
  readonly scheduleId?: RecordId
  readonly notes?: string
}

/** Its id is the employee's. */
export type HrFile = StoredRecord & HrFields & { readonly employeeId: RecordId }

/** Names only what changes. A field named without a value is cleared. */
export type HrFilePatch = Omit<HrFields, 'contractKind' | 'nationality'> & {
  readonly contractKind?: string
  readonly nationality?: string
}

/** The field `hr` of the business's settings. */
export type HrRules = {
  /** Multiplies the pay of overtime on a working day; 1 to 5. */
  readonly overtimeRate?: number
  /** Multiplies the pay of hours worked on a rest day or a holiday; 1 to 5. */
  readonly restDayRate?: number
  readonly defaultScheduleId?: RecordId
  /** By the four-digit year in which a holiday begins. */
  readonly holidays?: Readonly<Record<string, readonly Holiday[]>>
  /** By the four-digit year in which the month begins. */
  readonly ramadan?: Readonly<Record<string, RamadanHours>>
}

type Sensitive = Pick<HrFields, 'nationalId' | 'bankDetails'>

export const CONTRACT_KIND_LABEL: Readonly<Record<ContractKind, string>> = {
  open: 'غير محدد المدة',
  fixed: 'محدد المدة',
}

export const NATIONALITY_LABEL: Readonly<Record<Nationality, string>> = {
  libyan: 'ليبي',
  foreign: 'غير ليبي',
}

/** What holds where neither the work schedule nor the settings say otherwise. */
export const HR_DEFAULTS: Required<AttendanceRules & Pick<HrRules, 'overtimeRate' | 'restDayRate'>> = {
  graceLateMin: 0,
  graceEarlyMin: 0,
  duplicateWindowMin: 3,
  missingOut: 'manager',
  overtime: 'approval',
  overtimeAfterMin: 30,
  overtimeRate: 1.5,
  restDayRate: 2,
}

const MAX_PIN_LENGTH = 20

export function cleanPin(text?: string): string | undefined {
  return cleanReference(text)?.slice(0, MAX_PIN_LENGTH)
}

function cleanPins(typed: readonly string[] = []): string[] | undefined {
  const pins = new Set(typed.flatMap((text) => cleanPin(text) ?? []))
  return pins.size > 0 ? [...pins] : undefined
}

/** Why these device numbers cannot be this employee's, or null. */
export function pinProblem(
  pins: readonly string[] | undefined,
  employeeId: RecordId,
  files: Rows<Pick<HrFile, 'employeeId' | 'pins'>>,
): string | null {
  const taken = new Set(files?.flatMap((file) => (file.employeeId === employeeId ? [] : (file.pins ?? []))))
  for (const pin of cleanPins(pins) ?? []) {
    if (!/^[\w-]+$/.test(pin))
      return `رقم البصمة «${pin}» فيه رموز لا يقبلها الجهاز. أرقام وحروف لاتينية فقط.`
    if (taken.has(pin)) return `رقم البصمة ${pin} مسجّل لموظف آخر. لكل موظف رقمه في الجهاز.`
  }
  return null
}

function cleanSalaryHistory(history: SalaryHistory = {}): SalaryHistory | undefined {
  const steps = Object.entries(history)
    .filter(([day, salary]) => isIsoDay(day) && isFiniteNumber(salary) && salary >= 0)
    .map(([day, salary]) => [day, roundHalfUp(salary)])
  return steps.length > 0 ? Object.fromEntries(steps) : undefined
}

function cleanFields(typed: HrFilePatch): HrFields {
  const { contractKind, contractEnd, probationEnd, nationality, nationalId, bankDetails } = typed
  return {
    contractKind: contractKind === 'open' || contractKind === 'fixed' ? contractKind : undefined,
    contractEnd: isIsoDay(contractEnd) ? contractEnd : undefined,
    probationEnd: isIsoDay(probationEnd) ? probationEnd : undefined,
    nationality: nationality === 'libyan' || nationality === 'foreign' ? nationality : undefined,
    nationalId: nationalId === undefined ? undefined : (cleanReference(nationalId) ?? ''),
    bankDetails: bankDetails?.trim(),
    salaryHistory: cleanSalaryHistory(typed.salaryHistory),
    pins: cleanPins(typed.pins),
    scheduleId: cleanText(typed.scheduleId),
    notes: cleanText(typed.notes),
  }
}

/** The file to store. Nothing is refused: a value that is not allowed clears its field. */
export function hrFileRecord(
  employeeId: RecordId,
  patch: HrFilePatch,
  stored: HrFile | undefined,
  now: IsoTime,
): HrFile {
  const named: HrFields = Object.fromEntries(
    Object.entries(cleanFields(patch)).filter(([field]) => field in patch),
  )
  const file = { ...stored, id: employeeId, employeeId, createdAt: stored?.createdAt ?? now, ...named }
  return withoutAbsent(file.contractKind === 'open' ? { ...file, contractEnd: undefined } : file)
}

/** The identity number and bank details in force: the file's where it has a word on them, else the employee's. */
export function hrSensitive(employee?: Sensitive, file?: Sensitive): Sensitive {
  return withoutAbsent({
    nationalId: (file?.nationalId ?? employee?.nationalId) || undefined,
    bankDetails: (file?.bankDetails ?? employee?.bankDetails) || undefined,
  })
}

export function withHrFile(employee: Employee, file?: Sensitive): Employee {
  if (!file) return employee
  const { nationalId, bankDetails } = hrSensitive(employee, file)
  return withoutAbsent({ ...employee, nationalId, bankDetails })
}

/** Before the first step of the history, the salary is the employee record's. */
export function salaryOn(
  employee: Pick<Employee, 'salary'>,
  file: Pick<HrFile, 'salaryHistory'> | undefined,
  day: IsoDay,
): MoneyAmount {
  return inForceOn(file?.salaryHistory, day) ?? employee.salary
}

type HrCapabilities = Pick<CapabilitySet, 'manageExpenses'>

export function readsAttendance(capabilities: HrCapabilities): boolean {
  return capabilities.manageExpenses
}

export function writesAttendance(capabilities: HrCapabilities): boolean {
  return capabilities.manageExpenses
}

/** An accountant records attendance, but does not set the rules by which it is judged. */
export function writesHrRules(role: string | undefined, capabilities: HrCapabilities): boolean {
  return capabilities.manageExpenses && role !== 'accountant'
}
