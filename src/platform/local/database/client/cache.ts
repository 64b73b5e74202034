/** The documents as one client sees them: the server's, with its own unanswered writes laid over them. */
import { Changes } from '@/platform/local/database/changes'
import {
  type DocChange,
  type DocState,
  DocumentTable,
  isDoc,
  stateAt,
} from '@/platform/local/database/documents'
import { type Address, pathOf } from '@/platform/local/database/paths'
import { isSameValue } from '@/platform/local/database/values/order'
import { applyWrite } from '@/platform/local/database/writes/write'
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

  knowsMissing(address: Address): boolean {
    return this.knownMissing.has(pathOf(address))
  }

  noteServerAnswer(address: Address): void {
    if (!this.table.get(address)) this.knownMissing.add(pathOf(address))
  }

  /** Shows a batch that has just been started. */
  echo(batch: Batch): DocChange[] {
    const overlaid = new Changes()
    overlay(overlaid, batch, this.table)
    const deletions = batch.writes.filter(({ kind }) => kind === 'delete')
    for (const deletion of deletions) this.knownMissing.add(pathOf(deletion))

    const changes: DocChange[] = []
    overlaid.all().forEach((state) => void this.show(state, changes))
    return changes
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
      this.show(overlaid.get(address) ?? this.stored.get(address) ?? stateAt(address, undefined), changes)
    })
    return changes
  }

  /** Data that has not changed keeps its identity, so nobody above computes anything twice. */
  private show(state: DocState, changes: DocChange[]): void {
    const before = this.table.get(state)
    const isSameData = isSameValue(before?.data, state.data)
    if (isSameData && (!before || before.isPending === state.isPending)) return
    const after = isSameData ? stateAt(state, before?.data, state.isPending) : state
    this.table.put(after)
    changes.push({ before, after: isDoc(after) ? after : undefined })
  }
}

/** Adds what the batch makes of these documents, or else of `base`. On a good line nothing counts as pending. */
function overlay(overlaid: Changes, { writes, at, letterId }: Batch, base: DocumentTable): void {
  const isPending = letterId !== undefined
  const time = { at, isEstimate: isPending }
  writes.forEach((write) => {
    const before = overlaid.get(write) ?? base.get(write)
    const data = applyWrite(before?.data, write, time)
    overlaid.put(stateAt(write, data, data !== undefined && (isPending || before?.isPending)))
  })
}
