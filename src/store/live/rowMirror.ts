/**
 * The records of one query, followed change by change: one changed record costs one copy of the list,
 * and every other record stays the object it was.
 */
import type { CollectionName } from '@/core/books'
import { type Product, roundStock } from '@/core/catalogue/product'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { sharedData } from '@/platform/database/database'
import type {
  DocumentChange,
  DocumentData,
  QueryDocumentSnapshot,
  QuerySnapshot,
} from '@/platform/database/types'
import type { RowChanges } from '@/store/state/snapshot'

/** One place for each document of the query. That of a document that is no record stays empty. */
type Places<Row> = (Row | undefined)[]

type Mirrored<Row> = {
  readonly rows: readonly Row[]
  /** False when only the snapshot's metadata are new. */
  readonly isNew: boolean
  /** Absent for a first answer, in which everything is new. */
  readonly changes?: RowChanges
}

/** Each change shifts the rest of the list, so from some number on it is quicker to lay the list out anew. */
const MOST_CHANGES_IN_PLACE = 500

/** Nothing for the stub that is left when one phone merges fields into a record that another has deleted. */
export function recordOf<Row extends StoredRecord>(data: DocumentData | undefined): Row | undefined {
  return typeof data?.id === 'string' ? (data as Row) : undefined
}

/** Increments leave binary dust on a stock, which no screen should have to wipe off. */
export function asShown<Row extends StoredRecord>(name: CollectionName, row: Row): Row {
  if (name !== 'catalog') return row
  const { stock } = row as Partial<Product>
  if (typeof stock !== 'number' || roundStock(stock) === stock) return row
  return { ...row, stock: roundStock(stock) }
}

/** Gives the function to call with each snapshot of one listener, in their order. */
export function mirrorRows<Row extends StoredRecord>(
  show: (row: Row) => Row = (row) => row,
): (snapshot: QuerySnapshot) => Mirrored<Row> {
  let places: Places<Row> | undefined
  let rows: readonly Row[] = []

  function read(doc: QueryDocumentSnapshot): Row | undefined {
    const row = recordOf<Row>(sharedData(doc))
    return row && show(row)
  }

  return (snapshot) => {
    if (!places) {
      places = snapshot.docs.map(read)
      rows = withoutGaps(places)
      return { rows, isNew: true }
    }

    const docChanges = snapshot.docChanges()
    if (docChanges.length === 0) return { rows, isNew: false }

    const changed = new Map<RecordId, Row | undefined>()
    for (const { type, doc } of docChanges) changed.set(doc.id, type === 'removed' ? undefined : read(doc))

    const hadGaps = rows !== places
    places =
      docChanges.length > MOST_CHANGES_IN_PLACE
        ? laidOutAnew(snapshot, rows, changed)
        : shifted(places, docChanges, changed)
    const mayHaveGaps =
      hadGaps || docChanges.some(({ type, doc }) => type !== 'removed' && !changed.get(doc.id))
    rows = mayHaveGaps ? withoutGaps(places) : (places as Row[])
    return { rows, isNew: true, changes: rowChangesOf(changed) }
  }
}

function shifted<Row>(
  before: Places<Row>,
  docChanges: readonly DocumentChange[],
  changed: ReadonlyMap<RecordId, Row | undefined>,
): Places<Row> {
  const places = before.slice()
  for (const { doc, oldIndex, newIndex } of docChanges) {
    if (oldIndex === newIndex) {
      places[newIndex] = changed.get(doc.id)
      continue
    }
    if (oldIndex >= 0) places.splice(oldIndex, 1)
    if (newIndex >= 0) places.splice(newIndex, 0, changed.get(doc.id))
  }
  return places
}

function laidOutAnew<Row extends StoredRecord>(
  snapshot: QuerySnapshot,
  before: readonly Row[],
  changed: ReadonlyMap<RecordId, Row | undefined>,
): Places<Row> {
  const known = new Map<RecordId, Row | undefined>()
  for (const row of before) known.set(row.id, row)
  for (const [id, row] of changed) known.set(id, row)
  return snapshot.docs.map(({ id }) => known.get(id))
}

function withoutGaps<Row>(places: Places<Row>): readonly Row[] {
  return places.includes(undefined) ? places.filter((row) => row !== undefined) : (places as Row[])
}

function rowChangesOf(changed: ReadonlyMap<RecordId, StoredRecord | undefined>): RowChanges {
  const put: StoredRecord[] = []
  const removed: RecordId[] = []
  for (const [id, row] of changed) {
    if (row) put.push(row)
    else removed.push(id)
  }
  return { put, removed }
}
