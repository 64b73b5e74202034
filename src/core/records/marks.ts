/** The marks by which imported records are known again. */

import { type IsoTime, isoTime } from '@/core/values/days'
import { type ImportMark, newId } from './record'

const FILE_NAME_MAX = 120

/** Opens the notes of every invoice that an import wrote. */
export const IMPORTED_PREFIX = '[استيراد #'

/** One mark for all that a run creates, so that the run can be listed and taken back. */
export function newImportMark(label?: string | null, at: IsoTime = isoTime()): ImportMark {
  const file = label?.trim().slice(0, FILE_NAME_MAX)
  return file ? { batch: newId(), at, file } : { batch: newId(), at }
}

/** `ref` is the invoice's number in the sheet. The sheet's own notes follow the space at the end. */
export function invoiceImportMarker(ref: string): string {
  return `${IMPORTED_PREFIX}${ref}] `
}
