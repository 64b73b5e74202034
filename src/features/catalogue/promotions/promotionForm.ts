/** A promotion as it is typed. What was chosen under one kind of scope waits there while another is shown. */
import type { Promotion, PromotionScope } from '@/core/catalogue/promotions'
import { type ProductStyle, SEASON_SUGGESTIONS } from '@/core/catalogue/styles'
import type { Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { addDays, type IsoDay } from '@/core/values/days'
import { parseQty } from '@/core/values/typedNumbers'

export const SCOPE_KINDS = [
  { value: 'all', label: 'كل الأصناف' },
  { value: 'season', label: 'موسم' },
  { value: 'category', label: 'تصنيف' },
  { value: 'items', label: 'أصناف محددة' },
] as const

/**
 * Taken from the list above, so a kind added there also becomes part of this type.
 */
type ScopeKind = (typeof SCOPE_KINDS)[number]['value']

export type PromotionForm = {
  readonly name: string
  readonly pct: string
  readonly from: IsoDay
  readonly to: IsoDay
  readonly kind: ScopeKind
  readonly season: string
  readonly categoryId: RecordId
  readonly styleIds: readonly RecordId[]
}

const USUAL_DAYS = 30

/**
 * Absent parts of the scope become empty texts or lists, so that each field has a value to show. A
 * new promotion starts today and covers everything, but its percentage is left empty for the user
 * to type.
 */
export function openPromotion(promotion: Promotion | undefined, today: IsoDay): PromotionForm {
  const { season = '', categoryIds = [], styleIds = [] } = promotion?.scope ?? {}
  return {
    name: promotion?.name ?? '',
    pct: promotion ? String(promotion.pct) : '',
    from: promotion?.from ?? today,
    to: promotion?.to ?? addDays(today, USUAL_DAYS - 1),
    kind: promotion ? kindOf(promotion.scope) : 'all',
    season,
    categoryId: categoryIds[0] ?? '',
    styleIds,
  }
}

/**
 * The order decides when a scope has several parts: a season together with styles opens as
 * 'season'. A scope with none of the first three opens as 'items'.
 */
function kindOf({ all, season, categoryIds }: PromotionScope): ScopeKind {
  if (all) return 'all'
  if (season) return 'season'
  return categoryIds?.length ? 'category' : 'items'
}

type ChosenScope = Pick<PromotionForm, 'kind' | 'season' | 'categoryId' | 'styleIds'>

/**
 * Gives only the part that belongs to the kind. Where no category or style is chosen, the scope is
 * empty and not `{ all: true }`, so an unfinished choice is not taken for the whole catalogue.
 */
export function scopeOf({ kind, season, categoryId, styleIds }: ChosenScope): PromotionScope {
  if (kind === 'all') return { all: true }
  if (kind === 'season') return { season }
  if (kind === 'category') return categoryId ? { categoryIds: [categoryId] } : {}
  return styleIds.length > 0 ? { styleIds } : {}
}

/**
 * The form as values: the percentage as a number, and the scope without what waits under other
 * kinds.
 */
export function promotionInput(form: PromotionForm) {
  const { name, pct, from, to } = form
  return { name, pct: parseQty(pct), from, to, scope: scopeOf(form) }
}

/** Those of the styles before the usual ones. The chosen one is always among them. */
export function seasonsToChoose(styles: Rows<ProductStyle>, chosen: string): string[] {
  // The set keeps the first place of each season, so those of the styles stay in front and a usual
  // one among them isn't repeated. Styles without a season give an empty text, which the filter
  // removes, as it does when nothing is chosen.
  const named = (styles ?? []).map(({ season }) => season ?? '')
  return [...new Set([...named, ...SEASON_SUGGESTIONS, chosen])].filter((season) => season.trim())
}
