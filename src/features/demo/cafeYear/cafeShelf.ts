/** The catalogue of the café's year, with what each of its products costs worked out once. */
import type { Product } from '@/core/catalogue/product'
import { type RecipeCosting, recipeCost } from '@/core/catalogue/recipeCost'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { CAFE_DISHES, CAFE_INGREDIENTS } from '@/features/demo/kits/food/cafeMenu'
import { d } from '@/features/demo/toolbox/amounts'

/** `recipe` is absent where the product itself leaves the shelf. */
export type Sold = { readonly product: Product; readonly recipe?: RecipeCosting }

/**
 * Spread before the fields that a product sets for itself, because the later value wins. Placed
 * last, it would put prices and stock back to 0.
 */
const BLANK = {
  costPrice: 0,
  salePrice: 0,
  stock: 0,
  trackStock: false,
  usageCount: 0,
  lastUsedAt: '2026-01-01T00:00:00.000Z',
}

/**
 * The anchor repeats the same quantity and cost as the stock, so the two agree from the start.
 */
const onShelf = (qty: number, cost: number) => ({
  trackStock: true,
  stock: qty,
  costPrice: cost,
  costAnchor: { qty, cost },
})

/**
 * These amounts go into the product as they stand, without d, unlike those of the ingredients and
 * dishes.
 */
const RESOLD: readonly Product[] = [
  {
    id: 'water-sale',
    name: 'مياه صغيرة',
    categoryId: 'cold',
    ...BLANK,
    salePrice: 1000,
    ...onShelf(300, 500),
  },
  { id: 'cola-sale', name: 'كولا', categoryId: 'cold', ...BLANK, salePrice: 2500, ...onShelf(300, 1200) },
]

/**
 * The steps depend on each other: recipeCost looks the ingredients up in the index, so that comes
 * first, and only then do the dishes get their costPrice.
 */
export function cafeShelf() {
  const ingredients = CAFE_INGREDIENTS.map(
    ([id, name, unit, cost]): Product => ({ id, name, unit, ...BLANK, ...onShelf(500, d(cost)) }),
  )
  const dishes = CAFE_DISHES.map(([id, name, price, categoryId, uses]): Product => {
    const lines = uses.map(([productId, qty]) => ({ productId, qty }))
    return { id, name, categoryId, ...BLANK, salePrice: d(price), recipe: { lines } }
  })
  const products = byId([...ingredients, ...dishes, ...RESOLD])
  // The dish is copied with its cost, and it is this copy that both sold and the catalogue
  // receive. The dishes inside the index keep a cost of 0.
  const made = dishes.map((dish) => {
    const recipe = recipeCost(dish, products)
    return { product: { ...dish, costPrice: recipe.cost }, recipe }
  })
  // Ingredients are left out, as they are not sold by themselves.
  const sold = new Map<RecordId, Sold>([
    ...made.map((row) => [row.product.id, row] as const),
    ...RESOLD.map((product) => [product.id, { product }] as const),
  ])
  return { ingredients, sold, catalog: [...ingredients, ...made.map(({ product }) => product), ...RESOLD] }
}
