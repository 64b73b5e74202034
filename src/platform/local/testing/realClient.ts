/** Real Firebase clients for tests and benchmarks in Node. None of them ever speaks to Google. */
import { deleteApp, initializeApp } from 'firebase/app'
import {
  connectFirestoreEmulator,
  type Firestore,
  initializeFirestore,
  setLogLevel,
} from 'firebase/firestore'

import { firestore } from '@/platform/database/firestore'
import type { Database } from '@/platform/database/types'
import { randomId } from '@/platform/local/database/paths'

const PROJECT_ID = 'loopback'

/** The discard port, where nobody listens. */
const NO_SERVER = 9

/** With these in a process's environment, the app's database is the real client. */
export const REAL_CLIENT_ENV = {
  EXPO_PUBLIC_FIREBASE_API_KEY: 'loopback',
  EXPO_PUBLIC_FIREBASE_PROJECT_ID: PROJECT_ID,
}

/** Points a real client, such as the app's `getDb()`, at a loopback server. Call it before any other use. */
export function pointAtLoopback(db: Database, port: number, uid?: string): void {
  // Dropped lines and refusals are the point of these tests, not news.
  setLogLevel('silent')
  connectFirestoreEmulator(db as Firestore, '127.0.0.1', port, uid ? { mockUserToken: { sub: uid } } : {})
}

/** One more client beside the app's own, to be used with the functions of `firestore`. */
export function openRealClient(port: number, uid?: string): Database {
  const app = initializeApp({ projectId: PROJECT_ID }, randomId())
  const db = initializeFirestore(app, { ignoreUndefinedProperties: true }) as Database
  pointAtLoopback(db, port, uid)
  return db
}

export async function openOfflineRealClient(): Promise<Database> {
  const db = openRealClient(NO_SERVER)
  await firestore.disableNetwork(db)
  return db
}

export function closeRealClient(db: Database): Promise<void> {
  return deleteApp((db as Firestore).app)
}
