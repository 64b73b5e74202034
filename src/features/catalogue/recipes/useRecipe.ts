import { useMemo, useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { Recipe } from '@/core/catalogue/recipes'
import type { Rows } from '@/core/records/lists'
import { useCapabilities } from '@/store/team/capabilities'
import { costRecipeForm, type RecipeForm, recipeFormOf, sameRecipe } from './recipeForm'
import { recipeToSave } from './recipeToSave'

export type RecipeState = ReturnType<typeof useRecipe>

/**
 * The recipe in a product's editor. `product` is absent for a new one. Until something is typed the form shows the
 * stored recipe, and saving leaves that alone: another device may have changed it meanwhile.
 */
export function useRecipe(
  product: Pick<Product, 'id' | 'recipe'> | undefined,
  catalog: Rows<Product>,
  decimals: number,
  tracksStock: boolean,
) {
  // Who may not see costs sees no recipe.
  const { seeCost: shown } = useCapabilities()
  const { id, recipe: stored } = product ?? {}
  const [typed, setForm] = useState<RecipeForm>()
  const form = useMemo(
    () => typed ?? recipeFormOf(stored, catalog, decimals),
    [typed, stored, catalog, decimals],
  )
  const live = useMemo(() => costRecipeForm(form, id, catalog, decimals), [form, id, catalog, decimals])

  return {
    shown,
    form,
    /** The form, once something was typed. */
    typed,
    setForm,
    live,
    /** The product's cost is that of its recipe, and not typed. */
    fromRecipe: shown && live.hasLines && !tracksStock,
    /** While there is one the product must not be saved. */
    problem: shown ? live.problem : null,
    isUnsaved: typed !== undefined && !sameRecipe(typed, stored, catalog, decimals),
    /** The fields to hand to `saveProduct`. It writes products for ingredients that were typed by name. */
    toSave: async (): Promise<{ recipe?: Recipe }> =>
      shown && typed ? { recipe: await recipeToSave(typed, decimals) } : {},
  }
}
