/** Reading once, for what the live store does not hold. In a demo the demo books answer. */
import type { BusinessCollection, RecordOf } from '@/core/books'
import { getDoc, getDocFromCache, getDocs, getDocsFromServer, sharedData } from '@/platform/database/database'
import type {
  CollectionReference,
  DocumentReference,
  DocumentSnapshot,
  Query,
  QuerySnapshot,
} from '@/platform/database/types'
import { demoList, demoRead } from '@/store/demo/demoBooks'
import { isDemo } from '@/store/demo/demoMode'
import { userCol } from '@/store/writes/paths'
import { recordOf } from './rowMirror'

export type ReadDocument = Pick<DocumentSnapshot, 'id' | 'exists' | 'data'>

/** From the server, else from the cache. Never fails: nothing means that neither could tell. */
export function readDoc(ref: DocumentReference): Promise<ReadDocument | undefined> {
  return readFromFirstOf([getDoc, getDocFromCache], ref)
}

/** From the cache, else from the server: for an operation, which waits for the line only where it has no choice. */
export function readNearestDoc(ref: DocumentReference): Promise<ReadDocument | undefined> {
  return readFromFirstOf([getDocFromCache, getDoc], ref)
}

/** What this device holds, without asking the line: for what it has written itself. */
export function readKeptDoc(ref: DocumentReference): Promise<ReadDocument | undefined> {
  return readFromFirstOf([getDocFromCache], ref)
}

async function readFromFirstOf(
  sources: readonly (typeof getDoc)[],
  ref: DocumentReference,
): Promise<ReadDocument | undefined> {
  if (isDemo()) {
    const record = demoRead(ref.path)
    return { id: ref.id, exists: () => record !== undefined, data: () => record }
  }
  for (const read of sources) {
    try {
      return await read(ref)
    } catch {
      // The next source may know.
    }
  }
  return undefined
}

/** Without a line this is what the cache happens to hold, which need not be all. */
export async function readCollection<Name extends BusinessCollection>(
  name: Name,
  shop?: string,
): Promise<RecordOf<Name>[]> {
  return recordsIn<Name>(userCol(name, shop), getDocs)
}

/** Complete, or it fails. */
export async function readCollectionFromServer<Name extends BusinessCollection>(
  name: Name,
  shop?: string,
): Promise<RecordOf<Name>[]> {
  return recordsIn<Name>(userCol(name, shop), getDocsFromServer)
}

/**
 * Every record of a collection, or a failure: what a backup lacked would be deleted by its restore. They are read out
 * one by one, as there is no room for a second copy of large books.
 */
export async function readAll<Name extends BusinessCollection>(
  name: Name,
  shop: string,
): Promise<Iterable<RecordOf<Name>>> {
  const collection = userCol(name, shop)
  if (isDemo()) return demoList(collection.path) as RecordOf<Name>[]
  const { docs } = await getDocsFromServer(collection)
  return {
    *[Symbol.iterator]() {
      for (const doc of docs) {
        const record = recordOf<RecordOf<Name>>(sharedData(doc))
        if (record) yield record
      }
    },
  }
}

async function recordsIn<Name extends BusinessCollection>(
  collection: CollectionReference,
  read: (query: Query) => Promise<QuerySnapshot>,
): Promise<RecordOf<Name>[]> {
  const rows = isDemo() ? demoList(collection.path) : (await read(collection)).docs.map((row) => row.data())
  return rows.filter(recordOf) as RecordOf<Name>[]
}
