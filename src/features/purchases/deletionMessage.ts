import { storedMovesOf } from '@/books/stock/postMoves'
import type { RecordId } from '@/core/records/record'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { storedRow } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'

/** What becomes of the shelf, and of the money that went out with the bill. */
export function deletionMessage(purchaseId: RecordId): string {
  // Goods whose quantity nobody followed yet have never been added to the shelf.
  const shelf =
    storedMovesOf(purchaseId).length > 0
      ? 'تُرجع الكمية من الرف، وتُعاد التكلفة إلى ما كانت عليه.'
      : 'لم تُضف بضاعتها إلى كمية الرف، فتبقى الكمية كما هي.'
  const { paid = 0, extrasTotal = 0 } = storedRow('purchases', purchaseId) ?? {}
  const spent = paid + extrasTotal
  if (spent === 0) return shelf

  const { decimals, currencySymbol } = settingsNow()
  const money = formatMoneyWithSymbol(spent, decimals, currencySymbol)
  return `${shelf}\n\nويُحذف معها ما دُفع فيها، ${money}، كأنه لم يُدفع.`
}
