/**
 * How much of the sales has a known cost, and what profit may honestly be claimed from it.
 * Revenue here is before tax, and a return counts against every figure.
 */

import type { Product } from '@/core/catalogue/product'
import { type HoldIndex, NO_HOLDS } from '@/core/projects/contract/holds'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { IMPORTED_PREFIX } from '@/core/records/marks'
import type { RecordId } from '@/core/records/record'
import { isWhollyCosted, soldAlone, uncostedGoods } from '@/core/sales/ingredientCosts'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { breakdownOf, costOf } from '@/core/sales/totals'
import { type UncostedIngredients, uncostedIn } from '@/core/stock/uncostedRuns'
import { type BusinessType, businessTypeOf, type TypedSettings } from '@/core/trade/businessTypes'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'

/**
 * Which lines should carry a cost: all where the business sells goods, else those of stocked products. Never those of
 * products that are said to cost nothing.
 */
export type CostScope = {
  readonly goods: boolean
  readonly stocked?: (productId: RecordId) => boolean
  readonly free?: (productId: RecordId) => boolean
  /** What nobody knows the cost of, in goods that a production run has made. Absent where there is none. */
  readonly inside?: (productId: RecordId, date?: IsoDay) => readonly RecordId[]
}

/** "missing" should have a cost and has none, or a dish only a part of it. Of "typed" nothing is known, and all of it counts as profit. */
export type LineCost = 'costed' | 'missing' | 'typed'

export type CostCoverage = Readonly<Record<LineCost, MoneyAmount>> & {
  /** The part of `typed` that stands on flat documents. */
  readonly flat: MoneyAmount
  /** Leaves the `missing` revenue out altogether. */
  readonly profit: MoneyAmount
  /** The fraction of the revenue on which `profit` rests. */
  readonly share: number
}

export type FlatReason = 'past_sales' | 'imported'

export const GOODS_SCOPE: CostScope = { goods: true }

export const PAST_SALES_LINE = 'مبيعات من المنظومة السابقة'
export const PAST_SALES_NOTE = 'من تقرير المنظومة السابقة'

const GOODS_TYPES: readonly BusinessType[] = [
  'retail',
  'pharmacy',
  'grocery',
  'electronics',
  'clothing',
  'wholesale',
  'restaurant',
  'cafe',
  'bakery',
]

export function sellsGoods(settings: TypedSettings): boolean {
  return GOODS_TYPES.includes(businessTypeOf(settings))
}

export function costScopeOf(
  settings: TypedSettings,
  catalog?: Rows<Pick<Product, 'id' | 'trackStock' | 'costsNothing'>>,
  ingredients?: UncostedIngredients,
): CostScope {
  return {
    goods: sellsGoods(settings),
    stocked: (id) => !!byId(catalog).get(id)?.trackStock,
    free: (id) => !!byId(catalog).get(id)?.costsNothing,
    inside: ingredients?.size ? (id, date) => uncostedIn(id, ingredients, date) : undefined,
  }
}

export function signOf({ type }: Pick<InvoiceRecord, 'type'>): 1 | -1 {
  return type === 'return' ? -1 : 1
}

/** What each line brought in, less its share of the discount. The last line takes what rounding leaves. */
export function lineRevenues(document: InvoiceRecord, decimals = 3): MoneyAmount[] {
  const grosses = document.items.map(({ unitPrice, qty }) => roundHalfUp(unitPrice * qty))
  const whole = sumOf(grosses, (gross) => gross)
  const { discountAmount } = breakdownOf(document, decimals)
  if (discountAmount === 0 || whole <= 0) return grosses

  let unshared = discountAmount
  return grosses.map((gross, at) => {
    const share = at === grosses.length - 1 ? unshared : roundHalfUp((discountAmount * gross) / whole)
    unshared -= share
    return gross - share
  })
}

/** Whether a cost of 0 means that nobody knows it yet. A service may truly cost nothing. */
export function shouldCost(productId: RecordId, { goods, stocked, free }: CostScope): boolean {
  return !free?.(productId) && (goods || Boolean(stocked?.(productId)))
}

