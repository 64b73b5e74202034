/** The rows in which the numbers of received devices are typed, and what a receipt takes of them. */
import type { UnitEntry } from '@/books/stock/serialUnits'
import type { Rows } from '@/core/records/lists'
import { newId } from '@/core/records/record'
import { normalizeSerial, type SerialUnit, serialProblem, serialTaken } from '@/core/stock/serials'

export type SerialEntry = {
  readonly key: string
  /** The first IMEI, or the serial number. */
  readonly serial: string
  readonly serial2: string
  readonly note: string
}

export function blankEntry(serial = ''): SerialEntry {
  return { key: newId(), serial, serial2: '', note: '' }
}

/** With one more number: in the first row that has none yet, else in a new one. */
export function withNumber(entries: readonly SerialEntry[], serial: string): readonly SerialEntry[] {
  const open = entries.find((entry) => !isFilled(entry))
  if (!open) return [...entries, blankEntry(serial)]
  return entries.map((entry) => (entry === open ? { ...entry, serial } : entry))
}

export function isFilled({ serial }: SerialEntry): boolean {
  return serial.trim() !== ''
}

/** Without the rows that have no first number. A unit takes its row's key, or a second press would register it again. */
export function filledEntries(entries: readonly SerialEntry[]): UnitEntry[] {
  return entries.filter(isFilled).map(({ key, serial, serial2, note }) => ({
    id: key,
    serial,
    ...(serial2.trim() && { serial2 }),
    ...(note.trim() && { note: note.trim() }),
  }))
}

/** Why a number that the camera has read is not taken for one more device. `place` ends the sentence of a repeated one. */
export function scannedNumberProblem(
  code: string,
  entries: readonly SerialEntry[],
  registered: Rows<SerialUnit>,
  place = '',
): string | null {
  const problem = serialProblem(code)
  if (problem) return problem
  const number = normalizeSerial(code)
  const typed = entries.flatMap(({ serial, serial2 }) => [serial, serial2])
  if (typed.some((text) => normalizeSerial(text) === number)) return `الرقم ${number} مكتوب من قبل${place}.`
  return serialTaken(number, registered) ? `الرقم ${number} مسجّل من قبل.` : null
}
