/** Products that nobody has counted, and that begin to be with a purchase which brings them. */

import { refuseUntilMovesArrive } from '@/books/frame/arrival'
import { withProductsNow } from '@/books/stock/mergedGoods'
import { awaitsFirstBill } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { getData, storedRow } from '@/store/state/snapshot'
import type { PurchaseInput } from './savePurchase'

/** Devices are counted by their numbers. A product that gets some here begins with those that are there. */
export function numberedUncounted({ id = '', received = NO_ROWS }: PurchaseInput): ProductInput[] {
  return withProductsNow({ items: received }).items.flatMap(({ productId, entries }) => {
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

/** Goods that were only typed on a sale, or came with a price list, are counted from their first bill on, unless he has said no. */
export function firstBilled({ id = '', items, uncounted = NO_ROWS }: PurchaseInput): ProductInput[] {
  const known = new Set(namesOf(id))
  const { purchases } = getData()
  return items.flatMap(({ productId = '', mergedFrom, qty }) => {
    const product = storedRow('catalog', productId)
    if (!product || !awaitsFirstBill(product, purchases) || known.has(productId) || qty <= 0) return []
    known.add(productId)
    // The form may have asked before they were merged.
    if (uncounted.some((each) => each === productId || each === mergedFrom)) return []
    refuseUntilMovesArrive('invoices', 'purchases')
    return { id: productId, name: product.name, trackStock: true }
  })
}

const namesOf = (purchaseId: RecordId): ReadonlySet<RecordId> =>
  new Set(storedRow('purchases', purchaseId)?.items.flatMap(({ productId }) => productId ?? []))
