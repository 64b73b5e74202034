/** Turns the arguments of `set` and `update` into a write, or throws before anything is stored. */
import type { SetOptions } from '@/platform/database/types'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { type Address, parseFieldPath, pathOf } from '@/platform/local/database/paths'
import { checkDocumentSize, surelyFits } from '@/platform/local/database/values/size'
import { type FieldPath, type Fields, fieldAt, type Value } from '@/platform/local/database/values/value'
import { requireMap, takeDocument, takeField } from './input'
import type { FieldEdit, Write } from './write'

const REPLACE: SetOptions = {}

export function parseSet(address: Address, input: object, options: SetOptions = REPLACE): Write {
  const { collection, id } = address
  // The mere presence of `mergeFields` makes it a merge, whatever `merge` says.
  const isMerge = 'mergeFields' in options || options.merge === true
  const { data, edits, tally } = takeDocument(input, isMerge)
  // The tally gives a cheap upper bound; the document is walked again for its size only when that
  // bound exceeds the limit.
  if (!surelyFits(address, tally)) checkDocumentSize(pathOf(address), data)

  if ('mergeFields' in options) {
    const named = options.mergeFields.map(parseFieldPath)
    return { kind: 'merge', collection, id, edits: editsOfNamedFields(named, data, edits) }
  }
  if (isMerge) return { kind: 'merge', collection, id, edits }
  // Merges have returned by now, so this concerns only a plain set.
  if (edits.some(isDeletion)) throw invalidArgument('deleteField() needs a merge or an update.')
  return { kind: 'set', collection, id, data, edits }
}

/** Each named field is replaced whole, and then the instructions inside it are carried out. */
function editsOfNamedFields(
  named: readonly FieldPath[],
  data: Fields,
  edits: readonly FieldEdit[],
): FieldEdit[] {
  const replacements = named.flatMap((field): FieldEdit[] => {
    // Looks in the edits, not in `data`, because a field that holds just `increment(1)` leaves no
    // value there.
    if (!edits.some((edit) => startsWith(edit.field, field))) {
      throw invalidArgument(`"${field.join('.')}" is among the fields to merge, but not in the data.`)
    }
    const value = fieldAt(data, field)
    return value === undefined ? [] : [{ kind: 'put', field, value }]
  })
  // The merge's own puts are dropped, as the replacements cover them: naming `m` for { m: { x: 1,
  // y: 2 } } gives one put of `m`, not two for `m.x` and `m.y`.
  const instructions = edits.filter(
    (edit) => edit.kind !== 'put' && named.some((field) => startsWith(edit.field, field)),
  )
  // Edits are applied in order, so a put that came after an instruction inside the same field
  // would wipe out its result.
  return [...replacements, ...instructions]
}

export function parseUpdate(address: Address, input: object): Write {
  const { collection, id } = address
  const values: Record<string, Value> = {}
  const replacements: FieldEdit[] = []
  const instructions: FieldEdit[] = []
  for (const [dotted, given] of Object.entries(requireMap(input))) {
    const field = parseFieldPath(dotted)
    const { value, edits } = takeField(field, given)
    // Must precede the `continue`: a bare instruction has edits but no value.
    instructions.push(...edits)
    if (value === undefined) continue
    // Reached only when the field also has a value: { m: { x: deleteField() } } throws, while {
    // 'm.x': deleteField() } has already gone on to the next field.
    if (edits.some(isDeletion)) throw invalidArgument(`deleteField() inside "${dotted}" needs its own path.`)
    values[dotted] = value
    replacements.push({ kind: 'put', field, value })
  }
  checkDocumentSize(pathOf(address), values)
  return { kind: 'update', collection, id, edits: [...replacements, ...instructions] }
}

function isDeletion(edit: FieldEdit): boolean {
  return edit.kind === 'delete'
}

/**
 * Compares whole names, so `m` leads to `m.x` and to itself, but not to `mx`.
 */
function startsWith(path: FieldPath, prefix: FieldPath): boolean {
  return prefix.every((name, index) => path[index] === name)
}
