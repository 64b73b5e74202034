/** Which jobs the home offers as tiles: by what the member may do, the business's modules and its trade. */
import type { CapabilitySet } from '@/core/team/capabilities'
import type { ModuleId } from '@/core/trade/modules'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

export type QuickAction = {
  readonly key: string
  readonly label: string
  readonly icon: FlatIconName
  readonly featured?: true
}

type Offer = QuickAction & { readonly shownTo: (can: CapabilitySet) => boolean; readonly module?: ModuleId }

type Business = {
  readonly modules: readonly ModuleId[]
  readonly businessType?: string
  readonly itemsWord: string
}

const sellers = (can: CapabilitySet) => can.sell

/** Whoever runs the business has other work than that of the counter. */
const counterStaff = (can: CapabilitySet) => can.sell && !can.manageSettings

// biome-ignore format: a table reads better in rows
const OFFERS: readonly Offer[] = [
  { key: 'invoice', label: 'فاتورة', icon: 'document-add', shownTo: sellers },
  { key: 'pos', label: 'نقطة البيع', icon: 'cart-large-2', shownTo: sellers, module: 'pos', featured: true },
  { key: 'shift', label: 'الوردية', icon: 'safe-square', shownTo: counterStaff, module: 'pos' },
  { key: 'kitchen', label: 'المطبخ', icon: 'chef-hat', shownTo: counterStaff, module: 'kitchen' },
  { key: 'delivery', label: 'التوصيل', icon: 'delivery', shownTo: counterStaff, module: 'delivery' },
  { key: 'checkin', label: 'الحضور', icon: 'user-check-rounded', shownTo: counterStaff, module: 'memberships' },
  { key: 'repairs', label: 'الصيانة', icon: 'toolbox', shownTo: counterStaff, module: 'repairs' },
  { key: 'expense', label: 'مصروف', icon: 'wallet-money', shownTo: (can) => can.recordExpenses },
  { key: 'products', label: 'الأصناف', icon: 'box', shownTo: (can) => can.manageCatalogue },
  { key: 'reports', label: 'التقارير', icon: 'chart-2', shownTo: (can) => can.seeReports },
  { key: 'accounting', label: 'الحسابات', icon: 'calculator', shownTo: (can) => can.seeReports && !can.sell },
]

/** What the owner of such a business opens more often than his products. Its key is the module that it needs. */
const TRADE_TILES = new Map<string | undefined, QuickAction & { readonly key: ModuleId }>([
  ['electronics', { key: 'repairs', label: 'الصيانة', icon: 'toolbox' }],
  ['contracting', { key: 'projects', label: 'المشاريع', icon: 'folder' }],
  ['clothing', { key: 'variants', label: 'المقاسات', icon: 'tag-price' }],
])

export function quickActionsFor(
  can: CapabilitySet,
  { modules, businessType, itemsWord }: Business,
): QuickAction[] {
  const tradeTile = TRADE_TILES.get(businessType)
  const inPlaceOf = (products: QuickAction): QuickAction =>
    tradeTile && can.manageSettings && modules.includes(tradeTile.key)
      ? tradeTile
      : { ...products, label: itemsWord }

  const kept = OFFERS.filter(
    ({ shownTo, module }) => shownTo(can) && (!module || modules.includes(module)),
  ).map((offer) => (offer.key === 'products' ? inPlaceOf(offer) : offer))
  return [...kept.filter(({ featured }) => featured), ...kept.filter(({ featured }) => !featured)]
}
