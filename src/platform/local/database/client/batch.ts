/** Writes gathered to be kept or refused together. */
import type { SetOptions, WriteBatch } from '@/platform/database/types'
import { DatabaseError, invalidArgument } from '@/platform/local/database/databaseError'
import { parseSet, parseUpdate } from '@/platform/local/database/writes/parseWrite'
import type { Write } from '@/platform/local/database/writes/write'
import type { DatabaseClient } from './client'
import type { DocumentRef } from './references'

/** The real client takes more while it is offline, but its makers promise no more than this. */
const MAX_WRITES = 500

/**
 * An argument is parsed before add() looks at the batch, so parsing comes first even on a batch
 * that is already committed. Nothing reaches the client before commit().
 */
export function newBatch(client: DatabaseClient): WriteBatch {
  const writes: Write[] = []
  let isCommitted = false

  function checkOpen(): void {
    if (isCommitted) throw new DatabaseError('failed-precondition', 'A batch cannot be used after commit().')
  }

  function add(write: Write): WriteBatch {
    checkOpen()
    // The 501st write throws and leaves the list as it was, so the 500 gathered before it can
    // still be committed.
    if (writes.length === MAX_WRITES) throw invalidArgument(`A batch holds at most ${MAX_WRITES} writes.`)
    writes.push(write)
    return batch
  }

  const batch: WriteBatch = {
    set: (ref: DocumentRef, data: object, options?: SetOptions) => add(parseSet(ref, data, options)),
    update: (ref: DocumentRef, fields) => add(parseUpdate(ref, fields)),
    delete: ({ collection, id }: DocumentRef) => add({ kind: 'delete', collection, id }),
    commit() {
      checkOpen()
      // Set before the writes are handed over, so a second commit() throws even if the first one
      // fails. The client gets the list itself, not a copy; the closed batch can no longer add to
      // it.
      isCommitted = true
      return client.write(writes)
    },
  }
  return batch
}
