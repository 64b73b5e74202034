/** The kitchen: which station cooks a dish, the parts of a combo, and the way an order leaves. */

import { type MenuEntry, menuIndex } from '@/core/catalogue/menu'
import { type Catalogue, type Product, productsById } from '@/core/catalogue/product'
import { isMadeToOrder, yieldsOf } from '@/core/catalogue/recipes'
import type { Rows } from '@/core/records/lists'
import { cleanText, type RecordId } from '@/core/records/record'
import type { KitchenStation } from '@/core/settings/areaSettings'
import type { BusinessSettings } from '@/core/settings/settings'
import type { BusinessWords } from '@/core/trade/words'
import { roundQty } from '@/core/values/units'

/** The one station of a kitchen that has set up none. */
export const DEFAULT_STATION: KitchenStation = { id: 'main', name: 'المطبخ', categoryIds: [] }

export const CHANNEL_LABEL = {
  dinein: 'في المطعم',
  takeaway: 'طلب خارجي',
  delivery: 'توصيل',
  app: 'تطبيق توصيل',
} as const

export type OrderChannel = keyof typeof CHANNEL_LABEL

export type ComboPart = {
  readonly productId: RecordId
  /** As the cook reads it. */
  readonly name: string
  readonly qty: number
  readonly station: string
}

type Kitchen = {
  readonly catalog: Catalogue
  readonly menu?: Rows<MenuEntry>
  readonly stations: readonly KitchenStation[]
}

type DineInWords = Pick<BusinessWords, 'dineIn' | 'dineInNeedsTables'>

/** Never empty. */
export function stationsOf(settings: Pick<BusinessSettings, 'restaurant'> | undefined): KitchenStation[] {
  const stations = settings?.restaurant?.stations?.filter(({ id, name }) => id && name)
  return stations?.length ? stations : [DEFAULT_STATION]
}

/** The id of the dish's own station, else of the first that cooks its category, else of the first. */
export function stationFor(
  product: Pick<Product, 'categoryId'> | undefined,
  entry: Pick<MenuEntry, 'station'> | undefined,
  stations: readonly KitchenStation[],
): string {
  const categoryId = product?.categoryId
  const station =
    stations.find(({ id }) => id === entry?.station) ??
    stations.find(({ categoryIds }) => categoryId && categoryIds?.includes(categoryId)) ??
    stations[0] ??
    DEFAULT_STATION
  return station.id
}

/** True when one of the product's ingredients is a dish in its own right. */
export function isCombo(
  product: Pick<Product, 'recipe'>,
  catalog: Catalogue,
  menu: Rows<MenuEntry>,
): boolean {
  return !!product.recipe?.lines.some(({ productId }) => {
    const part = productsById(catalog).get(productId)
    return part && isMadeToOrder(part) && (part.salePrice > 0 || menuIndex(menu).has(productId))
  })
}

/** Everything that goes into a combo, its bottled drink too, each with the station that hands it out. */
export function comboParts(
  product: Pick<Product, 'recipe'> | undefined,
  ordered: number,
  { catalog, menu, stations }: Kitchen,
): ComboPart[] {
  if (!product?.recipe || !isCombo(product, catalog, menu)) return []
  const yields = yieldsOf(product.recipe)

  return product.recipe.lines.flatMap(({ productId, qty }) => {
    const part = productsById(catalog).get(productId)
    if (!part) return []
    const entry = menuIndex(menu).get(productId)
    return {
      productId,
      name: cleanText(entry?.kitchenName) ?? part.name,
      qty: roundQty((qty / yields) * ordered),
      station: stationFor(part, entry, stations),
    }
  })
}

const LABEL_BY_CHANNEL = new Map<string | undefined, string>(Object.entries(CHANNEL_LABEL))

export function channelLabel(channel: string | undefined, appName?: string, words?: DineInWords): string {
  if (channel === 'app' && appName) return appName
  if (channel === 'dinein' && words?.dineIn) return words.dineIn
  return LABEL_BY_CHANNEL.get(channel) ?? ''
}

/** The ways in which an order taken at the counter may leave. */
export function counterChannels(
  { dineIn, dineInNeedsTables }: DineInWords,
  { tables = false }: { tables?: boolean } = {},
): { id: OrderChannel; label: string }[] {
  const takeaway = { id: 'takeaway', label: CHANNEL_LABEL.takeaway } as const
  return dineIn && (tables || !dineInNeedsTables) ? [takeaway, { id: 'dinein', label: dineIn }] : [takeaway]
}
