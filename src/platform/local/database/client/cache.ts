/** The documents as one client sees them: the server's, with its own unanswered writes laid over them. */
import { Changes } from '@/platform/local/database/changes'
import {
  type Doc,
  type DocChange,
  type DocState,
  DocumentTable,
  isDoc,
  stateAt,
} from '@/platform/local/database/documents'
import { type Address, pathOf } from '@/platform/local/database/paths'
import { isSameValue } from '@/platform/local/database/values/order'
import { applyWrite, type Write, type WriteTime } from '@/platform/local/database/writes/write'
import type { Batch } from './writeQueue'

export class Cache {
  table = new DocumentTable()
  private readonly stored: DocumentTable
  /** The paths of documents seen to be missing. Of any other that it lacks, a cache cannot say whether it exists. */
  private readonly knownMissing = new Set<string>()

  constructor(stored: DocumentTable) {
    this.stored = stored
  }

  fill(): void {
    this.table = this.stored.copy()
  }

  /** Takes a collection that has been read since, without the writes that were laid over it. */
  add(collection: string): void {
    this.table.share(collection, this.stored)
  }

  knowsMissing(address: Address): boolean {
    return this.knownMissing.has(pathOf(address))
  }

  noteServerAnswer(address: Address): void {
    if (!this.table.get(address)) this.knownMissing.add(pathOf(address))
  }

  /** Shows a batch that has just been started, and gives at most one change for each document. */
  echo(batch: Batch): DocChange[] {
    const time = timeOf(batch)
    const changes: DocChange[] = []
    batch.writes.forEach((write) => {
      if (write.kind === 'delete') this.knownMissing.add(pathOf(write))
      const before = this.table.get(write)
      this.show(before, stateAfter(write, before, time), changes)
    })
    // Where every change brings a new document, as in an import, none can have changed twice.
    return changes.some(({ before }) => before !== undefined) ? this.onceEach(changes) : changes
  }

  /**
   * Builds these documents anew from the server's, which also rolls back a refused batch.
   * One that is named twice has nothing left to change the second time.
   */
  rebuild(stale: readonly Address[], unanswered: Iterable<Batch>): DocChange[] {
    const overlaid = new Changes()
    if (stale.length > 0) for (const batch of unanswered) overlay(overlaid, batch, this.stored)

    const changes: DocChange[] = []
    stale.forEach((address) => {
      const state = overlaid.get(address) ?? this.stored.get(address) ?? stateAt(address, undefined)
      this.show(this.table.get(address), state, changes)
    })
    return changes
  }

  /** Where a document has changed twice, all go back to what they were and change in one step. */
  private onceEach(changes: DocChange[]): DocChange[] {
    const earliest = new Changes()
    for (const { before, after } of changes) {
      const state = before ?? stateAt(after as Doc, undefined)
      if (!earliest.get(state)) earliest.put(state)
    }
    const originals = earliest.all()
    if (originals.length === changes.length) return changes

    const joined: DocChange[] = []
    for (const original of originals) {
      const latest = this.table.get(original) ?? stateAt(original, undefined)
      this.table.put(original)
      this.show(this.table.get(original), latest, joined)
    }
    return joined
  }

  /** Data that has not changed keeps its identity, so nobody above computes anything twice. */
  private show(before: Doc | undefined, state: DocState, changes: DocChange[]): void {
    const isSameData = isSameValue(before?.data, state.data)
    if (isSameData && (!before || before.isPending === state.isPending)) return
    const after = isSameData ? stateAt(state, before?.data, state.isPending) : state
    this.table.put(after)
    changes.push({ before, after: isDoc(after) ? after : undefined })
  }
}

/** Adds what the batch makes of these documents, or else of `base`. */
function overlay(overlaid: Changes, batch: Batch, base: DocumentTable): void {
  const time = timeOf(batch)
  for (const write of batch.writes)
    overlaid.put(stateAfter(write, overlaid.get(write) ?? base.get(write), time))
}

/** On a good line the time is the server's, and nothing counts as pending. */
function timeOf({ at, letterId }: Batch): WriteTime {
  return { at, isEstimate: letterId !== undefined }
}

function stateAfter(write: Write, before: DocState | undefined, time: WriteTime): DocState {
  const data = applyWrite(before?.data, write, time)
  return stateAt(write, data, data !== undefined && (time.isEstimate || before?.isPending))
}
