/** Long lists that are mended: a changed copy for the price of the change, not of a new list. */
import type { Changes } from './changes'

export type Order<Row> = (a: Row, b: Row) => number

/** Engines are quick to copy an array of this length, and slow from about twice as many on. */
const RUN_LENGTH = 8_192

/** A copy of a list that is being changed. It is put together once, in however many places it changes. */
export class ListDraft<Row> {
  private readonly runs: Row[][] = []

  constructor(rows: readonly Row[]) {
    for (let start = 0; start < rows.length; start += RUN_LENGTH)
      this.runs.push(rows.slice(start, start + RUN_LENGTH))
    if (rows.length === 0) this.runs.push([])
  }

  /** Like an array's `splice`. Gives the row that stood there. */
  replace(at: number, removed: 0 | 1, ...come: readonly Row[]): Row | undefined {
    let offset = at
    for (const run of this.runs) {
      // A row that comes between two runs goes to the end of the first.
      if (offset < run.length || (offset === run.length && removed === 0)) {
        const [gone] = run.splice(offset, removed, ...come)
        return gone
      }
      offset -= run.length
    }
    return undefined
  }

  /** Where the first row stands that does not meet a condition which holds for a head of the list. */
  headLength(isInHead: (row: Row) => boolean): number {
    let length = 0
    for (const run of this.runs) {
      const last = run.at(-1)
      if (last !== undefined && !isInHead(last)) return length + headLength(run, isInHead)
      length += run.length
    }
    return length
  }

  indexOf(row: Row): number {
    let length = 0
    for (const run of this.runs) {
      const at = run.indexOf(row)
      if (at >= 0) return length + at
      length += run.length
    }
    return -1
  }

  finish(): Row[] {
    return ([] as Row[]).concat(...this.runs)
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

/** The first rows in an order, without sorting all the others. */
export function firstInOrder<Row>(rows: readonly Row[], order: Order<Row>, most: number): Row[] {
  const first: Row[] = []
  for (const row of rows) {
    const last = first[most - 1]
    if (last !== undefined && order(last, row) <= 0) continue
    const place = headLength(first, (other) => order(other, row) <= 0)
    first.splice(place, 0, row)
    if (first.length > most) first.pop()
  }
  return first
}

/** Without changes it gives the list itself. */
export function mendSorted<Row>(
  sorted: readonly Row[],
  { gone, come }: Changes<Row>,
  order: Order<Row>,
): readonly Row[] {
  if (gone.length + come.length === 0) return sorted
  const draft = new ListDraft(sorted)
  for (const row of gone) {
    const at = draft.indexOf(row)
    if (at >= 0) draft.replace(at, 1)
  }
  for (const row of come)
    draft.replace(
      draft.headLength((other) => order(other, row) < 0),
      0,
      row,
    )
  return draft.finish()
}
