/** The rows in which the numbers of received devices are typed, and what a receipt takes of them. */
import type { UnitEntry } from '@/books/stock/serialUnits'
import { newId } from '@/core/records/record'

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

/** Without the rows that have no first number. */
export function filledEntries(entries: readonly SerialEntry[]): UnitEntry[] {
  return entries.filter(isFilled).map(({ serial, serial2, note }) => ({
    serial,
    ...(serial2.trim() && { serial2 }),
    ...(note.trim() && { note: note.trim() }),
  }))
}
