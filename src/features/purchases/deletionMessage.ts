import { storedMovesOf } from '@/books/stock/postMoves'
import type { RecordId } from '@/core/records/record'

/** What becomes of the shelf. Goods whose quantity nobody followed yet have never been added to it. */
export function deletionMessage(purchaseId: RecordId): string {
  return storedMovesOf(purchaseId).length > 0
    ? 'تُرجع الكمية من الرف، وتُعاد التكلفة إلى ما كانت عليه.'
    : 'لم تُضف بضاعتها إلى كمية الرف، فتبقى الكمية كما هي.'
}
