/** The narrowed listeners of a site engineer: his projects and his custody, which is all that he may read. */
import { COLLECTION_ROWS, COLLECTIONS, type CollectionName } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { onSnapshot, query, sharedData, where } from '@/platform/database/database'
import type { DocumentReference, Query, Unsubscribe } from '@/platform/database/types'
import { publishRows } from '@/store/state/snapshot'
import { userCol, userDoc } from '@/store/writes/paths'
import { isFirstLoadTracked, noteArrival } from './firstLoad'
import { mirrorRows, recordOf } from './rowMirror'
import type { SiteScope } from './siteScope'

type Part = Query | DocumentReference

/**
 * 'unchanged' tells that only the metadata are new, which may still bring the server's
 * confirmation.
 */
type OnRows = (rows: readonly StoredRecord[] | 'unchanged', isFromServer: boolean) => void

/** What he reads of each collection, in as many parts as the database needs to be asked. */
export function sitePartsOf(
  shop: string,
  me: string,
  scope: SiteScope,
): Map<CollectionName, readonly Part[]> {
  const partsOf = (name: CollectionName): readonly Part[] => {
    const having = (field: string, value: string) => query(userCol(name, shop), where(field, '==', value))
    // A collection with no reach for a site gets no parts, and is then left out of the map below.
    const reach = COLLECTION_ROWS.get(name)?.site ?? []
    if (reach === 'all') return [userCol(name, shop)]
    return reach.flatMap((field): readonly Part[] => {
      if (field === 'id') return scope.map((id) => userDoc(name, id, shop))
      // Each project needs a query of its own: a reach of projectId with three projects gives
      // three parts, and an empty scope gives none. A field other than id and projectId is
      // compared with the user himself.
      return field === 'projectId' ? scope.map((id) => having(field, id)) : [having(field, me)]
    })
  }
  const parts = COLLECTIONS.map((name) => [name, partsOf(name)] as const)
  return new Map(parts.filter(([, ofCollection]) => ofCollection.length > 0))
}

/** Publishes a collection as the union of its parts. */
export function followParts(name: CollectionName, parts: readonly Part[]): Unsubscribe[] {
  const rowsByPart = new Map<Part, readonly StoredRecord[]>()
  // Parts that the server has not yet answered for. The collection counts as arrived only when
  // none is left.
  const unanswered = new Set(parts)

  return parts.map((part) =>
    listenToPart(part, (rows, isFromServer) => {
      if (rows !== 'unchanged') {
        rowsByPart.set(part, rows)
        // Published from the first part on, so the list may grow while the others are still being
        // read.
        publishRows(name, unionOf(rowsByPart.values()))
      }
      if (isFromServer) unanswered.delete(part)
      if (unanswered.size === 0) noteArrival(name)
    }),
  )
}

function listenToPart(part: Part, onRows: OnRows): Unsubscribe {
  // Without metadata changes, a server that merely confirms the cached rows would send no further
  // snapshot, and the part would stay unanswered.
  const options = { includeMetadataChanges: isFirstLoadTracked() }
  // A refused part counts as an empty answer from the server, so that it cannot hold up the
  // arrival of the rest.
  const onRefused = () => onRows(NO_ROWS, true)

  if (part.type === 'document') {
    return onSnapshot(
      part,
      options,
      (snapshot) => {
        // A missing document, or a stub without an id, gives no rows.
        const row = recordOf(sharedData(snapshot))
        onRows(row ? [row] : NO_ROWS, !snapshot.metadata.fromCache)
      },
      onRefused,
    )
  }

  // One mirror for each listener, as it applies changes to the places it remembers from that
  // listener's earlier snapshots.
  const mirror = mirrorRows()
  return onSnapshot(
    part,
    options,
    (snapshot) => {
      const { rows, isNew } = mirror(snapshot)
      onRows(isNew ? rows : 'unchanged', !snapshot.metadata.fromCache)
    },
    onRefused,
  )
}

/** A record that two parts hold keeps its first place. */
function unionOf(lists: Iterable<readonly StoredRecord[]>): StoredRecord[] {
  const rows = new Map<RecordId, StoredRecord>()
  // Setting a known id again keeps its position in the Map but takes the later part's object.
  for (const list of lists) for (const row of list) rows.set(row.id, row)
  return [...rows.values()]
}
