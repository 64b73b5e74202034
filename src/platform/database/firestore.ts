/** Firebase's database client in the browser, and in Node for the tests that hold ours against it. */
import * as client from 'firebase/firestore'

import { getFirebaseApp } from '@/platform/firebaseApp'
import type { DatabaseBody } from './types'

let db: client.Firestore | undefined

function getDb(): client.Firestore {
  db ??= client.initializeFirestore(getFirebaseApp(), {
    ignoreUndefinedProperties: true,
    // With the default for one tab, a browser reopened at once starts on an empty cache and loses its writes.
    localCache:
      'document' in globalThis
        ? client.persistentLocalCache({
            tabManager: client.persistentMultipleTabManager(),
            cacheSizeBytes: client.CACHE_SIZE_UNLIMITED,
          })
        : client.memoryLocalCache(),
  })
  return db
}

/** The client works in order, and greets this kind of listener only after the snapshots that are due. */
function waitForListeners(db: client.Firestore): Promise<void> {
  return new Promise((resolve) => {
    const stop = client.onSnapshotsInSync(db, () => {
      stop()
      resolve()
    })
  })
}

const switchedOff = new WeakSet<client.Firestore>()

function disableNetwork(db: client.Firestore): Promise<void> {
  switchedOff.add(db)
  return client.disableNetwork(db)
}

/** Told to switch on what is on, the client opens a second stream, fails an assertion and works no more. */
async function enableNetwork(db: client.Firestore): Promise<void> {
  if (switchedOff.delete(db)) await client.enableNetwork(db)
}

const sharedData = (snapshot: client.DocumentSnapshot) => snapshot.data()

// The client asks for its own classes where our types name only their public fields.
export const firestore = {
  ...client,
  getDb,
  sharedData,
  waitForListeners,
  // The client keeps an index of its own, and answers every query as soon.
  getLatestDocs: async () => undefined,
  // The client stores a write before it tells any listener of it.
  waitForDevice: waitForListeners,
  enableNetwork,
  disableNetwork,
} satisfies Record<keyof DatabaseBody, unknown> as unknown as DatabaseBody
