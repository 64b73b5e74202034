/**
 * What the built-in database asks of those who guard it, and what it offers the built-in service.
 * Paths are segments joined by "/". The data handed out here is the database's own: read it only.
 */
import type { DocumentData, SetOptions, Timestamp, WhereOperator } from '@/platform/database/types'
import type { Address } from './paths'

/** The signed-in user, as his token would show him to a server. Plain data: it is kept with unsent writes. */
export type Caller = {
  readonly uid: string
  readonly claims?: DocumentData
  /** When he signed in, in milliseconds since the epoch. */
  readonly authTime?: number
}

/** How the database learns who is signed in. At every change, all listeners are judged again. */
export type CallerSource = {
  current(): Caller | null
  subscribe(onChange: () => void): () => void
}

/** One `where` of a query; `field` is a path with dots. */
export type Filter = { readonly field: string; readonly operator: WhereOperator; readonly value: unknown }

/** A read or a write of one document. Each write of a batch is asked for by itself. */
export type DocumentRequest = Address & {
  readonly operation: 'get' | 'create' | 'update' | 'delete'
  readonly caller: Caller | null
  /** The stored document; absent where there is none. */
  readonly before?: DocumentData
  /** For "create" and "update": the whole document as it would be stored, merges and increments applied. */
  readonly after?: DocumentData
  /** The server's own, which a write may store with `serverTimestamp()`. A read needs none. */
  readonly time?: Timestamp
}

/** A query is judged by what it could return, never by what it does return: rules are no filter. */
export type ListRequest = {
  readonly operation: 'list'
  readonly caller: Caller | null
  /** The collection's path; for a collection group, its name alone. */
  readonly collection: string
  readonly isGroup: boolean
  readonly filters: readonly Filter[]
}

export type AccessRequest = DocumentRequest | ListRequest

/** Another document, as it was before the batch. A listener is judged again when one it read changes. */
export type ReadDocument = (path: string) => DocumentData | undefined

/** True lets the request pass; false refuses it with `permission-denied`. */
export type AccessRules = (request: AccessRequest, read: ReadDocument) => boolean

export type FoundDocument = { readonly id: string; readonly path: string; readonly data: DocumentData }

export type PrivilegedReader = {
  get: ReadDocument
  /** The documents of one collection that pass every filter. */
  list(collectionPath: string, ...filters: Filter[]): readonly FoundDocument[]
  /** The same over all collections of that name. */
  listGroup(name: string, ...filters: Filter[]): readonly FoundDocument[]
}

/** Its reads see its own writes. Values are those of the app's writes, `deleteField()` and its kin included. */
export type PrivilegedWriter = PrivilegedReader & {
  set(path: string, data: object, options?: SetOptions): void
  update(path: string, fields: object): void
  delete(path: string): void
  /** Soon after the batch, nothing that was ever deleted or overwritten can be read on the device any more. */
  forgetDeleted(): void
}

/**
 * The server's own way in: no rules, and no line that could be down. `privilegedDb` of
 * `deviceServer.ts` is the one of this device. Both callbacks are synchronous.
 */
export type PrivilegedDatabase = {
  read<Result>(look: (documents: PrivilegedReader) => Result): Promise<Result>
  /**
   * Runs `change` while nobody else writes, in any tab, and ends when the log holds its writes as
   * one batch. When `change` throws, nothing is written and the promise fails with that error.
   */
  transact<Result>(change: (documents: PrivilegedWriter) => Result): Promise<Result>
}
