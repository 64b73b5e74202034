import type { Product } from '@/core/catalogue/product'
import { formatNumber } from '@/core/values/numbers'

/** A quantity of a product in its base unit. */
export function withUnit(qty: number, { unit }: Pick<Product, 'unit'>): string {
  return unit ? `${formatNumber(qty)} ${unit}` : formatNumber(qty)
}
