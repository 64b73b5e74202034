/**
 * Sales of goods whose bill is corrected afterwards, as after a mistyped exchange rate. They follow the goods' cost, or
 * the mistake would stay in the profit for good, and the shelf and the journal would disagree on what is left.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import type { Purchase, SoldCost } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS, perList } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { InvoiceLine } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { movesOfProduct } from '@/core/stock/stockMove'
import { costsAlong } from '@/core/stock/valuation'
import { anyDayLockProblem } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import type { PlannedGoods } from './goods'

/** To be asked before the goods are written. */
export function soldCostsChangedBy({ removed, written }: PlannedGoods): SoldCost[] {
  const replaced = new Set([...removed, ...written].map(({ id }) => id))
  const productIds = new Set([...removed, ...written].map(({ productId }) => productId))
  return [...productIds].flatMap((productId) => {
    const product = storedRow('catalog', productId)
    if (!product) return []
    const before = movesOfProduct(productId, getData().stockMoves)
    const kept = before.filter(({ id }) => !replaced.has(id))
    const anchor = anchorOf(product, before)
    const costs = costsAlong(anchor, before)
    const corrected = costsAlong(anchor, [...kept, ...movesOfProduct(productId, written)])
    return kept.flatMap(({ id, invoiceId, qty, note }) => {
      // Of a dish's ingredients the move says whose they were, and the dish keeps its cost.
      if (note) return []
      const [from = 0, to = 0] = [costs.get(id), corrected.get(id)]
      // Where the bill no longer names the goods, what they cost is not known better than before.
      return invoiceId && qty < 0 && to > 0 && from !== to ? { invoiceId, productId, from, to } : []
    })
  })
}

/**
 * Without a line, a sale may long have other lines than this device knows, and writing ours would undo them. The purchase
 * then keeps the new costs until somebody knows both.
 *
 * A cost that was typed stays, and so does a closed period. A dish keeps its cost, and a sale of which goods came back:
 * they have taken the old one to the shelf.
 */
export function putSoldCosts(writes: WriteBatch, purchaseId: RecordId, changes: readonly SoldCost[]): void {
  if (changes.length === 0) return
  if (!knowsDocuments()) {
    batchMerge(writes, 'purchases', purchaseId, { soldCosts: changes })
    return
  }
  const { invoices, settings } = getData()
  for (const [invoiceId, ofSale] of groupBy(changes, (change) => change.invoiceId)) {
    const sale = storedRow('invoices', invoiceId)
    const isOpen =
      sale?.type === 'sale' &&
      !anyDayLockProblem([sale.date], settings?.booksClosedThrough) &&
      returnsOfSale(invoices, invoiceId).length === 0
    if (!isOpen) continue
    const items = sale.items.map((line) => ofSale.reduce(withCost, line))
    if (items.some((line, at) => line !== sale.items[at]))
      batchMerge(writes, 'invoices', invoiceId, { items })
  }
}

function withCost(line: InvoiceLine, { productId, from, to }: SoldCost): InvoiceLine {
  const isMeant = productId === line.productId && from === line.costAtSale && !line.recipe
  return isMeant ? { ...line, costAtSale: to } : line
}

/** The purchases that were edited without a line, and whose sales have yet to follow. */
export const withSoldCosts = perList((purchases: readonly Purchase[]) =>
  purchases.filter(({ soldCosts }) => soldCosts),
)

export function putLateSoldCosts(): Promise<void> {
  return inTurn(async () => {
    if (!haveArrived('purchases', 'invoices') || !knowsDocuments() || runsAreOff()) return
    for (const { id, soldCosts = NO_ROWS } of withSoldCosts(getData().purchases)) {
      await together((writes) => {
        batchMerge(writes, 'purchases', id, { soldCosts: undefined })
        putSoldCosts(writes, id, soldCosts)
      })
    }
  })
}
