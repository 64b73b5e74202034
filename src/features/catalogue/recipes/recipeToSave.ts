import { saveProduct } from '@/books/catalogue/saveProduct'
import { cleanRecipe, type Recipe, type RecipeLine } from '@/core/catalogue/recipes'
import type { RecordId } from '@/core/records/record'
import { productCalled } from '@/core/sales/search'
import type { UnitName } from '@/core/values/units'
import { getData } from '@/store/state/snapshot'
import { keptUnitOf, ownUnitOf, qtyInOwn, type RecipeForm, type RecipeRow, settingsOf } from './recipeForm'

/**
 * The typed recipe, ready for its product. An ingredient that was typed by name becomes a product first, or is the
 * one that has that name by now: a second try finds what the first has made.
 */
export async function recipeToSave(form: RecipeForm, decimals: number): Promise<Recipe | undefined> {
  const lines: RecipeLine[] = []
  for (const row of form.rows) {
    const line = await lineToSave(row)
    if (line) lines.push(line)
  }
  return cleanRecipe({ lines, ...settingsOf(form, decimals) })
}

async function lineToSave(row: RecipeRow): Promise<RecipeLine | undefined> {
  const { catalog } = getData()
  const name = row.name.trim()
  if (row.productId) return lineOf(row, row.productId, ownUnitOf(row, catalog))
  if (!name) return undefined

  const named = productCalled(catalog, name)
  if (named) return lineOf(row, named.id, named.unit)

  const unit = keptUnitOf(row.unit)
  if (!qtyInOwn(row, unit)) return undefined
  const id = await saveProduct({ name, unit, costPrice: 0, salePrice: 0, trackStock: false })
  return lineOf(row, id, unit)
}

function lineOf(row: RecipeRow, productId: RecordId, own: UnitName | undefined): RecipeLine | undefined {
  const qty = qtyInOwn(row, own)
  return qty ? { productId, qty } : undefined
}
