/**
 * A list that is worked out from several collections, and kept: after a change only those of its rows are worked out
 * again in which a changed record has a part. The rule itself is a plain function of `core`, which knows nothing of this.
 *
 *     const latePayers = keptRows<Pick<ViewBooks, 'invoices' | 'customers' | 'today'>, RecordId, LatePayer>({
 *       rule: ({ invoices, customers, today }) => latePayersAmong(invoices, customers, today),
 *       touched: { invoices: ({ customerId }) => [customerId], customers: ({ id }) => [id] },
 *       only: (books, ids) => ({ ...books, customers: recordsWith(ids, books.customers) }),
 *       keyOf: ({ customerId }) => customerId,
 *       order: longestFirst,
 *     })
 *
 * `views/numberClashes` is a short one, complete. A figure of a single collection needs less: see `groupedBy` and
 * `summedBy` in `core/records/lists`. Give only what the rule reads, not the books: a view would depend on all of them.
 */
import { type Changes, changesBetween, noteChanges } from '@/core/records/changes'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { mendSorted, type Order } from '@/core/records/sorted'
import { whenBooksClose } from '@/store/views/forgetting'
import { isAlike } from '@/store/views/likeness'

type RecordIn<List> = NonNullable<List> extends readonly (infer Row)[] ? Row : never

type KeptRule<Inputs, Key, Row> = {
  /** Gives all rows; from inputs that were cut down by `only`, some of them. */
  readonly rule: (inputs: Inputs) => readonly Row[]
  /** The keys of the rows in which a record has a part. A change in any other input that the rule reads renews all rows. */
  readonly touched: {
    readonly [Name in keyof Inputs]?: (
      record: RecordIn<Inputs[Name]>,
      inputs: Inputs,
    ) => Iterable<Key | undefined>
  }
  /** Cuts the inputs down to the records that the rows under these keys are made of. Some more do no harm. */
  readonly only: (inputs: Inputs, keys: readonly Key[]) => Inputs
  readonly keyOf: (row: Row, inputs: Inputs) => Key
  readonly order: Order<Row>
}

type Kept<Inputs, Key, Row> = {
  readonly inputs: Inputs
  readonly rows: readonly Row[]
  readonly byKey: Map<Key, readonly Row[]>
}

/** A row, the lists in it, and what stands in those. */
const COMPARED_DEPTH = 3

export function keptRows<Inputs extends object, Key, Row>({
  rule,
  touched,
  only,
  keyOf,
  order,
}: KeptRule<Inputs, Key, Row>): (inputs: Inputs) => readonly Row[] {
  /** What the rule has ever asked for. The other inputs may change as they like. */
  const read = new Set<keyof Inputs>()
  let last: Kept<Inputs, Key, Row> | undefined
  whenBooksClose(() => {
    last = undefined
  })

  function rowsFrom(inputs: Inputs): readonly Row[] {
    const get = (source: Inputs, name: string) => {
      read.add(name as keyof Inputs)
      return source[name as keyof Inputs]
    }
    return rule(new Proxy(inputs, { get }))
  }

  function build(inputs: Inputs): Kept<Inputs, Key, Row> {
    const fresh = [...rowsFrom(inputs)].sort(order)
    const { rows, changes } = differenceFrom(last?.rows ?? NO_ROWS, fresh, order)
    if (last) noteChanges(last.rows, rows, changes)
    return { inputs, rows, byKey: groupBy(rows, (row) => keyOf(row, inputs)) }
  }

  /** Nothing where all rows have to be worked out again. */
  function touchedKeys(before: Inputs, after: Inputs): readonly Key[] | undefined {
    const keys = new Set<Key | undefined>()
    for (const name of read) {
      const [from, to] = [before[name], after[name]]
      if (from === to) continue
      const keysOf = touched[name]
      const changes = keysOf && Array.isArray(from) && Array.isArray(to) && changesBetween(from, to)
      if (!keysOf || !changes) return undefined
      for (const record of [...changes.gone, ...changes.come])
        for (const key of keysOf(record, after)) keys.add(key)
    }
    keys.delete(undefined)
    return [...keys] as Key[]
  }

  function mend({ rows, byKey }: Kept<Inputs, Key, Row>, inputs: Inputs, keys: readonly Key[]) {
    if (keys.length === 0) return { inputs, rows, byKey }
    const isTouched = new Set(keys)
    const come = rowsFrom(only(inputs, keys)).filter((row) => isTouched.has(keyOf(row, inputs)))
    const changes = withoutCommon({ gone: keys.flatMap((key) => byKey.get(key) ?? NO_ROWS), come })
    for (const key of keys) byKey.delete(key)
    for (const [key, ofKey] of groupBy(come, (row) => keyOf(row, inputs))) byKey.set(key, ofKey)
    if (changes.gone.length + changes.come.length === 0) return { inputs, rows, byKey }
    const mended = mendSorted(rows, changes, order)
    noteChanges(rows, mended, changes)
    return { inputs, rows: mended, byKey }
  }

  return (inputs) => {
    const keys = last && touchedKeys(last.inputs, inputs)
    last = last && keys ? mend(last, inputs, keys) : build(inputs)
    return last.rows
  }
}

/** A row that was worked out again and is the same object has not changed. */
function withoutCommon<Row>({ gone, come }: Changes<Row>): Changes<Row> {
  const [before, after] = [new Set(gone), new Set(come)]
  return { gone: gone.filter((row) => !after.has(row)), come: come.filter((row) => !before.has(row)) }
}

/**
 * Both lists are in the order. A row that says what the one in its place said stays the object that it was, and so does
 * a list of such rows.
 */
function differenceFrom<Row>(before: readonly Row[], after: readonly Row[], order: Order<Row>) {
  const changes: { readonly gone: Row[]; readonly come: Row[] } = { gone: [], come: [] }
  let at = 0
  const rows = after.map((row) => {
    for (; at < before.length && order(before[at] as Row, row) < 0; at++) changes.gone.push(before[at] as Row)
    const old = before[at]
    const isInItsPlace = old !== undefined && order(old, row) === 0
    if (isInItsPlace) at++
    if (isInItsPlace && isAlike(old, row, COMPARED_DEPTH)) return old
    if (isInItsPlace) changes.gone.push(old)
    changes.come.push(row)
    return row
  })
  const gone = changes.gone.concat(before.slice(at))
  return { rows: gone.length + changes.come.length > 0 ? rows : before, changes: { ...changes, gone } }
}
