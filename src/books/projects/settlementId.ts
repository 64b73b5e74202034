import type { Settlement } from '@/core/projects/settledDays'
import { newId, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { storedRow } from '@/store/state/snapshot'

type Day = { readonly id: RecordId; readonly date: IsoDay }

/**
 * The id of the bill or the expense that settles these days, the oldest first. Made from them, so that two phones which
 * settle the same ones without a line write one record. `custodyId` is for money out of an engineer's hand: where the
 * office pays as well, both have left.
 */
export function settlementId(kind: Settlement, days: readonly Day[], custodyId?: RecordId): RecordId {
  const parts = [kind, days[0]?.id, days.at(-1)?.date, days.length, custodyId]
  const id = parts.filter(Boolean).join('_')
  // Another phone took a day off while it was paid, and it was marked again since: this is a second payment.
  const isTaken = storedRow('expenses', id) ?? storedRow('entries', id)
  return isTaken ? newId() : id
}
