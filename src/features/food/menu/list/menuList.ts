/** What the page of the menu lists: the dishes of each category with what is set for them, and the groups of options. */
import {
  isSoldOut,
  type MenuEntry,
  type ModifierGroup,
  menuIndex,
  sizeIds,
  sizesOf,
} from '@/core/catalogue/menu'
import { limitsOf } from '@/core/catalogue/modifierGroup'
import type { Product } from '@/core/catalogue/product'
import { isMadeToOrder } from '@/core/catalogue/recipes'
import type { Category } from '@/core/expenses/category'
import { groupBy, recordsWith } from '@/core/records/lists'
import { productsFound } from '@/core/sales/search'
import type { KitchenStation } from '@/core/settings/areaSettings'
import { counted, NOUNS, type NounForms } from '@/core/values/counted'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'

/**
 * All that the list is worked out from. The order of the categories here is the order of their
 * heads.
 */
export type MenuBooks = {
  readonly products: readonly Product[]
  readonly menu: readonly MenuEntry[]
  readonly groups: readonly ModifierGroup[]
  /** By name. */
  readonly categories: readonly Category[]
  readonly stations: readonly KitchenStation[]
  readonly today: IsoDay
}

/**
 * A dish ready to be shown, so that the row has nothing left to look up.
 */
export type Dish = {
  readonly product: Product
  /** Its sizes, its groups and its station. */
  readonly facts: string
  readonly price: MoneyAmount
  /** The price is that of the cheapest size. */
  readonly isLowest: boolean
  /**
   * Holds for the day given in the books, not for good.
   */
  readonly isSoldOut: boolean
  readonly isHidden: boolean
}

export type MenuItem =
  | { readonly kind: 'category'; readonly id: string; readonly name: string; readonly count: number }
  | { readonly kind: 'dish'; readonly dish: Dish; readonly isLast: boolean }

/** Stands for the products of no category, or of one that was deleted. */
const NO_CATEGORY = { id: '', name: 'بدون تصنيف' }

/** Category by category, each under its head. */
export function menuItems(books: MenuBooks, query: string): MenuItem[] {
  const { products, menu, categories } = books
  const sizes = sizeIds(menu)
  const entries = menuIndex(menu)
  // A product that is a size of another dish is reached through that dish. Of the others, a price,
  // a menu entry or being made to order is enough; an ingredient with none of these stays out.
  const isListed = (product: Product) =>
    !sizes.has(product.id) && (product.salePrice > 0 || entries.has(product.id) || isMadeToOrder(product))

  const known = new Set(categories.map(({ id }) => id))
  // Sizes and ingredients are taken out before the search, so a query cannot bring them back. An
  // unknown category id is replaced here, or its products would stand under no head and vanish.
  const dishes = groupBy(productsFound(products.filter(isListed), query), ({ categoryId = '' }) =>
    known.has(categoryId) ? categoryId : NO_CATEGORY.id,
  )
  // Products without a known category come last. A category in which nothing was found gives no
  // rows, not even its head.
  return [...categories, NO_CATEGORY].flatMap(({ id, name }): MenuItem[] => {
    const own = dishes.get(id)
    if (!own) return []
    const rows = own.map((product, at) => ({
      kind: 'dish' as const,
      dish: dishOf(product, entries.get(product.id), books),
      isLast: at === own.length - 1,
    }))
    // The count is of the products found, so it shrinks with the query.
    return [{ kind: 'category', id, name, count: own.length }, ...rows]
  })
}

function dishOf(
  product: Product,
  entry: MenuEntry | undefined,
  { products, groups, stations, today }: MenuBooks,
): Dish {
  const sizes = sizesOf(entry, products)
  // A single size leaves nothing to choose, so the dish then shows its own price and no size
  // labels.
  const hasSizes = sizes.length > 1
  // Where there is only one station its name would tell nothing. A dish whose entry names no
  // station, or one that is gone, gives undefined.
  const station = stations.length > 1 ? stations.find(({ id }) => id === entry?.station) : undefined
  // Parts that do not apply are false, empty or undefined, and are filtered out before joining, so
  // no separator is left dangling.
  const facts = [
    hasSizes && sizes.map(({ label }) => label).join('، '),
    recordsWith(entry?.groups ?? [], groups)
      .map(({ name }) => name)
      .join('، '),
    station?.name,
  ]
  return {
    product,
    facts: facts.filter(Boolean).join(' · '),
    price: hasSizes ? Math.min(...sizes.map((size) => size.product.salePrice)) : product.salePrice,
    isLowest: hasSizes,
    isSoldOut: isSoldOut(entry, today),
    isHidden: Boolean(entry?.hidden),
  }
}

/**
 * The forms are chosen by number: 1 takes the first, 5 the third and 12 the fourth. The first
 * already says "one", so no digit is put before it.
 */
const OPTION_NOUN: NounForms = ['اختيار واحد', 'اختيارين', 'اختيارات', 'اختيارًا']

/** What a group asks of the cashier, and how many dishes ask it. */
export function groupHint(group: ModifierGroup, menu: readonly MenuEntry[]): string {
  const { min, max } = limitsOf(group)
  const rule = [min > 0 ? 'مطلوب' : 'اختياري']
  // A max of 0 means no limit, so neither line adds anything. Min 0 with max 3 reads as optional,
  // up to 3.
  if (max === 1) rule.push('واحد فقط')
  if (max > 1) rule.push(`حتى ${max}`)
  // Counts menu entries, and an entry without groups counts as not linked.
  const dishes = menu.filter(({ groups }) => groups?.includes(group.id)).length
  return [
    rule.join('، '),
    counted(group.options.length, OPTION_NOUN),
    dishes > 0 ? `في ${counted(dishes, NOUNS.product)}` : 'غير مربوطة بأي صنف',
  ].join(' · ')
}
