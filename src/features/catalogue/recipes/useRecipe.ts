import { useMemo, useState } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { Recipe } from '@/core/catalogue/recipes'
import type { Rows } from '@/core/records/lists'
import { useCapabilities } from '@/store/team/capabilities'
import {
  costRecipeForm,
  qtyToStore,
  type RecipeForm,
  recipeFormOf,
  sameRecipe,
  type TypedRecipe,
  typedOnto,
} from './recipeForm'
import { recipeToSave } from './recipeToSave'

/** The row whose quantity a save has waited for last, and how often one has waited. */
type AskedQty = { readonly key: string; readonly times: number }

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
  const form = useMemo(() => (typed ? typedOnto(now, typed, catalog) : now), [typed, now, catalog])
  const live = useMemo(() => costRecipeForm(form, id, catalog), [form, id, catalog])
  const [asked, setAsked] = useState<AskedQty>()

  return {
    shown,
    form,
    /** The form of the stored recipe. */
    stored: now,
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
    asked,
    /** Whether a save has to wait for the quantity of an ingredient. Without one it would vanish from the recipe. */
    asksForQty(): boolean {
      const row = shown && typed && form.rows.find((each) => !qtyToStore(each, catalog))
      if (row) setAsked({ key: row.key, times: (asked?.times ?? 0) + 1 })
      return Boolean(row)
    },
    /** The fields to hand to `saveProduct`. It writes products for ingredients that were typed by name. */
    toSave: async (): Promise<{ recipe?: Recipe }> =>
      shown && typed ? { recipe: await recipeToSave(form) } : {},
  }
}
