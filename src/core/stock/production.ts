/** A production run, planned: what it takes from stock, what a unit then costs, and what to warn of. */

import { lineQtyText } from '@/core/catalogue/packs'
import { type Catalogue, type Product, productsById } from '@/core/catalogue/product'
import { recipeCost } from '@/core/catalogue/recipeCost'
import { type MadeAlong, type RecipeUse, yieldsOf } from '@/core/catalogue/recipes'
import { inParts, withUnit } from '@/core/catalogue/unitWords'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { formatMoney, type MoneyAmount, roundUnitCost, unitDecimals } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { type CostAnchor, exceeds } from './valuation'

export type ProductionTake = {
  readonly productId: RecordId
  readonly name: string
  readonly unit?: string
  readonly qty: number
  readonly unitCost: MoneyAmount
  readonly cost: MoneyAmount
  readonly onHand: number
  /** There is less on hand than the run needs. That warns; it does not stop the run. */
  readonly short: boolean
}

export type ProductionRunPlan = {
  readonly qty: number
  readonly takes: readonly ProductionTake[]
  /** Without the recipes' extras: packaging and gas are expenses, and do not go into stock. */
  readonly unitCost: MoneyAmount
  readonly total: MoneyAmount
  readonly missing: readonly RecordId[]
  readonly madeAlong?: readonly MadeAlong[]
  readonly cycle?: readonly RecordId[]
  readonly warnings: readonly string[]
}

export function productionPlan(
  product: Product,
  qty: number,
  catalog: Catalogue,
  decimals = 3,
): ProductionRunPlan {
  const products = productsById(catalog)
  const { cost, absorbed, missing, madeAlong, cycle } = recipeCost(product, products, { consumeAll: true })
  if (cycle || !(qty > 0)) {
    return withoutAbsent({
      qty: Math.max(0, qty || 0),
      takes: [],
      unitCost: 0,
      total: 0,
      missing,
      cycle,
      warnings: [],
    })
  }

  const unitCost = roundUnitCost(cost - absorbed)
  // For the run as a whole: a third of a kilo is rounded, and three loaves would not come to the kilo.
  const { id, recipe } = product
  const wholeRun = { id, recipe: recipe && { ...recipe, yields: yieldsOf(recipe) / qty } }
  const { uses } = recipeCost(wholeRun, products, { consumeAll: true })
  const takes = uses.map((use) => takeOf(use, products.get(use.productId)))
  const warnings = takes
    .filter((take) => take.short)
    .map((take) => shortageWarning(take, products.get(take.productId)))
  if (missing.length > 0) {
    const names = missing.flatMap((id) => products.get(id)?.name ?? [])
    warnings.push(missingCostWarning(names, formatMoney(unitCost, unitDecimals(unitCost, decimals))))
  }
  if (!product.trackStock) {
    warnings.push(
      `لم يكن مخزون «${product.name}» متتبَّعًا. مع الإنتاج يبدأ تتبّعه، ويُخصم البيع منه بدل المكونات.`,
    )
  }
  const left = shelfUnfollowed(product)
  if (left) {
    const kept = withUnit(left.qty, product)
    warnings.push(
      `في دفاترك منه ${kept} من قبل، تبقى في المخزون. إن لم تعد على الرف فصحّح الكمية بعد الإنتاج.`,
    )
  }
  const total = roundHalfUp(unitCost * qty)
  return { qty, takes, unitCost, total, missing, warnings, ...(madeAlong && { madeAlong }) }
}

/**
 * What stood on a shelf when somebody last followed it. The books still hold it: what was made to order since took its ingredients.
 * Any other stock of such goods has never been on one.
 */
export function shelfUnfollowed({ trackStock, costAnchor, stock }: Product): CostAnchor | undefined {
  return !trackStock && costAnchor && exceeds(stock, 0) ? { qty: stock, cost: costAnchor.cost } : undefined
}

function takeOf({ productId, qty, cost }: RecipeUse, ingredient: Product | undefined): ProductionTake {
  const onHand = ingredient?.stock ?? 0
  return withoutAbsent({
    productId,
    name: ingredient?.name ?? '',
    unit: ingredient?.unit,
    qty,
    unitCost: cost,
    cost: roundHalfUp(qty * cost),
    onHand,
    short: exceeds(qty, onHand),
  })
}

function shortageWarning({ name, unit, qty, onHand }: ProductionTake, ingredient?: Product): string {
  const left = inParts(onHand, ingredient) ?? lineQtyText({ qty: onHand, unit })
  return `في المخزون ${left} فقط من «${name}»، والإنتاج يحتاج ${inParts(qty, ingredient) ?? qty}.`
}

function missingCostWarning(names: readonly string[], unitCost: string): string {
  const ingredients = names.map((name) => `«${name}»`).join('، ') || 'بعض المكونات'
  return `${ingredients} بدون تكلفة، فتكلفة الوحدة ${unitCost} أقل من الحقيقية.`
}
