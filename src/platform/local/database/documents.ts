/** Documents in memory: the server has one table of them, and each client its own view of that. */
import { lastSegment, parentPath } from './paths'
import { SortedList } from './sortedList'
import { compareLists, compareUtf8 } from './values/order'
import type { Fields } from './values/value'

export type Doc = {
  readonly path: string
  /** The path of its collection. */
  readonly collection: string
  readonly data: Fields
  /** It shows a write that still waits for the server. */
  readonly isPending: boolean
}

/** A document that came, changed or went. */
export type DocChange = { readonly before: Doc | undefined; readonly after: Doc | undefined }

/** Where a query looks: one collection by its path, or all collections of one name. */
export type Scope = { readonly collection: string; readonly isGroup: boolean }

export type DocumentSource = {
  get(path: string): Doc | undefined
  within(scope: Scope): readonly Doc[]
}

export function docAt(path: string, data: Fields | undefined, isPending = false): Doc | undefined {
  return data && { path, collection: parentPath(path), data, isPending }
}

export function isWithin(scope: Scope, collection: string): boolean {
  return scope.collection === (scope.isGroup ? lastSegment(collection) : collection)
}

export function byPath(a: Doc, b: Doc): number {
  if (a.collection === b.collection) return byId(a, b)
  return compareLists(a.path.split('/'), b.path.split('/'))
}

function byId(a: Doc, b: Doc): number {
  return compareUtf8(a.path, b.path, a.collection.length)
}

type Collection = {
  /** By path. */
  readonly docs: Map<string, Doc>
  /** Sorted when first asked for, and kept in order from then on. */
  sorted?: SortedList<Doc>
}

export class DocumentTable implements DocumentSource {
  private readonly collections = new Map<string, Collection>()

  get size(): number {
    let size = 0
    for (const { docs } of this.collections.values()) size += docs.size
    return size
  }

  get(path: string): Doc | undefined {
    return this.collections.get(parentPath(path))?.docs.get(path)
  }

  /** Without a document, removes the one at that path. */
  put(path: string, doc: Doc | undefined): void {
    if (!doc) {
      this.remove(path)
      return
    }
    const collection = this.collectionAt(doc.collection)
    collection.docs.set(path, doc)
    collection.sorted &&= collection.sorted.with(doc)
  }

  /** Within one collection, in the order in which they first came. */
  within(scope: Scope): Doc[] {
    if (!scope.isGroup) return Array.from(this.collections.get(scope.collection)?.docs.values() ?? [])
    return [...this.collections].flatMap(([path, { docs }]) =>
      isWithin(scope, path) ? [...docs.values()] : [],
    )
  }

  all(): Doc[] {
    return [...this.collections.values()].flatMap(({ docs }) => [...docs.values()])
  }

  sortedById(collectionPath: string): SortedList<Doc> {
    const collection = this.collectionAt(collectionPath)
    collection.sorted ??= SortedList.ofSorted(Array.from(collection.docs.values()).sort(byId), byId)
    return collection.sorted
  }

  /** A table of its own that shares the documents. */
  copy(): DocumentTable {
    const copy = new DocumentTable()
    for (const [path, { docs, sorted }] of this.collections) {
      copy.collections.set(path, { docs: new Map(docs), sorted })
    }
    return copy
  }

  private remove(path: string): void {
    const doc = this.get(path)
    if (!doc) return
    const collection = this.collectionAt(doc.collection)
    collection.docs.delete(path)
    collection.sorted &&= collection.sorted.without(doc)
  }

  private collectionAt(path: string): Collection {
    let collection = this.collections.get(path)
    if (!collection) {
      collection = { docs: new Map() }
      this.collections.set(path, collection)
    }
    return collection
  }
}
