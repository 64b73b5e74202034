/** What a list makes of the prices at which the shop sells. Under "price", a supplier's list says what the shop is to pay. */
import type { Product } from '@/core/catalogue/product'
import { withoutAbsent } from '@/core/records/record'
import type { ProductFields } from './goodsUnits'
import type { ImportRow, ProductImportRow } from './plannedRows'

/** No shop lowers most of its prices by more at once. */
const USUAL_DISCOUNT = 0.1

export function priceOver(
  { salePrice: soldAt, costPrice: cost }: Product,
  { salePrice, costPrice, unitsInOne }: ProductFields,
): Pick<ProductImportRow, 'soldAt' | 'isLikeCost'> {
  if (salePrice === undefined || salePrice === soldAt || soldAt <= 0 || unitsInOne) return {}
  // A supplier who has raised his prices comes near to what it is sold at.
  const most = cost > 0 && cost < soldAt ? soldAt : soldAt * (1 - USUAL_DISCOUNT)
  const isLikeCost = costPrice === undefined && salePrice > 0 && salePrice < most
  return withoutAbsent({ soldAt, isLikeCost: isLikeCost || undefined })
}

/** Whether most of the prices that it changes look like those at which the shop buys. */
export function listsCosts(rows: readonly ImportRow<ProductImportRow>[]): boolean {
  const changed = rows.filter(({ soldAt }) => soldAt !== undefined)
  return changed.filter(({ isLikeCost }) => isLikeCost).length > changed.length / 2
}
