/** What the shelves are worth, and what runs out. Only products whose stock is tracked count. */

import { isLow, type Product } from '@/core/catalogue/product'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'

export const LOW_STOCK = 'قارب على النفاد'

/** The verb that follows a counted phrase of products. */
export function lowStockAfter(count: number): string {
  if (count === 1) return LOW_STOCK
  return count === 2 ? 'قاربا على النفاد' : 'قاربت على النفاد'
}

const tracked = (products: Rows<Product>) => (products ?? NO_ROWS).filter(({ trackStock }) => trackStock)

const lowestFirst = (a: Product, b: Product) => a.stock - b.stock

export function lowStock(products: Rows<Product>): Product[] {
  return (products ?? NO_ROWS).filter(isLow).sort(lowestFirst)
}

/** At cost. Stock below zero lowers it. */
export function stockValue(products: Rows<Product>): MoneyAmount {
  return sumOf(tracked(products), ({ costPrice, stock }) => roundHalfUp(costPrice * stock))
}

/** What was sold beyond the stock, and its cost. */
export function negativeStock(products: Rows<Product>): { items: Product[]; value: MoneyAmount } {
  const items = tracked(products)
    .filter(({ stock }) => stock < 0)
    .sort(lowestFirst)
  return { items, value: sumOf(items, ({ costPrice, stock }) => roundHalfUp(costPrice * -stock)) }
}
