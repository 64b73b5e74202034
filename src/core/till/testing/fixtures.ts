import type { CartLine } from '@/core/till/cart'

/** Two of the product that `aProduct` makes. */
export function aCartLine(fields: Partial<CartLine> = {}): CartLine {
  return { key: 'line', productId: 'product', name: 'أرز', qty: 2, unitPrice: 1_500, cost: 1_000, ...fields }
}
