/**
 * A list that is worked out from several collections, and kept: after a change only those of its rows are worked out
 * again in which a changed record has a part. The rule itself is a plain function of `core`, which knows nothing of this.
 *
 *     const latePayers = keptRows<Pick<ViewBooks, 'invoices' | 'customers' | 'today'>, RecordId, LatePayer>({
 *       rule: ({ invoices, customers, today }) => latePayersAmong(invoices, customers, today),
 *       touched: { invoices: ({ customerId }) => [customerId], customers: ({ id }) => [id] },
 *       only: (books, ids) => ({ ...books, invoices: ids.flatMap((id) => invoicesOfCustomer(books.invoices).get(id) ?? []) }),
 *       keyOf: ({ customerId }) => customerId,
 *       order: longestFirst,
 *     })
 *
 * A figure of one collection needs less: see `groupedBy` and `summedBy` in `core/records/lists`.
 */
import { changesBetween, noteChanges } from '@/core/records/changes'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { mendSorted, type Order } from '@/core/records/sorted'
import { whenBooksClose } from '@/store/views/forgetting'

type RecordIn<List> = NonNullable<List> extends readonly (infer Row)[] ? Row : never

type KeptRule<Inputs, Key, Row> = {
  /** Gives all rows; from inputs that were cut down by `only`, some of them. */
  readonly rule: (inputs: Inputs) => readonly Row[]
  /** The keys of the rows in which a record has a part. When an input that is not named here changes, all rows are. */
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

export function keptRows<Inputs extends object, Key, Row>({
  rule,
  touched,
  only,
  keyOf,
  order,
}: KeptRule<Inputs, Key, Row>): (inputs: Inputs) => readonly Row[] {
  let last: Kept<Inputs, Key, Row> | undefined
  whenBooksClose(() => {
    last = undefined
  })

  function build(inputs: Inputs): Kept<Inputs, Key, Row> {
    const rows = [...rule(inputs)].sort(order)
    return { inputs, rows, byKey: groupBy(rows, (row) => keyOf(row, inputs)) }
  }

  /** Nothing where all rows have to be worked out again. */
  function touchedKeys(before: Inputs, after: Inputs): readonly Key[] | undefined {
    const keys = new Set<Key | undefined>()
    for (const name of Object.keys(after) as (keyof Inputs)[]) {
      const [from, to] = [before[name], after[name]]
      if (from === to) continue
      const keysOf = touched[name]
      const steps = keysOf && Array.isArray(from) && Array.isArray(to) && changesBetween(from, to)
      if (!keysOf || !steps) return undefined
      for (const { gone, come } of steps) {
        for (const record of [...gone, ...come]) for (const key of keysOf(record, after)) keys.add(key)
      }
    }
    keys.delete(undefined)
    return [...keys] as Key[]
  }

  function mend({ rows, byKey }: Kept<Inputs, Key, Row>, inputs: Inputs, keys: readonly Key[]) {
    const isTouched = new Set(keys)
    const come = rule(only(inputs, keys)).filter((row) => isTouched.has(keyOf(row, inputs)))
    const changes = { gone: keys.flatMap((key) => byKey.get(key) ?? NO_ROWS), come }
    for (const key of keys) byKey.delete(key)
    for (const [key, ofKey] of groupBy(come, (row) => keyOf(row, inputs))) byKey.set(key, ofKey)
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
