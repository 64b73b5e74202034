/**
 * One entry of the log, as a line of text: eight hexadecimal digits of checksum, a mark, and the
 * documents of one batch as JSON. Each checksum starts from the one before it, so an entry that is
 * missing or out of place shows as surely as one that is cut or altered.
 */
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import { type Fields, isList, isMap, mapLeaves, type Value } from '@/platform/local/database/values/value'

/** A document as a batch left it; null where it was deleted. */
export type LoggedDoc = readonly [path: string, data: Fields | null]

export type Entry = {
  /** The first entry of a log that was written afresh: nothing before it counts. */
  readonly isFreshStart: boolean
  readonly docs: readonly LoggedDoc[]
}

const CHECKSUM_DIGITS = 8
/** `toString(16)` is slow for large numbers, and a log can have an entry for every document. */
const DIGITS_OF_BYTE = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'))
const FRESH_START = '!'
const CONTINUED = '+'

/** No field can have this name, so a map that has it stands for a value that JSON lacks. */
const BEYOND_JSON = '__value__'

export function encodeEntry(
  { isFreshStart, docs }: Entry,
  previous: number,
): { text: string; checksum: number } {
  const body = `${isFreshStart ? FRESH_START : CONTINUED}${JSON.stringify(isJson(docs) ? docs : mapLeaves(docs, toJson))}\n`
  const checksum = checksumOf(body, 0, isFreshStart ? 0 : previous)
  return { text: inDigits(checksum) + body, checksum }
}

/** Nothing for an entry that is not what was written after `previous`. */
export function decodeEntry(text: string, previous: number): (Entry & { checksum: number }) | undefined {
  const isFreshStart = text[CHECKSUM_DIGITS] === FRESH_START
  const checksum = checksumOf(text, CHECKSUM_DIGITS, isFreshStart ? 0 : previous)
  if (!text.startsWith(inDigits(checksum)) || !text.endsWith('\n')) return undefined

  const parsed: Value = JSON.parse(text.slice(CHECKSUM_DIGITS + 1))
  const docs = (text.includes(BEYOND_JSON) ? fromJson(parsed) : parsed) as readonly LoggedDoc[]
  return { isFreshStart, docs, checksum }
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

/**
 * Takes two characters at a step, since the whole log passes through here at every start.
 * Every step can be undone, so damage within one step always shows.
 */
function checksumOf(text: string, from: number, seed: number): number {
  const last = text.length - 1
  let sum = seed ^ (text.length - from)
  for (let index = from; index <= last; index += 2) {
    const pair = text.charCodeAt(index) | (index < last ? text.charCodeAt(index + 1) << 16 : 0)
    sum = Math.imul(sum ^ pair, 0x9e3779b1)
    sum ^= sum >>> 15
  }
  return sum >>> 0
}
