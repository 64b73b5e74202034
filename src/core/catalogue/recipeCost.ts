/** What one unit of a recipe costs and draws from stock, through any recipes inside it. */
import { addTo, type ById } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { exactQty } from '@/core/values/units'
import { type Catalogue, isUncounted, type Product, productsById } from './product'
import {
  costsAsItsRecipe,
  extraOf,
  isMadeToOrder,
  type Recipe,
  type RecipeLine,
  type RecipeUse,
  type SoldRecipe,
  usableLines,
  yieldsOf,
} from './recipes'

/** Recipes nested deeper than this count as a cycle. */
export const MAX_RECIPE_DEPTH = 12

/** Quantity and cost are those of the whole yield, as the recipe writes the line. */
export type CostedRecipeLine = RecipeLine & {
  readonly name: string
  readonly unit?: string
  readonly unitCost: MoneyAmount
  readonly cost: MoneyAmount
  /** Nobody knows what the ingredient costs. */
  readonly missing: boolean
  /** The ingredient was deleted. */
  readonly gone?: true
}

export type RecipeCosting = SoldRecipe & {
  /** Of one unit. Too low when some are `missing`, and 0 on a `cycle`. */
  readonly cost: MoneyAmount
  /** The ingredients, at any depth, that have no cost. */
  readonly missing: readonly RecordId[]
  /** The way from the costed product to the one that closed the ring. */
  readonly cycle?: readonly RecordId[]
  readonly lines: readonly CostedRecipeLine[]
  readonly yields: number
  readonly extra: MoneyAmount
}

type CostingOptions = {
  /** Draws every tracked ingredient from stock, whatever the recipes say: so does a production run. */
  readonly consumeAll?: boolean
  /** Ingredients to leave out, at every depth. */
  readonly omit?: readonly RecordId[]
}

/** Where a walk through the recipes stands. */
type Walk = {
  readonly products: ById<Product>
  readonly omitted: ReadonlySet<RecordId>
  readonly consumeAll: boolean
  /** From the costed product down to the one being looked at. */
  readonly path: readonly RecordId[]
  /** False below a recipe that leaves stock alone. */
  readonly consumes: boolean
}

/** The figures of one unit of something. Nothing is rounded until the top. */
type Tally = {
  cost: number
  absorbed: number
  uses: Map<RecordId, RecipeUse>
  madeAlong: Map<RecordId, number>
  missing: RecordId[]
  lines: CostedRecipeLine[]
  cycle?: readonly RecordId[]
}

const emptyTally = (): Tally => ({
  cost: 0,
  absorbed: 0,
  uses: new Map(),
  madeAlong: new Map(),
  missing: [],
  lines: [],
})

export function recipeCost(
  product: Pick<Product, 'id' | 'recipe'>,
  catalog: Catalogue,
  { consumeAll = false, omit }: CostingOptions = {},
): RecipeCosting {
  const products = productsById(catalog)
  const { cycle, lines, ...tally } = tallyRecipe(product.recipe, {
    products,
    omitted: new Set(omit),
    consumeAll,
    path: [product.id],
    consumes: true,
  })
  const asWritten = { lines, yields: yieldsOf(product.recipe), extra: extraOf(product.recipe) }
  if (cycle) return { cost: 0, missing: [], cycle, absorbed: 0, uses: [], ...asWritten }

  const cost = roundUnitCost(tally.cost)
  const uses = Array.from(tally.uses.values(), (use) => ({ ...use, qty: exactQty(use.qty) }))
  const madeAlong = Array.from(tally.madeAlong, ([productId, qty]) =>
    withoutAbsent({ productId, qty: exactQty(qty), unitSince: products.get(productId)?.unitSince }),
  )
  return {
    cost,
    missing: [...new Set(tally.missing)],
    absorbed: Math.min(cost, roundUnitCost(tally.absorbed)),
    uses: uses.filter((use) => use.qty > 0),
    ...(madeAlong.length > 0 && { madeAlong }),
    ...asWritten,
  }
}

/** What one unit costs, or will once it is made for the first time. Nothing while nobody knows what an ingredient costs. */
export function costNow(product: Product, catalog: Catalogue): MoneyAmount | undefined {
  const { costPrice, trackStock } = product
  if (costPrice > 0 && !isMadeToOrder(product)) return costPrice
  const { cost, absorbed, missing } = recipeCost(product, catalog, { consumeAll: trackStock })
  if (missing.length > 0) return undefined
  // Packaging and gas are expenses, and on no shelf.
  return trackStock ? roundUnitCost(cost - absorbed) : cost
}

