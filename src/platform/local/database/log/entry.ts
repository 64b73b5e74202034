/**
 * One entry of the log, as a line of text: the documents of one batch. It can be read by itself, so that one which
 * was damaged is the only one that is lost.
 *
 * A few documents are plain JSON, `[[path, data], …]`: with null for the data of a deleted one, and with the edits
 * as a third part for one of which only fields have changed. Many are packed (`packing.ts`) in columns of JSON.
 */
import { sumOf } from '@/core/values/numbers'
import { type DocState, stateAt } from '@/platform/local/database/documents'
import { addressOf, pathOf } from '@/platform/local/database/paths'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import { type Fields, isList, isMap, mapLeaves, type Value } from '@/platform/local/database/values/value'
import type { FieldEdit } from '@/platform/local/database/writes/write'
import { isWhole, type LoggedDoc } from './loggedDoc'
import { type Packed, pack, unpack } from './packing'
import { inPortions, MOST_CHARACTERS, MOST_DOCS } from './portions'
import { sealed, unsealed } from './sealed'

/** Fewer documents have too little in common. */
const FEWEST_PACKED_DOCS = 20

/** No field can have this name, so a map that has it stands for a value that JSON lacks. */
const BEYOND_JSON = '__value__'

/** One such character makes a text take twice the room in memory, and all the text beside it too. */
const BEYOND_ASCII = /[\x7f-\uffff]/
const escapes = new Map<string, string>()

/** Stands for the backslash of an escape until the text is JSON. It is escaped too, so no text still has it. */
const MARK = '\x7f'
const MARKS = /\x7f/g

export type Encoded = { readonly docs: readonly LoggedDoc[]; readonly line: string }

type PlainDoc = readonly [path: string, data: Fields | null, edits?: readonly FieldEdit[]]

export async function encodeEntry(docs: readonly LoggedDoc[]): Promise<string> {
  return sealed(isPackable(docs) ? packedText(pack(docs)) : plainText(docs))
}

/** One entry, or several where it would be too long, with a pause before each of them. */
export async function encodeBatch(
  docs: readonly LoggedDoc[],
  pause: () => Promise<void>,
): Promise<readonly Encoded[]> {
  await pause()
  if (isPackable(docs) && docs.length <= MOST_DOCS) {
    const packed = pack(docs)
    // Each text is there once. To measure the documents themselves would take an import much longer.
    const characters = sumOf(packed.leaves, (leaf) => (typeof leaf === 'string' ? leaf.length : 0))
    if (characters <= MOST_CHARACTERS) return [{ docs, line: await sealed(packedText(packed)) }]
  }
  const encoded: Encoded[] = []
  for (const portion of inPortions(docs)) {
    await pause()
    encoded.push({ docs: portion, line: await encodeEntry(portion) })
  }
  return encoded
}

function isPackable(docs: readonly LoggedDoc[]): docs is readonly DocState[] {
  return docs.length >= FEWEST_PACKED_DOCS && docs.every(isWhole)
}

/** Nothing for a line that was damaged. */
export async function decodeEntry(line: string): Promise<LoggedDoc[] | undefined> {
  const text = await unsealed(line)
  if (text === undefined) return undefined
  return text.includes('\t') ? packedDocs(text) : plainDocs(text)
}

function plainText(docs: readonly LoggedDoc[]): string {
  const plain = docs.map(
    (doc): PlainDoc => (isWhole(doc) ? [pathOf(doc), doc.data ?? null] : [pathOf(doc), null, doc.edits]),
  )
  return stringify(plain as unknown as Value)
}

function plainDocs(text: string): LoggedDoc[] {
  const plain = parse(text) as unknown as readonly PlainDoc[]
  return plain.map(([path, data, edits]) => {
    const address = addressOf(path)
    return edits ? { ...address, edits } : stateAt(address, data ?? undefined)
  })
}

function packedText({ leaves, shapes, layouts, steps }: Packed): string {
  return [asciiJson(leaves), asciiJson([shapes, layouts]), JSON.stringify(steps)].join('\t')
}

function packedDocs(text: string): DocState[] {
  const [leaves = '', tables = '', steps = ''] = text.split('\t')
  const [shapes, layouts]: [Packed['shapes'], Packed['layouts']] = JSON.parse(tables)
  return unpack({ leaves: parse(leaves) as readonly Value[], shapes, layouts, steps: JSON.parse(steps) })
}

/** Of lists alone: the names in a map would stay as they are. */
function asciiJson(list: readonly unknown[]): string {
  return JSON.stringify(list.map(toAscii)).replace(MARKS, '\\')
}

function toAscii(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(toAscii)
  if (typeof value !== 'string') return toJson(value as Value)
  return BEYOND_ASCII.test(value) ? escaped(value) : value
}

/** Put together anew: a text keeps its width when characters are replaced in it. */
function escaped(text: string): string {
  let ascii = ''
  for (const unit of text.split('')) {
    const known = escapes.get(unit) ?? escapeOf(unit)
    escapes.set(unit, known)
    ascii += known
  }
  return ascii
}

function escapeOf(unit: string): string {
  return BEYOND_ASCII.test(unit) ? `${MARK}u${unit.charCodeAt(0).toString(16).padStart(4, '0')}` : unit
}

function stringify(value: Value): string {
  return JSON.stringify(isJson(value) ? value : mapLeaves(value, toJson))
}

function parse(json: string): Value {
  const parsed: Value = JSON.parse(json)
  return json.includes(BEYOND_JSON) ? fromJson(parsed) : parsed
}

function isJson(value: Value): boolean {
  if (typeof value === 'number') return Number.isFinite(value) && !Object.is(value, -0)
  if (typeof value !== 'object' || value === null) return true
  if (isList(value)) return value.every(isJson)
  if (!isMap(value)) return false
  for (const name in value) if (!isJson(value[name] as Value)) return false
  return true
}

function toJson(leaf: Value): Value {
  if (typeof leaf === 'number') {
    if (Object.is(leaf, -0)) return { [BEYOND_JSON]: '-0' }
    return Number.isFinite(leaf) ? leaf : { [BEYOND_JSON]: String(leaf) }
  }
  return leaf instanceof StoredTimestamp ? { [BEYOND_JSON]: [leaf.seconds, leaf.nanoseconds] } : leaf
}

/** Changes what it is given, which has just been parsed: one date must not cost a copy of its whole entry. */
function fromJson(value: Value): Value {
  if (typeof value !== 'object' || value === null) return value
  const parts = value as Record<string, Value>
  const special = parts[BEYOND_JSON]
  if (isList(special)) return new StoredTimestamp(Number(special[0]), Number(special[1]))
  if (special !== undefined) return Number(special)
  for (const name of Object.keys(parts)) parts[name] = fromJson(parts[name] as Value)
  return value
}
