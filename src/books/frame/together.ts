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
import { followUpsOf } from './followUps'
import { settleForeignPayments } from './foreignSettlements'
import { reopenSales } from './reopenedSales'
import { assertTurnGoesOn } from './turns'

/** Gives what `fill` gives, once the store shows the batch. The first write is the document that it is about. */
export async function together<Result>(fill: (writes: WriteBatch) => Result): Promise<Result> {
  assertTurnGoesOn()
  const shop = shopUid()
  const writes = batch()
  const result = fill(writes)
  reopenSales(writes)
  settleForeignPayments(writes)
  await commitBatch(writes)
  for (const step of followUpsOf(writes)) {
    // In another business it would write the costs and the trail of this one there.
    if (shopUid() === shop) await attempt(step)
  }
  return result
}

async function attempt(step: () => unknown): Promise<void> {
  try {
    await step()
  } catch (error) {
    console.warn('[books] a follow-up was not done', error)
  }
}
