/**
 * Goods that are counted in another unit from now on: of flour by the sack, which is flour by the kilo, a recipe takes more,
 * and each costs less. What names no quantity in the product's own unit stays, as the price of a pack.
 */
import type { Books } from '@/core/books'
import { NO_ROWS } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { isEqual } from '@/core/records/unchanged'
import { roundHalfUp } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { Product } from './product'

type Shelf = Pick<Product, 'stock' | 'costPrice'>

type Naming = 'catalog' | 'modifierGroups' | 'priceLists' | 'recurring'

export type Recounted = { readonly coll: Naming; readonly id: RecordId; readonly fields: object }

/** The last digit to which each is typed and shown. */
const [STOCK_STEP, COST_STEP] = [0.001, 1]

/** How many of the new unit one of the old was. Both figures are rounded, and a larger unit mostly holds a whole number. */
export function unitsInOne(before: Shelf, after: Shelf): number {
  const isSmaller = after.stock > before.stock
  const [small, large] = isSmaller ? [after, before] : [before, after]
  const size =
    wholeRatio(small.stock, large.stock, STOCK_STEP) ??
    wholeRatio(large.costPrice, small.costPrice, COST_STEP) ??
    small.stock / large.stock
  return isSmaller ? size : 1 / size
}

function wholeRatio(many: number, few: number, step: number): number | undefined {
  const whole = Math.round(many / few)
  return whole > 1 && Math.abs(few * whole - many) <= (whole * step) / 2 ? whole : undefined
}

/** Its own packs and limit in the new unit, unless they were typed with it. */
export function ownRecounted(
  { packs, lowStockAt }: Product,
  stored: Product,
  times: number,
): Pick<Product, 'packs' | 'lowStockAt'> {
  return withoutAbsent({
    packs: packs?.flatMap((pack) => {
      if (!stored.packs?.some((before) => isEqual(before, pack))) return pack
      const per = roundQty(pack.per * times)
      return per > 1 ? { ...pack, per } : NO_ROWS
    }),
    lowStockAt: lowStockAt && lowStockAt === stored.lowStockAt ? roundQty(lowStockAt * times) : lowStockAt,
  })
}

/** What other records say of the product, in its new unit. */
export function recountedIn(
  { catalog, modifierGroups, priceLists, recurring }: Pick<Books, Naming>,
  productId: RecordId,
  times: number,
): readonly Recounted[] {
  const isOwn = (line: { readonly productId?: RecordId }) => line.productId === productId
  const more = (qty: number) => roundQty(qty * times)
  return [
    ...(catalog ?? NO_ROWS).flatMap(({ id, recipe }): readonly Recounted[] => {
      if (id === productId || !recipe?.lines.some(isOwn)) return NO_ROWS
      const lines = recipe.lines.map((line) => (isOwn(line) ? { ...line, qty: more(line.qty) } : line))
      return [{ coll: 'catalog', id, fields: { recipe: { ...recipe, lines } } }]
    }),
    ...(modifierGroups ?? NO_ROWS).flatMap(({ id, options: all }): readonly Recounted[] => {
      if (!all.some(isOwn)) return NO_ROWS
      const options = all.map((option) =>
        isOwn(option) ? { ...option, qty: more(option.qty ?? 1) } : option,
      )
      return [{ coll: 'modifierGroups', id, fields: { options } }]
    }),
    ...(priceLists ?? NO_ROWS).flatMap(({ id, prices }): readonly Recounted[] => {
      const price = prices?.[productId]
      if (!price) return NO_ROWS
      const anew = Math.max(1, roundHalfUp(price / times))
      return [{ coll: 'priceLists', id, fields: { prices: { ...prices, [productId]: anew } } }]
    }),
    ...(recurring ?? NO_ROWS).flatMap(({ id, lines: all }): readonly Recounted[] => {
      if (!all.some(isOwn)) return NO_ROWS
      const lines = all.map((line) => {
        if (!isOwn(line)) return line
        const { qty, unitPrice, costAtSale } = line
        const prices = { unitPrice: unitPrice / times, ...(costAtSale && { costAtSale: costAtSale / times }) }
        return { ...line, qty: more(qty), ...prices }
      })
      return [{ coll: 'recurring', id, fields: { lines } }]
    }),
  ]
}
