import { storedMovesOf } from '@/books/stock/postMoves'
import { hasGoodsGone } from '@/core/purchases/billedGoods'
import type { RecordId } from '@/core/records/record'
import { formatMoneyWithSymbol } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { settingsNow } from '@/store/views/settings'

/** What becomes of the shelf, of what went back to the supplier, and of the money that went out with the bill. */
export function deletionMessage(purchaseId: RecordId): string {
  // Goods whose quantity nobody followed yet have never been added to the shelf.
  const shelf =
    storedMovesOf(purchaseId).length > 0
      ? 'تُرجع الكمية من الرف، وتُعاد التكلفة إلى ما كانت عليه.'
      : 'لم تُضف بضاعتها إلى كمية الرف، فتبقى الكمية كما هي.'
  const purchase = storedRow('purchases', purchaseId)
  const sentBack =
    purchase && hasGoodsGone(purchase, getData())
      ? '\n\nوما أرجعته منها للمورّد لا يُحذف معها: يبقى خارج الرف، وتبقى قيمته لك عنده.'
      : ''
  const { paid = 0, extrasTotal = 0 } = purchase ?? {}
  const spent = paid + extrasTotal
  if (spent === 0) return `${shelf}${sentBack}`

  const { decimals, currencySymbol } = settingsNow()
  const money = formatMoneyWithSymbol(spent, decimals, currencySymbol)
  return `${shelf}${sentBack}\n\nويُحذف معها ما دُفع فيها، ${money}، كأنه لم يُدفع.`
}
