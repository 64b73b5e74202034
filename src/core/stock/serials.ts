/** Devices that are sold one by one: their serial or IMEI numbers, and finding one by what is typed. */
import { byId, groupBy, perList, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { arabicIncludes } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { toLatinDigits } from '@/core/values/typedNumbers'

/** It stores no status: where it is follows from the invoices that list it (`unitStates`). */
export type SerialUnit = StoredRecord & {
  readonly productId: RecordId
  /** With which product it came, where that was merged into this one. */
  readonly mergedFrom?: RecordId
  /** Both numbers are normalised, and each occurs once in the whole register. */
  readonly serial: string
  readonly serial2?: string
  /** Absent for a device that was numbered from the shelf. */
  readonly purchaseId?: RecordId
  readonly receivedOn: IsoDay
  readonly note?: string
}

/** A unit as an invoice line lists it, with the numbers of that moment. */
export type SoldUnitRef = Pick<SerialUnit, 'id' | 'serial' | 'serial2'>

type Numbered = Pick<SerialUnit, 'serial' | 'serial2'>

const MIN_LENGTH = 4
const MAX_LENGTH = 40

/** The form in which numbers are stored and compared: Latin digits, capitals, no separators. */
export function normalizeSerial(text: string | null | undefined): string {
  return toLatinDigits(text ?? '')
    .replace(/[\s\-_/.:]/g, '')
    .toUpperCase()
}

export function serialProblem(text: string): string | null {
  const { length } = normalizeSerial(text)
  if (length === 0) return 'اكتب الرقم التسلسلي أو رقم IMEI.'
  if (length < MIN_LENGTH) return 'الرقم قصير جدًا، تأكّد منه.'
  if (length > MAX_LENGTH) return 'الرقم طويل جدًا، تأكّد منه.'
  return null
}

export function isImei(text: string): boolean {
  return /^\d{15}$/.test(text)
}

/** False only for an IMEI that fails the Luhn check: other numbers have no check digit. */
export function imeiChecks(text: string): boolean {
  if (!isImei(text)) return true
  const sum = Array.from(text, Number).reduce((sumSoFar, digit, at) => {
    const weighed = at % 2 === 1 ? digit * 2 : digit
    return sumSoFar + (weighed > 9 ? weighed - 9 : weighed)
  }, 0)
  return sum % 10 === 0
}

export function serialLabel(serial: string): string {
  return isImei(serial) ? `IMEI ${serial}` : `الرقم التسلسلي ${serial}`
}

/** The one or two numbers that a unit carries. */
export function numbersOf({ serial, serial2 }: Numbered): string[] {
  return serial2 ? [serial, serial2] : [serial]
}

export function unitNumbers(unit: Numbered): string {
  return numbersOf(unit).join(' / ')
}

export function soldUnitOf({ id, serial, serial2 }: SoldUnitRef): SoldUnitRef {
  return serial2 ? { id, serial, serial2 } : { id, serial }
}

/** The units of a line under their present numbers: one may have been put right since. */
export function underNumbersNow(
  listed: readonly SoldUnitRef[],
  units: Rows<SerialUnit>,
): readonly SoldUnitRef[] {
  return listed.map((unit) => soldUnitOf(byId(units).get(unit.id) ?? unit))
}

const carriersByNumber = perList((units: readonly SerialUnit[]) =>
  groupBy(
    units.flatMap((unit) => numbersOf(unit).map((number) => ({ number, unit }))),
    ({ number }) => number || undefined,
  ),
)

/** The unit that already carries this number, in either of its two places. */
export function serialTaken(text: string, units: Rows<SerialUnit>, exceptId?: RecordId): SerialUnit | null {
  const carriers = carriersByNumber(units).get(normalizeSerial(text))
  return carriers?.find(({ unit }) => unit.id !== exceptId)?.unit ?? null
}

export function unitByScan(scanned: string, units: Rows<SerialUnit>): SerialUnit | null {
  return serialTaken(scanned, units)
}

/** The best matches alone: the whole number, else its ending, else any part of it. */
export function findUnits(text: string, units: Rows<SerialUnit>): SerialUnit[] {
  const typed = normalizeSerial(text)
  if (typed.length < MIN_LENGTH) return []

  const containing = (units ?? []).filter((unit) => hasInNumber(unit, typed))
  const ending = containing.filter((unit) => numbersOf(unit).some((number) => number.endsWith(typed)))
  const exact = ending.filter((unit) => numbersOf(unit).includes(typed))
  return [exact, ending].find((matches) => matches.length > 0) ?? containing
}

/** The search of the register: by part of a number, by the product's name or by the note. */
export function searchUnits(
  text: string,
  units: Rows<SerialUnit>,
  productNameOf: (productId: RecordId) => string | undefined,
): readonly SerialUnit[] {
  const query = text.trim()
  if (!query) return units ?? []

  const typed = normalizeSerial(query)
  return (units ?? []).filter(
    (unit) =>
      (typed.length >= 2 && hasInNumber(unit, typed)) ||
      arabicIncludes(productNameOf(unit.productId) ?? '', query) ||
      (!!unit.note && arabicIncludes(unit.note, query)),
  )
}

function hasInNumber({ serial, serial2 }: Numbered, part: string): boolean {
  return serial.includes(part) || !!serial2?.includes(part)
}
