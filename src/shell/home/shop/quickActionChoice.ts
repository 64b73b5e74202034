/** Which jobs the home offers as tiles: by what the member may do, the business's modules and its trade. */
import { isAmongModules, type Page, pageAt } from '@/core/pages'
import type { CapabilitySet } from '@/core/team/capabilities'
import type { ModuleId } from '@/core/trade/modules'
import type { FlatIconName } from '@/ui/icons/FlatIcon'

type Tile = {
  readonly key: string
  /** Its page gives the icon, and the module that the business needs. */
  readonly path: Page['path']
  readonly label: string
  readonly featured?: true
}

export type QuickAction = Tile & { readonly icon: FlatIconName }

type Offer = Tile & { readonly shownTo: (can: CapabilitySet) => boolean }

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
  { key: 'invoice', path: '/new', label: 'فاتورة', shownTo: sellers },
  { key: 'pos', path: '/pos', label: 'نقطة البيع', shownTo: sellers, featured: true },
  { key: 'shift', path: '/shift', label: 'الوردية', shownTo: counterStaff },
  { key: 'kitchen', path: '/kitchen', label: 'المطبخ', shownTo: counterStaff },
  { key: 'delivery', path: '/delivery', label: 'التوصيل', shownTo: counterStaff },
  { key: 'checkin', path: '/checkin', label: 'الحضور', shownTo: counterStaff },
  { key: 'repairs', path: '/repairs', label: 'الصيانة', shownTo: counterStaff },
  { key: 'expense', path: '/expenses', label: 'مصروف', shownTo: (can) => can.recordExpenses },
  { key: 'products', path: '/products', label: 'الأصناف', shownTo: (can) => can.manageCatalogue },
  { key: 'reports', path: '/reports', label: 'التقارير', shownTo: (can) => can.seeReports },
  { key: 'accounting', path: '/accounting', label: 'الحسابات', shownTo: (can) => can.seeReports && can.seeCost && !can.sell },
]

/** What the owner of such a business opens more often than his products. */
const TRADE_TILES = new Map<string | undefined, Tile>([
  ['electronics', { key: 'repairs', path: '/repairs', label: 'الصيانة' }],
  ['contracting', { key: 'projects', path: '/projects', label: 'المشاريع' }],
  ['clothing', { key: 'variants', path: '/variants', label: 'المقاسات' }],
])

const pageOf = ({ path }: Tile) => pageAt(path)

export function quickActionsFor(
  can: CapabilitySet,
  { modules, businessType, itemsWord }: Business,
): QuickAction[] {
  const hasModuleFor = (tile: Tile) => isAmongModules(pageOf(tile) ?? {}, modules)
  const tradeTile = TRADE_TILES.get(businessType)
  const inPlaceOf = (products: Tile): Tile =>
    tradeTile && can.manageSettings && hasModuleFor(tradeTile) ? tradeTile : { ...products, label: itemsWord }

  const kept = OFFERS.filter((offer) => offer.shownTo(can) && hasModuleFor(offer))
    .map((offer) => (offer.key === 'products' ? inPlaceOf(offer) : offer))
    .flatMap((tile) => {
      const icon = pageOf(tile)?.icon
      return icon ? [{ ...tile, icon }] : []
    })
  return [...kept.filter(({ featured }) => featured), ...kept.filter(({ featured }) => !featured)]
}
