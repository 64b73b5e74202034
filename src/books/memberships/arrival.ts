/** On a new phone a member may be there while his terms and visits still download. */
import { refuseUntilArrived } from '@/books/frame/arrival'

/**
 * Half of the terms or of their schedules would sell a month twice, and half of the visits let somebody in too often.
 */
export function refuseWhileMembersLoad(): void {
  refuseUntilArrived(
    ['customers', 'memberSubs', 'checkIns', 'invoices', 'recurring'],
    'لم تكتمل قراءة الاشتراكات على هذا الجهاز بعد. حاول بعد لحظة.',
  )
}
