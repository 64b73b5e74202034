/** What to ask before an account leaves the chart, be it a bank's, a category's or one of the owner's own. */
import { refuseUntilArrived } from '@/books/frame/arrival'
import type { CollectionName } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import { getData } from '@/store/state/snapshot'

/** In lists that are still loading, every account looks unused. */
export function assertMovementsLoaded(names: readonly CollectionName[]): void {
  refuseUntilArrived(names, 'لم تكتمل قراءة الحركات بعد. حاول بعد لحظة.')
}

export function isInManualEntry(accountId: string): boolean {
  const { manualEntries = NO_ROWS } = getData()
  return manualEntries.some(({ lines }) => lines.some((line) => line.accountId === accountId))
}
