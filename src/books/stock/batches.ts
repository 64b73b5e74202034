/** Batches entered by hand or with their product, for stock that is on the shelf already. Those of a purchase come and go with it. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { type Cleaners, editedFields } from '@/core/records/fieldCleaners'
import { NO_ROWS } from '@/core/records/lists'
import { cleanText, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import {
  batchesByProduct,
  cleanBatchCode,
  type LiveBatch,
  liveBatches,
  looseQty,
  movedByBatch,
  type StockBatch,
  soleShelf,
} from '@/core/stock/batches'
import { movesByDocument } from '@/core/stock/stockMove'
import { exceeds } from '@/core/stock/valuation'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchesLeftNow } from '@/store/views/kept/batches'
import { productNow } from '@/store/views/kept/products'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'
import { syncExpiry } from './expiry'
import { withRests } from './recounts'

type BatchDetails = Pick<StockBatch, 'code' | 'expiresAt' | 'note'>

/** A detail that is named without a value is cleared; one that is not named stays. */
export type BatchInput = BatchDetails & {
  readonly id?: RecordId
  readonly productId: RecordId
  /** What is on hand with this date now. The batch of a purchase takes no notice of it. */
  readonly opening?: Quantity
}

const DETAILS: Cleaners<BatchDetails> = { code: cleanBatchCode, expiresAt: cleanText, note: cleanText }

export function saveBatch(input: BatchInput): Promise<RecordId> {
  return inTurn(async () => {
    requireUid()
    refuseUntilMovesArrive('batches')
    const product = productNow(input.productId)
    if (!product) throw new LedgerRefusal('هذا الصنف غير موجود.')
    if (!product.trackStock) throw new LedgerRefusal('فعّل متابعة المخزون لهذا الصنف أولًا.')

    const id = input.id || newId()
    const batch: StockBatch = {
      receivedOn: isoDay(),
      unitCost: product.costPrice,
      createdAt: isoTime(),
      ...storedRow('batches', id),
      ...editedFields(DETAILS, input),
      id,
      productId: product.id,
    }
    if (!batch.code && !batch.expiresAt) throw new LedgerRefusal('اكتب تاريخ الانتهاء.')
    const keepsOpening = batch.purchaseId || input.opening === undefined
    const told = keepsOpening ? batch : toldToHold(roundQty(Number(input.opening)), batch, product)

    await together((writes) => {
      batchPut(writes, 'batches', withoutAbsent(told))
      afterwards(writes, () => syncExpiry([product.id]))
    })
    return id
  })
}

/**
 * The goods on the shelf as a batch, where a save of their product tells their expiry day or their quantity and nothing was
 * bought yet. Warnings and sales go by batches, and the first that is bought would put its own day in the place of the
 * product's.
 */
export function datedShelf(
  input: ProductInput,
  { id: productId, stock, expiresAt, costPrice, trackStock, serialized }: Product,
  known: readonly StockBatch[],
): StockBatch | undefined {
  const isTold = input.expiresAt !== undefined || input.stock !== undefined
  const isDated = isTold && expiresAt && trackStock && !serialized && stock > 0
  if (!isDated || !getData().batches) return undefined
  if (known.length > 0) {
    const shelf = input.expiresAt === undefined ? undefined : soleShelf(known)
    // Nothing had come beside it, so that what it was said to hold before is of no account.
    return shelf && { ...holdingNow(stock, { ...shelf, told: NO_ROWS }), expiresAt }
  }
  // Whoever sees no costs typed none: the batch is then worth what the product will be said to cost.
  const unitCost = costPrice || undefined
  const now = { receivedOn: isoDay(), createdAt: isoTime() }
  return withoutAbsent({ id: newId(), productId, expiresAt, opening: stock, unitCost, ...now })
}

/** The batch with an opening by which it holds `qty` now. Its moves stay as they are. */
function holdingNow(qty: Quantity, batch: StockBatch): StockBatch {
  const stored = storedRow('batches', batch.id)
  if (!stored) return { ...batch, opening: qty }
  const { opening = 0, createdAt = '' } = stored
  const { told = [{ at: createdAt, qty: opening }] } = batch
  return {
    ...batch,
    opening: roundQty(qty + opening - (batchesLeftNow().get(batch.id) ?? 0)),
    told: [...told, { at: isoTime(), qty }],
  }
}

/** The same, refused where the shelf has less than that without a day. */
function toldToHold(qty: Quantity, batch: StockBatch, product: Product): StockBatch {
  if (qty <= 0) throw new LedgerRefusal('اكتب الكمية الموجودة بهذا التاريخ.')
  const free = looseQty(
    product,
    liveBatchesNow(product.id).filter((other) => other.batch.id !== batch.id),
  )
  if (exceeds(qty, free)) {
    throw new LedgerRefusal(`الكمية أكبر من المخزون الذي ليس له تاريخ انتهاء (${free}).`)
  }
  return qty === batchesLeftNow().get(batch.id) ? batch : holdingNow(qty, batch)
}

export function deleteBatch(batchId: RecordId): Promise<void> {
  return inTurn(async () => {
    requireUid()
    const batch = storedRow('batches', batchId)
    if (!batch) return
    refuseUntilMovesArrive('purchases')
    if (batch.purchaseId && storedRow('purchases', batch.purchaseId)) {
      throw new LedgerRefusal('هذا التاريخ من فاتورة شراء. عدّل الفاتورة أو احذفها.')
    }
    if (getData().stockMoves?.some((move) => move.batchId === batchId)) {
      throw new LedgerRefusal('بيع أو أُتلف من هذه الكمية، فلا يُحذف تاريخها. صحّح التاريخ بدلًا من ذلك.')
    }

    await together((writes) => {
      batchDelete(writes, 'batches', batchId)
      afterwards(writes, () => syncExpiry([batch.productId], [batch]))
    })
  })
}

/** The product's batches that hold stock, the soonest to expire first. */
export function liveBatchesNow(productId: RecordId): LiveBatch[] {
  return liveBatches(productId, getData().batches, batchesLeftNow())
}

/**
 * The product's batches with what this document took put back. They had that for it, whatever others have sold too much since.
 */
export function batchesWithout(documentId: RecordId, productId: RecordId): readonly LiveBatch[] {
  const { batches, stockMoves } = getData()
  const own = movesByDocument(stockMoves).get(documentId)
  const { removed, written } = withRests({ removed: own?.filter((move) => move.productId === productId) })
  const back = movedByBatch([...removed.map(({ batchId, qty }) => ({ batchId, qty: -qty })), ...written])
  const held = batchesLeftNow()
  return (batchesByProduct(batches).get(productId) ?? NO_ROWS).map((batch) => ({
    batch,
    left: Math.max(0, roundQty((held.get(batch.id) ?? 0) + (back.get(batch.id) ?? 0))),
  }))
}

/** What may be taken out of a batch that somebody chose. Refuses one that is gone, or is another product's. */
export function leftInBatch(productId: RecordId, batchId: RecordId): Quantity {
  if (storedRow('batches', batchId)?.productId !== productId) {
    throw new LedgerRefusal('تاريخ الانتهاء هذا لم يعد موجودًا.')
  }
  return batchesLeftNow().get(batchId) ?? 0
}
