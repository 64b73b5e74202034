/** The result of a query, kept true as documents change, at the cost of the changes alone. */
import type { DocumentChange } from '@/platform/database/types'
import type { Doc, DocChange, DocumentTable } from '@/platform/local/database/documents'
import { pathOf } from '@/platform/local/database/paths'
import type { Comparator, SortedList } from '@/platform/local/database/sortedList'
import { comparatorOf, matches, matchesIn, type QuerySpec } from './query'

export type ResultChange = Omit<DocumentChange, 'doc'> & { readonly doc: Doc }

/** `changes` is empty when only the pending marks of documents have changed. */
export type ResultUpdate = { readonly changes: readonly ResultChange[] }

export class LiveQuery {
  result: SortedList<Doc>
  /** How many documents of the result are pending. */
  pendingCount: number
  private readonly query: QuerySpec
  private readonly compare: Comparator<Doc>
  /** With a limit: all that match, from which the result is filled up again. */
  private candidates: SortedList<Doc> | undefined

  constructor(query: QuerySpec, table: DocumentTable) {
    this.query = query
    this.compare = comparatorOf(query)
    const all = matchesIn(query, table)
    this.result = all.first(query.limit ?? all.size)
    this.candidates = query.limit === undefined ? undefined : all
    this.pendingCount = this.result.count((doc) => doc.isPending)
  }

  /**
   * Follows changes of the table, at most one for each document. Nothing when the result is as before.
   * Data that stayed the same must be the same object before and after.
   */
  follow(tableChanges: readonly DocChange[]): ResultUpdate | undefined {
    const relevant: DocChange[] = []
    for (const change of tableChanges) {
      const before = this.ifMatching(change.before)
      const after = this.ifMatching(change.after)
      if (before || after) relevant.push({ before, after })
    }
    const changes = relevant.length > 0 ? this.withinLimit(relevant) : relevant
    return changes.length > 0 ? { changes: this.apply(changes) } : undefined
  }

  private ifMatching(doc: Doc | undefined): Doc | undefined {
    return doc && matches(this.query, doc) ? doc : undefined
  }

  private withinLimit(changes: readonly DocChange[]): readonly DocChange[] {
    if (!this.candidates || this.query.limit === undefined) return changes
    for (const { before, after } of changes) {
      if (before) this.candidates = this.candidates.without(before)
      if (after) this.candidates = this.candidates.with(after)
    }

    const shown = new Map(this.result.toArray().map((doc) => [pathOf(doc), doc]))
    const differences: DocChange[] = []
    for (const after of this.candidates.first(this.query.limit).toArray()) {
      const path = pathOf(after)
      const before = shown.get(path)
      shown.delete(path)
      if (before !== after) differences.push({ before, after })
    }
    for (const before of shown.values()) differences.push({ before, after: undefined })
    return differences
  }

  /** All removed, then all added, then all modified, each in the order of the result. */
  private apply(changes: readonly DocChange[]): ResultChange[] {
    const removed: Doc[] = []
    const added: Doc[] = []
    const kept: { before: Doc; after: Doc }[] = []
    for (const { before, after } of changes) {
      if (before && after) kept.push({ before, after })
      else if (before) removed.push(before)
      else if (after) added.push(after)
    }

    const told: ResultChange[] = []
    for (const doc of removed.sort(this.compare)) {
      told.push({ type: 'removed', doc, oldIndex: this.take(doc), newIndex: -1 })
    }
    for (const doc of added.sort(this.compare)) {
      told.push({ type: 'added', doc, oldIndex: -1, newIndex: this.place(doc) })
    }
    for (const { before, after } of kept.sort((a, b) => this.compare(a.after, b.after))) {
      const oldIndex = this.take(before)
      const newIndex = this.place(after)
      if (before.data !== after.data) told.push({ type: 'modified', doc: after, oldIndex, newIndex })
    }
    return told
  }

  private take(doc: Doc): number {
    const index = this.result.indexOf(doc)
    this.result = this.result.without(doc)
    if (doc.isPending) this.pendingCount--
    return index
  }

  private place(doc: Doc): number {
    this.result = this.result.with(doc)
    if (doc.isPending) this.pendingCount++
    return this.result.indexOf(doc)
  }
}
