/**
 * Machines and the days they work. Every day is charged to its project. A hired machine's days
 * are billed by its lessor or paid at once; those of the business's own are never billed.
 * Hours are fractions: 7.5 is seven and a half.
 */

import { ofProject } from '@/core/projects/project'
import { daysWithin, workDaysNote } from '@/core/projects/site/workDays'
import { byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isFiniteNumber, roundHalfUp, sumOf } from '@/core/values/numbers'
import type { DayWindow } from '@/core/values/periods'

export const EQUIPMENT_STATUS = [
  { value: 'working', label: 'يعمل' },
  { value: 'stopped', label: 'متوقف' },
  { value: 'maintenance', label: 'في الصيانة' },
  { value: 'stored', label: 'في المخزن' },
] as const

export type EquipmentStatus = (typeof EQUIPMENT_STATUS)[number]['value']

/** The expense category of a hired machine's rent. */
export const EQUIPMENT_CATEGORY = { id: 'x-eqrt', name: 'إيجار معدات' } as const

export type Machine = StoredRecord & {
  readonly name: string
  /** The business's own; absent on a hired one. */
  readonly owned?: boolean
  /** The lessor. A hired machine without one is paid in cash. */
  readonly supplierId?: RecordId
  readonly supplierName?: string
  readonly dailyRate: MoneyAmount
  /** False once it is out of service for good. */
  readonly active: boolean
  readonly note?: string
  /** Absent means working. */
  readonly status?: EquipmentStatus
  /** Where it stands now: on a project, or else at `location`. */
  readonly projectId?: RecordId
  readonly location?: string
  readonly hourlyRate?: MoneyAmount
  /** Hourly rates by project, which go before the general one. */
  readonly projectRates?: Readonly<Record<RecordId, MoneyAmount>>
  /** The reading of its hour meter when it was entered. */
  readonly meterStart?: number
  readonly serviceEveryHours?: number
  readonly serviceEveryDays?: number
  /** The meter reading at which the next service falls due. */
  readonly serviceDueHours?: number
  readonly serviceDueOn?: IsoDay
}

export type EquipmentDay = StoredRecord & {
  readonly equipmentId: RecordId
  /** The machine's, like `owned`, as it stood when the day was marked. */
  readonly name: string
  readonly owned?: boolean
  readonly projectId: RecordId
  readonly date: IsoDay
  /** The price of the whole day, or of its hours. A half day keeps the whole price here. */
  readonly rate: MoneyAmount
  /** 0.5 for a half day. */
  readonly share?: number
  readonly note?: string
  readonly hours?: number
  /** The reading at the end of the day, its own hours included. */
  readonly meter?: number
  /** Present only where the day was priced by its hours. */
  readonly hourlyRate?: MoneyAmount
  /** The lessor's bill, or the expense that paid the day. Either may be gone: see `settledEquipmentDays`. */
  readonly entryId?: RecordId
  readonly expenseId?: RecordId
  readonly billedOn?: IsoDay
}

export type MachineTotals = {
  readonly equipmentId: RecordId
  readonly name: string
  readonly owned: boolean
  /** A half day counts as a half. */
  readonly days: number
  readonly total: MoneyAmount
  readonly unbilled: MoneyAmount
  readonly unbilledDays: readonly EquipmentDay[]
}

export type ProjectEquipment = {
  readonly rented: MoneyAmount
  readonly rentedUnbilled: MoneyAmount
  readonly owned: MoneyAmount
  readonly days: number
}

const statusRow = (status: string | undefined) =>
  EQUIPMENT_STATUS.find(({ value }) => value === status) ?? EQUIPMENT_STATUS[0]

export function equipmentStatus(machine: Pick<Machine, 'status'>): EquipmentStatus {
  return statusRow(machine.status).value
}

export function equipmentStatusLabel(status: string | undefined): string {
  return statusRow(status).label
}

export function machineKind({ owned, supplierName }: Pick<Machine, 'owned' | 'supplierName'>): string {
  if (owned) return 'معدة الشركة'
  return supplierName ? `مؤجرة من ${supplierName}` : 'مؤجرة'
}

const isRate = (rate: unknown): rate is MoneyAmount => isFiniteNumber(rate) && rate >= 0

export function equipmentProblem(typed: Partial<Pick<Machine, 'name' | 'dailyRate'>>): string | null {
  if (!typed.name?.trim()) return 'اكتب اسم المعدة.'
  return isRate(typed.dailyRate) ? null : 'اكتب سعر اليوم بالأرقام.'
}

type HourlyRates = Pick<Machine, 'hourlyRate' | 'projectRates'>

