/**
 * The records of one list by their ids. The store's lists stand in the order of their ids, so that one is found by
 * halving. A table of all takes long to make, and is made only for somebody who looks for many.
 */
import type { Changes } from './changes'
import { headLength } from './sorted'

type Identified = { readonly id: string }

/** Halving costs about as much as entering so many records in a table. */
const RECORDS_PER_SEARCH = 8

export class RecordIndex<Row extends Identified> {
  private readonly rows: readonly Row[]
  private readonly isSorted: boolean
  private table: Map<string, Row> | undefined
  private searches = 0

  private constructor(rows: readonly Row[], isSorted: boolean, table?: Map<string, Row>) {
    this.rows = rows
    this.isSorted = isSorted
    this.table = table
  }

  static of<Row extends Identified>(rows: readonly Row[]): RecordIndex<Row> {
    return new RecordIndex(
      rows,
      rows.every((row, at) => at === 0 || (rows[at - 1] as Row).id < row.id),
    )
  }

  get(id: string): Row | undefined {
    if (!this.table) {
      this.searches++
      if (this.isSorted && this.searches * RECORDS_PER_SEARCH <= this.rows.length) return this.found(id)
      this.table = entered(new Map(), this.rows)
    }
    return this.table.get(id)
  }

  has(id: string): boolean {
    return this.get(id) !== undefined
  }

  /** The index of the list that has these changes. It takes the table along; this one stays true without. */
  after({ gone, come }: Changes<Row>, rows: readonly Row[]): RecordIndex<Row> {
    const { table } = this
    this.table = undefined
    this.searches = 0
    for (const { id } of gone) table?.delete(id)
    const next = new RecordIndex(rows, this.isSorted, table && entered(table, come))
    return come.every((row) => next.isInPlace(row)) ? next : new RecordIndex(rows, false, table)
  }

  private placeOf(id: string): number {
    return headLength(this.rows, (row) => row.id < id)
  }

  private found(id: string): Row | undefined {
    const row = this.rows[this.placeOf(id)]
    return row?.id === id ? row : undefined
  }

  private isInPlace(row: Row): boolean {
    const at = this.placeOf(row.id)
    const next = this.rows[at + 1]
    return this.rows[at] === row && (!next || row.id < next.id)
  }
}

function entered<Row extends Identified>(table: Map<string, Row>, rows: readonly Row[]): Map<string, Row> {
  for (const row of rows) table.set(row.id, row)
  return table
}
