import { sizeFactor } from '@/core/catalogue/menu'
import type { Product } from '@/core/catalogue/product'
import type { MoneyAmount } from '@/core/values/money'
import { parseQty } from '@/core/values/typedNumbers'

export type DishSize = { readonly label: string; readonly product: Product }

/** By how much the ingredients of one size grow for another: what was typed, or else a guess from the two prices. */
export function factorOf(typed: string, source: Product | undefined, price: MoneyAmount) {
  const suggested = sizeFactor(source?.salePrice ?? 0, price)
  const factor = parseQty(typed)
  return { suggested, factor: factor > 0 ? factor : suggested }
}
