/** What the ingredient picker hands back, and what its search key means. */
import { smallestPart } from '@/core/catalogue/packs'
import { type Product, productsById } from '@/core/catalogue/product'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sameUnit, smallerUnitOf, type UnitName } from '@/core/values/units'
import { productMeant } from '@/features/catalogue/picker/basket'
import { newRowKey, type RecipeRow, unitsFor } from './recipeForm'

/** Without a product it is a name that was typed, which becomes one when the recipe is saved. */
export type IngredientPick = { readonly name: string; readonly product?: Product }

export const pickOf = (product: Product): IngredientPick => ({ name: product.name, product })

/** The one result that a submitted text means. Null for none, and for one that another row uses. */
export function meantProduct(
  typed: string,
  found: readonly Product[],
  usedIds: ReadonlySet<RecordId>,
): Product | null {
  const product = productMeant(found, typed)
  return product && !usedIds.has(product.id) ? product : null
}

/** The picked ingredient in place of the row's own. The typed quantity stays, and its unit where this one comes in it. */
export function rowWith(
  row: RecipeRow,
  { name, product }: IngredientPick,
  catalog: Rows<Product>,
): RecipeRow {
  const productId = product?.id
  const offered = row.qty ? unitsFor({ productId, unit: row.unit }, catalog) : NO_ROWS
  const same = offered.find((each) => sameUnit(each, row.unit))
  // Half a kilo of flour is no half millilitre of milk.
  const isOfLarge = row.qty !== '' && smallerUnitOf(row.unit) !== undefined
  const another = product && (isOfLarge ? product.unit : startingUnit(product, catalog))
  return { ...row, name, productId, unit: same ?? another ?? '' }
}

export function rowOf(pick: IngredientPick, catalog: Rows<Product>): RecipeRow {
  return rowWith({ key: newRowKey(), name: '', qty: '', unit: '' }, pick, catalog)
}

/** Half a kilo may have been typed as such. */
const TYPED_IN_SMALL = 0.25

/**
 * A recipe keeps no unit: what takes 0.018 كغ was typed in grams, and so will be the next. Of an ingredient that no recipe
 * has taken yet, the others tell.
 */
function startingUnit(product: Product, catalog: Rows<Product>): UnitName {
  const { id, unit = '' } = product
  const smaller = smallerUnitOf(unit) ?? smallestPart(product)?.unit
  if (!smaller) return unit
  const products = productsById(catalog)
  const measured = (catalog ?? [])
    .flatMap(({ recipe }) => recipe?.lines ?? [])
    .filter(({ productId }) => productId === id || smallerUnitOf(products.get(productId)?.unit))
  const own = measured.filter(({ productId }) => productId === id)
  return (own.length > 0 ? own : measured).some(({ qty }) => qty < TYPED_IN_SMALL) ? smaller : unit
}
