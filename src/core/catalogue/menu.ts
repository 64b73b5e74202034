/** The menu: a dish's sizes and groups of options, and which products the till offers. */
import { type ById, byId, type Rows } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { type Catalogue, type Product, productsById } from './product'

/** Each size is a product of its own, with its own price and recipe. The dish itself may be one of them. */
export type MenuSize = { readonly label: string; readonly productId: RecordId }

/** Kept under the id of the dish's product, and only once something was set for the dish. */
export type MenuEntry = StoredRecord & {
  readonly sizes?: readonly MenuSize[]
  /** The groups of options that the cashier is asked, in this order. */
  readonly groups?: readonly RecordId[]
  /** Absent when the dish goes to the station of its category. */
  readonly station?: string
  /** What the cook reads instead of the product's name. */
  readonly kitchenName?: string
  readonly hidden?: boolean
  readonly soldOutOn?: IsoDay
}

export type ModifierOption = {
  readonly id: RecordId
  readonly label: string
  readonly price: MoneyAmount
  /** A product that is sold along with the dish. */
  readonly productId?: RecordId
  /** How many of that product one pick adds. Absent means 1. */
  readonly qty?: number
  /** An ingredient that is left out. */
  readonly omit?: RecordId
}

/** One question to the customer, shared by all the dishes that ask it. */
export type ModifierGroup = StoredRecord & {
  readonly name: string
  /** 0 makes the group optional. */
  readonly min: number
  /** 0 sets no limit. */
  readonly max: number
  readonly options: readonly ModifierOption[]
}

export type OptionKind = 'add' | 'omit' | 'note'

export function menuIndex(menu: Rows<MenuEntry>): ById<MenuEntry> {
  return byId(menu)
}

/** A dish is sold out for one day: the next morning it is back without anyone touching it. */
export function isSoldOut(entry: MenuEntry | undefined, day: IsoDay = isoDay()): boolean {
  return entry?.soldOutOn === day
}

/** The products that are sold only as a size of another dish. */
export function sizeIds(menu: Rows<MenuEntry>): Set<RecordId> {
  return new Set(
    menu?.flatMap(({ id, sizes = [] }) =>
      sizes.map((size) => size.productId).filter((sizeId) => sizeId !== id),
    ),
  )
}

/** The catalogue without hidden dishes, sizes, mere ingredients and mere add-ons. */
export function tillItems(
  catalog: Rows<Product>,
  menu: Rows<MenuEntry>,
  groups: Rows<ModifierGroup>,
): Product[] {
  const entries = menuIndex(menu)
  const sizes = sizeIds(menu)
  const ingredients = new Set(
    catalog?.flatMap(({ recipe }) => recipe?.lines.map((line) => line.productId) ?? []),
  )
  const addOns = new Set(groups?.flatMap(({ options }) => options.map((option) => option.productId)))

  return (catalog ?? []).filter(({ id, salePrice, categoryId }) => {
    const entry = entries.get(id)
    const isMereIngredient = ingredients.has(id) && !(salePrice > 0)
    const isMereAddOn = addOns.has(id) && !categoryId && !entry
    return !entry?.hidden && !sizes.has(id) && !isMereIngredient && !isMereAddOn
  })
}

/** The dish's groups that still exist and have something to pick. */
export function groupsOf(entry: MenuEntry | undefined, groups: Rows<ModifierGroup>): ModifierGroup[] {
  return (entry?.groups ?? []).flatMap((id) => {
    const group = byId(groups).get(id)
    return group?.options.length ? group : []
  })
}

/** The dish's sizes whose product still exists. */
export function sizesOf(
  entry: MenuEntry | undefined,
  catalog: Catalogue,
): { label: string; product: Product }[] {
  return (entry?.sizes ?? []).flatMap(({ label, productId }) => {
    const product = productsById(catalog).get(productId)
    return product && label.trim() ? { label, product } : []
  })
}

/** True when a tap on the dish must ask before it adds. */
export function asksChoice(
  entry: MenuEntry | undefined,
  groups: Rows<ModifierGroup>,
  catalog: Catalogue,
): boolean {
  return sizesOf(entry, catalog).length > 1 || groupsOf(entry, groups).length > 0
}

export function optionKind({ omit, productId, price = 0 }: Partial<ModifierOption>): OptionKind {
  if (omit) return 'omit'
  return productId || price > 0 ? 'add' : 'note'
}

/** How much more goes into a new size, guessed from its price, in quarters. */
export function sizeFactor(sourcePrice: MoneyAmount, newPrice: MoneyAmount): number {
  if (!(sourcePrice > 0 && newPrice > 0)) return 1
  return Math.max(1, roundHalfUp((newPrice / sourcePrice) * 4)) / 4
}
