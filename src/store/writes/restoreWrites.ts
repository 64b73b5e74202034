/**
 * The writes of a restore. Unlike all others they wait for the server's answer and pass the journal by: whoever
 * restores goes on from what was kept, and turns back where something was refused.
 */
import type { WriteBatch } from '@/platform/database/types'
import { writeBatch } from './database'
import { refuseWhileViewing } from './viewAs'

/** At most 500 writes, kept together or refused together. Fails with the refusal. */
export async function commitAnswered(add: (writes: WriteBatch) => void): Promise<void> {
  refuseWhileViewing()
  const writes = writeBatch()
  add(writes)
  await writes.commit()
}
