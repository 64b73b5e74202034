/** Documents in memory: the server has one table of them, and each client its own view of that. */
import { compareText } from '@/core/values/arabicText'
import { type Address, isReserved, lastSegment, pathOf } from './paths'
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

/** What is left of these states of one collection, of which the last for each id counts. Reorders `states`. */
function sortedDocsOf(states: DocState[]): SortedList<Doc> {
  // The engine's own order of texts is much faster to come by, and differs from ours only around emoji.
  states.sort((a, b) => compareText(a.id, b.id))
  const docs = states.filter((state, at): state is Doc => isDoc(state) && state.id !== states[at + 1]?.id)
  if (docs.some(({ id }) => HALF_A_PAIR.test(id))) docs.sort(byId)
  return SortedList.ofSorted(docs, byId)
}

/**
 * Tables share a sorted list, and changing it costs the same in large books as in small ones. A collection
 * that begins empty is a map until its order is asked for, so that an import waits for no sorting.
 */
type Collection = SortedList<Doc> | Map<string, Doc>

/** By itself: as part of `get`, its closure would be made for every document of an import too. */
function docWithId(docs: SortedList<Doc>, id: string): Doc | undefined {
  return docs.find((doc) => compareUtf8(doc.id, id))
}

function docsIn(collection: Collection | undefined): Doc[] {
  return collection instanceof Map ? Array.from(collection.values()) : (collection?.toArray() ?? [])
}

export class DocumentTable implements DocumentSource {
  private readonly collections = new Map<string, Collection>()

  get size(): number {
    let size = 0
    for (const collection of this.collections.values()) size += collection.size
    return size
  }

  get({ collection: path, id }: Address): Doc | undefined {
    const collection = this.collections.get(path)
    return collection instanceof Map ? collection.get(id) : collection && docWithId(collection, id)
  }

  put(state: DocState): void {
    if (!isDoc(state)) {
      this.remove(state)
      return
    }
    const collection = this.collections.get(state.collection)
    if (collection instanceof Map) collection.set(state.id, state)
    else this.collections.set(state.collection, collection?.with(state) ?? new Map([[state.id, state]]))
  }

  /** Fills a collection with what these states of it, oldest first, leave behind. */
  load(path: string, history: DocState[]): void {
    // The outbox is sent in the order of its writing, which its ids do not tell.
    if (isReserved(path)) for (const state of history) this.put(state)
    else this.collections.set(path, sortedDocsOf(history))
  }

  /** Takes over a collection as it is in another table. */
  share(path: string, { collections }: DocumentTable): void {
    const collection = collections.get(path)
    if (collection) this.collections.set(path, collection instanceof Map ? new Map(collection) : collection)
    else this.collections.delete(path)
  }

  /** Puts all of `states`, by id, and may keep the map: an import into an empty collection then builds no second. */
  takeOver(path: string, states: Map<string, DocState>): void {
    const all = Array.from(states.values())
    if (this.collections.get(path)?.size || !all.every(isDoc)) for (const state of all) this.put(state)
    else this.collections.set(path, states as Map<string, Doc>)
  }

  /** In no set order, but for the database's own collections: those are in the order in which they were filled. */
  within(scope: Scope): Doc[] {
    if (!scope.isGroup) return docsIn(this.collections.get(scope.collection))
    return [...this.collections].flatMap(([path, docs]) => (isWithin(scope, path) ? docsIn(docs) : []))
  }

  all(): Doc[] {
    return [...this.collections.values()].flatMap(docsIn)
  }

  sortedById(path: string): SortedList<Doc> {
    const collection = this.collections.get(path)
    if (collection instanceof SortedList) return collection
    const sorted = sortedDocsOf(docsIn(collection))
    this.collections.set(path, sorted)
    return sorted
  }

  /** A table of its own that shares the documents. */
  copy(): DocumentTable {
    const copy = new DocumentTable()
    for (const path of this.collections.keys()) copy.share(path, this)
    return copy
  }

  private remove(address: Address): void {
    const doc = this.get(address)
    const collection = this.collections.get(address.collection)
    if (!doc || !collection) return
    if (collection instanceof Map) collection.delete(doc.id)
    else this.collections.set(doc.collection, collection.without(doc))
  }
}
