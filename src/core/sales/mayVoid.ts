/** Who may take a sale back. */
import type { CapabilitySet } from '@/core/team/capabilities'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { InvoiceRecord } from './invoice'

/** Without the right to return any sale, only one's own: dated today, and written today too. */
export function mayVoid(
  { type, date, createdAt, createdBy }: Pick<InvoiceRecord, 'type' | 'date' | 'createdAt' | 'createdBy'>,
  can: Pick<CapabilitySet, 'returnSales' | 'voidOwnSales'>,
  actingUid: string | undefined,
  today: IsoDay = isoDay(),
): boolean {
  if (type !== 'sale') return false
  if (can.returnSales) return true
  if (!can.voidOwnSales || !actingUid || createdBy !== actingUid) return false
  return date === today && (!createdAt || isoDay(Date.parse(createdAt)) === today)
}
