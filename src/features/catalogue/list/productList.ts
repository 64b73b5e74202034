/** What the list of products shows under its search and its filters. */
import { isLow, type Product } from '@/core/catalogue/product'
import type { Category } from '@/core/expenses/category'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { productsFound } from '@/core/sales/search'
import { expiryState } from '@/core/stock/expiry'
import type { IsoDay } from '@/core/values/days'

/**
 * The order is that of the buttons. The values are kept as literals, so ShelfFilter follows from
 * this list and a new entry must also get its test in PASSES.
 */
export const SHELF_FILTERS = [
  { value: 'all', label: 'الكل' },
  { value: 'low', label: 'ناقصة' },
  { value: 'negative', label: 'بالسالب' },
  { value: 'expiring', label: 'تنتهي' },
] as const

export type ShelfFilter = (typeof SHELF_FILTERS)[number]['value']

export type ProductFilters = {
  readonly text: string
  readonly shelf: ShelfFilter
  /** The empty text for all. */
  readonly categoryId: string
}

export const NO_FILTERS: ProductFilters = { text: '', shelf: 'all', categoryId: '' }

type Calendar = { readonly today: IsoDay; readonly warnDays?: number }

const PASSES: Readonly<Record<ShelfFilter, (product: Product, calendar: Calendar) => boolean>> = {
  all: () => true,
  low: isLow,
  // A product that is not counted may still hold a negative figure, which means nothing and is
  // passed over.
  negative: ({ trackStock, stock }) => trackStock && stock < 0,
  // Whatever state expiryState reports is enough; null alone keeps a product out.
  expiring: (product, { today, warnDays }) => expiryState(product, today, warnDays) !== null,
}

export function isFiltering({ text, shelf, categoryId }: ProductFilters): boolean {
  // Spaces alone are no search, so they leave the list unfiltered.
  return text.trim() !== '' || shelf !== 'all' || categoryId !== ''
}

export function filterProducts(
  products: readonly Product[],
  filters: ProductFilters,
  calendar: Calendar,
): readonly Product[] {
  const { text, shelf, categoryId } = filters
  // Gives back the very same array, which spares the work and keeps its identity for whoever
  // compares.
  if (!isFiltering(filters)) return products
  // Category and shelf narrow the products first, so the search goes through fewer.
  const shelved = products.filter(
    (product) => (!categoryId || product.categoryId === categoryId) && PASSES[shelf](product, calendar),
  )
  return productsFound(shelved, text)
}

/** Those that hold a product. */
export function categoryOptions(categories: Rows<Category>, products: Rows<Product>) {
  // While the products are not loaded the set is empty, and the choice for all categories is the
  // only one offered.
  const inUse = new Set(products?.map(({ categoryId }) => categoryId))
  const offered = (categories ?? NO_ROWS).filter(({ id }) => inUse.has(id))
  return [
    { value: '', label: 'كل التصنيفات' },
    ...offered.map(({ id, name }) => ({ value: id, label: name })),
  ]
}
