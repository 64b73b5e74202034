/** Products that nobody has counted, and that begin to be with a purchase which brings them. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { awaitsFirstBill } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { moveIdAt, movesByDocument, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import type { IsoDay } from '@/core/values/days'
import { getData, storedRow } from '@/store/state/snapshot'
import type { PurchaseInput } from './savePurchase'

/** Devices are counted by their numbers. A product that gets some here begins with those that are there. */
export function numberedUncounted({ id = '', received = NO_ROWS }: PurchaseInput): ProductInput[] {
  return received.flatMap(({ productId, entries }) => {
    const product = storedRow('catalog', productId)
    if (!product?.serialized || product.trackStock) return []
    refuseUntilMovesArrive('serialUnits', 'invoices')
    const numbered = unitsInStock(productId, unitStatesIn(getData())).length
    // An edited purchase had brought its own before anybody counted them.
    const isOld = namesOf(id).has(productId)
    const stock = numbered + (isOld ? entries.length : 0)
    return { id: productId, name: product.name, trackStock: true, stock }
  })
}

/** Goods that were only typed on a sale learn from their first bill what they cost, and are counted, unless he has said no. */
export function firstBilled({ id = '', items, uncounted = NO_ROWS }: PurchaseInput): ProductInput[] {
  const known = new Set(namesOf(id))
  return items.flatMap(({ productId = '', qty, landedUnitCost }) => {
    const product = storedRow('catalog', productId)
    if (!product || !awaitsFirstBill(product) || known.has(productId) || qty <= 0) return []
    known.add(productId)
    const { name } = product
    if (uncounted.includes(productId)) return { id: productId, name, costPrice: landedUnitCost }
    refuseUntilMovesArrive('invoices')
    return { id: productId, name, trackStock: true }
  })
}

const namesOf = (purchaseId: RecordId): ReadonlySet<RecordId> =>
  new Set(storedRow('purchases', purchaseId)?.items.flatMap(({ productId }) => productId ?? []))

/** What has been sold of them since the day of their bill came out of its goods. */
export function soldSince(date: IsoDay, counted: readonly ProductInput[]): StockMove[] {
  const { invoices, stockMoves } = getData()
  const isNew = ({ id = '', trackStock }: ProductInput) =>
    trackStock && movesOfProduct(id, stockMoves).length === 0
  const ids = new Set(counted.filter(isNew).map(({ id = '' }) => id))
  const sales = new Set([...ids].flatMap((id) => documentsOfProduct(id, invoices)))
  return [...sales].flatMap((sale) => {
    if (sale.date < date) return []
    const others = movesByDocument(stockMoves).get(sale.id) ?? NO_ROWS
    return invoiceMoves(sale, (id) => ids.has(id)).map((move, at) => ({
      createdAt: sale.createdAt,
      ...move,
      id: moveIdAt(sale.id, others.length + at),
    }))
  })
}
