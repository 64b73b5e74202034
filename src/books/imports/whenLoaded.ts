import { refuseUntilArrived } from '@/books/frame/arrival'
import type { CollectionName } from '@/core/books'

/** Against half of a list, what the books hold already would be added again, and what was sold would pass for unsold. */
export function refuseUntilLoaded(...names: readonly CollectionName[]): void {
  refuseUntilArrived(names, 'لم تكتمل قراءة الدفاتر بعد. حاول بعد لحظة.')
}
