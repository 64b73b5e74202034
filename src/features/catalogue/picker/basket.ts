/** The products collected in the picker before they are handed over, in the order in which they came in. */

import { findPackByBarcode, productsOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { productBegins, productCalled, productMatches } from '@/core/sales/search'
import { lineTotal, type MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { looksLikeBarcode } from '@/core/values/typedNumbers'
import type { ProductPick } from './picks'

export type Basket = ReadonlyMap<RecordId, { readonly product: Product; readonly qty: number }>

export const EMPTY_BASKET: Basket = new Map()

/** A product stepped down to nothing leaves the basket. */
export function stepped(basket: Basket, product: Product, step: number): Basket {
  const next = new Map(basket)
  const qty = (basket.get(product.id)?.qty ?? 0) + step
  if (qty > 0) next.set(product.id, { product, qty })
  else next.delete(product.id)
  return next
}

export type PriceOf = (product: Product) => MoneyAmount

export const salePriceOf: PriceOf = ({ salePrice }) => salePrice

export function basketTotal(basket: Basket, decimals: number, priceOf: PriceOf): MoneyAmount {
  return sumOf(basket.values(), ({ product, qty }) => lineTotal(priceOf(product), qty, decimals))
}

export function picksOf(basket: Basket): ProductPick[] {
  return Array.from(basket.values(), ({ product, qty }) => ({ name: product.name, product, qty }))
}

/**
 * Goods that only have the words of the text may be others. A reader types, too, and a code that nothing has is not that of
 * the only goods whose code begins like it. Of those that share a code, none is meant before the user chooses.
 */
export function productMeant(found: readonly Product[], typed: string): Product | undefined {
  if (productsOfCode(found, typed).length > 1) return undefined
  const matches = looksLikeBarcode(typed) ? productMatches : productBegins
  const [only, ...others] = found.filter((product) => matches(product, typed))
  return productCalled(found, typed) ?? (others.length > 0 ? undefined : only)
}

/**
 * What the search key hands over: the basket and the one product that the text means. Null when it means none, and for the code of a
 * carton, which is no single piece: its goods are found, and he says how many.
 */
export function submittedPicks(
  basket: Basket,
  typed: string,
  found: readonly Product[],
): ProductPick[] | null {
  const product = productMeant(found, typed)
  if (!product || (product.barcode !== typed && findPackByBarcode(found, typed))) return null
  return picksOf(basket.has(product.id) ? basket : stepped(basket, product, 1))
}
