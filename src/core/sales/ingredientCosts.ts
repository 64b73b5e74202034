/** What an ingredient of a sold dish had cost, when its bill was mistyped. */
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import type { RecipeCosting } from '@/core/catalogue/recipeCost'
import type { RecipeUse } from '@/core/catalogue/recipes'
import { groupedByEach, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { MergedLine } from '@/core/stock/merge/mergedLine'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { UnitName } from '@/core/values/units'
import type { InvoiceLine, InvoiceRecord } from './invoice'

/** An ingredient with the cost that a dish took it at. */
type IngredientCost = Pick<RecipeUse, 'productId' | 'cost'> & OfFirst

/** Only of goods that were this product at first. Absent for any that are one with them since. */
type OfFirst = { readonly firstId?: RecordId }

const isOf = ({ productId, mergedFrom = productId }: MergedLine, id: RecordId, firstId = mergedFrom) =>
  productId === id && mergedFrom === firstId

const isSame = (use: RecipeUse, { productId, firstId, cost }: IngredientCost) =>
  use.cost === cost && isOf(use, productId, firstId)

/** In thousandths. The cost and its absorbed part are both rounded, and so are the quantities. */
const ROUNDED_OFF = 2

/** The goods of a line, or those that its dish takes. */
export const goodsOf = (line: InvoiceLine): readonly Omit<RecipeUse, 'qty'>[] => {
  const { productId = '', mergedFrom, costAtSale = 0, recipe } = line
  return recipe?.uses ?? [{ productId, mergedFrom, cost: costAtSale }]
}

/** Nearly all lines are, and whole years are looked through. */
export const isWhollyCosted = ({ costAtSale, recipe }: InvoiceLine): boolean =>
  Boolean(costAtSale) && (!recipe || recipe.uses.every(({ cost }) => cost))

/** The goods whose cost a line waits for, a dish for those of its ingredients. */
export const uncostedGoods = (line: InvoiceLine): readonly InvoiceLine[] =>
  isWhollyCosted(line)
    ? NO_ROWS
    : soldAlone(line).filter(({ productId }) => productId && hasTaken(line, { productId, cost: 0 }))

/** The same as lines of their own, each with the whole quantity. */
export const soldAlone = (line: InvoiceLine): readonly InvoiceLine[] =>
  line.recipe?.uses.map(({ productId, mergedFrom, qty, cost }) => ({
    ...line,
    recipe: undefined,
    productId,
    mergedFrom,
    qty: line.qty * qty,
    costAtSale: cost,
  })) ?? [line]

/** The documents whose dishes have taken a product. Its own lines need not be on them. */
export const salesInDishes = groupedByEach(({ items }: InvoiceRecord) =>
  items.flatMap(({ recipe }) => recipe?.uses ?? NO_ROWS).map(({ productId }) => productId),
)

/** The documents that name a product, and those with dishes that it went into. */
export function salesWith(productId: RecordId, invoices: Rows<InvoiceRecord>): readonly InvoiceRecord[] {
  const inDishes = salesInDishes(invoices).get(productId) ?? NO_ROWS
  return [...new Set([...documentsOfProduct(productId, invoices), ...inDishes])]
}

/** Whether a line has taken these goods at this cost, as its own or as an ingredient of a dish. */
export function hasTaken(line: InvoiceLine, { productId, firstId, cost }: IngredientCost): boolean {
  return costsTaken(line, productId, firstId).includes(cost)
}

/** At what cost a line has taken a product's goods. A dish whose cost was typed tells nothing of its ingredients. */
export function costsTaken(line: InvoiceLine, id: RecordId, firstId?: RecordId): MoneyAmount[] {
  const { recipe, costAtSale = 0 } = line
  if (!recipe) return isOf(line, id, firstId) ? [costAtSale] : []
  const drawn = sumOf(recipe.uses, ({ qty, cost }) => qty * cost)
  if (costAtSale + ROUNDED_OFF < drawn + recipe.absorbed) return []
  return recipe.uses.flatMap((use) => (isOf(use, id, firstId) ? use.cost : []))
}

type CostChange = OfFirst & {
  readonly productId: RecordId
  readonly packUnit?: UnitName | null
  readonly from: MoneyAmount
  readonly to: MoneyAmount
}

/** Each line with all that changes for it. What came back spoiled has moved no goods, and follows those beside it. */
export const withCosts = (
  items: readonly InvoiceLine[],
  changes: readonly (CostChange & { readonly places?: readonly number[] })[],
): readonly InvoiceLine[] =>
  items.map((line, at) =>
    changes
      .filter(({ places }) => !places?.length || places.includes(at) || line.restock === false)
      .reduce(withCost, line),
  )

/** The same line where it has not taken these goods at the old cost. A dish itself changes its `unnamedCost`. */
export function withCost(line: InvoiceLine, change: CostChange): InvoiceLine {
  const { productId, firstId, packUnit, from, to } = change
  const { recipe, costAtSale: cost = 0 } = line
  if (recipe && productId === line.productId) {
    const isOther = Math.abs(unnamedCost({ ...recipe, cost }) - from) > ROUNDED_OFF
    return from === to || isOther ? line : { ...line, costAtSale: roundUnitCost(to + drawnAt(recipe.uses)) }
  }
  const isOther = packUnit !== undefined && !line.recipe && packUnit !== (line.packUnit ?? null)
  const goods = { productId, firstId, cost: from }
  if (from === to || isOther || !hasTaken(line, goods)) return line
  return line.recipe ? withIngredientCost(line, goods, to) : { ...line, costAtSale: to }
}

/** The cost of the ingredients that a dish names, rounded as its own is. */
const drawnAt = (uses: readonly RecipeUse[]) => roundUnitCost(sumOf(uses, ({ qty, cost }) => qty * cost))

/** What a dish costs beyond the ingredients that it names. */
export const unnamedCost = ({ cost, uses }: Pick<RecipeCosting, 'cost' | 'uses'>): MoneyAmount =>
  cost - drawnAt(uses)

const hasUnnamedGoods = ({ recipe, costAtSale: cost = 0 }: InvoiceLine): boolean =>
  recipe !== undefined && unnamedCost({ ...recipe, cost }) > recipe.absorbed + ROUNDED_OFF

/** The documents whose dishes have taken more off the books than the ingredients that they name, by these dishes. */
export const salesWithUnnamed = groupedByEach(({ items }: InvoiceRecord) =>
  items.filter(hasUnnamedGoods).flatMap(({ productId }) => productId ?? NO_ROWS),
)

/** Only this ingredient's part of the dish's cost changes. The same line where that comes to nothing. */
function withIngredientCost(line: InvoiceLine, ingredient: IngredientCost, cost: MoneyAmount): InvoiceLine {
  const { recipe, costAtSale = 0 } = line
  if (!recipe) return line
  const uses = recipe.uses.map((use) => (isSame(use, ingredient) ? { ...use, cost } : use))
  const corrected = Math.max(0, roundUnitCost(costAtSale + drawnAt(uses) - drawnAt(recipe.uses)))
  return corrected === costAtSale ? line : { ...line, costAtSale: corrected, recipe: { ...recipe, uses } }
}
