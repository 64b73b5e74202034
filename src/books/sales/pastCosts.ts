/** A cost that is typed after the sales, for the sold lines that have none. */
import { knowsDocuments, refuseUntilArrived } from '@/books/frame/arrival'
import { getSettings } from '@/books/frame/settings'
import { INVOICES_STILL_LOADING } from '@/books/frame/stillLoading'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { putUntold } from '@/books/stock/pooledCosts'
import { storedMovesOf } from '@/books/stock/postMoves'
import { costTakenAnew } from '@/books/stock/soldCosts'
import { keepFirstCounts } from '@/books/stock/unseenGoods'
import { NO_ROWS } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { type BackfillCount, type BackfillPlan, planCostBackfill } from '@/core/reports/costBackfill'
import { soldAlone } from '@/core/sales/ingredientCosts'
import type { InvoiceLine } from '@/core/sales/invoice'
import { unitsNow } from '@/core/stock/recounts'
import { mergesByProduct } from '@/core/stock/stockMove'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'
import { batchLines, beside, commitInBatches } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

const NO_LINE =
  'كتابة التكلفة على المبيعات السابقة تغيّر سطور فواتير قد يكون جهاز آخر عدّلها. اتصل بالإنترنت ثم أعد المحاولة.'

/**
 * Lines that have a cost keep it, and so does the closed period. Goods whose cost is known for the time of their sale take that
 * one. The profit of the days it reaches changes with it.
 */
export function applyCostToPastSales(productId: RecordId, cost: MoneyAmount): Promise<BackfillCount> {
  return inTurn(async () => {
    requireUid()
    refuseUntilArrived(['invoices'], INVOICES_STILL_LOADING)
    const product = storedRow('catalog', productId)
    if (!product) throw new LedgerRefusal('هذا الصنف لم يعد في الأصناف.')
    if (!isPositive(cost)) throw new LedgerRefusal('اكتب تكلفة الصنف أولًا.')
    if (!knowsDocuments()) throw new LedgerRefusal(NO_LINE)

    const { booksClosedThrough } = await getSettings()
    const plan = (known = cost, firstId?: RecordId) => {
      const { invoices, stockMoves } = getData()
      return planCostBackfill(invoices, productId, known, booksClosedThrough, stockMoves, firstId)
    }
    const { writes, lines, locked } = plan()
    const result = { documents: writes.length, lines, locked }
    if (writes.length === 0) return result

    // The cost at which they have left their shelf: by any other, the books would disagree with it.
    await costTakenAnew(writes.map(({ invoiceId }) => ({ productId, invoiceId, from: 0 })))
    // Where another phone has edited one of them at this moment, they stay on the page that asks for costs.
    const fillIn = (planned: BackfillPlan, isLearning?: true) =>
      commitInBatches(planned.writes, (writes, { invoiceId, items }) => {
        batchLines(writes, 'invoices', invoiceId, { items })
        keepShelf(beside(writes), productId, { invoiceId, items }, isLearning)
      })
    for (const [firstId, known] of costsBeforeMerges(productId)) {
      if (known > 0) await fillIn(plan(known, firstId))
    }
    await fillIn(plan(), true)
    // What merges have found on the shelf is worth what it was.
    await together((writes) => putUntold(writes, productId))
    recordAudit({
      action: 'edit',
      coll: 'catalog',
      docId: productId,
      label: `تكلفة المبيعات السابقة لصنف ${product.name}`,
      amount: cost,
      before: { costAtSale: 0 },
      after: { costAtSale: cost, documents: result.documents, lines },
    })
    return result
  })
}

/** What the goods of each product had cost until it became one with others: what was sold by then has left its shelf at that. */
function costsBeforeMerges(productId: RecordId): ReadonlyMap<RecordId, MoneyAmount> {
  const { stockMoves } = getData()
  const merges = [...(mergesByProduct(stockMoves).get(productId) ?? NO_ROWS)]
  // Of a later one, what all that were merged by then had cost together.
  const costs = merges.sort(newestFirst).flatMap((move) =>
    Object.entries(move.firstCosts ?? {}).map(([id, cost]) => {
      const mergedFrom = id === productId ? undefined : id
      return [id, cost / unitsNow({ productId, mergedFrom }, stockMoves)] as const
    }),
  )
  return new Map(costs)
}

/** What had gone before the shelf was counted was not on it: its worth is not there to leave. */
export function keepShelf(
  writes: WriteBatch,
  productId: RecordId,
  { invoiceId, items }: Pick<BackfillPlan['writes'][number], 'invoiceId' | 'items'>,
  isLearning?: true,
): void {
  const sale = storedRow('invoices', invoiceId)
  if (!sale) return
  const withOwn = (lines: readonly InvoiceLine[]) => ({
    invoices: [{ ...sale, items: lines.flatMap(soldAlone).filter((line) => line.productId === productId) }],
  })
  const moves = storedMovesOf(invoiceId)
  keepFirstCounts(writes, { before: withOwn(sale.items), after: withOwn(items), moves, isLearning })
}
