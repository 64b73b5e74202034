/** A machine's running hours and its hour meter. A reading is that at the end of its day. */
import { groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { compareText } from '@/core/values/arabicText'
import { counted, formatCount, NOUNS } from '@/core/values/counted'
import { addDays, type IsoDay } from '@/core/values/days'
import { isFiniteNumber, roundTo, sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'
import { roundQty } from '@/core/values/units'
import type { EquipmentDay, Machine } from './equipment'

export const MAX_DAY_HOURS = 24

export type MachineMeter = {
  /** Absent where nothing is known of it. */
  readonly meter?: number
  /** Run on the days that were taken. */
  readonly hours: number
  /** The day of the reading from which `meter` is counted. */
  readonly readOn?: IsoDay
}

type Metered = Pick<Machine, 'id' | 'meterStart'>

const daysByMachine = groupedBy((day: EquipmentDay) => day.equipmentId)

export function daysOfMachine(
  machine: Pick<Machine, 'id'>,
  days: Rows<EquipmentDay>,
): readonly EquipmentDay[] {
  return daysByMachine(days).get(machine.id) ?? NO_ROWS
}

/** Rounded, or tenths of an hour would leave a speck by which a correct reading seems to fall short. */
export function hoursRun(days: readonly EquipmentDay[]): number {
  return roundQty(sumOf(days, ({ hours }) => Math.max(0, hours || 0)))
}

/** The last reading plus the hours run since; without any reading, the start plus all hours. */
export function machineMeter(machine: Metered, days: Rows<EquipmentDay>, upTo?: IsoDay): MachineMeter {
  const taken = daysOfMachine(machine, days)
    .filter(({ date }) => isInWindow(date, { to: upTo }))
    .sort((a, b) => compareText(a.date, b.date) || compareText(a.id, b.id))
  const hours = hoursRun(taken)

  const lastRead = taken.filter(({ meter }) => isFiniteNumber(meter)).at(-1)
  if (lastRead?.meter !== undefined) {
    const since = taken.slice(taken.indexOf(lastRead) + 1)
    return { meter: roundQty(lastRead.meter + hoursRun(since)), hours, readOn: lastRead.date }
  }
  const isKnown = machine.meterStart !== undefined || hours > 0
  return isKnown ? { meter: roundQty((machine.meterStart ?? 0) + hours), hours } : { hours }
}

/** The reading below which a new one on that day may not go. */
export function meterBefore(machine: Metered, days: Rows<EquipmentDay>, day: IsoDay): number | null {
  return machineMeter(machine, days, addDays(day, -1)).meter ?? null
}

/** Its latest day of all, or the latest before the given one. */
export function lastWorked(
  machine: Pick<Machine, 'id'>,
  days: Rows<EquipmentDay>,
  before?: IsoDay,
): EquipmentDay | null {
  let latest: EquipmentDay | null = null
  for (const day of daysOfMachine(machine, days)) {
    const isEarlier = !before || day.date < before
    if (isEarlier && (!latest || day.date > latest.date)) latest = day
  }
  return latest
}

export function hoursText(hours: number): string {
  return Number.isInteger(hours) ? counted(hours, NOUNS.hour) : `${formatCount(roundTo(hours, 2))} ساعة`
}

/** Why a typed reading cannot be stored. One that was left empty is fine. */
export function meterProblem(meter: number | undefined, previous?: number | null): string | null {
  if (meter === undefined) return null
  if (!isFiniteNumber(meter) || meter < 0) return 'اكتب قراءة العداد بالأرقام.'
  return isFiniteNumber(previous) && meter < previous
    ? `قراءة العداد أقل من القراءة التي قبلها (${formatCount(previous)}).`
    : null
}

export function hoursProblem(
  { hours, meter }: Pick<EquipmentDay, 'hours' | 'meter'>,
  previous?: number | null,
): string | null {
  if (hours !== undefined) {
    if (!isFiniteNumber(hours) || hours <= 0) return 'اكتب ساعات التشغيل بالأرقام.'
    if (hours > MAX_DAY_HOURS) return `اليوم لا يزيد على ${MAX_DAY_HOURS} ساعة.`
  }
  return meterProblem(meter, previous)
}
