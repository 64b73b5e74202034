/**
 * The records of one query, followed change by change: one changed record costs one copy of the list,
 * and every other record stays the object it was.
 */
import type { CollectionName } from '@/core/books'
import { type Product, roundStock } from '@/core/catalogue/product'
import type { Changes } from '@/core/records/changes'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { ListDraft } from '@/core/records/sorted'
import { sharedData } from '@/platform/database/database'
import type {
  DocumentChange,
  DocumentData,
  QueryDocumentSnapshot,
  QuerySnapshot,
} from '@/platform/database/types'

/** One place for each document of the query. That of a document that is no record stays empty. */
type Places<Row> = (Row | undefined)[]

type Reader<Row> = (doc: QueryDocumentSnapshot) => Row | undefined

type Mirrored<Row> = {
  readonly rows: readonly Row[]
  /** False when only the snapshot's metadata are new. */
  readonly isNew: boolean
  /** Absent where they are too many to be worth following, as in a first answer. */
  readonly changes?: Changes<Row>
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

    const changes = docChanges.length > MOST_CHANGES_IN_PLACE ? undefined : { gone: [], come: [] }
    places = changes
      ? shifted(places, docChanges, read, changes)
      : laidOutAnew(snapshot, rows, docChanges, read)
    rows = withoutGaps(places)
    return { rows, isNew: true, changes }
  }
}

/** Notes in `changes` what came and went. */
function shifted<Row>(
  before: Places<Row>,
  docChanges: readonly DocumentChange[],
  read: Reader<Row>,
  changes: { readonly gone: Row[]; readonly come: Row[] },
): Places<Row> {
  const places = new ListDraft(before)
  for (const { type, doc, oldIndex, newIndex } of docChanges) {
    const row = type === 'removed' ? undefined : read(doc)
    if (row) changes.come.push(row)

    let old: Row | undefined
    if (oldIndex === newIndex) old = places.replace(oldIndex, 1, row)
    else {
      if (oldIndex >= 0) old = places.replace(oldIndex, 1)
      if (newIndex >= 0) places.replace(newIndex, 0, row)
    }
    if (old) changes.gone.push(old)
  }
  return places.finish()
}

function laidOutAnew<Row extends StoredRecord>(
  snapshot: QuerySnapshot,
  before: readonly Row[],
  docChanges: readonly DocumentChange[],
  read: Reader<Row>,
): Places<Row> {
  const known = new Map<RecordId, Row | undefined>()
  for (const row of before) known.set(row.id, row)
  for (const { doc } of docChanges) known.set(doc.id, read(doc))
  return snapshot.docs.map(({ id }) => known.get(id))
}

function withoutGaps<Row>(places: Places<Row>): readonly Row[] {
  return places.includes(undefined) ? places.filter((row) => row !== undefined) : (places as Row[])
}
