/** A demo shop's bill for goods in its own currency, without carriage or customs, and what it brings into the store. */
import type { SupplierRecord } from '@/core/parties/parties'
import type { Purchase } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { OFFICE } from './stamps'

type Bought = Pick<Purchase, 'id' | 'serial' | 'date' | 'supplierRef' | 'items'> &
  Pick<Purchase, 'method' | 'projectId' | 'note' | 'createdAt'> & {
    /** All of it, unless said. */
    readonly paid: MoneyAmount | undefined
  }

export function plainPurchase({ id, name }: Pick<SupplierRecord, 'id' | 'name'>, bought: Bought): Purchase {
  const goodsTotal = sumOf(bought.items, ({ unitCost, qty }) => lineTotal(unitCost, qty))
  return withoutAbsent({
    ...bought,
    paid: bought.paid ?? goodsTotal,
    supplierId: id,
    supplierName: name,
    currency: 'LYD',
    rate: 1,
    goodsTotal,
    extrasTotal: 0,
    total: goodsTotal,
    owedForeign: goodsTotal,
    ...OFFICE,
  })
}

/** A line without a product never sees the store. */
export function arrivalsOf({ id: purchaseId, date, items, createdAt }: Purchase): StockMove[] {
  return items.flatMap(({ productId, qty, landedUnitCost: unitCost }, place) => {
    if (!productId) return NO_ROWS
    const id = `sm-${purchaseId}-${place}`
    return { id, productId, qty, date, reason: 'purchase', purchaseId, unitCost, createdAt }
  })
}
