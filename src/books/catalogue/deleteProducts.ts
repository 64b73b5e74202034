/** Taking products out of the catalogue. Their moves, invoices and purchases stay in the books. */

import { refuseUntilArrived, refuseUntilMovesArrive } from '@/books/frame/arrival'
import { putBack } from '@/books/frame/deletion'
import { afterwards } from '@/books/frame/followUps'
import { assertPeriodOpen, isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { deleteWithTrail } from '@/books/frame/trail'
import { inTurn } from '@/books/frame/turns'
import { noteBroughtBack } from '@/books/stock/broughtBack'
import {
  costOfLeft,
  DEVICE_LISTS,
  deletedProduct,
  devicesOnShelf,
  followedProduct,
  isOfDeletion,
  writeOffId,
} from '@/books/stock/deletedGoods'
import { syncExpiry } from '@/books/stock/expiry'
import { openingPart } from '@/books/stock/firstGoods'
import { movesWhere } from '@/books/stock/postMoves'
import { recostMade } from '@/books/stock/recipeCosts'
import { numbersProblem } from '@/books/stock/serialUnits'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { byId, NO_ROWS, recordsWith } from '@/core/records/lists'
import { isOfImport, type RecordId, withoutAbsent } from '@/core/records/record'
import { batchesByProduct, type StockBatch } from '@/core/stock/batches'
import { anchorOf } from '@/core/stock/costAnchor'
import {
  NAMING_FIELDS,
  type ReferringRow,
  referencePatches,
  referencesBack,
} from '@/core/stock/productReferences'
import type { SerialUnit } from '@/core/stock/serials'
import { movesGoods, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal } from '@/core/values/refusal'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { productsNow, productsToValue } from '@/store/views/kept/products'
import { batchDelete, batchPut, batchPutKeeping } from '@/store/writes/batch'
import { requireUid } from '@/store/writes/paths'

/** All that is needed to take a deletion back. Records are as they were before it. */
export type DeletedProducts = {
  readonly products: readonly Product[]
  readonly batches: readonly StockBatch[]
  readonly devices: readonly SerialUnit[]
  /** The moves that brought their stock to zero. */
  readonly moveIds: readonly RecordId[]
  readonly patched: readonly ReferringRow[]
}

/** Only for a product that has never moved and was never bought. */
export function deleteProduct(productId: RecordId): Promise<void> {
  return inTurn(() => together(productDeletion(productId)))
}

/** For an operation that deletes more. The moves that the import `batch` made keep no product, and go with it. */
export function productDeletion(productId: RecordId, batch?: RecordId): (writes: WriteBatch) => void {
  requireUid()
  refuseUntilMovesArrive('purchases', 'batches', ...DEVICE_LISTS)
  const { stockMoves, purchases } = getData()
  const moves = movesOfProduct(productId, stockMoves)
  const isItsOwn = isOfImport(batch)
  if (
    !moves.every((move) => isItsOwn(move) || !movesGoods(move)) ||
    documentsOfProduct(productId, purchases).length > 0
  ) {
    throw new LedgerRefusal(
      'لهذا الصنف حركة مخزون في الدفتر، وحذفه يغيّر أرقامًا مسجّلة. غيّر اسمه أو أوقف تتبّع كميته بدل حذفه.',
    )
  }
  const product = storedRow('catalog', productId)
  const batches = batchesOf([productId])
  const devices = devicesOnShelf([productId])
  return (writes) => {
    if (product) deleteWithTrail(writes, 'catalog', product, { mergedIds: product.mergedIds })
    for (const { id } of batches) batchDelete(writes, 'batches', id)
    for (const { id } of devices) batchDelete(writes, 'serialUnits', id)
    for (const { id } of moves) batchDelete(writes, 'stockMoves', id)
  }
}

/** Writes their stock off, and takes them out of every recipe, menu, style, promotion and price list. */
export function deleteProducts(productIds: readonly RecordId[]): Promise<DeletedProducts> {
  return inTurn(async () => {
    requireUid()
    refuseUntilArrived(
      ['stockMoves', 'purchases', 'catalog', 'batches', ...DEVICE_LISTS],
      'لم تكتمل قراءة الأصناف وحركاتها بعد. حاول بعد لحظة.',
    )
    const listed = new Set(productIds)
    const products = (getData().catalog ?? NO_ROWS).filter(({ id }) => listed.has(id))
    const devices = devicesOnShelf(products.map(({ id }) => id))
    const shelves = recordsWith(productIds, productsToValue())
    const moves = zeroingMoves(shelves)
    // The used-up ones stay for goods that customers return: the product may come back for them.
    const batches = batchesOf(shelves.flatMap(({ id, stock }) => (stock === 0 ? NO_ROWS : id)))
    await assertPeriodOpen(moves.find(({ qty, ofOpening }) => qty !== 0 || ofOpening)?.date)

    // The stock itself is left alone: the record is about to go, and an undo brings it back as it was.
    const patches = referencePatches(getData(), new Set(products.map(({ id }) => id)))
    await together((writes) => {
      for (const product of products)
        deleteWithTrail(writes, 'catalog', product, { mergedIds: product.mergedIds })
      for (const { id } of batches) batchDelete(writes, 'batches', id)
      for (const { id } of devices) batchDelete(writes, 'serialUnits', id)
      for (const { after } of patches) putReferences(writes, after)
      for (const move of moves) batchPut(writes, 'stockMoves', move)
      afterwards(writes, () => recostMade(madeAmong(patches.map(({ after }) => after))))
    })
    const moveIds = moves.map(({ id }) => id)
    return { products, batches, devices, moveIds, patched: patches.map(({ before }) => before) }
  })
}

function batchesOf(productIds: readonly RecordId[]): readonly StockBatch[] {
  const byProduct = batchesByProduct(getData().batches)
  return productIds.flatMap((id) => byProduct.get(id) ?? NO_ROWS)
}

/** The trail keeps its notes of the deletion. */
export function undoDeleteProducts(deletion: DeletedProducts): Promise<void> {
  const { products, batches, devices, moveIds, patched } = deletion
  return inTurn(async () => {
    requireUid()
    // One that was saved anew since has its own stock, and goes on from the shelf that the deletion had emptied.
    const isGone = ({ productId }: Pick<StockMove, 'productId'>) => !storedRow('catalog', productId)
    const listed = new Set(moveIds)
    const undone = movesWhere(
      (move) => isOfDeletion(move) && listed.has(writeOffId(move.productId)) && isGone(move),
    ).map(({ id }) => id)
    const productIds = products.map(({ id }) => id)
    const referring = referencesBack(patched, getData(), new Set(productIds))
    await together((writes) => {
      putBack(writes, 'catalog', withStockSince(products, undone))
      noteBroughtBack(writes, productIds)
      putBack(writes, 'batches', batches.filter(isGone))
      const isFree = (device: SerialUnit) => numbersProblem([device]) === null
      putBack(writes, 'serialUnits', devices.filter(isGone).filter(isFree))
      for (const row of referring) putReferences(writes, row)
      for (const id of undone) batchDelete(writes, 'stockMoves', id)
      afterwards(writes, () => recostMade(madeAmong(referring)))
      afterwards(writes, () => syncExpiry(productIds))
    })
  })
}

/**
 * Whether a product may come back long after its deletion, for goods that a customer returns. Only one whose shelf was empty: what
 * somebody had given up with it would come back as well.
 */
export function mayBringBack(productId: RecordId): boolean {
  const isInClosed = ({ qty, date }: StockMove) => qty !== 0 && isInClosedPeriod(date)
  const writtenOff = movesOfProduct(productId, getData().stockMoves).filter(isOfDeletion)
  return deletedProduct(productId)?.stock === 0 && !writtenOff.some(isInClosed)
}

/** Recipes, menus and price lists that had named it go on without it. */
export async function bringProductBack(productId: RecordId): Promise<void> {
  const product = deletedProduct(productId)
  if (!product || !mayBringBack(productId)) return
  const moveIds = [writeOffId(productId)]
  await undoDeleteProducts({ products: [product], moveIds, batches: [], devices: [], patched: [] })
}

/** Their papers may have changed since, and another phone may have sold some of them before it heard of the deletion. */
function withStockSince(products: readonly Product[], moveIds: readonly RecordId[]): readonly Product[] {
  const books = getData()
  const returning = products
    .filter(({ id }) => !storedRow('catalog', id))
    .map((product) => {
      const { costAnchor, costPrice } = followedProduct(product.id) ?? product
      return withoutAbsent({ ...product, costAnchor, costPrice })
    })
  const catalog = [...(books.catalog ?? NO_ROWS), ...returning]
  const stockMoves = books.stockMoves?.filter(({ id }) => !moveIds.includes(id))
  const now = byId(productsNow({ ...books, catalog, stockMoves }))
  return returning.map((product) => now.get(product.id) ?? product)
}

const madeAmong = (rows: readonly ReferringRow[]) =>
  rows.flatMap(({ coll, row }) => (coll === 'catalog' ? row.id : []))

/** Writes only the fields in which the record names products. */
export function putReferences(writes: WriteBatch, { coll, row }: ReferringRow): void {
  const kept = Object.keys(row).filter((field) => !NAMING_FIELDS[coll].includes(field))
  batchPutKeeping(writes, coll, row, kept)
}

function zeroingMoves(products: readonly Product[]): StockMove[] {
  const date = isoDay()
  const createdAt = isoTime()
  return products.flatMap((product) => {
    const { id, name, trackStock, stock } = product
    const qty = trackStock ? 0 - roundQty(stock) : 0
    const known = openingPart(product)
    if (!trackStock && !known.ofOpening) return []
    return {
      id: writeOffId(id),
      productId: id,
      qty,
      date,
      reason: 'adjust',
      unitCost: costOfLeft(product),
      note: `حذف الصنف «${name}»`,
      createdAt,
      ...(trackStock && { deleted: { ...product, costAnchor: anchorOf(product, getData().stockMoves) } }),
      ...known,
    }
  })
}
