/**
 * What production runs have made while nobody knew the cost of an ingredient: until somebody tells it, nobody knows what the made
 * goods cost either.
 */
import type { Product } from '@/core/catalogue/product'
import { byId, groupedBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import { mergedInto } from './merge/mergedInto'
import type { StockMove } from './stockMove'

/** By what was made: the ingredients whose cost nobody knows, each with the first day on which some of it went in. */
export type UncostedIngredients = ReadonlyMap<RecordId, ReadonlyMap<RecordId, IsoDay>>

/** The moves that brought such goods, by product. */
const uncostedRuns = groupedBy(
  ({ uncosted, productId }: StockMove) => (uncosted?.length ? productId : undefined),
  newestFirst,
)

/** The ingredients that had no cost then, under the products that have their goods now. */
const uncostedOf = ({ uncosted = NO_ROWS }: StockMove, catalog: Rows<Product>): readonly RecordId[] =>
  uncosted.map((id) => mergedInto(catalog).get(id) ?? id)

export function uncostedIngredients(
  catalog: Rows<Product>,
  stockMoves: Rows<StockMove>,
): UncostedIngredients {
  const products = byId(catalog)
  const found = new Map<RecordId, ReadonlyMap<RecordId, IsoDay>>()
  for (const [productId, runs] of uncostedRuns(stockMoves)) {
    const days = new Map<RecordId, IsoDay>()
    // The oldest run is the last to set its day.
    for (const made of runs) {
      for (const id of uncostedOf(made, catalog))
        if (products.get(id)?.costPrice === 0) days.set(id, made.date)
    }
    if (days.size > 0) found.set(productId, days)
  }
  return found
}

/** Those that are in what was sold on this day, or in what is sold now. */
export const uncostedIn = (productId: RecordId, ingredients: UncostedIngredients, date?: IsoDay) =>
  [...(ingredients.get(productId) ?? NO_ROWS)].flatMap(([id, since]) => (date && date < since ? NO_ROWS : id))
