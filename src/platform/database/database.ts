/** The database of this build: Firebase's where the build has its settings, else the built-in one. */
import { recognisable } from './transforms'
import type { DatabaseBody } from './types'

// Spelled out so that the bundler can fold it, and leave out the side that is not chosen.
const body: DatabaseBody = process.env.EXPO_PUBLIC_FIREBASE_API_KEY
  ? require('./firestore').firestore
  : require('@/platform/local/database/builtInDatabase').builtInDatabase

export const {
  getDb,
  collection,
  collectionGroup,
  doc,
  query,
  where,
  orderBy,
  limit,
  getDoc,
  getDocFromCache,
  getDocs,
  getDocsFromServer,
  getLatestDocs,
  onSnapshot,
  sharedData,
  setDoc,
  updateDoc,
  deleteDoc,
  writeBatch,
  waitForListeners,
  waitForDevice,
  waitForPendingWrites,
  enableNetwork,
  disableNetwork,
} = body

export const deleteField = recognisable('deleteField', body.deleteField)
export const increment = recognisable('increment', body.increment)
export const serverTimestamp = recognisable('serverTimestamp', body.serverTimestamp)
export const arrayUnion = recognisable('arrayUnion', body.arrayUnion)
export const arrayRemove = recognisable('arrayRemove', body.arrayRemove)
