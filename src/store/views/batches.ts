/** What each batch still holds, what has expired or soon will, and what went back to suppliers or was written off. */
import { wentToAnother } from '@/core/purchases/returnsAtRate'
import { groupBy, NO_ROWS, perList, recordsWith } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { batchesByProduct, type LiveBatch, liveBatches } from '@/core/stock/batches'
import { expiringAmong, expirySummary } from '@/core/stock/expiry'
import { movesOfProduct } from '@/core/stock/stockMove'
import { expiryWindowOf } from '@/core/trade/expiryWindow'
import { hasModule } from '@/core/trade/modules'
import { compareText } from '@/core/values/arabicText'
import type { IsoDay } from '@/core/values/days'
import { periodLockProblem } from '@/core/values/refusal'
import { batchesLeftNow, batchesNow } from './kept/batches'
import { productsNow } from './kept/products'
import { sharedView, viewHook } from './view'

export const useBatches = viewHook(({ batches }) => batches)

/** By the batch's id. One that is used up has none. */
const left = sharedView((books) =>
  books.batches && books.stockMoves && books.catalog ? batchesLeftNow(books) : undefined,
)

/** The product's batches that hold stock, the soonest to expire first. Empty while they load. */
export const useLiveBatches = viewHook((books, productId: RecordId | undefined) => {
  const held = left(books)
  return productId && held ? liveBatches(productId, books.batches, held) : []
})

const liveByProduct = perList((live: readonly LiveBatch[]) => groupBy(live, ({ batch }) => batch.productId))

/** The batches that hold stock by their product, the soonest to expire first. None where expiry days are not kept. */
export const useTillBatches = viewHook((books) => {
  const isKept = hasModule(books.settings, 'batches') && left(books)
  return liveByProduct(isKept ? batchesNow(books) : NO_ROWS)
})

/** The used-up ones too, the latest received first. */
export const useProductBatches = viewHook((books, productId: RecordId | undefined) => {
  const held = left(books)
  if (!productId || !held) return undefined
  return (batchesByProduct(books.batches).get(productId) ?? [])
    .map((batch) => ({ batch, left: held.get(batch.id) ?? 0 }))
    .sort(
      (a, b) =>
        compareText(b.batch.receivedOn, a.batch.receivedOn) ||
        compareText(b.batch.createdAt, a.batch.createdAt),
    )
})

/** The ids of the product's batches that were entered by hand and never drawn on: only these can be deleted. */
export const useUnusedBatches = viewHook(({ batches, stockMoves }, productId: RecordId) => {
  if (!stockMoves) return []
  const drawnOn = new Set(movesOfProduct(productId, stockMoves).map(({ batchId }) => batchId))
  return (batchesByProduct(batches).get(productId) ?? [])
    .filter(({ id, purchaseId }) => !purchaseId && !drawnOn.has(id))
    .map(({ id }) => id)
})

const expiring = sharedView((books, day: IsoDay) => {
  if (!books.batches || !books.stockMoves || !books.catalog) return undefined
  // The first look at the stock takes long, and most businesses keep no batches.
  if (books.batches.length === 0) return NO_ROWS
  return expiringAmong(batchesNow(books), productsNow(books), day, expiryWindowOf(books.settings))
})

/** So many days before their expiry, goods are warned of: below 0 where the business keeps no expiry days. */
export const useExpiryWindow = viewHook(({ settings }) => expiryWindowOf(settings))

/** What has expired by that day, or will within the window that the settings name. The soonest first. */
export const useExpiringBatches = viewHook((books, day: IsoDay = books.today) => expiring(books, day))

export const useExpirySummary = viewHook((books) => {
  const rows = expiring(books, books.today)
  return rows && expirySummary(rows)
})

export const usePurchaseReturns = viewHook(({ purchaseReturns }, supplierId?: RecordId) =>
  purchaseReturns?.filter((row) => !supplierId || row.supplierId === supplierId).sort(newestFirst),
)

/** Goods that went back on the account of one supplier, while their bill is on that of another. */
export const useReturnsElsewhere = viewHook((books, supplierId: RecordId) => {
  const { purchases, purchaseReturns = NO_ROWS, settings } = books
  return purchaseReturns.flatMap((sentBack) => {
    const billIds = sentBack.items.flatMap(({ told }) => told?.purchaseId ?? NO_ROWS)
    const bill = recordsWith(billIds, purchases).find((each) => wentToAnother(sentBack, each))
    const isHis = [sentBack.supplierId, bill?.supplierId].includes(supplierId)
    const isOpen = !periodLockProblem(sentBack.date, settings.booksClosedThrough)
    return bill && isHis && isOpen ? { sentBack, bill } : NO_ROWS
  })
})
