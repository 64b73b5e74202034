/** A recipe while it is typed: its texts, what they come to, and how they become a recipe again. Nothing is written. */
import { baseUnitOf, packsIn, partTelling, qtyOfPacks } from '@/core/catalogue/packs'
import { type Catalogue, DELETED_PRODUCT, type Product, productsById } from '@/core/catalogue/product'
import { recipeCost, recipeProblem } from '@/core/catalogue/recipeCost'
import { cleanRecipe, type Recipe, type RecipeInput, type RecipeLine } from '@/core/catalogue/recipes'
import { type ById, byId, NO_ROWS, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { editedOnto, rowsOnto } from '@/core/records/unchanged'
import { PRODUCT_UNITS } from '@/core/sales/formChoices'
import { mergedInto } from '@/core/stock/merge/mergedInto'
import type { NounForms } from '@/core/values/counted'
import { type MoneyAmount, parseMoney, toDecimalString } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { parseQty } from '@/core/values/typedNumbers'
import {
  compatibleUnits,
  convert,
  exactQty,
  type Quantity,
  roundQty,
  stockUnitFor,
  type UnitName,
} from '@/core/values/units'

export type RecipeRow = {
  readonly key: string
  /** Absent for an ingredient that was typed by name and is no product yet. */
  readonly productId?: RecordId
  readonly name: string
  readonly qty: string
  /** What the quantity is typed in; empty for none. */
  readonly unit: UnitName
}

export type RecipeForm = {
  readonly rows: readonly RecipeRow[]
  readonly yields: string
  readonly extra: string
  readonly consume: boolean
}

export type RecipeFormCosting = {
  readonly hasLines: boolean
  /** Of one unit, with its extra costs. 0 while the recipe leads back to itself. */
  readonly cost: MoneyAmount
  /** The names of the ingredients that have no cost. */
  readonly missing: readonly string[]
  readonly problem: string | null
  /** The cost leaves nothing out, so that a profit can be told from it. A deleted ingredient has no cost. */
  readonly isWhole: boolean
  /** What the whole quantity of a row costs, by its key. A row without a cost has none. */
  readonly rowCost: ReadonlyMap<string, MoneyAmount>
}

export const INGREDIENT_NOUN: NounForms = ['مكوّن واحد', 'مكوّنين', 'مكونات', 'مكوّنًا']

const KITCHEN_UNITS: readonly UnitName[] = ['كغ', 'غرام', 'لتر', 'مل', 'حبة', 'شريحة', 'خبزة', 'رغيف']

/** Stands for a product that has no id yet. */
const UNSAVED_PRODUCT = 'new:item'

let keysGiven = 0

export function newRowKey(): string {
  keysGiven += 1
  return `r${Date.now().toString(36)}${keysGiven}`
}

const keyOf = (productId: RecordId) => `s-${productId}`

export function recipeFormOf(recipe: Recipe | undefined, catalog: Catalogue): RecipeForm {
  const products = productsById(catalog)
  const { lines = [], yields = 1, extra, consume = true } = recipe ?? {}
  return {
    rows: lines.map(({ productId, qty }) => {
      const ingredient = products.get(productId)
      const part = ingredient && partTelling(ingredient, qty)
      return {
        key: keyOf(productId),
        productId,
        name: ingredient?.name ?? DELETED_PRODUCT,
        qty: String(roundQty(part ? packsIn(qty, part.per) : qty)),
        unit: part?.unit ?? ingredient?.unit ?? '',
      }
    }),
    yields: String(yields),
    // Of one unit it is often less than the decimals with which amounts are shown.
    extra: extra ? toDecimalString(extra) : '',
    consume,
  }
}

/** What was typed on a recipe, and the form as it stood before that. */
export type TypedRecipe = { readonly form: RecipeForm; readonly opening: RecipeForm }

/** What was typed, over the recipe of now. */
export function typedOnto(
  now: RecipeForm,
  { form, opening }: TypedRecipe,
  catalog: Rows<Product>,
): RecipeForm {
  const opened = new Set(opening.rows.map(({ productId }) => productId))
  /** An ingredient may have been merged into another since. Where the recipe had both, it has their sum by now. */
  function followed(row: RecipeRow): RecipeRow {
    const product = byId(catalog).get(mergedInto(catalog).get(row.productId ?? '') ?? '')
    if (!product || opened.has(product.id)) return row
    const { id: productId, name } = product
    return { ...row, key: keyOf(productId), productId, name }
  }
  const rows = rowsOnto(now.rows, form.rows.map(followed), opening.rows.map(followed), {
    isSame: isSameIngredient,
  })
  return { ...editedOnto(now, form, opening), rows }
}

/** One that was typed by its name gets its product only with the save. */
const isSameIngredient = (typed: RecipeRow, { productId, name }: RecipeRow) =>
  typed.productId ? typed.productId === productId : typed.name.trim() === name.trim()

/** The unit in which an ingredient that is typed by name will be kept. */
export const keptUnitOf = stockUnitFor

/** The unit in which the recipe stores the row's quantity. */
export function ownUnitOf(
  { productId, unit }: Pick<RecipeRow, 'productId' | 'unit'>,
  catalog: Catalogue,
): UnitName | undefined {
  const product = productsById(catalog).get(productId ?? '')
  return product ? baseUnitOf(product) : keptUnitOf(unit)
}

/**
 * The quantity that the recipe stores for the row. What cannot be measured in the unit of its product, or in a pack of it, stays
 * the number that was typed.
 */
export function qtyToStore(row: RecipeRow, catalog: Catalogue): Quantity | undefined {
  const { productId = '', qty, unit } = row
  const typed = parseQty(qty)
  if (typed <= 0) return undefined
  const { packs = NO_ROWS } = productsById(catalog).get(productId) ?? {}
  const sizes = [{ unit: ownUnitOf(row, catalog), per: 1 }, ...packs]
  const size =
    sizes.find((each) => each.unit === unit) ?? sizes.find((each) => convert(typed, unit, each.unit) !== null)
  return size ? qtyOfPacks(convert(typed, unit, size.unit) ?? typed, size) : typed
}

/** The text of the row's quantity once `unit` is chosen. What was typed may be meant in it; as much as is `stored` is told in it. */
export function qtyTextIn(
  unit: UnitName,
  row: RecipeRow,
  stored: RecipeRow | undefined,
  catalog: Catalogue,
): string {
  const qty = qtyToStore(row, catalog)
  const one = qtyToStore({ ...row, qty: '1', unit }, catalog)
  const before = stored && qtyToStore(stored, catalog)
  if (!qty || !one || !before || roundQty(qty) !== roundQty(before)) return row.qty
  return String(exactQty(packsIn(qty, one)))
}

export function unitsFor(
  { productId, unit }: Pick<RecipeRow, 'productId' | 'unit'>,
  catalog: Catalogue,
): readonly UnitName[] {
  const product = productsById(catalog).get(productId ?? '')
  if (product?.packs) {
    const sizes = [baseUnitOf(product), ...product.packs.map((pack) => pack.unit)]
    return [...new Set(sizes.flatMap(compatibleUnits))]
  }
  if (productId) return compatibleUnits(product?.unit)
  return [...new Set([...(unit ? [unit] : []), ...KITCHEN_UNITS, ...PRODUCT_UNITS])]
}

/** The recipe as typed so far, and the catalogue with the ingredients that it names and that are no products yet. */
export function recipeOfForm(
  form: RecipeForm,
  catalog: Catalogue,
): { readonly recipe: Recipe; readonly products: ById<Product> } {
  const stored = productsById(catalog)
  const provisional: Product[] = []
  const lines = form.rows.flatMap((row): RecipeLine[] => {
    const qty = qtyToStore(row, stored)
    if (!qty) return []
    if (row.productId) return [{ productId: row.productId, qty }]
    if (!row.name.trim()) return []
    const ingredient = provisionalIngredient(row)
    provisional.push(ingredient)
    return [{ productId: ingredient.id, qty }]
  })

  const { yields, extra, consume } = settingsOf(form)
  return {
    recipe: withoutAbsent({
      lines,
      yields: yields > 0 && yields !== 1 ? yields : undefined,
      extra: extra > 0 ? extra : undefined,
      consume: consume ? undefined : false,
    }),
    products: provisional.length > 0 ? joined(byId(provisional), stored) : stored,
  }
}

function joined(first: ById<Product>, second: ById<Product>): ById<Product> {
  return { get: (id) => first.get(id) ?? second.get(id), has: (id) => first.has(id) || second.has(id) }
}

const provisionalId = (key: string) => `new:${key}`

function provisionalIngredient({ key, name, unit }: RecipeRow): Product {
  return withoutAbsent({
    id: provisionalId(key),
    name: name.trim(),
    unit: keptUnitOf(unit),
    costPrice: 0,
    salePrice: 0,
    trackStock: false,
    stock: 0,
    usageCount: 0,
    lastUsedAt: '',
  })
}

/** What the form says beside its rows. */
export function settingsOf(form: Omit<RecipeForm, 'rows'>) {
  return {
    yields: parseQty(form.yields),
    extra: parseMoney(form.extra),
    consume: form.consume,
  } satisfies RecipeInput
}

/** Left empty it is one. */
function yieldsProblem({ yields }: Pick<RecipeForm, 'yields'>): string | null {
  return yields.trim() && parseQty(yields) <= 0 ? 'عدد الوحدات الناتجة يجب أن يكون أكبر من صفر.' : null
}

/** A product that is not saved yet has no id. */
export function costRecipeForm(
  form: RecipeForm,
  productId: RecordId | undefined,
  catalog: Catalogue,
): RecipeFormCosting {
  const { recipe, products } = recipeOfForm(form, catalog)
  const costing = recipeCost({ id: productId ?? UNSAVED_PRODUCT, recipe }, products)
  const unitCosts = new Map(costing.lines.map((line) => [line.productId, line.unitCost]))
  const rowCost = new Map<string, MoneyAmount>()
  for (const row of form.rows) {
    const unitCost = unitCosts.get(row.productId ?? provisionalId(row.key)) ?? 0
    const qty = qtyToStore(row, products)
    if (unitCost > 0 && qty) rowCost.set(row.key, roundHalfUp(qty * unitCost))
  }
  const hasLines = recipe.lines.length > 0
  const problem = (hasLines && yieldsProblem(form)) || recipeProblem(productId, recipe, products)
  return {
    hasLines,
    cost: costing.cost,
    missing: costing.missing.flatMap((id) => products.get(id)?.name ?? []),
    problem,
    isWhole: hasLines && !problem && costing.missing.length === 0,
    rowCost,
  }
}

/** Whether saving the form would leave the stored recipe as it is. */
export function sameRecipe(form: RecipeForm, stored: Recipe | undefined, catalog: Catalogue): boolean {
  // Its texts tell fewer digits than a recipe may have.
  const [typed, opened] = [form, recipeFormOf(stored, catalog)].map((each) =>
    JSON.stringify(cleanRecipe(recipeOfForm(each, catalog).recipe)),
  )
  return typed === opened
}
