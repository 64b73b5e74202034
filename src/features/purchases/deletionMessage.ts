import { movesOfPurchase } from '@/books/stock/postMoves'
import type { RecordId } from '@/core/records/record'
import { keptShelves } from '@/features/stock/keptShelves'

/** What becomes of the shelf. Goods whose quantity nobody followed yet have never been added to it. */
export function deletionMessage(purchaseId: RecordId): string {
  if (movesOfPurchase(purchaseId).length === 0) return 'لم تُضف بضاعتها إلى كمية الرف، فتبقى الكمية كما هي.'
  const consequence = 'تُرجع الكمية من الرف، وتُعاد التكلفة إلى ما كانت عليه.'
  const kept = keptShelves(purchaseId, 'إن أعدت البضاعة إلى المورّد فسجّل إرجاعًا بدل الحذف.')
  return [consequence, ...kept].join('\n\n')
}
