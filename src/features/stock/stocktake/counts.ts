/** What has been counted so far. A count remembers the stock of its moment, so that later sales are not undone by it. */
import type { CountLine } from '@/books/stock/adjustments'
import type { Product } from '@/core/catalogue/product'
import { byId, type Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { type CountRow, correctedByCounts } from '@/core/stock/stocktake'
import { parseQty, toLatinDigits } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'

export type TypedCount = {
  /** Of the move that it may become. */
  readonly id: RecordId
  readonly text: string
  readonly goodsThen: Quantity
}

/** By product id. */
export type Counts = ReadonlyMap<RecordId, TypedCount>

export const NO_COUNTS: Counts = new Map()

/** Nothing for a text without a digit, such as a lone point: that shelf has not been counted. */
export function countedQty(typed: TypedCount | undefined): Quantity | undefined {
  return typed && /\d/.test(toLatinDigits(typed.text)) ? parseQty(typed.text) : undefined
}

export function withCount(
  counts: Counts,
  { id, stock }: Pick<Product, 'id' | 'stock'>,
  text: string,
  moves: Rows<StockMove>,
): Counts {
  const next = new Map(counts)
  if (text) next.set(id, { id: newId(), text, goodsThen: roundQty(stock - correctedByCounts(id, moves)) })
  else next.delete(id)
  return next
}

/** The counted products, in the order of the list. */
function countedAmong(tracked: Rows<Product>, counts: Counts) {
  return (tracked ?? []).flatMap((product) => {
    const typed = counts.get(product.id)
    const counted = countedQty(typed)
    return typed && counted !== undefined ? { product, typed, counted } : []
  })
}

/** Each beside the stock that the books had for it then. */
export function countRows(tracked: Rows<Product>, counts: Counts, moves: Rows<StockMove>): CountRow[] {
  return countedAmong(tracked, counts).map(({ product: { id, name, costPrice }, typed, counted }) => {
    const expected = roundQty(typed.goodsThen + correctedByCounts(id, moves))
    return { productId: id, name, expected, counted, unitCost: costPrice }
  })
}

export function countedProducts(tracked: Rows<Product>, counts: Counts): number {
  const products = byId(tracked)
  let count = 0
  for (const [id, typed] of counts) if (countedQty(typed) !== undefined && products.has(id)) count++
  return count
}

export function countLines(tracked: Rows<Product>, counts: Counts): CountLine[] {
  return countedAmong(tracked, counts).map(({ product, typed: { id, goodsThen }, counted }) => ({
    productId: product.id,
    counted,
    id,
    goodsThen,
  }))
}
