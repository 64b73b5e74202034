/** What follows an operation once its batch is written. */
import type { WriteBatch } from '@/platform/database/types'

type FollowUp = () => unknown

const followUps = new WeakMap<WriteBatch, FollowUp[]>()

/**
 * For what the books can do without for a while, as a later run makes it good (the costs of dishes, the audit event):
 * it runs when the batch is written, and its failure does not fail the operation.
 */
export function afterwards(writes: WriteBatch, step: FollowUp): void {
  followUps.set(writes, [...followUpsOf(writes), step])
}

export function followUpsOf(writes: WriteBatch): readonly FollowUp[] {
  return followUps.get(writes) ?? []
}
