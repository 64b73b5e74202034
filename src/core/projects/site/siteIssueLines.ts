/** The lines of a new site issue: what may be typed, and at which cost goods go out and come back. */

import { packOfLine } from '@/core/catalogue/packs'
import { type Product, roundStock } from '@/core/catalogue/product'
import { inParts } from '@/core/catalogue/unitWords'
import type { Purchase, PurchaseItem } from '@/core/purchases/purchase'
import { byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { averageCost, type CostAnchor, type CostedMove, exceeds, movesBefore } from '@/core/stock/valuation'
import type { IsoTime } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import type { IssueDirection, SiteHeldItem, SiteIssueLine } from './siteMaterials'

export type TypedIssueLine = Pick<SiteIssueLine, 'productId' | 'name' | 'qty'>

function returnProblem(
  lines: readonly TypedIssueLine[],
  held: readonly SiteHeldItem[],
  products: Rows<Product>,
): string | null {
  const onSite = new Map(held.map(({ productId, qty }) => [productId, qty]))
  for (const [productId, asked] of groupBy(lines, (line) => line.productId)) {
    const name = asked[0]?.name || 'الصنف'
    const left = onSite.get(productId) ?? 0
    if (left <= 0) return `لم يُصرف من «${name}» شيء لهذا المشروع، فلا يمكن إرجاع شيء منه.`
    const back = sumOf(asked, ({ qty }) => qty)
    if (exceeds(back, left)) {
      return `لا يمكن إرجاع أكثر مما بقي من «${name}» في الموقع (${inParts(left, byId(products).get(productId)) ?? roundStock(left)}).`
    }
  }
  return null
}

/** A return is limited by what is on the site. An issue is not limited by what is in the store. */
export function siteIssueProblem(
  direction: IssueDirection,
  typed: readonly TypedIssueLine[],
  held: readonly SiteHeldItem[] = NO_ROWS,
  products: Rows<Product> = NO_ROWS,
): string | null {
  const lines = typed.filter(({ qty }) => qty !== 0)
  if (lines.length === 0) {
    return direction === 'back' ? 'اختر ما رجع من الموقع وكميته.' : 'اختر الأصناف المصروفة وكمياتها.'
  }
  for (const { productId, name, qty } of lines) {
    if (!productId) return 'اختر الصنف من الأصناف.'
    if (!(qty > 0)) return `الكمية يجب أن تكون أكثر من صفر (${name}).`
  }
  return direction === 'back' ? returnProblem(lines, held, products) : null
}

/** Goods come back at the average of what they went out with, whatever the store's cost is by now. */
export function returnUnitCost({ qty, value }: Pick<SiteHeldItem, 'qty' | 'value'>): MoneyAmount {
  return qty > 0 ? roundUnitCost(value / qty, qty) : 0
}

/** The average cost just before a moment, so that an issue dated back takes the cost of its own day. */
export function costAtPoint(
  anchor: CostAnchor,
  productMoves: Rows<CostedMove>,
  point: Pick<CostedMove, 'date' | 'movedOn'> & { readonly createdAt: IsoTime },
): MoneyAmount {
  return averageCost(anchor, movesBefore({ id: '', ...point }, productMoves)).cost
}

const landedValue = ({ qty, landedUnitCost }: PurchaseItem) => roundHalfUp(qty * landedUnitCost)

/**
 * The lines with which a purchase goes straight to the site. Stocked goods pass through the store and
 * leave it at its average cost; the others keep their own, and the last of them takes the bill's rounding.
 */
export function purchaseIssueLines(
  purchase: Pick<Purchase, 'items' | 'total'>,
  stockedProduct: (productId: RecordId) => { readonly unit?: string } | null | undefined,
  unitCostOf: (productId: RecordId) => MoneyAmount,
): SiteIssueLine[] {
  const items = purchase.items.filter(({ qty }) => qty !== 0)
  const lines = items.map((item): SiteIssueLine => {
    const { productId, mergedFrom, name, qty, landedUnitCost } = item
    const product = productId && stockedProduct(productId)
    return product
      ? withoutAbsent({
          productId,
          mergedFrom,
          name,
          unit: product.unit,
          qty,
          pack: packOfLine(item),
          unitCost: unitCostOf(productId),
        })
      : { name, qty, unitCost: landedUnitCost, amount: landedValue(item) }
  })

  const lastShelfless = lines.filter(({ productId }) => !productId).at(-1)
  const rest = purchase.total - sumOf(items, landedValue)
  return lines.map((line) => (line === lastShelfless ? { ...line, amount: (line.amount ?? 0) + rest } : line))
}
