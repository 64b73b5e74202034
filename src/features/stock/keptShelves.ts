/** Shelves that stay as they are when a document is deleted: somebody has counted them since, and found them as if there was none. */
import { shelvesFoundWithout } from '@/books/stock/acrossPhones'
import type { RecordId } from '@/core/records/record'
import { movesByDocument } from '@/core/stock/stockMove'
import { counted, NOUNS } from '@/core/values/counted'
import { getData } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'

const MOST_NAMED = 3

/** `otherwise` is for goods that really move with the deletion. */
export function keptShelves(documentId: RecordId, otherwise: string): string[] {
  const kept = shelvesFoundWithout(movesByDocument(getData().stockMoves).get(documentId) ?? [])
  if (kept.length === 0) return []
  const names = kept.map((id) => `«${productNow(id)?.name}»`).join(' و')
  const goods = kept.length > MOST_NAMED ? counted(kept.length, NOUNS.product) : names
  return [`كمية ${goods} تبقى كما وجدتها على الرف بعد ذلك. ${otherwise}`]
}
