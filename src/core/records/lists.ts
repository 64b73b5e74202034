/**
 * Lists of records as the store hands them over: never changed in place, absent while loading.
 * A list that did not change keeps its identity, so what is worked out from it is kept by that identity.
 */
import { compareText } from '@/core/values/arabicText'
import { type Changes, changesSince, noteChanges, type Version, versionOf } from './changes'
import type { RecordId } from './record'
import { RecordIndex } from './recordIndex'
import { mendSorted, type Order } from './sorted'

type Identified = { readonly id: RecordId }

/** A `Map` is one, too. */
export type ById<Row> = Pick<ReadonlyMap<RecordId, Row>, 'get' | 'has'>

/** One collection. Rules read an absent list as empty unless they say otherwise. */
export type Rows<Row> = readonly Row[] | undefined

/** The one empty list, so that "none" has an identity too. */
export const NO_ROWS: readonly never[] = Object.freeze([])

const inOrderOfIds = (a: Partial<Identified>, b: Partial<Identified>) => compareText(a.id, b.id)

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

/**
 * A figure that is kept: built once, and from then on mended by what changes in the list. To its readers it is a plain
 * function of a list. `mend` may change the state in place, so read what it gives at once, and keep no map for later.
 */
export function kept<Row, State>(
  build: (rows: readonly Row[]) => State,
  mend: (state: State, changes: Changes<Row>, rows: readonly Row[]) => State,
): (rows: Rows<Row>) => State {
  const latest = new WeakMap<object, { readonly version: Version; readonly state: State }>()
  return (rows = NO_ROWS) => {
    const version = versionOf(rows)
    const last = latest.get(version.history)
    if (last?.version === version) return last.state
    const changes = last && changesSince<Row>(last.version, version)
    const state = last && changes ? mend(last.state, changes, rows) : build(rows)
    latest.set(version.history, { version, state })
    return state
  }
}

/**
 * The records under each key; one without a key is in no group. A group stands in the order of the ids, as the store's
 * lists do, or in the one that is given. While nothing in it changes it stays the same list, so that `perList` keeps
 * what is worked out from it. Where something does, a figure that is `kept` of the group is mended.
 *
 *     const paymentsOfInvoice = groupedBy(({ invoiceId }: Payment) => invoiceId)
 *     const his = paymentsOfInvoice(books.payments).get(invoice.id)
 */
export function groupedBy<Row extends object, Key>(
  keyOf: (row: Row) => Key | undefined,
  order?: Order<Row>,
): (rows: Rows<Row>) => ReadonlyMap<Key, readonly Row[]> {
  function build(rows: readonly Row[]): Map<Key, readonly Row[]> {
    const groups = groupBy(rows, keyOf)
    if (order) for (const group of groups.values()) group.sort(order)
    return groups
  }

  return kept(build, (groups, { gone, come }) => {
    for (const row of gone) changeGroup(groups, keyOf(row), { gone: [row], come: NO_ROWS }, order)
    for (const row of come) changeGroup(groups, keyOf(row), { gone: NO_ROWS, come: [row] }, order)
    return groups
  })
}

/** The same for a record that stands under several keys, each once. */
export function groupedByEach<Row extends object, Key>(
  keysOf: (row: Row) => readonly Key[] | undefined,
  order?: Order<Row>,
): (rows: Rows<Row>) => ReadonlyMap<Key, readonly Row[]> {
  function build(rows: readonly Row[]): Map<Key, readonly Row[]> {
    const groups = new Map<Key, Row[]>()
    for (const row of rows) {
      for (const key of keysOf(row) ?? NO_ROWS) {
        const group = groups.get(key)
        if (!group) groups.set(key, [row])
        else if (group.at(-1) !== row) group.push(row)
      }
    }
    if (order) for (const group of groups.values()) group.sort(order)
    return groups
  }

  return kept(build, (groups, { gone, come }) => {
    for (const row of gone)
      for (const key of new Set(keysOf(row))) changeGroup(groups, key, { gone: [row], come: NO_ROWS }, order)
    for (const row of come)
      for (const key of new Set(keysOf(row))) changeGroup(groups, key, { gone: NO_ROWS, come: [row] }, order)
    return groups
  })
}

function changeGroup<Row extends object, Key>(
  groups: Map<Key, readonly Row[]>,
  key: Key | undefined,
  changes: Changes<Row>,
  order: Order<Row> = inOrderOfIds,
): void {
  if (key === undefined) return
  const before = groups.get(key) ?? NO_ROWS
  const group = mendSorted(before, changes, order)
  noteChanges(before, group, changes)
  if (group.length > 0) groups.set(key, group)
  else groups.delete(key)
}

/** The sum under each key: `summedBy(({ invoiceId }: Payment) => invoiceId, ({ amount }) => amount)`. */
export function summedBy<Row, Key>(
  keyOf: (row: Row) => Key | undefined,
  amountOf: (row: Row) => number,
): (rows: Rows<Row>) => ReadonlyMap<Key, number> {
  function add(sums: Map<Key, number>, rows: readonly Row[], sign: 1 | -1): Map<Key, number> {
    for (const row of rows) {
      const key = keyOf(row)
      if (key !== undefined) addTo(sums, key, sign * amountOf(row))
    }
    return sums
  }
  return kept(
    (rows) => add(new Map(), rows, 1),
    (sums, { gone, come }) => add(add(sums, gone, -1), come, 1),
  )
}

const indexOf = kept<Identified, RecordIndex<Identified>>(RecordIndex.of, (index, changes, rows) =>
  index.after(changes, rows),
)

/** The records of a list by their ids. */
export function byId<Row extends Identified>(rows: Rows<Row>): ById<Row> {
  return indexOf(rows) as unknown as ById<Row>
}

/** Those of the records that there are, each once, in the order of the ids. */
export function recordsWith<Row extends Identified>(ids: readonly RecordId[], rows: Rows<Row>): Row[] {
  const index = byId(rows)
  return [...new Set(ids)].flatMap((id) => index.get(id) ?? [])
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

/** Each with its like among the others, the most alike first, and none twice. Without a likeness two are never a pair. */
export function pairedByLikeness<One, Other>(
  ones: readonly One[],
  others: readonly Other[],
  likeness: (one: One, other: Other) => number | undefined,
): ReadonlyMap<One, Other> {
  const pairs = ones.flatMap((one) =>
    others.flatMap((other) => {
      const alike = likeness(one, other)
      return alike === undefined ? NO_ROWS : { one, other, alike }
    }),
  )
  const paired = new Map<One, Other>()
  const taken = new Set<Other>()
  for (const { one, other } of pairs.sort((a, b) => b.alike - a.alike)) {
    if (paired.has(one) || taken.has(other)) continue
    paired.set(one, other)
    taken.add(other)
  }
  return paired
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
