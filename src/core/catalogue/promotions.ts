/** Promotions: a percentage off some products for some days. They never add up; the deepest cut wins. */
import type { Books } from '@/core/books'
import { byId, perList, type Rows } from '@/core/records/lists'
import { cleanText, type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { compareText, normalizeArabic } from '@/core/values/arabicText'
import { hasDayShape, type IsoDay } from '@/core/values/days'
import { type MoneyAmount, quantise } from '@/core/values/money'
import { clamp, withoutDust } from '@/core/values/numbers'
import type { Product } from './product'
import { type ProductStyle, type StyleIndex, type StyleSlot, styleIndex } from './styles'

/** It covers whatever any one of its fields names. */
export type PromotionScope = {
  /**
   * Wins over the other fields: covers returns at once, and cleanScope drops the rest.
   */
  readonly all?: boolean
  /**
   * Reaches a product only through its style, since products are not asked for a season here.
   */
  readonly season?: string
  readonly categoryIds?: readonly RecordId[]
  readonly styleIds?: readonly RecordId[]
  readonly productIds?: readonly RecordId[]
}

export type Promotion = StoredRecord & {
  readonly name: string
  /**
   * Percent taken off the sale price, so 30 leaves 70% of it.
   */
  readonly pct: number
  /** Both days are included. */
  readonly from: IsoDay
  readonly to: IsoDay
  readonly scope: PromotionScope
  /** Stopped early: on this day it no longer runs. */
  readonly stoppedAt?: IsoDay
}

export type PromotionPhase = 'running' | 'coming' | 'ended'

/**
 * With no promotion, both prices are the sale price and the promotion field is left out.
 */
export type PromotionPrice = {
  readonly price: MoneyAmount
  readonly listPrice: MoneyAmount
  readonly promotion?: Promotion
}

/**
 * The percentage may still be the text of a form field; promotionProblem converts it before
 * judging it.
 */
export type PromotionInput = Pick<Promotion, 'name' | 'from' | 'to' | 'scope'> & {
  readonly pct: number | string
}

type PricedProduct = Pick<Product, 'id' | 'categoryId' | 'salePrice'>

export const PROMOTION_STATE_LABEL = {
  running: 'سارٍ',
  coming: 'لم يبدأ بعد',
  ended: 'انتهى',
} as const satisfies Record<PromotionPhase, string>

const PHASE_ORDER = { running: 0, coming: 1, ended: 2 } as const satisfies Record<PromotionPhase, number>

/**
 * Limits what promotionProblem accepts. The price calculation does not use it and clamps at 100
 * instead.
 */
export const MAX_PCT = 90

export function promotionState(
  { from, to, stoppedAt }: Pick<Promotion, 'from' | 'to' | 'stoppedAt'>,
  day: IsoDay,
): PromotionPhase {
  // The stop comes first, so a promotion stopped before its start has ended rather than being yet
  // to come. Cutting to ten characters matters: "2024-05-10T09:00:00.000Z" sorts after
  // "2024-05-10", so the full text would keep it running that day.
  if (stoppedAt && stoppedAt.slice(0, 10) <= day) return 'ended'
  // Days compare as plain text, which follows the calendar because year, month and day are padded
  // with zeros.
  if (day < from) return 'coming'
  return day > to ? 'ended' : 'running'
}

/**
 * The element type admits undefined so that a product without a category can be looked up and
 * simply not be found.
 */
const setOf = perList((ids: readonly RecordId[]) => new Set<RecordId | undefined>(ids))

/**
 * The slot is the product's place in a style. Without one, only all, the product's id or its own
 * category can match.
 */
export function covers(
  scope: PromotionScope,
  product: Pick<Product, 'id' | 'categoryId'>,
  slot?: StyleSlot,
): boolean {
  if (scope.all || setOf(scope.productIds).has(product.id)) return true
  // The style's category stands in only when the product has none. A product filed under
  // "leftovers" is not covered by a scope on "shirts", even if its style is.
  if (setOf(scope.categoryIds).has(product.categoryId || slot?.style.categoryId)) return true
  if (!slot) return false
  if (setOf(scope.styleIds).has(slot.style.id)) return true

  const season = normalizeArabic(scope.season ?? '')
  // A blank season must not match, or a scope without a season would cover every style that has
  // none.
  return season !== '' && season === normalizeArabic(slot.style.season ?? '')
}

/** The day's promotions, the deepest cut first; equal ones stay in their order. */
function runningOn(day: IsoDay, promotions: Rows<Promotion> = []): Promotion[] {
  // The filter yields a new array, so sorting in place leaves the caller's list as it was.
  return promotions
    .filter((promotion) => promotionState(promotion, day) === 'running')
    .sort((a, b) => b.pct - a.pct)
}

function firstToCover(
  product: Pick<Product, 'id' | 'categoryId'>,
  running: readonly Promotion[],
  slots: StyleIndex,
) {
  // Taking the first match gives the deepest cut only because runningOn has sorted the list; an
  // unsorted one would give the wrong price.
  return running.find(({ scope }) => covers(scope, product, slots.get(product.id))) ?? null
}

/**
 * Filters and sorts the promotions on each call, so pricerFor suits a long list of products
 * better.
 */
export function promotionFor(
  product: Pick<Product, 'id' | 'categoryId'>,
  promotions: Rows<Promotion>,
  slots: StyleIndex,
  day: IsoDay,
): Promotion | null {
  return firstToCover(product, runningOn(day, promotions), slots)
}

export function reducedPrice(price: MoneyAmount, pct: number | string, decimals: number): MoneyAmount {
  // Input that is no number counts as 0 and leaves the percentage out; anything past 100 gives a
  // price of 0, not a negative one. The dust of floating point goes before rounding, as it could
  // tip a half the wrong way: 35.4% off 250 is 161.5, which becomes 162.
  return quantise(withoutDust((price * (100 - clamp(Number(pct) || 0, 0, 100))) / 100), decimals)
}

/** For pricing many products: the day's promotions are picked out once. */
export function pricerFor(
  promotions: Rows<Promotion>,
  styles: Rows<ProductStyle>,
  day: IsoDay,
  decimals: number,
): (product: PricedProduct) => PromotionPrice {
  // Worked out once and kept by the returned function, which goes on pricing for this day and
  // these lists. A new day or a changed promotion needs a new pricer.
  const running = runningOn(day, promotions)
  const slots = styleIndex(styles)
  return (product) => {
    const listPrice = product.salePrice
    const promotion = firstToCover(product, running, slots)
    // The list price passes through unrounded when nothing covers the product.
    if (!promotion) return { price: listPrice, listPrice }
    return { price: reducedPrice(listPrice, promotion.pct, decimals), listPrice, promotion }
  }
}

export function priceToday(
  product: PricedProduct,
  promotions: Rows<Promotion>,
  styles: Rows<ProductStyle>,
  day: IsoDay,
  decimals: number,
): PromotionPrice {
  return pricerFor(promotions, styles, day, decimals)(product)
}

/** The covered products that have a price to cut. */
export function coveredProducts(
  scope: PromotionScope,
  catalog: Rows<Product>,
  styles: Rows<ProductStyle>,
): Product[] {
  const slots = styleIndex(styles)
  return (catalog ?? []).filter(
    (product) => product.salePrice > 0 && covers(scope, product, slots.get(product.id)),
  )
}

export function scopeLabel(
  scope: PromotionScope,
  { categories, styles, catalog }: Pick<Books, 'categories' | 'styles' | 'catalog'>,
): string {
  if (scope.all) return 'كل الأصناف'
  // The parts follow a fixed order: season, categories, styles, products. If no id finds a record,
  // the label says nothing is chosen even though the scope holds ids.
  const parts = [
    ...(scope.season ? [`موسم ${scope.season}`] : []),
    ...namesOf(scope.categoryIds, categories).map((name) => `تصنيف ${name}`),
    ...namesOf(scope.styleIds, styles),
    ...namesOf(scope.productIds, catalog),
  ]
  return parts.join('، ') || 'لا شيء بعد'
}

function namesOf(
  ids: Rows<RecordId>,
  records: Rows<{ readonly id: RecordId; readonly name: string }>,
): string[] {
  // An id without a record adds nothing, so deleted products vanish from the label.
  return ids?.flatMap((id) => byId(records).get(id)?.name ?? []) ?? []
}

/** As it is stored: whatever else was chosen means nothing beside "all". */
export function cleanScope({
  all,
  season,
  categoryIds,
  styleIds,
  productIds,
}: PromotionScope): PromotionScope {
  if (all) return { all }
  // Drops blank ids and repeats, keeping the first order. A list left empty becomes undefined, so
  // the stored scope names no field that covers nothing.
  const listed = (ids: Rows<RecordId>) => {
    const named = new Set(ids?.filter((id) => id.trim()))
    return named.size > 0 ? [...named] : undefined
  }
  return withoutAbsent({
    season: cleanText(season),
    categoryIds: listed(categoryIds),
    styleIds: listed(styleIds),
    productIds: listed(productIds),
  })
}

export function scopeIsEmpty({ all, season, categoryIds, styleIds, productIds }: PromotionScope): boolean {
  return !all && !cleanText(season) && !categoryIds?.length && !styleIds?.length && !productIds?.length
}

export function promotionProblem({ name, pct: typedPct, from, to, scope }: PromotionInput): string | null {
  // An empty field converts to 0, so the check for a positive number below catches it too.
  const pct = Number(typedPct)
  if (!cleanText(name)) return 'اكتب اسم التخفيض، مثل «تخفيضات الصيف».'
  if (!Number.isFinite(pct) || pct <= 0) return 'اكتب نسبة التخفيض.'
  if (pct > MAX_PCT) return `أقصى نسبة تخفيض ${MAX_PCT}%.`
  if (!hasDayShape(from) || !hasDayShape(to)) return 'اختر تاريخ البداية والنهاية.'
  // Runs after the shape check because text order is right only for padded days. Equal days pass,
  // which allows a promotion of one day.
  if (to < from) return 'تاريخ النهاية قبل تاريخ البداية.'
  return scopeIsEmpty(scope) ? 'اختر ما يشمله التخفيض.' : null
}

/** What a form of the promotion would write back; saving it also lets a stopped one run again. */
const SAVED = ['name', 'pct', 'from', 'to', 'scope', 'stoppedAt'] as const

/**
 * Compares just the saved fields, so a difference elsewhere in the record does not count as a
 * change.
 */
export function isPromotionChanged(opened: Promotion, stored: Promotion): boolean {
  return SAVED.some((field) => !isEqual(opened[field], stored[field]))
}

/** The running ones, then the coming ones, each by their start; then the ended ones, the latest first. */
export function sortPromotions(promotions: Rows<Promotion>, day: IsoDay): Promotion[] {
  // Sorts a copy, since sort works in place.
  return [...(promotions ?? [])].sort((a, b) => {
    const phase = promotionState(a, day)
    const byPhase = PHASE_ORDER[phase] - PHASE_ORDER[promotionState(b, day)]
    // Within the same phase the difference is 0 and the days decide. The ended ones swap a and b
    // to put the latest end first.
    return byPhase || (phase === 'ended' ? compareText(b.to, a.to) : compareText(a.from, b.from))
  })
}
