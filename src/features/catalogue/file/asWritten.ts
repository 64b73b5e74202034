import { partCountedBefore } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { withUnit } from '@/core/catalogue/unitWords'
import type { CountedParts } from '@/core/reports/productFile'
import type { MoneyAmount } from '@/core/values/money'

type Line = { readonly qty: number; readonly parts?: CountedParts }

/** How much a line tells of the product, and what one of that comes to: 5 cans at 1.25, and not a part of a carton at 30. */
export function asWritten({ qty, parts }: Line, each: MoneyAmount, product: Product) {
  if (!parts) return { goods: withUnit(qty, { unit: product.unit }), each }
  const size = qty / parts.qty
  const unit = parts.unit ?? partCountedBefore(product, size)?.unit
  return { goods: withUnit(parts.qty, { unit }), each: each * size }
}