/** A rate of 0 is a rate: the machine runs free on that project. */
export function hourlyRateFor(machine: HourlyRates, projectId?: RecordId): MoneyAmount | null {
  const onProject = projectId ? machine.projectRates?.[projectId] : undefined
  return [onProject, machine.hourlyRate].find(isRate) ?? null
}

export function hoursCharge(hours: number, hourlyRate: MoneyAmount): MoneyAmount {
  return roundHalfUp(hours * hourlyRate)
}

/** The price of a day: by its hours where both they and an hourly rate are known, else of a full day. */
export function dayRateFor(
  machine: HourlyRates & Pick<Machine, 'dailyRate'>,
  projectId?: RecordId,
  hours = 0,
): Pick<EquipmentDay, 'rate' | 'hourlyRate'> {
  const hourlyRate = hourlyRateFor(machine, projectId)
  if (hours > 0 && hourlyRate !== null) return { rate: hoursCharge(hours, hourlyRate), hourlyRate }
  return { rate: Math.max(0, machine.dailyRate) }
}

/** One record for a machine and a day, so marking it twice never charges it twice. */
export function equipmentDayId(day: IsoDay, equipmentId: RecordId): RecordId {
  return `${day}_${equipmentId}`
}

/** The part of a day that is charged. Anything but a true fraction is a full day. */
export function dayShare({ share = 1 }: Pick<EquipmentDay, 'share'>): number {
  return share > 0 && share <= 1 ? share : 1
}

/** Half days make fractions. */
export function dayCount(days: number): string {
  return Number.isInteger(days) ? counted(days, NOUNS.day) : `${formatCount(days)} يوم`
}

/** In whole thousandths, whatever the business's decimals. */
export function equipmentCharge(day: Pick<EquipmentDay, 'rate' | 'share'>): MoneyAmount {
  return roundHalfUp(day.rate * dayShare(day))
}

export function isBilled(day: Pick<EquipmentDay, 'entryId' | 'expenseId'>): boolean {
  return Boolean(day.entryId || day.expenseId)
}

/** Of a day that is settled. Those of an own machine are never billed. */
export function awaitsBill(day: EquipmentDay): boolean {
  return !day.owned && !isBilled(day)
}

type Documents = Rows<{ readonly id: RecordId }>

/** Of a list that is still loading nothing can be told. */
function isDeadLink(id: RecordId | undefined, documents: Documents): boolean {
  return Boolean(id && documents && !byId(documents).has(id))
}

/** The days as they stand: one whose bill or payment was deleted is unbilled again. */
export function settledEquipmentDays(
  days: Rows<EquipmentDay>,
  expenses?: Documents,
  entries?: Documents,
): EquipmentDay[] {
  return (days ?? NO_ROWS).map((day) => {
    const lostExpense = isDeadLink(day.expenseId, expenses)
    const lostEntry = isDeadLink(day.entryId, entries)
    if (!lostExpense && !lostEntry) return day

    const links = {
      expenseId: lostExpense ? undefined : day.expenseId,
      entryId: lostEntry ? undefined : day.entryId,
    }
    return withoutAbsent({ ...day, ...links, billedOn: isBilled(links) ? day.billedOn : undefined })
  })
}

export function projectEquipment(projectId: RecordId, days: Rows<EquipmentDay>): ProjectEquipment {
  const worked = ofProject(days, projectId)
  const chargeOf = (counts: (day: EquipmentDay) => unknown) => sumOf(worked.filter(counts), equipmentCharge)
  return {
    rented: chargeOf((day) => !day.owned),
    rentedUnbilled: chargeOf(awaitsBill),
    owned: chargeOf((day) => day.owned),
    days: sumOf(worked, dayShare),
  }
}

/** The machine with the most rent to bill comes first. Takes days that are settled already. */
export function machineTotals(
  days: Rows<EquipmentDay>,
  window: DayWindow,
  projectId?: RecordId,
): MachineTotals[] {
  const daysByMachine = groupBy(daysWithin(days, window, projectId), (day) => day.equipmentId)
  const totals = Array.from(daysByMachine, ([equipmentId, worked]) => {
    const unbilledDays = worked.filter(awaitsBill)
    return {
      equipmentId,
      name: worked[0]?.name ?? '',
      owned: Boolean(worked[0]?.owned),
      days: sumOf(worked, dayShare),
      total: sumOf(worked, equipmentCharge),
      unbilled: sumOf(unbilledDays, equipmentCharge),
      unbilledDays,
    }
  })
  return totals.sort((a, b) => b.unbilled - a.unbilled || compareNames(a.name, b.name))
}

export function equipmentBillNote(
  machineName: string,
  days: readonly Pick<EquipmentDay, 'date'>[],
  projectName?: string,
): string {
  return workDaysNote(`إيجار ${machineName}`, days, projectName)
}
