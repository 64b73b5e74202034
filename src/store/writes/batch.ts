/** Writes that are kept or refused together. The journal lists a batch as one entry, and sends it again whole. */
import type { BusinessCollection, RecordOf } from '@/core/books'
import type { RecordId } from '@/core/records/record'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { DemoBatch } from '@/store/demo/demoBatch'
import { DEMO_NO_FIRESTORE, isDemo } from '@/store/demo/demoMode'
import { attributed, attributedAsFiled } from './attribution'
import { writeBatch } from './database'
import { type BatchItem, describeBatch } from './notes'
import { userDoc } from './paths'
import { rowBeforeWrite } from './storedRows'
import { trackWrite } from './tracking'
import { refuseWhileViewing } from './viewAs'

/** Well below the 500 writes that the database takes in one batch. */
export const BATCH_SIZE = 400

/** One write of a batch: how it is told, and how it is added to the batch of a retry. */
type Step = { readonly item: BatchItem; readonly addAgain: (retried: WriteBatch) => void }

const stepsByBatch = new WeakMap<WriteBatch, Step[]>()

/** Fill it through the functions below only: what is added past them is lost to a retry. */
export function batch(): WriteBatch {
  return isDemo() ? new DemoBatch() : writeBatch()
}

export function batchPut<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
): void {
  refuseWhileViewing()
  const ref = userDoc(name, record.id)
  const row = attributed(name, record)
  writes.set(ref, row)
  remember(writes, { kind: name, row }, (retried) => batchPut(retried, name, row))
}

/** Like `batchPut`, for a record of a backup: it keeps the stamps that it has in the file. */
export function batchPutAsFiled<Name extends BusinessCollection>(
  writes: WriteBatch,
  name: Name,
  record: RecordOf<Name>,
): void {
  refuseWhileViewing()
  const ref = userDoc(name, record.id)
  const row = attributedAsFiled(record)
  writes.set(ref, row)
  remember(writes, { kind: name, row }, (retried) => batchPutAsFiled(retried, name, row))
}

/** Changes some fields of a record, without stamps. If the record is gone, the database refuses the whole batch. */
export function batchUpdate(
  writes: WriteBatch,
  name: BusinessCollection,
  id: RecordId,
  fields: object,
): void {
  refuseWhileViewing()
  writes.update(userDoc(name, id), fields)
  const row = { ...rowBeforeWrite(name, id), ...fields }
  remember(writes, { kind: name, row }, (retried) => batchUpdate(retried, name, id, fields))
}

/** Like `batchUpdate`, but a record that is gone refuses nothing: it leaves a stub, which the store passes over. */
export function batchMerge(writes: WriteBatch, name: BusinessCollection, id: RecordId, fields: object): void {
  refuseWhileViewing()
  writes.set(userDoc(name, id), fields, { merge: true })
  const row = { ...rowBeforeWrite(name, id), ...fields }
  remember(writes, { kind: name, row }, (retried) => batchMerge(retried, name, id, fields))
}

export function batchDelete(writes: WriteBatch, name: BusinessCollection, id: RecordId): void {
  refuseWhileViewing()
  writes.delete(userDoc(name, id))
  const item = { kind: name, row: rowBeforeWrite(name, id), removed: true }
  remember(writes, item, (retried) => batchDelete(retried, name, id))
}

/** Ends when the store shows the batch. */
export async function commitBatch(writes: WriteBatch): Promise<void> {
  if (writes instanceof DemoBatch) return writes.apply()
  if (isDemo()) throw new LedgerRefusal(DEMO_NO_FIRESTORE)

  const steps = stepsByBatch.get(writes) ?? []
  await trackWrite({
    note: describeBatch(steps.map(({ item }) => item)),
    start: () => writes.commit(),
    retry: () => commitBatch(batchOf(steps, (retried, { addAgain }) => addAgain(retried))),
  })
}

/**
 * Any number of writes, in their order, in batches of 400. `add` makes the one write of an item.
 * All batches are filled before the first is committed, and committed without a pause between them: a bad
 * item stops everything, and a switch of business cannot fall into the middle.
 */
export async function commitInBatches<Item>(
  items: readonly Item[],
  add: (writes: WriteBatch, item: Item) => void,
): Promise<void> {
  const batches: WriteBatch[] = []
  for (let start = 0; start < items.length; start += BATCH_SIZE) {
    batches.push(batchOf(items.slice(start, start + BATCH_SIZE), add))
  }
  await Promise.all(batches.map(commitBatch))
}

export function batchOf<Item>(
  items: readonly Item[],
  add: (writes: WriteBatch, item: Item) => void,
): WriteBatch {
  const writes = batch()
  for (const item of items) add(writes, item)
  return writes
}

function remember(writes: WriteBatch, item: BatchItem, addAgain: Step['addAgain']): void {
  const steps = stepsByBatch.get(writes) ?? []
  steps.push({ item, addAgain })
  stepsByBatch.set(writes, steps)
}
