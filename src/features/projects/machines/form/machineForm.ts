/** A machine as its form holds it: texts, until it is saved. */
import type { Machine } from '@/core/projects/machines/equipment'
import type { MachineInput } from '@/core/projects/machines/machineRecord'
import type { RecordId } from '@/core/records/record'
import { addDays, type IsoDay } from '@/core/values/days'
import { parseFilled, toDecimalString } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'

/** Chosen in place of a supplier, for a lessor whom the business does not know yet. */
export const NEW_LESSOR = 'new'

export type MachineForm = {
  readonly name: string
  readonly isOwn: boolean
  /** The empty text for none: then it is paid in cash. */
  readonly supplierId: RecordId
  /** Of a lessor whom the business does not know yet. */
  readonly lessorName: string
  readonly dailyRate: string
  readonly hourlyRate: string
  readonly everyHours: string
  readonly everyDays: string
  readonly meterNow: string
}

export function openMachineForm(machine: Machine | undefined, decimals: number): MachineForm {
  const { dailyRate, hourlyRate, serviceEveryHours, serviceEveryDays } = machine ?? {}
  const priceText = (price: number | undefined) =>
    price === undefined ? '' : toDecimalString(price, decimals)
  return {
    name: machine?.name ?? '',
    isOwn: machine?.owned ?? false,
    supplierId: machine?.supplierId ?? '',
    lessorName: '',
    dailyRate: priceText(dailyRate),
    hourlyRate: priceText(hourlyRate),
    everyHours: String(serviceEveryHours || ''),
    everyDays: String(serviceEveryDays || ''),
    meterNow: '',
  }
}

type Circumstances = {
  /** The machine that is changed. */
  readonly machine?: Machine
  /** What its meter reads now. Where that is known, the form does not ask for it. */
  readonly meter?: number
  readonly today: IsoDay
  readonly decimals: number
}

/** An interval that was changed counts from now. One that was left alone leaves the next service where it is. */
export function machineInputOf(form: MachineForm, circumstances: Circumstances): MachineInput {
  const { machine, meter, today, decimals } = circumstances
  const everyHours = parseQty(form.everyHours) || undefined
  const everyDays = roundHalfUp(parseQty(form.everyDays)) || undefined
  const meterStart = meter === undefined && form.meterNow.trim() ? parseQty(form.meterNow) : undefined
  const meterNow = meter ?? meterStart ?? 0
  const priceOf = (text: string, stored: number | undefined) => parseFilled(text, decimals, stored)
  return {
    name: form.name,
    owned: form.isOwn,
    supplierId: form.isOwn ? undefined : form.supplierId || undefined,
    dailyRate: priceOf(form.dailyRate, machine?.dailyRate),
    note: machine?.note,
    hourlyRate: form.hourlyRate.trim() ? priceOf(form.hourlyRate, machine?.hourlyRate) : undefined,
    serviceEveryHours: everyHours,
    serviceEveryDays: everyDays,
    ...(meterStart !== undefined && { meterStart }),
    ...(everyHours !== machine?.serviceEveryHours && {
      serviceDueHours: everyHours ? meterNow + everyHours : undefined,
    }),
    ...(everyDays !== machine?.serviceEveryDays && {
      serviceDueOn: everyDays ? addDays(today, everyDays) : undefined,
    }),
  }
}
