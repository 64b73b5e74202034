/**
 * Figures of a long list that are mended from one version of it to the next, instead of being worked out anew.
 * It rests on the store's promise that a record which did not change is the very same object.
 */
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { whenBooksClose } from '@/store/views/forgetting'

type Identified = { readonly id: RecordId }

/** An edited record is in both: the old one gone, the new one come. Apply `gone` first. */
export type Changes<Row> = { readonly gone: readonly Row[]; readonly come: readonly Row[] }

/** With more changes than this, starting from nothing is no slower. */
const MOST_MENDED = 500

/**
 * Right for lists in any order, and as short as can be for lists in the order of their ids, as the database's are.
 * Nothing when there are too many changes to be worth mending.
 */
export function changesBetween<Row extends Identified>(
  before: readonly Row[],
  after: readonly Row[],
): Changes<Row> | undefined {
  if (before === after) return { gone: NO_ROWS, come: NO_ROWS }
  let [oldEnd, newEnd] = [before.length, after.length]
  while (oldEnd > 0 && newEnd > 0 && before[oldEnd - 1] === after[newEnd - 1]) {
    oldEnd--
    newEnd--
  }

  const gone: Row[] = []
  const come: Row[] = []
  for (let oldAt = 0, newAt = 0; oldAt < oldEnd || newAt < newEnd; ) {
    const old = oldAt < oldEnd ? before[oldAt] : undefined
    const fresh = newAt < newEnd ? after[newAt] : undefined
    if (old === fresh) {
      oldAt++
      newAt++
    } else if (old && (!fresh || old.id <= fresh.id)) {
      gone.push(old)
      oldAt++
    } else if (fresh) {
      come.push(fresh)
      newAt++
    }
    if (gone.length + come.length > MOST_MENDED) return undefined
  }
  return { gone, come }
}

/** `mend` may change the state in place; such a state is good only until the next call, and no view gives it out. */
export function keptUp<Row extends Identified, State>(
  build: (rows: readonly Row[]) => State,
  mend: (state: State, changes: Changes<Row>) => State,
): (rows: Rows<Row>) => State {
  let last: { readonly rows: readonly Row[]; readonly state: State } | undefined
  whenBooksClose(() => {
    last = undefined
  })
  return (rows = NO_ROWS) => {
    if (last?.rows !== rows) {
      const changes = last && changesBetween(last.rows, rows)
      last = { rows, state: last && changes ? mend(last.state, changes) : build(rows) }
    }
    return last.state
  }
}

/** How many rows at the head of a sorted list meet a condition that holds for a head only. */
export function headLength<Row>(sorted: readonly Row[], isInHead: (row: Row) => boolean): number {
  let [low, high] = [0, sorted.length]
  while (low < high) {
    const middle = (low + high) >>> 1
    if (isInHead(sorted[middle] as Row)) low = middle + 1
    else high = middle
  }
  return low
}

/** `order` must tell any two rows apart. Without changes it gives the list itself. */
export function mendSorted<Row>(
  sorted: readonly Row[],
  { gone, come }: Changes<Row>,
  order: (a: Row, b: Row) => number,
): readonly Row[] {
  if (gone.length + come.length === 0) return sorted
  const rows = sorted.slice()
  const placeOf = (row: Row) => headLength(rows, (other) => order(other, row) < 0)
  for (const row of gone) rows.splice(placeOf(row), 1)
  for (const row of come) rows.splice(placeOf(row), 0, row)
  return rows
}

/** What `pick` makes of the records, kept in an order. It must judge each record by that record alone. */
export function keptSorted<Row extends Identified, Picked>(
  pick: (rows: readonly Row[]) => readonly Picked[],
  order: (a: Picked, b: Picked) => number,
): (rows: Rows<Row>) => readonly Picked[] {
  return keptUp<Row, readonly Picked[]>(
    (rows) => [...pick(rows)].sort(order),
    (sorted, { gone, come }) => mendSorted(sorted, { gone: pick(gone), come: pick(come) }, order),
  )
}
