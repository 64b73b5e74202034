/** Firebase's database client on the phone. */
import { getApp } from '@react-native-firebase/app'
import * as client from '@react-native-firebase/firestore'

import type { DatabaseBody } from './types'

let db: client.Firestore | undefined

function getDb(): client.Firestore {
  db ??= client.initializeFirestore(getApp(), {
    ignoreUndefinedProperties: true,
    persistence: true,
    cacheSizeBytes: client.CACHE_SIZE_UNLIMITED,
  })
  return db
}

function nextInSync(db: client.Firestore): Promise<void> {
  return new Promise((resolve) => {
    const stop = client.onSnapshotsInSync(db, () => {
      stop()
      resolve()
    })
  })
}

/**
 * The bridge carries writes and snapshots on threads of their own, so one question could overtake
 * the write before it. The second follows the write. A very large snapshot can still arrive later.
 */
async function waitForListeners(db: client.Firestore): Promise<void> {
  await nextInSync(db)
  await nextInSync(db)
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
} satisfies Record<keyof DatabaseBody, unknown> as unknown as DatabaseBody
