/**
 * Figures of goods in words. Where cartons are sold by the can as well, or boards by the metre, a price names its unit. A part of a
 * carton is told in cans.
 */
import { leftToRight } from '@/core/values/arabicText'
import { formatNumber } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { baseUnitOf, behindFigure, hasParts, inPacks } from './packs'
import type { Product } from './product'

type Counted = Pick<Product, 'unit' | 'packs'>

type MaybeCounted = Counted | null | undefined

/** Whether a pack is one piece of what is measured, as a board of 2.88 m² is. */
const hasCuts = ({ packs }: Counted) => packs?.some(({ per }) => per > 1 && !Number.isInteger(per))

/** What a figure in the product's own unit has to name, if anything: that of a board would be taken for a whole one's. */
export function unitToName(product: MaybeCounted): string | undefined {
  return product && (hasParts(product) || hasCuts(product)) ? baseUnitOf(product) : undefined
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
