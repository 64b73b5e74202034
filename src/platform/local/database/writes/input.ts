/**
 * Takes in what a caller hands over: checks it, drops fields without a value, and copies the rest.
 * The copies are frozen, so whoever tries to change a shared document is found out at once.
 */
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { checkFieldName } from '@/platform/local/database/paths'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import type { FieldPath, Fields, Value } from '@/platform/local/database/values/value'
import type { FieldEdit, FieldOperation } from './write'

/** The server's limit on maps and lists inside each other. It also ends a value that contains itself. */
const MAX_DEPTH = 20

const EARLIEST_DATE = Date.parse('0001-01-01T00:00:00.000Z')
const LATEST_DATE = Date.parse('9999-12-31T23:59:59.999Z')

/** What `increment(1)` and its kin return. Its operands are checked only when it is written. */
export class FieldInstruction {
  readonly toOperation: () => FieldOperation

  constructor(toOperation: () => FieldOperation) {
    this.toOperation = toOperation
  }
}

type Walk = {
  /** The names that lead to the value at hand. */
  readonly trail: string[]
  /** Gathers the instructions met. Absent where none may stand: inside a list, in a query. */
  readonly edits?: FieldEdit[]
  /** Gathers every innermost value as well, which is what a merge writes. */
  readonly isMerge?: boolean
}

/** A value that can hold no instruction: an item of a list, the operand of a filter. */
export function takeValue(input: unknown): Value {
  return take(input, { trail: [] }, 0) ?? null
}

export function takeList(input: readonly unknown[]): readonly Value[] {
  return takeItems(input, { trail: [] }, 0)
}

/** One field of an update. The value is absent where there was none, or only an instruction. */
export function takeField(field: FieldPath, input: unknown): { value?: Value; edits: FieldEdit[] } {
  const edits: FieldEdit[] = []
  return { value: take(input, { trail: [...field], edits }, field.length), edits }
}

export function takeDocument(input: unknown, isMerge: boolean): { data: Fields; edits: FieldEdit[] } {
  const edits: FieldEdit[] = []
  return { data: takeFields(requireMap(input), { trail: [], edits, isMerge }, 0), edits }
}

export function requireMap(input: unknown): PlainMap {
  if (!isPlainMap(input)) throw invalidArgument('The data of a write must be a plain object.')
  return input
}

function take(input: unknown, walk: Walk, depth: number): Value | undefined {
  if (input === undefined) return undefined
  if (depth > MAX_DEPTH) throw refusal(`More than ${MAX_DEPTH} levels cannot be stored`, walk)
  if (input instanceof FieldInstruction) {
    if (!walk.edits) throw refusal('An instruction such as increment() cannot stand here', walk)
    walk.edits.push({ ...input.toOperation(), field: [...walk.trail] })
    return undefined
  }

  const isPlain = isPlainMap(input)
  const value = isPlain ? takeFields(input, walk, depth) : takeLeaf(input, walk, depth)
  // An empty map has no fields to merge, so it replaces what is there.
  if (walk.isMerge && (!isPlain || Object.keys(input).length === 0)) {
    walk.edits?.push({ kind: 'put', field: [...walk.trail], value })
  }
  return value
}

function takeFields(input: PlainMap, walk: Walk, depth: number): Fields {
  const fields: Record<string, Value> = {}
  for (const name of Object.keys(input)) {
    checkFieldName(name)
    walk.trail.push(name)
    const value = take(input[name], walk, depth + 1)
    walk.trail.pop()
    if (value !== undefined) fields[name] = value
  }
  return Object.freeze(fields)
}

function takeLeaf(input: unknown, walk: Walk, depth: number): Value {
  if (typeof input === 'string' || typeof input === 'number' || typeof input === 'boolean') return input
  if (input === null || input instanceof StoredTimestamp) return input
  if (Array.isArray(input)) return takeItems(input, walk, depth)
  if (!(input instanceof Date)) throw refusal(`This ${typeof input} cannot be stored`, walk)

  const millis = input.getTime()
  if (millis >= EARLIEST_DATE && millis <= LATEST_DATE) return StoredTimestamp.fromMillis(millis)
  throw refusal('This date cannot be stored', walk)
}

function takeItems(input: readonly unknown[], { trail }: Walk, depth: number): readonly Value[] {
  const inList: Walk = { trail }
  const items: Value[] = []
  for (const item of input) {
    if (Array.isArray(item)) throw refusal('A list directly inside a list cannot be stored', inList)
    items.push(take(item, inList, depth + 1) ?? null)
  }
  return Object.freeze(items)
}

function refusal(problem: string, { trail }: Walk): Error {
  return invalidArgument(trail.length > 0 ? `${problem} (field ${trail.join('.')}).` : `${problem}.`)
}
