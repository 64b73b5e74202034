import { useMemo, useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { Recipe } from '@/core/catalogue/recipes'
import type { Rows } from '@/core/records/lists'
import { useCapabilities } from '@/store/team/capabilities'
import {
  costRecipeForm,
  type RecipeForm,
  recipeFormOf,
  sameRecipe,
  type TypedRecipe,
  typedOnto,
} from './recipeForm'
import { recipeToSave } from './recipeToSave'

export type RecipeState = ReturnType<typeof useRecipe>

/**
 * The recipe in a product's editor. `product` is absent for a new one. What is typed lies over the stored recipe, which
 * another device may change meanwhile.
 */
export function useRecipe(
  product: Pick<Product, 'id' | 'recipe'> | undefined,
  catalog: Rows<Product>,
  tracksStock: boolean,
) {
  // Who may not see costs sees no recipe.
  const { seeCost: shown } = useCapabilities()
  const { id, recipe: stored } = product ?? {}
  const [typed, setTyped] = useState<TypedRecipe>()
  const now = useMemo(() => recipeFormOf(stored, catalog), [stored, catalog])
  const form = useMemo(() => (typed ? typedOnto(now, typed) : now), [typed, now])
  const live = useMemo(() => costRecipeForm(form, id, catalog), [form, id, catalog])

  return {
    shown,
    form,
    setForm: (next: RecipeForm) => setTyped({ form: next, opening: now }),
    /** To be kept through a crash. */
    typed,
    setTyped,
    live,
    /** The product's cost is that of its recipe, and not typed. */
    fromRecipe: shown && live.hasLines && !tracksStock,
    /** While there is one the product must not be saved. */
    problem: shown ? live.problem : null,
    isUnsaved: typed !== undefined && !sameRecipe(form, stored, catalog),
    /** The fields to hand to `saveProduct`. It writes products for ingredients that were typed by name. */
    toSave: async (): Promise<{ recipe?: Recipe }> =>
      shown && typed ? { recipe: await recipeToSave(form) } : {},
  }
}
