import { saveProduct } from '@/books/catalogue/saveProduct'
import { cleanRecipe, type Recipe, type RecipeLine } from '@/core/catalogue/recipes'
import { productCalled } from '@/core/sales/search'
import { getData } from '@/store/state/snapshot'
import { keptUnitOf, qtyToStore, type RecipeForm, type RecipeRow, settingsOf } from './recipeForm'

/**
 * The typed recipe, ready for its product. An ingredient that was typed by name becomes a product first, or is the
 * one that has that name by now: a second try finds what the first has made.
 */
export async function recipeToSave(form: RecipeForm): Promise<Recipe | undefined> {
  const lines: RecipeLine[] = []
  for (const row of form.rows) {
    const line = await lineToSave(row)
    if (line) lines.push(line)
  }
  return cleanRecipe({ lines, ...settingsOf(form) })
}

async function lineToSave(row: RecipeRow): Promise<RecipeLine | undefined> {
  const { catalog } = getData()
  const name = row.name.trim()
  if (!row.productId && !name) return undefined

  const productId = row.productId ?? productCalled(catalog, name)?.id
  const qty = qtyToStore({ ...row, productId }, catalog)
  if (!qty) return undefined
  if (productId) return { productId, qty }
  const unit = keptUnitOf(row.unit)
  const id = await saveProduct({ name, unit, costPrice: 0, salePrice: 0, trackStock: false })
  return { productId: id, qty }
}
