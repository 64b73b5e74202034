/**
 * The built-in database, set unreachable, against Firebase's own client with its network off.
 * Each case runs on both, and what Firebase answers is what is expected.
 */
import { databaseErrorCode } from '@/platform/database/errorCode'
import { firestore } from '@/platform/database/firestore'
import type {
  Database,
  DatabaseBody,
  DocumentSnapshot,
  QueryConstraint,
  QuerySnapshot,
  SetOptions,
} from '@/platform/database/types'
import { builtInDatabase, openFreshDatabase } from '@/platform/local/database/builtInDatabase'
import { closeRealClient, openOfflineRealClient } from '@/platform/local/testing/realClient'

/** A database with its functions, and shorthands for the collection "c" and its document "d". */
function sideOf(body: DatabaseBody, db: Database) {
  const ref = (id = 'd') => body.doc(db, 'c', id)
  const query = (...constraints: QueryConstraint[]) => body.query(body.collection(db, 'c'), ...constraints)
  return {
    ...body,
    db,
    ref,
    all: query,
    set: (data: object, options?: SetOptions) => void body.setDoc(ref(), data, options),
    merge: (data: object) => void body.setDoc(ref(), data, { merge: true }),
    update: (fields: object) => void body.updateDoc(ref(), fields),
    ids: async (...constraints: QueryConstraint[]) =>
      (await body.getDocs(query(...constraints))).docs.map(({ id }) => id),
  }
}

export type Side = ReturnType<typeof sideOf>
export type Case = (side: Side) => unknown

/** The two have their own classes for timestamps, and their own order of keys. */
function plain(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(plain)
  return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, plain(field)]))
}

export const documentOf = (snapshot: DocumentSnapshot) => ({
  path: snapshot.ref.path,
  exists: snapshot.exists(),
  data: plain(snapshot.data()),
  ...snapshot.metadata,
})

export const resultOf = (snapshot: QuerySnapshot) => ({
  docs: snapshot.docs.map(documentOf),
  changes: snapshot
    .docChanges()
    .map(({ type, doc, oldIndex, newIndex }) => [type, doc.id, oldIndex, newIndex]),
  size: snapshot.size,
  ...snapshot.metadata,
})

/** What the case returns or how it fails, and all that the collection holds afterwards. */
async function outcomeOf(run: Case, side: Side) {
  let answer: unknown
  try {
    const returned = run(side)
    answer = await Promise.resolve(returned).catch((error) => ({
      rejects: databaseErrorCode(error) ?? String(error),
    }))
  } catch (error) {
    answer = { throws: databaseErrorCode(error) }
  }
  return { answer: plain(answer), stored: resultOf(await side.getDocs(side.all())) }
}

export async function onBoth(run: Case) {
  const ourDb = openFreshDatabase()
  await ourDb.setLine({ state: 'unreachable' })
  const theirDb = await openOfflineRealClient()
  try {
    return {
      ours: await outcomeOf(run, sideOf(builtInDatabase, ourDb)),
      theirs: await outcomeOf(run, sideOf(firestore, theirDb)),
    }
  } finally {
    await closeRealClient(theirDb)
  }
}

export async function expectAlike(run: Case): Promise<void> {
  const { ours, theirs } = await onBoth(run)
  expect(ours).toEqual(theirs)
}
