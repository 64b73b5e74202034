/** What a machine costs to run. Fuel, service and repairs are logged as expenses that name it. */
import type { Expense } from '@/core/expenses/expense'
import { daysWithin } from '@/core/projects/site/workDays'
import { groupBy, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp, sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import { dayShare, type EquipmentDay, equipmentCharge, type Machine } from './equipment'
import { daysOfMachine, hoursRun, meterProblem } from './machineMeter'

export const EQUIPMENT_LOG_KINDS = [
  { value: 'fuel', label: 'وقود' },
  { value: 'service', label: 'صيانة دورية' },
  { value: 'repair', label: 'إصلاح' },
] as const

export type EquipmentLogKind = (typeof EQUIPMENT_LOG_KINDS)[number]['value']

export const EQUIPMENT_FUEL_CATEGORY = { id: 'x-eqfuel', name: 'وقود المعدات' } as const

/** Takes repairs too. */
export const EQUIPMENT_SERVICE_CATEGORY = { id: 'x-eqsrv', name: 'صيانة المعدات' } as const

/**
 * The sums taken alike for a whole machine, for each of its projects and for its days priced by
 * the hour.
 */
type MachineWork = { readonly hours: number; readonly days: number; readonly charged: MoneyAmount }

/**
 * `kind` tells which of `day` and `log` is present. The date is copied up so that both sorts of
 * event can be ordered together.
 */
export type MachineEvent =
  | { readonly kind: 'day'; readonly date: IsoDay; readonly day: EquipmentDay }
  | { readonly kind: 'log'; readonly date: IsoDay; readonly log: Expense }

export type MachineHistory = MachineWork & {
  /** The project that was charged most comes first. */
  readonly byProject: readonly (MachineWork & { readonly projectId: RecordId })[]
  readonly fuel: MoneyAmount
  readonly service: MoneyAmount
  readonly repair: MoneyAmount
  /**
   * The sum of fuel, service and repair, without rent.
   */
  readonly running: MoneyAmount
  /** The running costs, with the rent of a hired machine. What an own machine charges is no money spent. */
  readonly cost: MoneyAmount
  readonly costPerHour?: MoneyAmount
  /** Over the days that were priced by their hours. */
  readonly chargedPerHour?: MoneyAmount
  /** Newest first; on one date the logs come before the day. */
  readonly events: readonly MachineEvent[]
}

/**
 * Undefined for an unknown kind, which equipmentLogLabel turns into a general label and
 * equipmentLogProblem into a refusal.
 */
const logKindRow = (kind: string | undefined) => EQUIPMENT_LOG_KINDS.find(({ value }) => value === kind)

export function equipmentLogLabel(kind: string | undefined): string {
  return logKindRow(kind)?.label ?? 'تكلفة'
}

export function equipmentLogCategory(kind: string | undefined): {
  readonly id: RecordId
  readonly name: string
} {
  // What is not fuel lands in the service category, an unknown or missing kind included.
  return kind === 'fuel' ? EQUIPMENT_FUEL_CATEGORY : EQUIPMENT_SERVICE_CATEGORY
}

export function equipmentLogProblem(typed: {
  readonly kind?: string
  readonly amount?: MoneyAmount
  readonly liters?: number
  readonly meter?: number
}): string | null {
  // A missing amount becomes 0 and is refused below like a typed 0.
  const { kind, amount = 0, liters, meter } = typed
  if (!logKindRow(kind)) return 'اختر نوع التكلفة: وقود، صيانة دورية أو إصلاح.'
  // Written as a negation so that NaN is refused too: `amount <= 0` would be false for it and let
  // it through.
  if (!(amount > 0)) return 'اكتب التكلفة بالأرقام.'
  // Litres may be left out, but once given they must be more than 0.
  if (liters !== undefined && !isPositive(liters)) return 'اكتب كمية الوقود باللتر.'
  // No earlier reading is passed, so the meter is checked only for being a number of at least 0,
  // not against the readings before it.
  return meterProblem(meter)
}

const logsByMachine = groupedBy((expense: Expense) => expense.equipmentId)

/** Newest first. */
export function machineLogs(expenses: Rows<Expense>, equipmentId: RecordId): Expense[] {
  const logs = logsByMachine(expenses).get(equipmentId) ?? NO_ROWS
  // Sorts a copy, because sort works in place and would reorder the grouped list or the shared
  // NO_ROWS. Dates written year first order correctly as text, and the id settles ties so that
  // logs of one date keep a fixed order.
  return [...logs].sort((a, b) => compareText(b.date, a.date) || compareText(b.id, a.id))
}

function workOf(days: readonly EquipmentDay[]): MachineWork {
  // Each day is rounded to its charge before the sum, so the total equals the charges shown day by
  // day. Days without hours add 0 hours but still count as days and charges.
  return { hours: hoursRun(days), days: sumOf(days, dayShare), charged: sumOf(days, equipmentCharge) }
}

function workByProject(days: readonly EquipmentDay[]): MachineHistory['byProject'] {
  const daysByProject = groupBy(days, (day) => day.projectId)
  const rows = Array.from(daysByProject, ([projectId, worked]) => ({ projectId, ...workOf(worked) }))
  // Projects charged the same are ordered by hours, the most first.
  return rows.sort((a, b) => b.charged - a.charged || b.hours - a.hours)
}

function runningCostsOf(logs: readonly Expense[]) {
  const amountOf = (kind: EquipmentLogKind) =>
    sumOf(logs, (log) => (log.equipmentLog === kind ? log.amount : 0))
  // Takes every log, whatever its kind, so that no expense on the machine drops out of the running
  // costs.
  const running = sumOf(logs, ({ amount }) => amount)
  const [fuel, repair] = [amountOf('fuel'), amountOf('repair')]
  // Service is the remainder, so the three parts add up to `running` and a log without a known
  // kind falls here. With 70 for fuel, 20 for repair and 15 without a kind, running is 105 and
  // service 105 - 70 - 20 = 15.
  return { fuel, service: running - fuel - repair, repair, running }
}

function eventsOf(days: readonly EquipmentDay[], logs: readonly Expense[]): MachineEvent[] {
  // Logs must be put in before days: the sort below compares dates alone and is stable, so this
  // order decides within one date.
  const events = [
    ...logs.map((log): MachineEvent => ({ kind: 'log', date: log.date, log })),
    ...days.map((day): MachineEvent => ({ kind: 'day', date: day.date, day })),
  ]
  return events.sort((a, b) => compareText(b.date, a.date))
}

/**
 * Undefined without hours, which avoids a division by zero and lets withoutAbsent drop the field
 * from the history.
 */
const perHour = (amount: MoneyAmount, hours: number) => (hours > 0 ? roundHalfUp(amount / hours) : undefined)

export function machineHistory(
  machine: Pick<Machine, 'id' | 'owned'>,
  days: Rows<EquipmentDay>,
  expenses?: Rows<Expense>,
  window?: DayWindow,
): MachineHistory {
  const worked = daysWithin(daysOfMachine(machine, days), window)
  // Logs are cut by the same window as the days, or the cost per hour would set the expenses of
  // one period against the hours of another.
  const logs = machineLogs(expenses, machine.id).filter(({ date }) => isInWindow(date, window))

  const work = workOf(worked)
  // Days charged at the daily rate would distort the hourly figure, so they are left out even if
  // hours were logged. An hourly rate of 0 does count: 6 hours at 50 and 6 at 0 give 300 / 12 =
  // 25.
  const hourly = workOf(worked.filter(({ hours = 0, hourlyRate }) => hours > 0 && hourlyRate !== undefined))
  const costs = runningCostsOf(logs)
  const cost = costs.running + (machine.owned ? 0 : work.charged)
  return withoutAbsent({
    ...work,
    byProject: workByProject(worked),
    ...costs,
    cost,
    costPerHour: perHour(cost, work.hours),
    chargedPerHour: perHour(hourly.charged, hourly.hours),
    events: eventsOf(worked, logs),
  })
}
