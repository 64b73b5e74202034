/** A recipe: the other products that a product is made of. `recipeCost.ts` puts a price on it. */
import { addTo, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import type { MoneyAmount } from '@/core/values/money'
import { isPositive, roundHalfUp } from '@/core/values/numbers'
import { exactQty, roundQty, unitOf } from '@/core/values/units'
import { baseUnitOf } from './packs'
import { type Catalogue, type Product, productsById } from './product'

/** The quantity is in the ingredient's own base unit. */
export type RecipeLine = { readonly productId: RecordId; readonly qty: number }

export type Recipe = {
  readonly lines: readonly RecipeLine[]
  /** How many units the lines make, as one pot makes 20 plates. Absent means 1. */
  readonly yields?: number
  /** What one unit costs beyond its ingredients: packaging, gas. */
  readonly extra?: MoneyAmount
  /** False when a sale leaves the ingredients' stock alone. */
  readonly consume?: boolean
}

/** A recipe as a form or the assistant hands it over. */
export type RecipeInput = {
  readonly lines?: readonly { readonly productId?: RecordId; readonly qty?: number | string }[]
  readonly yields?: number | string
  readonly extra?: number | string
  readonly consume?: boolean
}

/** What one unit sold takes of one ingredient, and that ingredient's unit cost then. Nobody need count it. */
export type RecipeUse = MergedLine & {
  readonly productId: RecordId
  readonly qty: number
  readonly cost: MoneyAmount
}

/** What was made to order along with one unit of other goods, and went into it. */
export type MadeAlong = RecipeLine & Pick<Product, 'unitSince'>

/** What a sale line keeps of its recipe, so that later changes of the recipe leave it alone. */
export type SoldRecipe = {
  readonly uses: readonly RecipeUse[]
  /** For one unit: the recipe's extras, and tracked ingredients that the sale does not draw. */
  readonly absorbed: MoneyAmount
  /** Also through other dishes. Older sales tell of none. */
  readonly madeAlong?: readonly MadeAlong[]
}

/** The number if it is one above zero, else 0. */
function positive(value: unknown): number {
  const number = Number(value)
  return isPositive(number) ? number : 0
}

export function yieldsOf(recipe: RecipeInput | undefined): number {
  return positive(recipe?.yields) || 1
}

export function extraOf(recipe: RecipeInput | undefined): MoneyAmount {
  return roundHalfUp(positive(recipe?.extra))
}

/** The lines that name an ingredient and a quantity of it. */
export function usableLines(recipe: RecipeInput | undefined): RecipeLine[] {
  if (!Array.isArray(recipe?.lines)) return []
  return recipe.lines.flatMap(({ productId, qty }) =>
    productId && positive(qty) ? { productId, qty: positive(qty) } : [],
  )
}

export function hasRecipe({ recipe }: Pick<Product, 'recipe'>): boolean {
  return !!recipe?.lines.length
}

/** True when it is costed from its recipe. A tracked product is made in runs and has a cost of its own. */
export function isMadeToOrder(product: Pick<Product, 'recipe' | 'trackStock'>): boolean {
  return !product.trackStock && hasRecipe(product)
}

/** One that is made in runs borrows its recipe's cost until it has one of its own. */
export function costsAsItsRecipe(product: Pick<Product, 'recipe' | 'trackStock' | 'costPrice'>): boolean {
  return hasRecipe(product) && (!product.trackStock || !(product.costPrice > 0))
}

/** The recipe as it is stored: one line for each ingredient, and no field that says the default. */
export function cleanRecipe(input: RecipeInput | null | undefined): Recipe | undefined {
  if (!input) return undefined
  const quantities = new Map<RecordId, number>()
  for (const { productId, qty } of usableLines(input)) addTo(quantities, productId, qty)
  if (quantities.size === 0) return undefined

  const yields = yieldsOf(input)
  return withoutAbsent({
    lines: Array.from(quantities, ([productId, qty]) => ({ productId, qty: exactQty(qty) })),
    yields: yields === 1 ? undefined : roundQty(yields),
    extra: extraOf(input) || undefined,
    consume: input.consume === false ? false : undefined,
  })
}

/** The recipe of another size of the same dish. Only the ingredients grow. */
export function scaleRecipe(recipe: Recipe | undefined, factor: number): Recipe | undefined {
  const lines = usableLines(recipe).map(({ productId, qty }) => ({ productId, qty: roundQty(qty * factor) }))
  return cleanRecipe({ ...recipe, lines })
}

/** The ingredients whose whole pieces that makes parts of one: a larger coffee takes no cup and a half. */
export function brokenPieces(recipe: Recipe | undefined, factor: number, catalog: Catalogue): string[] {
  const products = productsById(catalog)
  return usableLines(recipe).flatMap(({ productId, qty }) => {
    const product = products.get(productId)
    if (!product || unitOf(baseUnitOf(product))?.dim !== 'piece') return []
    const isBroken = Number.isInteger(qty) && !Number.isInteger(roundQty(qty * factor))
    return isBroken ? `«${product.name}» ${roundQty(qty * factor)} ${baseUnitOf(product)}` : []
  })
}

/** What is made to order and to be costed again after these have changed their cost, through any depth of recipes. */
export function recipeDependents(catalog: Rows<Product>, changedIds: Iterable<RecordId>): Product[] {
  const changed = new Set(changedIds)
  const waiting = new Set(catalog?.filter(costsAsItsRecipe))
  const dependents: Product[] = []
  let changedBefore: number
  do {
    changedBefore = changed.size
    for (const product of waiting) {
      if (!product.recipe?.lines.some((line) => changed.has(line.productId))) continue
      waiting.delete(product)
      if (isMadeToOrder(product)) dependents.push(product)
      changed.add(product.id)
    }
  } while (changed.size > changedBefore)
  return dependents
}
