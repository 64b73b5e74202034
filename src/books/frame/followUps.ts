/** What follows an operation once its batch is written. */
import { perRecord } from '@/core/records/lists'
import type { WriteBatch } from '@/platform/database/types'

type FollowUp = () => unknown

const followUps = perRecord((_writes: WriteBatch): FollowUp[] => [])

/**
 * For what the books can do without for a while, as a later run makes it good (the costs of dishes, the audit event):
 * it runs when the batch is written, and its failure does not fail the operation. What a step adds runs after all others.
 */
export function afterwards(writes: WriteBatch, step: FollowUp): void {
  followUps(writes).push(step)
}

export function followUpsOf(writes: WriteBatch): readonly FollowUp[] {
  return followUps(writes)
}
