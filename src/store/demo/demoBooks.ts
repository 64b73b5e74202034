/** The books of a demo. Each family of paths has a keeper in memory, a sink, which takes the database's place. */
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { LedgerRefusal } from '@/core/values/refusal'
import type { DocumentData } from '@/platform/database/types'
import { DEMO_UNKEPT_MESSAGE } from './demoMode'
import { applyDemoOp, type DemoOp } from './demoOp'

/** The segments of a document's path, and its new record: nothing for a deletion. */
export type DemoChange = { readonly parts: readonly string[]; readonly row: DocumentData | undefined }

export type DemoSink = {
  owns(parts: readonly string[]): boolean
  read(parts: readonly string[]): DocumentData | undefined
  /** The records of a collection; nothing when the path is not this sink's. */
  list?(parts: readonly string[]): readonly DocumentData[] | undefined
  /** Keeps the changes, and publishes them before it returns. */
  commit(changes: readonly DemoChange[]): void
}

const sinks = new Set<DemoSink>()

const reseedSteps: (() => void)[] = []

/** Returns the function that removes the sink again. */
export function registerDemoSink(sink: DemoSink): () => void {
  sinks.add(sink)
  return () => void sinks.delete(sink)
}

export function demoRead(path: string): DocumentData | undefined {
  const parts = partsOf(path)
  return sinkOf(parts)?.read(parts)
}

export function demoList(collectionPath: string): readonly DocumentData[] {
  const parts = partsOf(collectionPath)
  for (const sink of sinks) {
    const rows = sink.list?.(parts)
    if (rows) return rows
  }
  return NO_ROWS
}

/** All or nothing: every outcome is worked out before the first sink hears of one. */
export function demoCommit(ops: readonly DemoOp[]): void {
  const outcomes = new Map<string, DemoChange & { readonly sink: DemoSink }>()
  for (const op of ops) {
    const parts = partsOf(op.path)
    const sink = sinkOf(parts)
    if (!sink) throw new LedgerRefusal(DEMO_UNKEPT_MESSAGE)

    const path = parts.join('/')
    const earlier = outcomes.get(path)
    outcomes.set(path, { sink, parts, row: applyDemoOp(earlier ? earlier.row : sink.read(parts), op) })
  }

  for (const [sink, changes] of groupBy(outcomes.values(), (outcome) => outcome.sink)) {
    sink.commit(changes.map(({ parts, row }) => ({ parts, row })))
  }
}

/** For whoever keeps demo state of his own: `step` runs before the demo books are seeded anew. */
export function onDemoReseed(step: () => void): void {
  reseedSteps.push(step)
}

export function demoReseeded(): void {
  for (const step of reseedSteps) step()
}

function sinkOf(parts: readonly string[]): DemoSink | undefined {
  return [...sinks].find((sink) => sink.owns(parts))
}

function partsOf(path: string): string[] {
  return path.split('/').filter((part) => part !== '')
}
