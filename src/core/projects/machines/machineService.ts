/** When a machine's next service falls due: by its meter, by the calendar, or by whichever comes first. */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareNames } from '@/core/values/arabicText'
import { formatCount } from '@/core/values/counted'
import { addDays, daysBetween, formatDayShort, type IsoDay, isIsoDay } from '@/core/values/days'
import { isFiniteNumber, roundHalfUp, roundTo } from '@/core/values/numbers'
import type { EquipmentDay, Machine } from './equipment'
import { hoursText, machineMeter } from './machineMeter'

/** A service is "soon" within this many running hours, or this many days. */
export const SERVICE_SOON_HOURS = 25
export const SERVICE_SOON_DAYS = 7

export type ServiceState = {
  readonly equipmentId: RecordId
  readonly name: string
  readonly state: 'ok' | 'soon' | 'due'
  readonly dueHours?: number
  /** Absent while nothing is known of the meter. Negative once passed, like `daysLeft`. */
  readonly hoursLeft?: number
  readonly dueOn?: IsoDay
  readonly daysLeft?: number
}

function hoursToService(machine: Machine, days: Rows<EquipmentDay>) {
  const { serviceDueHours: dueHours = 0 } = machine
  if (!(dueHours > 0)) return null
  const { meter } = machineMeter(machine, days)
  return meter === undefined ? { dueHours } : { dueHours, hoursLeft: roundTo(dueHours - meter, 2) }
}

function daysToService({ serviceDueOn: dueOn }: Machine, today: IsoDay) {
  return isIsoDay(dueOn) ? { dueOn, daysLeft: daysBetween(today, dueOn) } : null
}

function urgencyOf(left: Pick<ServiceState, 'hoursLeft' | 'daysLeft'>): ServiceState['state'] {
  const { hoursLeft = Infinity, daysLeft = Infinity } = left
  if (hoursLeft <= 0 || daysLeft <= 0) return 'due'
  return hoursLeft <= SERVICE_SOON_HOURS || daysLeft <= SERVICE_SOON_DAYS ? 'soon' : 'ok'
}

/** Null for a machine that has no service set. */
export function serviceState(machine: Machine, days: Rows<EquipmentDay>, today: IsoDay): ServiceState | null {
  const byHours = hoursToService(machine, days)
  const byDay = daysToService(machine, today)
  if (!byHours && !byDay) return null

  const left = { ...byHours, ...byDay }
  return { equipmentId: machine.id, name: machine.name, state: urgencyOf(left), ...left }
}

/** The machines in service that need attention, those that are due first. */
export function serviceAlerts(
  machines: Rows<Machine>,
  days: Rows<EquipmentDay>,
  today: IsoDay,
): ServiceState[] {
  const rank = ({ state }: ServiceState) => (state === 'due' ? 0 : 1)
  return (machines ?? NO_ROWS)
    .filter(({ active }) => active)
    .flatMap((machine) => serviceState(machine, days, today) ?? [])
    .filter(({ state }) => state !== 'ok')
    .sort((a, b) => rank(a) - rank(b) || compareNames(a.name, b.name))
}

/** Changes when the machine falls due, and when a service has moved its due. */
export function alertKey({ equipmentId, state, dueHours, dueOn }: ServiceState): string {
  return `${equipmentId}:${state}:${dueHours ?? ''}:${dueOn ?? ''}`
}

function hoursWords({ dueHours, hoursLeft }: ServiceState): string | null {
  if (hoursLeft === undefined) {
    return dueHours === undefined ? null : `عند ${formatCount(dueHours)} ساعة على العداد`
  }
  if (hoursLeft === 0) return 'الآن'
  return hoursLeft > 0 ? `بعد ${hoursText(hoursLeft)} تشغيل` : `فاتت بـ ${hoursText(-hoursLeft)}`
}

function dayWords({ dueOn, daysLeft }: ServiceState): string | null {
  if (dueOn === undefined || daysLeft === undefined) return null
  if (daysLeft === 0) return 'اليوم'
  return `${daysLeft > 0 ? 'يوم' : 'فات موعدها'} ${formatDayShort(dueOn)}`
}

export function serviceLine(state: ServiceState): string {
  return `الصيانة ${[hoursWords(state), dayWords(state)].filter(Boolean).join(' أو ')}`
}

/** When the service after one at this meter and on this day falls due, as far as the plan tells. */
export function nextService(
  plan: Pick<Machine, 'serviceEveryHours' | 'serviceEveryDays'>,
  meter: number | null | undefined,
  day: IsoDay,
): Pick<Machine, 'serviceDueHours' | 'serviceDueOn'> {
  const { serviceEveryHours: everyHours = 0, serviceEveryDays: everyDays = 0 } = plan
  return withoutAbsent({
    serviceDueHours: everyHours > 0 && isFiniteNumber(meter) ? meter + everyHours : undefined,
    serviceDueOn: everyDays > 0 ? addDays(day, roundHalfUp(everyDays)) : undefined,
  })
}
