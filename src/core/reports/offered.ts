/** Which reports a business has any use for. */
import type { Books } from '@/core/books'
import { hasRecipe } from '@/core/catalogue/recipes'
import { shopBuysForeign } from '@/core/money/currencies'
import type { StoredSettings } from '@/core/settings/settings'
import { hasModule, type ModuleId } from '@/core/trade/modules'
import { REPORT_KINDS, type ReportKind } from './reportKinds'

type Business = Pick<Books, 'catalog' | 'invoices' | 'purchases' | 'entries'> & {
  readonly settings?: StoredSettings | null
}

/**
 * A kind that is not listed here depends on no module.
 */
const MODULE_OF: ReadonlyMap<ReportKind, ModuleId> = new Map([
  ['channels', 'menu'],
  ['sales_by_rep', 'salesReps'],
  ['sales_by_group', 'priceTiers'],
  ['sales_by_route', 'salesReps'],
  ['period_close', 'projects'],
])

const OF_RECIPES: readonly ReportKind[] = ['recipe_costs', 'menu_engineering', 'consumption']

/**
 * A recipe in the catalogue is enough, so a shop without the menu module still gets the recipe
 * reports.
 */
const makesWhatItSells = ({ settings, catalog }: Business) =>
  hasModule(settings, 'menu') || !!catalog?.some(hasRecipe)

/**
 * One taxed invoice keeps the tax report on offer after the default rate has gone back to 0. A
 * missing rate counts as 0.
 */
export function shopChargesTax({ settings, invoices }: Pick<Business, 'settings' | 'invoices'>): boolean {
  return (settings?.defaultTaxRate ?? 0) > 0 || !!invoices?.some(({ taxRate = 0 }) => taxRate > 0)
}

/**
 * Keeps the order of `REPORT_KINDS`. Tax, foreign currency and recipe kinds are settled by what
 * the books hold, before the module map is asked.
 */
export function offeredKinds(business: Business): ReportKind[] {
  return REPORT_KINDS.filter((kind) => {
    if (kind === 'tax') return shopChargesTax(business)
    if (kind === 'fx_position') return shopBuysForeign(business.purchases, business.entries)
    if (OF_RECIPES.includes(kind)) return makesWhatItSells(business)
    const module = MODULE_OF.get(kind)
    return !module || hasModule(business.settings ?? {}, module)
  })
}
