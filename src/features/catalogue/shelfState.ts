import { isLow, type StockLevel } from '@/core/catalogue/product'
import { LOW_STOCK } from '@/core/reports/stockFigures'

/** What a product's stock gives cause to say. */
export function shelfState(product: StockLevel) {
  if (!isLow(product)) return undefined
  return product.stock <= 0
    ? ({ text: 'نفد', tone: 'debt' } as const)
    : ({ text: LOW_STOCK, tone: 'warn' } as const)
}
