/**
 * The document database as the app knows it: one set of types over the Firebase clients of phone
 * and browser and over the built-in database. It names only what all three do alike.
 */

/** The fields of a document: text, numbers, booleans, null, dates, and lists and maps of them. */
export type DocumentData = { readonly [field: string]: unknown }

/** What a stored `Date` or `serverTimestamp()` is read back as. */
export type Timestamp = {
  readonly seconds: number
  readonly nanoseconds: number
  toDate(): Date
  toMillis(): number
}

export type Database = { readonly type: 'firestore' }

/** An instruction that stands in a write in place of a value, such as `increment(1)`. */
export type FieldValue = object

export type QueryConstraint = { readonly type: 'where' | 'orderBy' | 'limit' }

export type Query = { readonly type: 'query' | 'collection' }

export type CollectionReference = {
  readonly type: 'collection'
  readonly id: string
  readonly path: string
  /** The document it hangs under; null at the root. */
  readonly parent: DocumentReference | null
}

export type DocumentReference = {
  readonly type: 'document'
  readonly id: string
  readonly path: string
  readonly parent: CollectionReference
}

export type WhereOperator =
  '<' | '<=' | '==' | '!=' | '>=' | '>' | 'in' | 'not-in' | 'array-contains' | 'array-contains-any'

export type OrderDirection = 'asc' | 'desc'

export type SetOptions = { readonly merge?: boolean } | { readonly mergeFields: readonly string[] }

export type SnapshotMetadata = {
  /** The server has not confirmed this answer: what is missing from it may exist all the same. */
  readonly fromCache: boolean
  readonly hasPendingWrites: boolean
}

/** How a `serverTimestamp()` reads until the server has set it: as null unless told otherwise. */
export type SnapshotOptions = { readonly serverTimestamps?: 'none' | 'estimate' | 'previous' }

export type DocumentSnapshot = {
  readonly id: string
  readonly ref: DocumentReference
  readonly metadata: SnapshotMetadata
  exists(): boolean
  /** A new copy at each call. `sharedData` reads without one. */
  data(options?: SnapshotOptions): DocumentData | undefined
  /** One field, by a path with dots. */
  get(fieldPath: string, options?: SnapshotOptions): unknown
}

export type QueryDocumentSnapshot = Omit<DocumentSnapshot, 'data'> & {
  data(options?: SnapshotOptions): DocumentData
}

/** Each index counts as if the changes before it in the list had been applied; -1 is "not there". */
export type DocumentChange = {
  readonly type: 'added' | 'modified' | 'removed'
  readonly doc: QueryDocumentSnapshot
  readonly oldIndex: number
  readonly newIndex: number
}

export type ListenOptions = { readonly includeMetadataChanges?: boolean }

export type QuerySnapshot = {
  /** Built when first asked for, at the cost of the whole result: a listener follows `docChanges`. */
  readonly docs: readonly QueryDocumentSnapshot[]
  readonly size: number
  readonly empty: boolean
  readonly metadata: SnapshotMetadata
  /** What differs from the listener's last snapshot; in the first, every document is added. */
  docChanges(): readonly DocumentChange[]
}

/** At most 500 writes, which are kept or refused together. */
export type WriteBatch = {
  set(ref: DocumentReference, data: object, options?: SetOptions): WriteBatch
  update(ref: DocumentReference, fields: object): WriteBatch
  delete(ref: DocumentReference): WriteBatch
  commit(): Promise<void>
}

export type Unsubscribe = () => void

/** A listener that has been given an error hears nothing more. */
type OnSnapshot = {
  (ref: DocumentReference, next: Next<DocumentSnapshot>, failed?: Next<Error>): Unsubscribe
  (
    ref: DocumentReference,
    options: ListenOptions,
    next: Next<DocumentSnapshot>,
    failed?: Next<Error>,
  ): Unsubscribe
  (query: Query, next: Next<QuerySnapshot>, failed?: Next<Error>): Unsubscribe
  (query: Query, options: ListenOptions, next: Next<QuerySnapshot>, failed?: Next<Error>): Unsubscribe
}

type Next<Event> = (event: Event) => void

/** What each of the three bodies supplies. */
export type DatabaseBody = {
  getDb(): Database

  collection(parent: Database | DocumentReference, path: string, ...more: string[]): CollectionReference
  collectionGroup(db: Database, name: string): Query
  /** Under a collection and without a path, a new document with a random id. */
  doc(parent: Database | CollectionReference, path?: string, ...more: string[]): DocumentReference

  query(source: Query, ...constraints: QueryConstraint[]): Query
  where(fieldPath: string, operator: WhereOperator, value: unknown): QueryConstraint
  orderBy(fieldPath: string, direction?: OrderDirection): QueryConstraint
  limit(count: number): QueryConstraint

  getDoc(ref: DocumentReference): Promise<DocumentSnapshot>
  getDocFromCache(ref: DocumentReference): Promise<DocumentSnapshot>
  getDocs(query: Query): Promise<QuerySnapshot>
  getDocsFromServer(query: Query): Promise<QuerySnapshot>
  /**
   * What the device holds from some `date` or `createdAt` on, long before it has read the whole collection.
   * Nothing where the others would answer as soon.
   */
  getLatestDocs(query: Query): Promise<QuerySnapshot | undefined>
  onSnapshot: OnSnapshot
  /** The document's fields for reading only: the built-in database hands out its own, without a copy. */
  sharedData: {
    (snapshot: QueryDocumentSnapshot): DocumentData
    (snapshot: DocumentSnapshot): DocumentData | undefined
  }

  /** Like every write, it throws at once for a bad value and settles only when the server has answered. */
  setDoc(ref: DocumentReference, data: object, options?: SetOptions): Promise<void>
  updateDoc(ref: DocumentReference, fields: object): Promise<void>
  deleteDoc(ref: DocumentReference): Promise<void>
  writeBatch(db: Database): WriteBatch

  deleteField(): FieldValue
  increment(amount: number): FieldValue
  serverTimestamp(): FieldValue
  arrayUnion(...items: unknown[]): FieldValue
  arrayRemove(...items: unknown[]): FieldValue

  /** Ends when the listeners have been told of every write started so far. Never waits for the server. */
  waitForListeners(db: Database): Promise<void>
  /** Ends when every write started so far would outlast the app being closed. It needs no line. */
  waitForDevice(db: Database): Promise<void>
  /** Ends when the server has kept or refused every write started so far, in earlier runs too. */
  waitForPendingWrites(db: Database): Promise<void>
  enableNetwork(db: Database): Promise<void>
  disableNetwork(db: Database): Promise<void>
}
