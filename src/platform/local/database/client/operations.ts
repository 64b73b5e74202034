/** The functions of the database, each working on the client that its reference belongs to. */
import type { DatabaseBody, ListenOptions } from '@/platform/database/types'
import { invalidArgument } from '@/platform/local/database/databaseError'
import { checkedAddress, checkedPath, randomId } from '@/platform/local/database/paths'
import { type Constraint, limit, orderBy, where } from '@/platform/local/database/queries/constraints'
import { everythingIn, onlyDocument } from '@/platform/local/database/queries/query'
import {
  arrayRemove,
  arrayUnion,
  deleteField,
  increment,
  serverTimestamp,
} from '@/platform/local/database/writes/fieldValues'
import { parseSet, parseUpdate } from '@/platform/local/database/writes/parseWrite'
import { newBatch } from './batch'
import type { DatabaseClient } from './client'
import type { Answer } from './listener'
import { CollectionRef, DocumentRef, type QueryRef } from './references'
import { type DocumentAnswer, documentAnswer, QueryAnswer } from './snapshots'

/**
 * `never` as the parameter lets a callback for either kind of snapshot fit here; the price is a
 * cast where `next` is called.
 */
type Callbacks = [next: (snapshot: never) => void, failed?: (error: Error) => void]

/**
 * Only a client has the type 'firestore'. Any other parent is a document, and the pieces are then
 * checked against it and the new reference takes over its client.
 */
function collection(parent: DatabaseClient | DocumentRef, ...pieces: string[]): CollectionRef {
  if (parent.type === 'firestore') return new CollectionRef(parent, checkedPath('collection', pieces))
  return new CollectionRef(parent.client, checkedPath('collection', pieces, parent))
}

/**
 * A group is sought by name alone, so a slash is refused before the spec is made. The result is a
 * plain query, since a group has no single path that a `CollectionRef` could hold.
 */
function collectionGroup(client: DatabaseClient, name: string): QueryRef {
  if (name.includes('/')) throw invalidArgument(`"${name}" is a path, not the name of a collection.`)
  const spec = everythingIn({ collection: checkedPath('collection', [name]), isGroup: true })
  return { type: 'query', client, spec }
}

/**
 * Without pieces, a collection as parent gets a document with a random id, and nothing is written
 * by that. A client as parent has no such fallback: its pieces go to the check as they are, even
 * when there are none.
 */
function doc(parent: DatabaseClient | CollectionRef, ...pieces: string[]): DocumentRef {
  if (parent.type === 'firestore') return new DocumentRef(parent, checkedAddress(pieces))
  return new DocumentRef(parent.client, checkedAddress(pieces.length > 0 ? pieces : [randomId()], parent))
}

/**
 * Constraints apply from left to right, each to the spec that the one before returned. The
 * reference passed in keeps its own spec, so several queries can be derived from one.
 */
function query({ client, spec }: QueryRef, ...constraints: Constraint[]): QueryRef {
  return { type: 'query', client, spec: constraints.reduce((narrowed, { narrow }) => narrow(narrowed), spec) }
}

function onSnapshot(
  source: DocumentRef | QueryRef,
  ...rest: Callbacks | [ListenOptions, ...Callbacks]
): () => void {
  // Options may be left out. An empty object then takes their place, so that both ways of calling
  // unpack alike.
  const [options, next, failed = warnOfUnheardFailure] = hasOptions(rest)
    ? rest
    : ([{}, ...rest] as [ListenOptions, ...Callbacks])
  const snapshotOf = (answer: Answer) =>
    source.type === 'document' ? documentAnswer(source, answer) : new QueryAnswer(source.client, answer)

  // A document is listened to as a query for that one document, so both kinds of source share the
  // client's single way of listening.
  return source.client.listen(source.type === 'document' ? onlyDocument(source) : source.spec, {
    includeMetadataChanges: options.includeMetadataChanges === true,
    // The overloads of `onSnapshot` pair each kind of source with its kind of snapshot.
    next: (answer) => next(snapshotOf(answer) as never),
    failed,
  })
}

function hasOptions(rest: Callbacks | [ListenOptions, ...Callbacks]): rest is [ListenOptions, ...Callbacks] {
  return typeof rest[0] !== 'function'
}

/**
 * Stands in when no failure callback was given, for example when the rules no longer allow the
 * query. Otherwise the listener would fall silent without a trace.
 */
function warnOfUnheardFailure(error: Error): void {
  console.warn('[database] a listener has ended', error)
}

/** Only references made here ever come back here, which the shared types cannot know: hence the casts. */
export const operations: Omit<DatabaseBody, 'getDb'> = {
  collection: collection as DatabaseBody['collection'],
  collectionGroup,
  doc: doc as DatabaseBody['doc'],
  query,
  where,
  orderBy,
  limit,

  // Offline, this rejects with `unavailable` when the cache's table lacks the document, even if
  // the cache knows it to be missing.
  getDoc: async (ref: DocumentRef) =>
    documentAnswer(ref, await ref.client.read(onlyDocument(ref), 'server or cache')),
  // Here a document known to be missing gives a snapshot whose `exists()` is false. If the cache
  // knows nothing of it, the call rejects. A slow line does not delay this.
  getDocFromCache: async (ref: DocumentRef) =>
    documentAnswer(ref, await ref.client.read(onlyDocument(ref), 'cache')),
  getDocs: async ({ client, spec }: QueryRef) =>
    new QueryAnswer(client, await client.read(spec, 'server or cache')),
  // Undefined means that there is no early answer, not that the result is empty: the caller still
  // has to use another read.
  getLatestDocs: async ({ client, spec }: QueryRef) => {
    const answer = await client.readLatest(spec)
    return answer && new QueryAnswer(client, answer)
  },
  // Rejects while the line is unreachable, where `getDocs` would turn to the cache.
  getDocsFromServer: async ({ client, spec }: QueryRef) =>
    new QueryAnswer(client, await client.read(spec, 'server')),
  onSnapshot: onSnapshot as unknown as DatabaseBody['onSnapshot'],
  sharedData: ((snapshot: DocumentAnswer) => snapshot.sharedData()) as unknown as DatabaseBody['sharedData'],

  // Listeners hear of the write before it is answered, but the promise waits for the answer: on an
  // unreachable line it stays pending.
  setDoc: (ref: DocumentRef, data, options) => ref.client.write([parseSet(ref, data, options)]),
  updateDoc: (ref: DocumentRef, fields) => ref.client.write([parseUpdate(ref, fields)]),
  deleteDoc: ({ client, collection, id }: DocumentRef) => client.write([{ kind: 'delete', collection, id }]),
  writeBatch: newBatch,

  deleteField,
  increment,
  serverTimestamp,
  arrayUnion,
  arrayRemove,

  waitForListeners: (client: DatabaseClient) => client.waitForListeners(),
  waitForDevice: (client: DatabaseClient) => client.waitForDevice(),
  // A refused batch counts as finished too, so this resolving does not mean that the writes were
  // kept.
  waitForPendingWrites: (client: DatabaseClient) => client.waitForPendingWrites(),
  // Brings back whatever line is set by the switch, which may itself be unreachable.
  enableNetwork: (client: DatabaseClient) => client.setNetworkEnabled(true),
  disableNetwork: (client: DatabaseClient) => client.setNetworkEnabled(false),
}
