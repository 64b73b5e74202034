/**
 * Figures of goods in words. Where cartons are sold by the can as well, a price names its unit, and a part of a carton is told
 * in cans.
 */
import { leftToRight } from '@/core/values/arabicText'
import { formatNumber } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { baseUnitOf, behindFigure, hasParts, inPacks } from './packs'
import type { Product } from './product'

type Counted = Pick<Product, 'unit' | 'packs'>

type MaybeCounted = Counted | null | undefined

/** What a figure in the product's own unit has to name, if anything. */
export function unitToName(product: MaybeCounted): string | undefined {
  return product && hasParts(product) ? baseUnitOf(product) : undefined
}

/** A price, or its currency, with the unit that has to be named. */
export function perUnit(price: string, product: Counted): string {
  const unit = unitToName(product)
  return unit ? `${price} / ${unit}` : price
}

/** What stands over such a price. */
export function labelPerUnit(label: string, product: Counted): string {
  const unit = unitToName(product)
  return unit ? `${label} (${unit})` : label
}

/** "2 كرتونة و5 حبة", and nothing for goods that are never sold by less than their unit. */
export function inParts(qty: Quantity, product: MaybeCounted): string | undefined {
  if (!product || !hasParts(product)) return undefined
  // Or the minus would stand behind its figure.
  return inPacks(qty, product).replace(/^-\S+/, leftToRight)
}

/** A quantity of a product with its unit. */
export function withUnit(qty: Quantity, product: Counted): string {
  const { unit = '' } = product
  return inParts(qty, product) ?? [formatNumber(qty), behindFigure(unit)].filter(Boolean).join(' ')
}
