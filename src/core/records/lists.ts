/**
 * Lists of records as the store hands them over: never changed in place, absent while loading.
 * A list that did not change keeps its identity, so what is worked out from it is kept by that identity.
 */
import type { RecordId } from './record'

/** One collection. Rules read an absent list as empty unless they say otherwise. */
export type Rows<Row> = readonly Row[] | undefined

/** The one empty list, so that "none" has an identity too. */
export const NO_ROWS: readonly never[] = Object.freeze([])

/** Runs `build` once for each list, and forgets the result with the list. */
export function perList<Row, Result>(build: (rows: readonly Row[]) => Result): (rows: Rows<Row>) => Result {
  const results = new WeakMap<readonly Row[], Result>()
  return (rows = NO_ROWS) => {
    if (!results.has(rows)) results.set(rows, build(rows))
    return results.get(rows) as Result
  }
}

/** Runs `build` once for each record. A record outlives the lists that hold it, and so does the result. */
export function perRecord<Row extends object, Result>(build: (row: Row) => Result): (row: Row) => Result {
  const results = new WeakMap<Row, Result>()
  return (row) => {
    const known = results.get(row)
    if (known !== undefined || results.has(row)) return known as Result
    const result = build(row)
    results.set(row, result)
    return result
  }
}

/** Runs `compute` again only when one of its arguments is another than last time. */
export function rememberLast<Inputs extends readonly unknown[], Result>(
  compute: (...inputs: Inputs) => Result,
): (...inputs: Inputs) => Result {
  let last: { inputs: Inputs; result: Result } | undefined
  return (...inputs) => {
    const isSame =
      last?.inputs.length === inputs.length && last.inputs.every((input, at) => input === inputs[at])
    if (!last || !isSame) last = { inputs, result: compute(...inputs) }
    return last.result
  }
}

const idIndexOf = perList((rows: readonly { readonly id: RecordId }[]) => {
  const index = new Map<RecordId, unknown>()
  for (const row of rows) index.set(row.id, row)
  return index
})

/** The records of a list by their ids; built once for each list. */
export function byId<Row extends { readonly id: RecordId }>(rows: Rows<Row>): ReadonlyMap<RecordId, Row> {
  return idIndexOf(rows) as Map<RecordId, Row>
}

/** Groups rows in their given order. A row without a key is in no group. */
export function groupBy<Row, Key>(
  rows: Iterable<Row> | undefined,
  keyOf: (row: Row) => Key | undefined,
): Map<Key, Row[]> {
  const groups = new Map<Key, Row[]>()
  for (const row of rows ?? NO_ROWS) {
    const key = keyOf(row)
    if (key === undefined) continue
    const group = groups.get(key)
    if (group) group.push(row)
    else groups.set(key, [row])
  }
  return groups
}

/** Adds to the running sum that is kept under a key. */
export function addTo<Key>(sums: Map<Key, number>, key: Key, amount: number): void {
  sums.set(key, (sums.get(key) ?? 0) + amount)
}

/** A copy of the set with the member taken out if it was there, and put in if it was not. */
export function toggled<Member>(members: ReadonlySet<Member>, member: Member): ReadonlySet<Member> {
  const after = new Set(members)
  if (!after.delete(member)) after.add(member)
  return after
}
