/**
 * Papers from before anybody followed the quantity of their goods. What was counted first had these in it, and stays as it was
 * counted, whatever becomes of the papers: what they say more or less of its worth is the owner's.
 */
import { type DocumentBooks, goodsUnfollowed } from '@/core/accounting/firstGoods'
import { madeOf } from '@/core/catalogue/deleteImpact'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { isLookAtShelf, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import type { MoneyAmount } from '@/core/values/money'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchPut } from '@/store/writes/batch'
import { followedProduct } from './deletedGoods'

/** One document, in the list of its kind. */
type Paper = Pick<DocumentBooks, 'purchases' | 'purchaseReturns' | 'invoices'>

type PaperChange = {
  /** Nothing where it comes back. */
  readonly before?: Paper
  /** Nothing where it is deleted. */
  readonly after?: Paper
  /** Those that it has, or had when it was deleted. Their goods are followed. */
  readonly moves: readonly StockMove[]
}

export function keepFirstCounts(writes: WriteBatch, { before, after, moves }: PaperChange): void {
  const { purchases, purchaseReturns, invoices }: Paper = before ?? after ?? {}
  const followed = new Set(moves.map(({ productId }) => productId))
  for (const { id, createdAt = '', items } of purchases ?? purchaseReturns ?? invoices ?? NO_ROWS) {
    const named = new Set(items.flatMap(({ productId, qty }) => (qty === 0 ? [] : (productId ?? []))))
    for (const productId of named) {
      const first = followed.has(productId) ? undefined : firstCountSince(createdAt, productId)
      const less = first ? worthOn(before, productId) - worthOn(after, productId) : 0
      // What is there without a cost, or of an ingredient, passes for what the books have.
      const isValued = followedProduct(productId)?.costPrice && !madeOf(getData().catalog).has(productId)
      if (!first || !isValued || less === 0) continue
      // Two phones that delete a paper unseen by each other write this once.
      const moveId = `${id}-${productId}-unseen`
      const worth = (storedRow('stockMoves', moveId)?.broughtIn ?? 0) + less
      const { date, createdAt: countedAt } = first
      const place = { id: moveId, productId, date, createdAt: countedAt, qty: 0, reason: 'adjust' } as const
      batchPut(writes, 'stockMoves', { ...place, broughtIn: worth, ofOpening: worth })
    }
  }
}

/** When somebody first looked at the shelf since then. */
export function firstCountSince(since: string, productId: RecordId): StockMove | undefined {
  const counts = movesOfProduct(productId, getData().stockMoves).filter(isLookAtShelf)
  const later = counts.filter(({ createdAt = '' }) => createdAt > since)
  return later.sort((a, b) => compareText(a.createdAt, b.createdAt))[0]
}

function worthOn(paper: Paper = {}, productId: RecordId): MoneyAmount {
  const product = followedProduct(productId)
  const { stockMoves, siteIssues } = getData()
  const cost = product ? anchorOf(product, stockMoves).cost : 0
  return goodsUnfollowed(productId, cost, { ...paper, siteIssues }) ?? 0
}
