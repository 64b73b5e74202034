/** Who takes deliveries out: members of the team with that job, and employees with that title. */
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId, withoutAbsent } from '@/core/records/record'
import type { Employee } from '@/core/staff/employee'
import type { ShopMembership } from '@/core/team/membership'
import { arabicIncludes } from '@/core/values/arabicText'

export type DeliveryDriver = {
  /** Tells a member from an employee, as an order keeps nothing else of him but his name. */
  readonly id: string
  readonly name: string
  readonly uid?: string
  readonly employeeId?: RecordId
  readonly phone?: string
}

const EMPLOYEE = 'e:'

const DRIVER = 'سائق'

export function memberDriverId(uid: string): string {
  return `m:${uid}`
}

export function employeeDriverId(employeeId: RecordId): string {
  return EMPLOYEE + employeeId
}

/** Nothing for a member, who has no payroll. */
export function driverEmployeeId(driverId: string): RecordId | undefined {
  return (driverId.startsWith(EMPLOYEE) && driverId.slice(EMPLOYEE.length)) || undefined
}

export function isDriverTitle(title: string | undefined): boolean {
  return title !== undefined && arabicIncludes(title, DRIVER)
}

/** Members first. Whoever is both is there twice. */
export function driversOf(roster: Rows<ShopMembership>, employees: Rows<Employee>): DeliveryDriver[] {
  const members = (roster ?? []).filter(({ job }) => job === 'driver')
  const staff = (employees ?? []).filter(({ active, title }) => active && isDriverTitle(title))
  return [
    ...members.map(({ uid, name, email, phone }) =>
      withoutAbsent({ id: memberDriverId(uid), name: cleanText(name) ?? (email || DRIVER), uid, phone }),
    ),
    ...staff.map(({ id: employeeId, name, phone }) =>
      withoutAbsent({ id: employeeDriverId(employeeId), name, employeeId, phone }),
    ),
  ]
}