/** What a line has sold, or its dish has taken, whose cost somebody should type. For baked goods, that of their ingredients. */
export function goodsToCost(line: InvoiceLine, scope: CostScope, date?: IsoDay): readonly InvoiceLine[] {
  if (line.unitPrice <= 0) return NO_ROWS
  const isAsked = (productId: RecordId) => shouldCost(productId, scope)
  const uncosted = uncostedGoods(line).filter(({ productId = '' }) => isAsked(productId))
  const { inside } = scope
  if (!inside) return uncosted
  const insideOf = ({ productId = '' }: InvoiceLine) => inside(productId, date).filter(isAsked)
  const own = uncosted.filter((goods) => insideOf(goods).length === 0)
  const ids = new Set(soldAlone(line).flatMap(insideOf))
  for (const { productId = '' } of own) ids.delete(productId)
  // Nobody has noted how much of them one piece takes.
  return [...own, ...Array.from(ids, (productId) => ({ ...line, productId, qty: 0 }))]
}

/** A dish has its cost once all its ingredients have theirs: a part of it would pass the rest for profit. */
export function lineCost(line: InvoiceLine, scope: CostScope, isFlat = false, date?: IsoDay): LineCost {
  const { productId, costAtSale, unitPrice, recipe } = line
  if (unitPrice <= 0) return 'costed'
  if (!productId) return scope.goods && !costAtSale ? 'typed' : 'costed'
  const sold = recipe?.uses.length ? recipe.uses : [{ productId }]
  const isMissing = costAtSale
    ? goodsToCost(line, scope, date).length > 0
    : sold.some((goods) => shouldCost(goods.productId, scope))
  if (!isMissing) return 'costed'
  return isFlat ? 'typed' : 'missing'
}

/** A flat document carries old sales whose costs nobody knows any more. */
export function flatReason({ type, notes, items }: InvoiceRecord): FlatReason | undefined {
  if (type === 'quote') return undefined
  const carriesPastSales = (line: InvoiceLine) => !line.productId && line.name?.startsWith(PAST_SALES_LINE)
  if (notes?.includes(PAST_SALES_NOTE) || items.some(carriesPastSales)) return 'past_sales'
  return notes?.startsWith(IMPORTED_PREFIX) ? 'imported' : undefined
}

/** `known` is what the `missing` lines have cost as far as that is known. It goes with their revenue. */
function uncostedRevenue(document: InvoiceRecord, decimals: number, scope: CostScope) {
  const sums = { missing: 0, typed: 0, flat: 0, known: 0 }
  if (!scope.inside && document.items.every(isWhollyCosted)) return sums

  const isFlat = flatReason(document) !== undefined
  const revenues = lineRevenues(document, decimals)
  document.items.forEach((line, at) => {
    const cost = lineCost(line, scope, isFlat, document.date)
    if (cost !== 'costed') sums[cost] += revenues[at] ?? 0
    if (cost === 'missing') sums.known += costOf({ items: [line] })
  })
  if (isFlat) sums.flat = sums.typed
  return sums
}

/** Retention is revenue of the claim that it was held on; the sale that releases it is none. */
export function costCoverage(
  documents: Rows<InvoiceRecord>,
  decimals = 3,
  scope: CostScope = GOODS_SCOPE,
  holds: HoldIndex = NO_HOLDS,
): CostCoverage {
  const sums = { costed: 0, missing: 0, typed: 0, flat: 0, profit: 0 }
  for (const document of documents ?? NO_ROWS) {
    if (document.type === 'quote' || holds.releases.has(document.id)) continue

    const sign = signOf(document)
    const retention = sign * (holds.retention.get(document.id) ?? 0)
    const net = breakdownOf(document, decimals).taxable
    const { missing, typed, flat, known } = uncostedRevenue(document, decimals, scope)
    sums.missing += sign * missing
    sums.typed += sign * typed
    sums.flat += sign * flat
    sums.costed += sign * (net - missing - typed) + retention
    sums.profit += sign * (net - missing - (costOf(document) - known)) + retention
  }

  const rest = sums.costed + sums.typed
  const all = rest + sums.missing
  return { ...sums, share: all <= 0 || sums.missing <= 0 ? 1 : Math.max(0, rest) / all }
}
