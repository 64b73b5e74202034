/** What the ingredient picker hands back, and what its search key means. */
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { sameUnit } from '@/core/values/units'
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
  return { ...row, name, productId, unit: same ?? product?.unit ?? '' }
}

/** It begins in the unit of its product, whatever others were typed in: half a kilo must not become half a gram. */
export function rowOf({ name, product }: IngredientPick): RecipeRow {
  return { key: newRowKey(), productId: product?.id, name, qty: '', unit: product?.unit ?? '' }
}
