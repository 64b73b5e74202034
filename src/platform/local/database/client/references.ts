/** References to documents, collections and queries. Each knows the client that it belongs to. */
import type { CollectionReference, DocumentReference, Query } from '@/platform/database/types'
import { type Address, addressOf, lastSegment, parentPath, pathOf } from '@/platform/local/database/paths'
import { everythingIn, type QuerySpec } from '@/platform/local/database/queries/query'
import type { DatabaseClient } from './client'

export type QueryRef = Query & { readonly client: DatabaseClient; readonly spec: QuerySpec }

/**
 * Being an `Address` itself, a reference can be handed over wherever one is asked for, as
 * `onlyDocument` and `documentAnswer` are given it.
 */
export class DocumentRef implements DocumentReference, Address {
  readonly type = 'document'
  readonly client: DatabaseClient
  readonly collection: string
  readonly id: string

  constructor(client: DatabaseClient, { collection, id }: Address) {
    this.client = client
    this.collection = collection
    this.id = id
  }

  get path(): string {
    return pathOf(this)
  }

  /**
   * Made anew on each access, so two parents of one document are equal in path but not in
   * identity.
   */
  get parent(): CollectionRef {
    return new CollectionRef(this.client, this.collection)
  }
}

export class CollectionRef implements CollectionReference, QueryRef {
  readonly type = 'collection'
  readonly client: DatabaseClient
  readonly path: string

  constructor(client: DatabaseClient, path: string) {
    this.client = client
    this.path = path
  }

  get id(): string {
    return lastSegment(this.path)
  }

  /**
   * A collection at the top has an empty parent path and so no parent. For `users/u1/books` the
   * parent is the document `u1` in `users`.
   */
  get parent(): DocumentRef | null {
    const path = parentPath(this.path)
    return path === '' ? null : new DocumentRef(this.client, addressOf(path))
  }

  /**
   * Lets a collection serve as a query without constraints. It covers this exact path, not
   * collections of the same name elsewhere.
   */
  get spec(): QuerySpec {
    return everythingIn({ collection: this.path, isGroup: false })
  }
}
