import type { Product } from '@/core/catalogue/product'
import { withUnit } from '@/core/catalogue/unitWords'
import type { Quantity } from '@/core/values/units'
import { exceeds } from './valuation'

type Shelf = Pick<Product, 'trackStock' | 'stock' | 'unit' | 'packs'>

/** Said where more is being sold than there is, if it is. It stops nobody: the count may be behind. */
export function shortageNote(qty: Quantity, product: Shelf): string | undefined {
  const { trackStock, stock } = product
  if (!trackStock || !exceeds(qty, stock)) return undefined
  return stock > 0 ? `في المخزون ${withUnit(stock, product)} فقط` : 'نفد المخزون'
}
