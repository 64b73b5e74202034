/** What all stored records share, and what their builders need. */
import { compareText } from '@/core/values/arabicText'
import type { IsoDay, IsoTime } from '@/core/values/days'
import { randomUuid } from './uuid'

export type RecordId = string

/** Left on every record that one run of an import created. */
export type ImportMark = { readonly batch: RecordId; readonly at: IsoTime; readonly file?: string }

/** Who wrote a record and when. `createdAt` comes from the operation, the rest from the write itself. */
export type Attribution = {
  readonly createdAt?: IsoTime
  readonly createdBy?: string
  readonly createdByName?: string
  readonly updatedAt?: IsoTime
  readonly updatedBy?: string
  readonly updatedByName?: string
  /** Of which `updatedAt` the lines were that followed another change last: the server keeps those of a newer edit. */
  readonly linesAsOf?: IsoTime | ''
}

export type StoredRecord = Attribution & { readonly id: RecordId; readonly imported?: ImportMark }

/** Whether that run of an import created a record. Of a run without an id there is none. */
export function isOfImport(batch: RecordId | undefined): (row: Pick<StoredRecord, 'imported'>) => boolean {
  return ({ imported }) => Boolean(batch) && imported?.batch === batch
}

/** A random UUID where the engine offers one. Fit for records, never for a code, token or link. */
export function newId(): RecordId {
  const hasSource = typeof globalThis.crypto?.getRandomValues === 'function'
  return hasSource ? randomUuid() : `${Date.now()}-${Math.random().toString(16).slice(2)}`
}

/** The record without its keys that have no value: a merge would read those as "delete". */
export function withoutAbsent<Fields extends object>(fields: Fields): Fields {
  const kept: Partial<Fields> = {}
  for (const key of Object.keys(fields) as (keyof Fields)[]) {
    if (fields[key] !== undefined) kept[key] = fields[key]
  }
  return kept as Fields
}

/** They can't be seen, and a single one turns the rest of a line round or makes two names look the same. */
const DIRECTION_MARKS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g

/** Trimmed text without direction marks, or nothing where it is blank, so that a builder leaves the field out. */
export function cleanText(text: string | null | undefined): string | undefined {
  return text?.replace(DIRECTION_MARKS, '').trim() || undefined
}

/** The same for the name of a record, which is never left out. */
export function cleanName(name: string): string {
  return cleanText(name) ?? ''
}

export type Dated = { readonly date: IsoDay; readonly createdAt?: IsoTime; readonly id: RecordId }

/** The order of documents and moves: by day, then by the time of writing, then by id. */
export function oldestFirst(a: Dated, b: Dated): number {
  return compareText(a.date, b.date) || compareText(a.createdAt, b.createdAt) || compareText(a.id, b.id)
}

/** The order of lists on screen. Records written in the same instant stay in the order of their ids. */
export function newestFirst(a: Dated, b: Dated): number {
  return compareText(b.date, a.date) || compareText(b.createdAt, a.createdAt) || compareText(a.id, b.id)
}
