/** Documents in memory: the server has one table of them, and each client its own view of that. */
import { type Address, lastSegment, pathOf } from './paths'
import { SortedList } from './sortedList'
import { compareLists, compareUtf8 } from './values/order'
import type { Fields } from './values/value'

/** What is at an address. Without data: no document, or none any more. */
export type DocState = Address & {
  readonly data: Fields | undefined
  /** It shows a write that still waits for the server. */
  readonly isPending: boolean
}

export type Doc = DocState & { readonly data: Fields }

/** A document that came, changed or went. */
export type DocChange = { readonly before: Doc | undefined; readonly after: Doc | undefined }

/** Where a query looks: one collection by its path, or all collections of one name. */
export type Scope = { readonly collection: string; readonly isGroup: boolean }

export type DocumentSource = {
  get(address: Address): Doc | undefined
  within(scope: Scope): readonly Doc[]
}

export function stateAt({ collection, id }: Address, data: Fields | undefined, isPending = false): DocState {
  return { collection, id, data, isPending }
}

export function isDoc(state: DocState): state is Doc {
  return state.data !== undefined
}

export function isWithin(scope: Scope, collection: string): boolean {
  return scope.collection === (scope.isGroup ? lastSegment(collection) : collection)
}

export function byPath(a: Doc, b: Doc): number {
  if (a.collection === b.collection) return byId(a, b)
  return compareLists(pathOf(a).split('/'), pathOf(b).split('/'))
}

function byId(a: Doc, b: Doc): number {
  return compareUtf8(a.id, b.id)
}

const HALF_A_PAIR = /[\ud800-\udfff]/

/** The engine's own order of texts is much faster to come by, and differs from ours only around emoji. */
function inOrderOfIds(docs: ReadonlyMap<string, Doc>): Doc[] {
  const ids = [...docs.keys()].sort()
  if (ids.some((id) => HALF_A_PAIR.test(id))) ids.sort(compareUtf8)
  return ids.map((id) => docs.get(id) as Doc)
}

type Collection = {
  /** Copies of a table have these in common until one of them changes the collection. */
  shared: { readonly byId: Map<string, Doc>; owners: number }
  /** Sorted when first asked for, and kept in order from then on. */
  sorted: SortedList<Doc> | undefined
}

function collectionOf(byId: Map<string, Doc>): Collection {
  return { shared: { byId, owners: 1 }, sorted: undefined }
}

/** Its documents, to be changed. */
function ownDocsOf(collection: Collection): Map<string, Doc> {
  const { shared } = collection
  if (shared.owners > 1) {
    shared.owners--
    collection.shared = { byId: new Map(shared.byId), owners: 1 }
  }
  return collection.shared.byId
}

export class DocumentTable implements DocumentSource {
  private readonly collections = new Map<string, Collection>()

  get size(): number {
    let size = 0
    for (const { shared } of this.collections.values()) size += shared.byId.size
    return size
  }

  get({ collection, id }: Address): Doc | undefined {
    return this.collections.get(collection)?.shared.byId.get(id)
  }

  put(state: DocState): void {
    if (!isDoc(state)) {
      this.remove(state)
      return
    }
    const collection = this.collectionAt(state.collection)
    ownDocsOf(collection).set(state.id, state)
    collection.sorted &&= collection.sorted.with(state)
  }

  /** Many documents that come together are of one collection as a rule, which is then looked up once. */
  putAll(states: readonly DocState[]): void {
    const path = states[0]?.collection
    if (path === undefined) return
    const collection = this.collectionAt(path)
    const docs = ownDocsOf(collection)
    states.forEach((state) => {
      if (state.collection === path && !collection.sorted && isDoc(state)) docs.set(state.id, state)
      else this.put(state)
    })
  }

  /** Puts all of `states`, by id, and may keep the map: an import into an empty collection then builds no second. */
  takeOver(path: string, states: Map<string, DocState>): void {
    const all = Array.from(states.values())
    if (this.collectionAt(path).shared.byId.size > 0 || !all.every(isDoc)) this.putAll(all)
    else this.collections.set(path, collectionOf(states as Map<string, Doc>))
  }

  /** Within one collection, in the order in which they first came. */
  within(scope: Scope): Doc[] {
    if (!scope.isGroup) return Array.from(this.collections.get(scope.collection)?.shared.byId.values() ?? [])
    return [...this.collections].flatMap(([path, { shared }]) =>
      isWithin(scope, path) ? [...shared.byId.values()] : [],
    )
  }

  all(): Doc[] {
    return [...this.collections.values()].flatMap(({ shared }) => [...shared.byId.values()])
  }

  sortedById(collectionPath: string): SortedList<Doc> {
    const collection = this.collectionAt(collectionPath)
    collection.sorted ??= SortedList.ofSorted(inOrderOfIds(collection.shared.byId), byId)
    return collection.sorted
  }

  /** A table of its own that shares the documents. */
  copy(): DocumentTable {
    const copy = new DocumentTable()
    for (const [path, { shared, sorted }] of this.collections) {
      shared.owners++
      copy.collections.set(path, { shared, sorted })
    }
    return copy
  }

  private remove(address: Address): void {
    const doc = this.get(address)
    if (!doc) return
    const collection = this.collectionAt(doc.collection)
    ownDocsOf(collection).delete(doc.id)
    collection.sorted &&= collection.sorted.without(doc)
  }

  private collectionAt(path: string): Collection {
    let collection = this.collections.get(path)
    if (!collection) {
      collection = collectionOf(new Map())
      this.collections.set(path, collection)
    }
    return collection
  }
}
