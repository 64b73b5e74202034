/** The documents as one client sees them: the server's, with its own unanswered writes laid over them. */
import { type Doc, type DocChange, DocumentTable, docAt } from '@/platform/local/database/documents'
import { isSameValue } from '@/platform/local/database/values/order'
import { applyWrite } from '@/platform/local/database/writes/write'
import type { Batch } from './writeQueue'

type DocsByPath = Map<string, Doc | undefined>

export class Cache {
  table = new DocumentTable()
  private readonly stored: DocumentTable
  /** Documents seen to be missing. Of any other that it lacks, a cache cannot say whether it exists. */
  private readonly knownMissing = new Set<string>()

  constructor(stored: DocumentTable) {
    this.stored = stored
  }

  fill(): void {
    this.table = this.stored.copy()
  }

  knowsMissing(path: string): boolean {
    return this.knownMissing.has(path)
  }

  noteServerAnswer(path: string): void {
    if (!this.table.get(path)) this.knownMissing.add(path)
  }

  /** Shows a batch that has just been started. */
  echo(batch: Batch): DocChange[] {
    const docs: DocsByPath = new Map()
    overlay(docs, batch, this.table)
    for (const { kind, path } of batch.writes) if (kind === 'delete') this.knownMissing.add(path)

    const changes: DocChange[] = []
    for (const [path, doc] of docs) this.show(path, doc, changes)
    return changes
  }

  /** Builds these documents anew from the server's, which also rolls back a refused batch. */
  rebuild(paths: ReadonlySet<string>, unanswered: Iterable<Batch>): DocChange[] {
    const overlaid: DocsByPath = new Map()
    for (const batch of paths.size > 0 ? unanswered : []) {
      const writes = batch.writes.filter(({ path }) => paths.has(path))
      overlay(overlaid, { ...batch, writes }, this.stored)
    }

    const changes: DocChange[] = []
    for (const path of paths)
      this.show(path, overlaid.has(path) ? overlaid.get(path) : this.stored.get(path), changes)
    return changes
  }

  /** Data that has not changed keeps its identity, so nobody above computes anything twice. */
  private show(path: string, doc: Doc | undefined, changes: DocChange[]): void {
    const before = this.table.get(path)
    const isSameData = isSameValue(before?.data, doc?.data)
    if (isSameData && before?.isPending === doc?.isPending) return
    const after = before && doc && isSameData ? { ...before, isPending: doc.isPending } : doc
    this.table.put(path, after)
    changes.push({ before, after })
  }
}

/** Adds to `docs` what the batch makes of them, or else of `base`. On a good line nothing counts as pending. */
function overlay(docs: DocsByPath, { writes, at, outboxPath }: Batch, base: DocumentTable): void {
  const isPending = outboxPath !== undefined
  const time = { at, isEstimate: isPending }
  for (const write of writes) {
    const { path } = write
    const before = docs.has(path) ? docs.get(path) : base.get(path)
    docs.set(path, docAt(path, applyWrite(before?.data, write, time), isPending || before?.isPending))
  }
}
