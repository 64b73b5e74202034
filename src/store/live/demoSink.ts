/** In a demo the snapshot is the database: writes to the books, the settings and the counters land in it. */
import { COLLECTIONS, type CollectionName } from '@/core/books'
import { groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import type { StoredRecord } from '@/core/records/record'
import { keepUnchanged } from '@/core/records/unchanged'
import { mergeSettings } from '@/core/settings/settings'
import type { DemoChange, DemoSink } from '@/store/demo/demoBooks'
import { getData, publishData, type StoreSnapshot, storedRow } from '@/store/state/snapshot'
import { asShown } from './rowMirror'

type Place = CollectionName | 'settings' | 'counters'

export const snapshotDemoSink: DemoSink = {
  owns: (parts) => placeOf(parts) !== undefined,

  // Null counters become undefined, which is how a sink says that there is no record.
  read(parts) {
    const place = placeOf(parts)
    if (place === 'settings' || place === 'counters') return getData()[place] ?? undefined
    return place && storedRow(place, idIn(parts))
  },

  // Three segments name a collection, as in users/demo/invoices. One that is not loaded gives an
  // empty list, while a path of another shape gives undefined, which sends demoList on to the next
  // sink.
  list(parts) {
    const name = parts.length === 3 ? collectionIn(parts) : undefined
    return name && [...(getData()[name] ?? NO_ROWS)]
  },

  // Each place yields its own part of the snapshot, and the parts are joined so that a batch over
  // several places is published in one call.
  commit(changes) {
    const byPlace = groupBy(changes, ({ parts }) => placeOf(parts))
    publishData(Object.assign({}, ...[...byPlace].map(([place, ofPlace]) => partAfter(place, ofPlace))))
  },
}

/** A demo has one business, so its name in the path is not looked at. */
function placeOf(parts: readonly string[]): Place | undefined {
  const [area, , name, id] = parts
  // A document has exactly four segments: users/demo/meta/settings gives 'settings', and any other
  // id under meta belongs to no place here.
  if (area !== 'users' || parts.length !== 4) return undefined
  if (name === 'meta') return id === 'settings' ? id : undefined
  return name === 'counters' ? name : collectionIn(parts)
}

function collectionIn([area, , name]: readonly string[]): CollectionName | undefined {
  return area === 'users' ? COLLECTIONS.find((known) => known === name) : undefined
}

function idIn(parts: readonly string[]): string {
  return parts.at(-1) ?? ''
}

function partAfter(place: Place, changes: readonly DemoChange[]): StoreSnapshot {
  // Settings and counters are each one record in the snapshot, so the last change replaces the
  // whole value; the collections below apply every change by id.
  const last = changes.at(-1)?.row
  if (place === 'counters') return { counters: last ?? null }
  if (place === 'settings') {
    return {
      settings: keepUnchanged(getData().settings, mergeSettings(last)),
      hasStoredSettings: Boolean(last),
    }
  }
  return { [place]: withDemoChanges<StoredRecord>(getData()[place], changes, (row) => asShown(place, row)) }
}

/** A changed record keeps its place, and a new one goes to the end. */
export function withDemoChanges<Row extends StoredRecord>(
  rows: Rows<Row> = NO_ROWS,
  changes: readonly DemoChange[],
  show: (row: Row) => Row = (row) => row,
): Row[] {
  // A Map keeps a key's position when its value is set again, which is what holds a changed record
  // in place. A record deleted in one commit and written again in a later one therefore moves to
  // the end.
  const kept = new Map(rows.map((row) => [row.id, row]))
  for (const { parts, row } of changes) {
    const id = idIn(parts)
    // The id from the path only fills a gap: an id within the row is spread later and wins.
    if (row) kept.set(id, show({ id, ...row } as Row))
    else kept.delete(id)
  }
  return [...kept.values()]
}