function tallyRecipe(recipe: Recipe | undefined, outer: Walk): Tally {
  const tally = emptyTally()
  if (!recipe?.lines.length) return tally

  const walk = { ...outer, consumes: outer.consumeAll || (outer.consumes && recipe.consume !== false) }
  for (const line of usableLines(recipe)) {
    if (walk.omitted.has(line.productId)) continue
    const ingredient = walk.products.get(line.productId)
    if (!ingredient) {
      tally.missing.push(line.productId)
      tally.lines.push({ ...line, name: '', unitCost: 0, cost: 0, missing: true, gone: true })
      continue
    }
    const one = tallyIngredient(ingredient, walk)
    if (one.cycle) return { ...tally, cycle: one.cycle }
    addTimes(tally, one, line.qty / yieldsOf(recipe))
    tally.lines.push(costedLine(line, ingredient, one))
  }
  tally.cost += extraOf(recipe)
  tally.absorbed += extraOf(recipe)
  return tally
}

function tallyIngredient(ingredient: Product, outer: Walk): Tally {
  const { id, costPrice, costsNothing, trackStock, recipe } = ingredient
  const walk = { ...outer, path: [...outer.path, id] }
  if (outer.path.includes(id) || outer.path.length > MAX_RECIPE_DEPTH)
    return { ...emptyTally(), cycle: walk.path }
  if (isMadeToOrder(ingredient)) {
    const ordered = tallyRecipe(recipe, walk)
    if (walk.consumes) ordered.madeAlong.set(id, 1)
    return ordered
  }

  // One that is made in runs is still drawn as itself.
  const made = costsAsItsRecipe(ingredient) ? tallyRecipe(recipe, walk) : undefined
  if (made?.cycle) return made

  const one = {
    ...emptyTally(),
    cost: made ? roundUnitCost(made.cost) : costPrice,
    missing: made?.missing ?? [],
  }
  if (one.cost <= 0 && !costsNothing && one.missing.length === 0) one.missing.push(id)
  // Somebody may count it later, and dishes have taken some of it by then. A run remembers for itself what nobody counts.
  const isNamed = trackStock || (!walk.consumeAll && isUncounted(ingredient))
  if (isNamed && walk.consumes) one.uses.set(id, { productId: id, qty: 1, cost: one.cost })
  else if (trackStock) one.absorbed = one.cost
  return one
}

function addTimes(tally: Tally, one: Tally, times: number): void {
  tally.cost += times * one.cost
  tally.absorbed += times * one.absorbed
  tally.missing.push(...one.missing)
  for (const use of one.uses.values()) {
    const usedBefore = tally.uses.get(use.productId)?.qty ?? 0
    tally.uses.set(use.productId, { ...use, qty: usedBefore + times * use.qty })
  }
  for (const [productId, qty] of one.madeAlong) addTo(tally.madeAlong, productId, times * qty)
}

function costedLine(line: RecipeLine, ingredient: Product, one: Tally): CostedRecipeLine {
  const isSubRecipe = isMadeToOrder(ingredient)
  const unitCost = isSubRecipe ? roundUnitCost(one.cost) : one.cost
  return withoutAbsent({
    ...line,
    name: ingredient.name,
    unit: ingredient.unit,
    unitCost,
    cost: roundHalfUp(line.qty * unitCost),
    missing: isSubRecipe ? one.missing.length > 0 : unitCost <= 0 && !ingredient.costsNothing,
  })
}

/** Refuses a recipe that leads back to itself. A product that is not saved yet has no id. */
export function recipeProblem(
  productId: RecordId | undefined,
  recipe: Recipe | undefined,
  catalog: Catalogue,
): string | null {
  if (productId && recipe?.lines.some((line) => line.productId === productId)) {
    return 'لا يمكن أن يكون الصنف من مكوناته.'
  }
  const { cycle } = recipeCost({ id: productId ?? '', recipe }, catalog)
  if (!cycle) return null

  const names = cycle.flatMap((id) => productsById(catalog).get(id)?.name ?? [])
  const path = names.length > 0 ? ` (${names.join(' ← ')})` : ''
  return `المكونات تدور في حلقة${path}: صنف يدخل في مكونات نفسه.`
}
