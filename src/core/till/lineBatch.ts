import type { RecordId } from '@/core/records/record'
import { fefoPick, type LiveBatch } from '@/core/stock/batches'
import type { IsoDay } from '@/core/values/days'

/**
 * The batch that a line of the bill draws on: the one that the cashier chose while it holds anything, expired or not,
 * or else the first to expire of those still good.
 */
export function lineBatch(
  live: readonly LiveBatch[],
  chosenId: RecordId | undefined,
  today: IsoDay,
): LiveBatch | null {
  return live.find(({ batch }) => batch.id === chosenId) ?? fefoPick(live, today)
}
