/*
 * Checks the registry's rules: what counts as a report, in which order a request is refused, and
 * which kinds are offered to a member or to a business. Unknown kinds go straight to buildReport.
 * The refusals go through ask, which fills in the grocery's books and, unless told otherwise, the
 * owner's rights.
 */
import { mergeSettings } from '@/core/settings/settings'
import { aProduct, aRecipe } from '@/core/stock/testing/fixtures'
import { capabilitiesOf, NO_CAPABILITIES } from '@/core/team/capabilities'
import { allowedReportKinds, buildReport } from './registry'
import { aReportContext, ask, SHOP } from './testing/shop'

// 'constructor' is a name that plain objects inherit, so a careless lookup by key would take it
// for a kind.
it.each([undefined, { kind: 'sale' }, { kind: 'constructor' }])('knows no report by %j', (args) => {
  expect(buildReport(args, aReportContext())).toEqual({ error: 'unknown_kind' })
})

it('refuses who may not read it before it looks at the days', () => {
  // February has no 30th. The first request is wrong in both ways, and the missing right must win.
  const to = '2026-02-30'
  expect(ask('stock_value', { to, can: NO_CAPABILITIES })).toEqual({ error: 'not_allowed' })
  expect(ask('stock_value', { to })).toEqual({ error: 'bad_date' })
})

it('offers each member what he may read', () => {
  expect(allowedReportKinds(NO_CAPABILITIES)).toEqual(['low_stock'])
  expect(allowedReportKinds({ ...NO_CAPABILITIES, sell: true })).toEqual(['quotes', 'low_stock', 'invoices'])
})

it('offers a business only the reports that it has a use for', () => {
  const can = capabilitiesOf('owner')
  const offered = allowedReportKinds(can, SHOP)
  const hidden = allowedReportKinds(can).filter((kind) => !offered.includes(kind))
  expect(hidden).toEqual([
    'tax',
    'recipe_costs',
    'menu_engineering',
    'consumption',
    'fx_position',
    'channels',
    'sales_by_rep',
    'sales_by_group',
    'sales_by_route',
    'period_close',
  ])
  const taxed = { ...SHOP, settings: mergeSettings({ ...SHOP.settings, defaultTaxRate: 5 }) }
  expect(allowedReportKinds(can, taxed)).toContain('tax')
  const baking = { ...SHOP, catalog: [aProduct({ recipe: aRecipe({ flour: 1 }) })] }
  expect(allowedReportKinds(can, baking)).toContain('recipe_costs')
})
