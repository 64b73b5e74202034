/**
 * Takes in what a caller hands over: checks it, drops fields without a value, and copies the rest.
 * The copies are frozen, so whoever tries to change a shared document is found out at once.
 */
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { checkFieldName } from '@/platform/local/database/paths'
import type { Tally } from '@/platform/local/database/values/size'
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

type Walk = Tally & {
  /** The names and list indexes that lead to the value at hand, as far as its depth. */
  readonly trail: (string | number)[]
  /** Gathers the instructions met. */
  readonly edits: FieldEdit[]
  /** Gathers every innermost value as well, which is what a merge writes. */
  readonly isMerge: boolean
  /** Only a field that a path can name is edited: none inside a list, none in a query. */
  canEdit: boolean
}

function newWalk(trail: string[], isMerge: boolean, canEdit: boolean): Walk {
  return { trail, edits: [], isMerge, canEdit, values: 0, characters: 0 }
}

/** A value that can hold no instruction: an item of a list, the operand of a filter. */
export function takeValue(input: unknown): Value {
  return take(input, newWalk([], false, false), 0) ?? null
}

export function takeList(input: readonly unknown[]): readonly Value[] {
  return takeItems(input, newWalk([], false, false), 0)
}

/** One field of an update. The value is absent where there was none, or only an instruction. */
export function takeField(field: FieldPath, input: unknown): { value?: Value; edits: FieldEdit[] } {
  const walk = newWalk([...field], false, true)
  return { value: take(input, walk, field.length), edits: walk.edits }
}

/** The tally is taken on the way, which spares nearly every document a second walk for its size. */
export function takeDocument(
  input: unknown,
  isMerge: boolean,
): { data: Fields; edits: FieldEdit[]; tally: Tally } {
  // With room for the depth of most documents: a list that has to grow takes much more.
  const walk = newWalk(['', '', ''], isMerge, true)
  return { data: takeFields(requireMap(input), walk, 0), edits: walk.edits, tally: walk }
}

export function requireMap(input: unknown): PlainMap {
  if (!isPlainMap(input)) throw invalidArgument('The data of a write must be a plain object.')
  return input
}

function take(input: unknown, walk: Walk, depth: number): Value | undefined {
  if (input === undefined) return undefined
  if (depth > MAX_DEPTH) throw refusal(`More than ${MAX_DEPTH} levels cannot be stored`, walk, depth)
  if (input instanceof FieldInstruction) {
    if (!walk.canEdit) throw refusal('An instruction such as increment() cannot stand here', walk, depth)
    walk.edits.push({ ...input.toOperation(), field: trailTo(walk, depth) })
    return undefined
  }

  const isPlain = isPlainMap(input)
  const value = isPlain ? takeFields(input, walk, depth) : takeLeaf(input, walk, depth)
  // An empty map has no fields to merge, so it replaces what is there.
  if (walk.isMerge && walk.canEdit && (!isPlain || Object.keys(input).length === 0)) {
    walk.edits.push({ kind: 'put', field: trailTo(walk, depth), value })
  }
  return value
}

function takeFields(input: PlainMap, walk: Walk, depth: number): Fields {
  const fields: Record<string, Value> = {}
  const keepsPrimitivesAsGiven = !walk.isMerge && depth < MAX_DEPTH
  for (const name in input) {
    checkFieldName(name)
    const given = input[name]
    walk.characters += name.length
    count(given, walk)
    if (keepsPrimitivesAsGiven && isPrimitive(given)) {
      fields[name] = given
      continue
    }

    walk.trail[depth] = name
    const value = take(given, walk, depth + 1)
    if (value !== undefined) fields[name] = value
  }
  return Object.freeze(fields)
}

function takeLeaf(input: unknown, walk: Walk, depth: number): Value {
  if (Array.isArray(input)) return takeItems(input, walk, depth)
  if (isPrimitive(input) || input instanceof StoredTimestamp) return input
  if (!(input instanceof Date)) throw refusal(`This ${typeof input} cannot be stored`, walk, depth)

  const millis = input.getTime()
  if (millis >= EARLIEST_DATE && millis <= LATEST_DATE) return StoredTimestamp.fromMillis(millis)
  throw refusal('This date cannot be stored', walk, depth)
}

function takeItems(input: readonly unknown[], walk: Walk, depth: number): readonly Value[] {
  const { canEdit } = walk
  walk.canEdit = false
  // A list that is pushed to would keep room for sixteen more items for as long as its document lives.
  const items = [...input]
  for (let index = 0; index < items.length; index++) {
    const item = items[index]
    walk.trail[depth] = index
    if (Array.isArray(item)) throw refusal('A list directly inside a list cannot be stored', walk, depth)
    count(item, walk)
    items[index] = take(item, walk, depth + 1) ?? null
  }
  walk.canEdit = canEdit
  return Object.freeze(items as Value[])
}

function isPrimitive(input: unknown): input is string | number | boolean | null {
  return (
    typeof input === 'string' || typeof input === 'number' || typeof input === 'boolean' || input === null
  )
}

function count(input: unknown, tally: Tally): void {
  tally.values++
  if (typeof input === 'string') tally.characters += input.length
}

function trailTo({ trail }: Walk, depth: number): FieldPath {
  return trail.slice(0, depth).map(String)
}

function refusal(problem: string, walk: Walk, depth: number): Error {
  return invalidArgument(depth > 0 ? `${problem} (field ${trailTo(walk, depth).join('.')}).` : `${problem}.`)
}
