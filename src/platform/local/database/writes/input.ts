/**
 * Takes in what a caller hands over: checks it, drops fields without a value, and copies the rest.
 * The copies are frozen, so whoever tries to change a shared document is found out at once.
 *
 * Most documents are written whole and hold no instruction. So one walk copies, and knows no more than
 * it must for that; a second one finds the edits, where there are any.
 */
import { isPlainMap, type PlainMap } from '@/core/values/plainMap'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { checkFieldName } from '@/platform/local/database/paths'
import type { Tally } from '@/platform/local/database/values/size'
import { StoredTimestamp } from '@/platform/local/database/values/timestamps'
import {
  type FieldPath,
  type Fields,
  fieldOf,
  isMap,
  type Value,
} from '@/platform/local/database/values/value'
import type { FieldEdit, FieldOperation } from './write'

/** The server's limit on maps and lists inside each other. It also ends a value that contains itself. */
const MAX_DEPTH = 20

const EARLIEST_DATE = Date.parse('0001-01-01T00:00:00.000Z')
const LATEST_DATE = Date.parse('9999-12-31T23:59:59.999Z')

const NO_EDITS: readonly FieldEdit[] = []

/** What `increment(1)` and its kin return. Its operands are checked only when it is written. */
export class FieldInstruction {
  readonly toOperation: () => FieldOperation

  constructor(toOperation: () => FieldOperation) {
    this.toOperation = toOperation
  }
}

type Walk = Tally & { hasInstructions: boolean }

/** For the text of a refusal: the names and list indexes that lead to the value at hand, as far as its depth. */
let trail: (string | number)[] = []

function newWalk(): Walk {
  return { hasInstructions: false, values: 0, characters: 0 }
}

/** A value that can hold no instruction: an item of a list, the operand of a filter. */
export function takeValue(input: unknown): Value {
  return take(input, newWalk(), 0, false) ?? null
}

export function takeList(input: readonly unknown[]): readonly Value[] {
  return takeValue(input) as readonly Value[]
}

/** One field of an update. The value is absent where there was none, or only an instruction. */
export function takeField(field: FieldPath, input: unknown): { value?: Value; edits: readonly FieldEdit[] } {
  const walk = newWalk()
  trail = [...field]
  const value = take(input, walk, field.length, true)
  return { value, edits: walk.hasInstructions ? editsIn(input, value, field, false) : NO_EDITS }
}

/** The tally is taken on the way, which spares nearly every document a second walk for its size. */
export function takeDocument(
  input: unknown,
  isMerge: boolean,
): { data: Fields; edits: readonly FieldEdit[]; tally: Tally } {
  const walk = newWalk()
  const data = take(requireMap(input), walk, 0, true) as Fields
  const edits = isMerge || walk.hasInstructions ? editsIn(input, data, [], isMerge) : NO_EDITS
  return { data, edits, tally: walk }
}

export function requireMap(input: unknown): PlainMap {
  if (!isPlainMap(input)) throw invalidArgument('The data of a write must be a plain object.')
  return input
}

/** One function for lists and maps: several that call each other keep the engine's compiler busy for long. */
function take(input: unknown, walk: Walk, depth: number, canEdit: boolean): Value | undefined {
  if (input === undefined) return undefined
  if (depth > MAX_DEPTH) throw refusal(`More than ${MAX_DEPTH} levels cannot be stored`, depth)

  if (Array.isArray(input)) {
    // A list that is pushed to would keep room for sixteen more items for as long as its document lives.
    const items = [...input]
    for (let index = 0; index < items.length; index++) {
      const item = items[index]
      trail[depth] = index
      if (Array.isArray(item)) throw refusal('A list directly inside a list cannot be stored', depth)
      count('', item, walk)
      items[index] = take(item, walk, depth + 1, false) ?? null
    }
    return Object.freeze(items)
  }
  if (!isPlainMap(input)) return takeLeaf(input, walk, depth, canEdit)

  // In one step: an object that grows field by field takes longer, and more room for as long as its document lives.
  const copy: Record<string, unknown> = { ...input }
  let hasGaps = false
  for (const name in copy) {
    checkFieldName(name)
    const given = copy[name]
    count(name, given, walk)
    if ((typeof given === 'string' || typeof given === 'number') && depth < MAX_DEPTH) continue

    trail[depth] = name
    const value = take(given, walk, depth + 1, canEdit)
    if (value !== given) copy[name] = value
    if (value === undefined) hasGaps = true
  }
  return Object.freeze(hasGaps ? withoutGaps(copy) : copy) as Fields
}

/** An object of its own: one that a field is deleted from is slow from then on. */
function withoutGaps(fields: PlainMap): PlainMap {
  const filled: Record<string, unknown> = {}
  for (const name in fields) if (fields[name] !== undefined) filled[name] = fields[name]
  return filled
}

function count(name: string, given: unknown, tally: Tally): void {
  tally.values++
  tally.characters += typeof given === 'string' ? name.length + given.length : name.length
}

/** An instruction leaves no value. It edits only a field that a path can name: none in a list, none in a query. */
function takeLeaf(input: unknown, walk: Walk, depth: number, canEdit: boolean): Value | undefined {
  if (isPrimitive(input) || input instanceof StoredTimestamp) return input
  if (input instanceof FieldInstruction) {
    if (!canEdit) throw refusal('An instruction such as increment() cannot stand here', depth)
    walk.hasInstructions = true
    return undefined
  }
  if (!(input instanceof Date)) throw refusal(`This ${typeof input} cannot be stored`, depth)

  const millis = input.getTime()
  if (millis >= EARLIEST_DATE && millis <= LATEST_DATE) return StoredTimestamp.fromMillis(millis)
  throw refusal('This date cannot be stored', depth)
}

function isPrimitive(input: unknown): input is string | number | boolean | null {
  return (
    typeof input === 'string' || typeof input === 'number' || typeof input === 'boolean' || input === null
  )
}

function refusal(problem: string, depth: number): Error {
  return invalidArgument(depth > 0 ? `${problem} (field ${trail.slice(0, depth).join('.')}).` : `${problem}.`)
}

/** The instructions in what was taken as `copy`. For a merge also every innermost value, which is what it writes. */
function editsIn(input: unknown, copy: Value | undefined, start: FieldPath, isMerge: boolean): FieldEdit[] {
  const edits: FieldEdit[] = []
  function visit(given: unknown, value: Value | undefined, field: FieldPath): void {
    if (given instanceof FieldInstruction) edits.push({ ...given.toOperation(), field })
    // An empty map has no fields to merge, so it replaces what is there.
    else if (isPlainMap(given) && isMap(value) && (field.length === 0 || Object.keys(given).length > 0))
      for (const name in given) visit(given[name], fieldOf(value, name), [...field, name])
    else if (isMerge && value !== undefined) edits.push({ kind: 'put', field, value })
  }
  visit(input, copy, start)
  return edits
}
