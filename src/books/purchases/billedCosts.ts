/** What goods cost that nobody counts: as much as their newest bill says. */
import { knowsDocuments } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { refreshRecipeCosts } from '@/books/stock/recipeCosts'
import { correctSales } from '@/books/stock/soldCosts'
import { costBaked } from '@/books/stock/uncountedGoods'
import { isUncounted, type Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { type BilledCost, newestCost } from '@/core/purchases/asBilled'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { unitsNow } from '@/core/stock/recounts'
import { isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, changesIn, listAfter } from '@/store/writes/batch'

/** Call it once the purchase is in the batch. A cost that was typed since the newest bill stands until that says something else. */
export function putBilledCosts(writes: WriteBatch): void {
  const { catalog, purchases, stockMoves } = getData()
  const changes = changesIn(writes, 'purchases')
  const edited = changesIn(writes, 'catalog')
  const items = [...changes.values()].flatMap(({ before, after }) => [
    ...(before?.items ?? NO_ROWS),
    ...(after?.items ?? NO_ROWS),
  ])
  const ids = items.flatMap(({ productId }) => productId ?? NO_ROWS)
  const costs = new Map<RecordId, { readonly costPrice: MoneyAmount }>()
  for (const product of recordsWith(ids, catalog)) {
    const { id } = product
    if (!isUncounted(edited.get(id)?.after ?? product)) continue
    const own = documentsOfProduct(id, purchases)
    const before = newestCost(id, { purchases: own, stockMoves })
    const now = newestCost(id, { purchases: listAfter(own, changes), stockMoves })
    const isNew = now !== undefined && !storedRow('purchases', now.bill.id)
    const isSameBill = now?.bill.id === before?.bill.id
    const isTypedSince = product.costPrice !== before?.costPrice
    if (!isNew && (isSameBill ? now?.costPrice === before?.costPrice : isTypedSince)) continue
    const { costPrice } = now ?? costTypedBefore(product)
    if (!costPrice) continue
    costs.set(id, { costPrice })
    const costTyped = isTypedSince ? { costPrice: product.costPrice, at: isoTime() } : product.costTyped
    batchMerge(writes, 'catalog', id, { costPrice, costTyped })
    if (before && !isNew) correctSince(writes, id, before, costPrice)
  }
  if (costs.size === 0) return
  afterwards(writes, () => refreshRecipeCosts(costs))
  afterwards(writes, costBaked)
}

/** Where no bill names the goods any more: those that did may have meant others. */
function costTypedBefore({ id: productId, costTyped }: Product): Partial<Pick<Product, 'costPrice'>> {
  if (!costTyped) return {}
  const units = unitsNow({ productId, createdAt: costTyped.at }, getData().stockMoves)
  return { costPrice: costTyped.costPrice / units }
}

/** What was sold since at the old cost of that bill. */
function correctSince(writes: WriteBatch, productId: RecordId, old: BilledCost, to: MoneyAmount): void {
  if (!knowsDocuments()) return
  const since = documentsOfProduct(productId, getData().invoices).filter(
    (sale) => newestFirst(sale, old.bill) < 0,
  )
  correctSales(
    writes,
    since.map(({ id: invoiceId }) => ({ invoiceId, productId, from: old.costPrice, to })),
  )
}
