/** On a new phone a member may be there while his terms and visits still download. */
import { haveArrived } from '@/books/frame/arrival'
import { LedgerRefusal } from '@/core/values/refusal'

/**
 * Half of the terms or of their schedules would sell a month twice, and half of the visits let somebody in too often.
 */
export function refuseWhileMembersLoad(): void {
  if (!haveArrived('customers', 'memberSubs', 'checkIns', 'invoices', 'recurring')) {
    throw new LedgerRefusal('لم تكتمل قراءة الاشتراكات على هذا الجهاز بعد. حاول بعد لحظة.')
  }
}
