/** The real server's limit on one document. Its client would take a larger one offline, and lose it later. */
import { invalidArgument } from '@/platform/local/database/databaseError'
import type { Address } from '@/platform/local/database/paths'
import { type Fields, isList, isMap, type Value } from './value'

const MAX_DOCUMENT_BYTES = 1024 * 1024

/** What the server adds for the document's name and its own bookkeeping. */
const OVERHEAD_BYTES = 48

export function utf8Length(text: string): number {
  return new TextEncoder().encode(text).length
}

/** A document's values at every level, and the characters of all its names and texts. */
export type Tally = { values: number; characters: number }

/** No character takes more than three bytes, and no value more than nine besides its characters. */
export function surelyFits({ collection, id }: Address, { values, characters }: Tally): boolean {
  return (
    OVERHEAD_BYTES + 3 * (collection.length + 1 + id.length + characters) + 9 * values <= MAX_DOCUMENT_BYTES
  )
}

export function checkDocumentSize(path: string, fields: Fields): void {
  // Nearly every document fits even at the worst guess, and is spared the encoding.
  if (fits(path, fields, mostBytesOf) || fits(path, fields, utf8Length)) return
  throw invalidArgument(`The document ${path} is larger than 1 MiB.`)
}

function fits(path: string, fields: Fields, bytesOf: (text: string) => number): boolean {
  return OVERHEAD_BYTES + bytesOf(path) + sizeOf(fields, bytesOf) <= MAX_DOCUMENT_BYTES
}

function mostBytesOf(text: string): number {
  return text.length * 3
}

function sizeOf(value: Value, bytesOf: (text: string) => number): number {
  if (typeof value === 'string') return bytesOf(value) + 1
  if (value === null || typeof value === 'boolean') return 1
  if (isList(value)) return value.reduce<number>((size, item) => size + sizeOf(item, bytesOf), 0)
  if (!isMap(value)) return 8

  let size = 0
  for (const name in value) size += bytesOf(name) + 1 + sizeOf(value[name] as Value, bytesOf)
  return size
}

/** The characters of its texts, which are nearly all that takes room. */
export function textLengthOf(value: Value): number {
  if (typeof value === 'string') return value.length
  if (typeof value !== 'object') return 0
  let length = 0
  if (isList(value)) {
    for (let index = 0; index < value.length; index++) length += textLengthOf(value[index] as Value)
    return length
  }
  // Whatever is no map has no texts either, and to find out what it is would take longer.
  const fields = value as Fields
  for (const name in fields) length += textLengthOf(fields[name] as Value)
  return length
}
