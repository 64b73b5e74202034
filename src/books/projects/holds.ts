/** Writing the rows that mark a client's money as held back, paid ahead, taken back or released. */

import type { HoldKind, ProjectHold } from '@/core/projects/contract/holds'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'

/** Made from the record that the hold belongs to, so that writing it twice leaves one. */
export function holdId(kind: HoldKind, referenceId: RecordId): RecordId {
  return `${kind}_${referenceId}`
}

/** Laid over the stored hold of that id, which keeps the fields that this one does not give. */
export function putHold(writes: WriteBatch, hold: ProjectHold): void {
  const stored = storedRow('projectHolds', hold.id)
  batchPut(writes, 'projectHolds', {
    ...stored,
    ...withoutAbsent(hold),
    amount: Math.max(0, hold.amount),
    createdAt: stored?.createdAt ?? hold.createdAt ?? isoTime(),
  })
}
