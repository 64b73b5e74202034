/**
 * An operation is one batch: whatever it writes is there whole or not at all. So it reads and checks first,
 * and then fills the batch in one go, without waiting for anything in between:
 *
 *     return inTurn(async () => {
 *       await assertPeriodOpen(payment.date)
 *       return together((writes) => {
 *         batchDelete(writes, 'payments', payment.id)
 *         trailDelete(writes, 'payments', payment)
 *         return payment
 *       })
 *     })
 */
import type { WriteBatch } from '@/platform/database/types'
import { batch, commitBatch } from '@/store/writes/batch'
import { shopUid } from '@/store/writes/paths'
import { settleForeignPayments } from './foreignSettlements'
import { assertBusinessOfTurn } from './turns'

type FollowUp = () => unknown

const followUps = new WeakMap<WriteBatch, FollowUp[]>()

const lastSteps = new WeakMap<WriteBatch, (() => void)[]>()

/** Gives what `fill` gives, once the store shows the batch. The first write is the document that it is about. */
export async function together<Result>(fill: (writes: WriteBatch) => Result): Promise<Result> {
  assertBusinessOfTurn()
  const shop = shopUid()
  const writes = batch()
  const result = fill(writes)
  // A step may add another.
  for (const step of lastSteps.get(writes) ?? []) step()
  settleForeignPayments(writes)
  await commitBatch(writes)
  for (const step of followUps.get(writes) ?? []) {
    // In another business it would write the costs and the trail of this one there.
    if (shopUid() === shop) await attempt(step)
  }
  return result
}

/**
 * For what the books can do without for a while, as a later run makes it good (average costs, the audit event):
 * it runs when the batch is written, and its failure does not fail the operation.
 */
export function afterwards(writes: WriteBatch, step: FollowUp): void {
  followUps.set(writes, [...(followUps.get(writes) ?? []), step])
}

/** For writes of the same batch that depend on all the others: it runs once the batch is filled. */
export function atLast(writes: WriteBatch, step: () => void): void {
  const steps = lastSteps.get(writes)
  if (steps) steps.push(step)
  else lastSteps.set(writes, [step])
}

async function attempt(step: FollowUp): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.warn('[books] a follow-up was not done', error)
  }
}
