/** Which products the till's grid shows, and in which order. */
import type { Product } from '@/core/catalogue/product'
import type { Category } from '@/core/expenses/category'
import { NO_ROWS, perList } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { bestMatches, productBegins } from '@/core/sales/search'
import { compareNames } from '@/core/values/arabicText'

/** The top sellers, all products, or those of one category. */
export type GridTab = 'top' | 'all' | RecordId

const MOST_TOP_SELLERS = 48
export const MOST_PRODUCTS = 240

type Order = (a: Product, b: Product) => number

const byName: Order = (a, b) => compareNames(a.name, b.name)
const bySales: Order = (a, b) => b.usageCount - a.usageCount || byName(a, b)

/** The first rows of a sorted list. To sort ten thousand names for one screenful would hold up the till. */
function firstOf(products: readonly Product[], order: Order, count: number): Product[] {
  const first: Product[] = []
  for (const product of products) {
    const last = first.at(-1)
    if (last && first.length === count) {
      if (order(product, last) >= 0) continue
      first.pop()
    }
    first.splice(placeIn(first, product, order), 0, product)
  }
  return first
}

/** Behind all that it does not come before. */
function placeIn(sorted: readonly Product[], product: Product, order: Order): number {
  let [from, to] = [0, sorted.length]
  while (from < to) {
    const middle = (from + to) >> 1
    const other = sorted[middle]
    if (other && order(product, other) < 0) to = middle
    else from = middle + 1
  }
  return from
}

export const topSellers = perList((products: readonly Product[]) =>
  firstOf(products, bySales, MOST_TOP_SELLERS),
)
const allByName = perList((products: readonly Product[]) => firstOf(products, byName, MOST_PRODUCTS))

/** `query` is trimmed. While there is one, the tab does not count. */
export function gridProducts(products: readonly Product[], tab: GridTab, query: string): readonly Product[] {
  if (query) return bestMatches(products, query, productBegins, MOST_PRODUCTS)
  if (tab === 'top') return topSellers(products)
  if (tab === 'all') return allByName(products)
  const ofCategory = products.filter(({ categoryId }) => categoryId === tab)
  return firstOf(ofCategory, byName, MOST_PRODUCTS)
}

/** The categories under which something is sold. */
export function gridCategories(
  products: readonly Product[],
  categories: readonly Category[],
): readonly Category[] {
  const used = new Set(products.map(({ categoryId }) => categoryId))
  const offered = categories.filter(
    ({ id, kind, archived }) => kind === 'product' && !archived && used.has(id),
  )
  return offered.length > 0 ? offered : NO_ROWS
}

const SIDE_MARGIN = 12
export const TILE_GAP = 8

const TILE_SIZES = {
  compact: { width: 112, height: 92 },
  large: { width: 152, height: 112 },
}

export type TileSize = keyof typeof TILE_SIZES

export type TileRoom = { readonly columns: number; readonly width: number; readonly height: number }

/** Never fewer than two tiles in a row, however narrow the grid is. */
export function tileRoom(gridWidth: number, size: TileSize): TileRoom {
  const room = gridWidth - 2 * SIDE_MARGIN
  const { width, height } = TILE_SIZES[size]
  const columns = Math.max(2, Math.floor((room + TILE_GAP) / (width + TILE_GAP)))
  return { columns, width: Math.floor((room - TILE_GAP * (columns - 1)) / columns), height }
}

const CATEGORY_COLOURS = [
  '#2f6fe4',
  '#12a150',
  '#e0731a',
  '#c2338a',
  '#7a4fd8',
  '#0e9aa7',
  '#c9a20d',
  '#d6453d',
] as const

/** Always the same one for a category, on every device. */
export function categoryColour(categoryId: RecordId): string | undefined {
  let hash = 0
  for (let at = 0; at < categoryId.length; at += 1) {
    hash = (Math.imul(hash, 31) + categoryId.charCodeAt(at)) >>> 0
  }
  return CATEGORY_COLOURS[hash % CATEGORY_COLOURS.length]
}
