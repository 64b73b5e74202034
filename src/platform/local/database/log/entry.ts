/**
 * One entry of the log, as a line of text: eight hexadecimal digits of checksum, a mark, and the
 * documents of one batch. Each checksum starts from the one before it, so an entry that is missing
 * or out of place shows as surely as one that is cut or altered.
 *
 * A few documents follow the mark as plain JSON, `[[path, data], …]`, with null for the data of a deleted one.
 * Many are packed (`packing.ts`) in columns of their own: the ids and the tables as JSON, and the steps.
 */
import { type DocState, stateAt } from '@/platform/local/database/documents'
import { addressOf, pathOf } from '@/platform/local/database/paths'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import { type Fields, isList, isMap, mapLeaves, type Value } from '@/platform/local/database/values/value'
import type { LogLine } from './logHome'
import { pack, type Tables, unpack } from './packing'

export type Entry = {
  /** The first entry of a log that was written afresh: nothing before it counts. */
  readonly isFreshStart: boolean
  readonly docs: readonly DocState[]
}

const CHECKSUM_DIGITS = 8
/** `toString(16)` is slow for large numbers, and a log can have an entry for every document. */
const DIGITS_OF_BYTE = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))
/** An even number. A short function that is called often becomes fast sooner than one long loop. */
const CHARACTERS_PER_CALL = 128
const FRESH_START = '!'
const CONTINUED = '+'

/** Fewer documents have too little in common. */
const FEWEST_PACKED_DOCS = 20

/** No field can have this name, so a map that has it stands for a value that JSON lacks. */
const BEYOND_JSON = '__value__'

export function encodeEntry(
  { isFreshStart, docs }: Entry,
  previous: number,
): { line: LogLine; checksum: number } {
  const mark = isFreshStart ? FRESH_START : CONTINUED
  const body = docs.length < FEWEST_PACKED_DOCS ? plainLine(mark, docs) : packedLine(mark, docs)
  const checksum = checksumOf(body, 0, isFreshStart ? 0 : previous)
  return { line: [inDigits(checksum) + body[0], ...body.slice(1)], checksum }
}

/** Nothing for an entry that is not what was written after `previous`. */
export function decodeEntry(line: LogLine, previous: number): (Entry & { checksum: number }) | undefined {
  const first = line[0] ?? ''
  const isFreshStart = first[CHECKSUM_DIGITS] === FRESH_START
  const checksum = checksumOf(line, CHECKSUM_DIGITS, isFreshStart ? 0 : previous)
  if (!first.startsWith(inDigits(checksum)) || !line.at(-1)?.endsWith('\n')) return undefined

  const docs = line.length === 1 ? plainDocs(first.slice(CHECKSUM_DIGITS + 1)) : packedDocs(line)
  return { isFreshStart, docs, checksum }
}

function plainLine(mark: string, docs: readonly DocState[]): LogLine {
  const json = stringify(docs.map((state) => [pathOf(state), state.data ?? null]))
  // Joined, not added up: the checksum reads a text that is in one piece several times as fast.
  return [[mark, json, '\n'].join('')]
}

function plainDocs(json: string): DocState[] {
  const pairs = parse(json) as readonly (readonly [path: string, data: Fields | null])[]
  return pairs.map((pair) => stateAt(addressOf(pair[0]), pair[1] ?? undefined))
}

function packedLine(mark: string, docs: readonly DocState[]): LogLine {
  const { ids, tables, steps } = pack(docs)
  return [mark, JSON.stringify(ids), stringify(tables), steps, '\n']
}

function packedDocs([, ids = '', tables = '', steps = '']: LogLine): DocState[] {
  return unpack({ ids: JSON.parse(ids), tables: parse(tables) as Tables, steps })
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

function inDigits(checksum: number): string {
  let digits = ''
  for (let shift = 24; shift >= 0; shift -= 8) digits += DIGITS_OF_BYTE[(checksum >>> shift) & 0xff]
  return digits
}

/** Leaves out the line's first `skipped` characters. */
function checksumOf(line: LogLine, skipped: number, seed: number): number {
  return line.reduce((sum, column, index) => sumOfColumn(column, index === 0 ? skipped : 0, sum), seed)
}

/**
 * Takes two characters at a step, since the whole log passes through here at every start.
 * Every step can be undone, so damage within one step always shows.
 */
function sumOfColumn(text: string, from: number, seed: number): number {
  let sum = seed ^ (text.length - from)
  for (let start = from; start < text.length; start += CHARACTERS_PER_CALL) {
    sum = mixed(sum, text, start, Math.min(start + CHARACTERS_PER_CALL, text.length))
  }
  return sum >>> 0
}

function mixed(seed: number, text: string, start: number, end: number): number {
  let sum = seed
  for (let index = start; index < end; index += 2) {
    sum ^= text.charCodeAt(index)
    if (index + 1 < end) sum ^= text.charCodeAt(index + 1) << 16
    sum = Math.imul(sum, 0x9e3779b1)
    sum ^= sum >>> 15
  }
  return sum
}
