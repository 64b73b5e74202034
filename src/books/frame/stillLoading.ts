/** On a new phone a document may have arrived before its stock moves and its money. */

import type { CollectionName } from '@/core/books'
import { refuseUntilArrived } from './arrival'

export const INVOICES_STILL_LOADING = 'لم تكتمل قراءة الفواتير على هذا الجهاز بعد. حاول بعد لحظة.'

export const CUSTOMERS_STILL_LOADING = 'لم تكتمل قراءة الزبائن على هذا الجهاز بعد. حاول بعد لحظة.'

const TOUCHED_BY_A_DOCUMENT: readonly CollectionName[] = ['stockMoves', 'payments', 'entries', 'catalog']

/** An edit would take the goods out a second time, and a deletion leave them and the payments behind. */
export function refuseWhileEffectsLoad(): void {
  refuseUntilArrived(TOUCHED_BY_A_DOCUMENT, INVOICES_STILL_LOADING)
}
