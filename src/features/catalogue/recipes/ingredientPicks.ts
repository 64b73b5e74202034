/** What the ingredient picker hands back, and what its search key means. */
import type { Product } from '@/core/catalogue/product'
import type { RecordId } from '@/core/records/record'
import { productMeant } from '@/features/catalogue/picker/basket'
import { newRowKey, type RecipeRow } from './recipeForm'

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

/** The picked ingredient in place of the row's own. The typed quantity stays. */
export function rowWith(row: RecipeRow, { name, product }: IngredientPick): RecipeRow {
  return { ...row, name, productId: product?.id, unit: product?.unit ?? '' }
}

export function rowOf(pick: IngredientPick): RecipeRow {
  return rowWith({ key: newRowKey(), name: '', qty: '', unit: '' }, pick)
}
