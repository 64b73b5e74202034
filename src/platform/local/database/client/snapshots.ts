/** Answers in the shape that the app knows. Whatever costs as much as the whole result waits to be asked for. */
import type {
  DocumentChange,
  DocumentData,
  DocumentSnapshot,
  QueryDocumentSnapshot,
  QuerySnapshot,
  SnapshotMetadata,
  SnapshotOptions,
} from '@/platform/database/types'
import type { Doc } from '@/platform/local/database/documents'
import { type Address, parseFieldPath } from '@/platform/local/database/paths'
import { PendingTimestamp } from '@/platform/local/database/values/timestamps'
import { copyOf, copyOfFields, type Fields, fieldAt, mapLeaves } from '@/platform/local/database/values/value'
import type { DatabaseClient } from './client'
import type { Answer } from './listener'
import { DocumentRef } from './references'

/** What the snapshots of one answer have in common. */
type Origin = { readonly client: DatabaseClient; readonly fromCache: boolean }

/**
 * Keyed by the data object itself, so the same data gives the same shown object in every snapshot,
 * and an entry can go when its data does.
 */
const withoutPendingTimes = new WeakMap<Fields, Fields>()

export class DocumentAnswer implements DocumentSnapshot {
  private readonly origin: Origin
  private readonly address: Address
  private readonly doc: Doc | undefined

  /**
   * The address comes separately because a missing document has no `doc` to take it from.
   */
  constructor(origin: Origin, address: Address, doc: Doc | undefined) {
    this.origin = origin
    this.address = address
    this.doc = doc
  }

  get id(): string {
    return this.address.id
  }

  get ref(): DocumentRef {
    return new DocumentRef(this.origin.client, this.address)
  }

  get metadata(): SnapshotMetadata {
    return { fromCache: this.origin.fromCache, hasPendingWrites: this.doc?.isPending ?? false }
  }

  exists(): boolean {
    return this.doc !== undefined
  }

  data(options?: SnapshotOptions): DocumentData | undefined {
    return this.doc && copyOfFields(this.doc.data, options)
  }

  /**
   * A missing document and a missing field both give undefined, while a stored null comes back as
   * null.
   */
  get(fieldPath: string, options?: SnapshotOptions): unknown {
    const value = this.doc && fieldAt(this.doc.data, parseFieldPath(fieldPath))
    return value === undefined ? undefined : copyOf(value, options)
  }

  /**
   * Hands out the held object itself where `data()` copies, so callers must not change it. In a
   * pending document, times that the server has yet to set become null: `{ title: 'A', at:
   * <pending> }` is shown as `{ title: 'A', at: null }`. Settled documents skip that walk through
   * the leaves.
   */
  sharedData(): DocumentData | undefined {
    if (!this.doc?.isPending) return this.doc?.data
    const { data } = this.doc
    const shown =
      withoutPendingTimes.get(data) ??
      (mapLeaves(data, (leaf) => (leaf instanceof PendingTimestamp ? null : leaf)) as Fields)
    withoutPendingTimes.set(data, shown)
    return shown
  }
}

/**
 * The query was for one document, so the result holds it or is empty. When empty, the first
 * element is undefined and `exists()` is false.
 */
export function documentAnswer(ref: DocumentRef, { result, fromCache }: Answer): DocumentAnswer {
  return new DocumentAnswer({ client: ref.client, fromCache }, ref, result.toArray()[0])
}

export class QueryAnswer implements QuerySnapshot {
  private readonly origin: Origin
  private readonly answer: Answer
  private builtDocs: readonly QueryDocumentSnapshot[] | undefined
  private builtChanges: readonly DocumentChange[] | undefined

  constructor(client: DatabaseClient, answer: Answer) {
    this.origin = { client, fromCache: answer.fromCache }
    this.answer = answer
  }

  get size(): number {
    return this.answer.result.size
  }

  get empty(): boolean {
    return this.size === 0
  }

  /**
   * One pending document is enough to mark the whole result as pending.
   */
  get metadata(): SnapshotMetadata {
    return { fromCache: this.answer.fromCache, hasPendingWrites: this.answer.pendingCount > 0 }
  }

  /**
   * Built on first access and then kept, so repeated calls return the same array and the same
   * snapshots.
   */
  get docs(): readonly QueryDocumentSnapshot[] {
    this.builtDocs ??= this.answer.result.toArray().map((doc) => this.snapshotOf(doc))
    return this.builtDocs
  }

  /**
   * A first answer has no `changes`, so each document counts as added: two documents give old
   * index -1 twice and new indexes 0 and 1. An empty list is different: it comes with an event
   * about metadata alone and stays empty.
   */
  docChanges(): readonly DocumentChange[] {
    this.builtChanges ??=
      this.answer.changes?.map((change) => ({ ...change, doc: this.snapshotOf(change.doc) })) ??
      this.docs.map((doc, newIndex) => ({ type: 'added', doc, oldIndex: -1, newIndex }))
    return this.builtChanges
  }

  /**
   * A `Doc` carries its own collection and id, so it serves as address as well. The cast holds
   * because the document is always present here.
   */
  private snapshotOf(doc: Doc): QueryDocumentSnapshot {
    return new DocumentAnswer(this.origin, doc, doc) as QueryDocumentSnapshot
  }
}
