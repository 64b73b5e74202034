/** What has been counted so far. A count remembers the stock of its moment, so that later sales are not undone by it. */
import { type CountLine, momentNow } from '@/books/stock/adjustments'
import { type PackSize, qtyOfPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { movedUnseen } from '@/core/stock/lateMoves'
import { type CountMoment, movesOfProduct, type StockMove, writtenAt } from '@/core/stock/stockMove'
import { type CountRow, correctedByCounts } from '@/core/stock/stocktake'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { parseQty, toLatinDigits } from '@/core/values/typedNumbers'
import { exactQty, type Quantity } from '@/core/values/units'

/** Beside whole cartons, single cans: how many, and what each is of a carton. */
export type TypedParts = PackSize & { readonly text: string }

export type TypedCount = {
  /** Of the move that it may become. */
  readonly id: RecordId
  /** In the product's own unit. */
  readonly text: string
  readonly parts?: TypedParts
  readonly goodsThen: Quantity
  readonly stockThen: Quantity
  /** How many products had been merged into this one by then. */
  readonly mergedThen: number
  /** Absent from a count that an older version has kept. */
  readonly moment?: CountMoment
}

/** By product id. */
export type Counts = ReadonlyMap<RecordId, TypedCount>

type Counted = Pick<TypedCount, 'id' | 'goodsThen' | 'moment'> & { readonly counted: Quantity }

export const NO_COUNTS: Counts = new Map()

/** Nothing for texts without a digit, such as a lone point: that shelf has not been counted. */
export function countedQty(typed: TypedCount | undefined): Quantity | undefined {
  if (!typed) return undefined
  const { text, parts } = typed
  if (!/\d/.test(toLatinDigits(text + (parts?.text ?? '')))) return undefined
  return parseQty(text) + (parts ? qtyOfPacks(parseQty(parts.text), parts) : 0)
}

export function withCount(
  counts: Counts,
  { id, stock, mergedIds = NO_ROWS }: Pick<Product, 'id' | 'stock' | 'mergedIds'>,
  text: string,
  moves: Rows<StockMove>,
  parts?: TypedParts,
): Counts {
  const next = new Map(counts)
  // Counted anew, a shelf holds what was merged into it as well.
  for (const shelf of mergedIds) next.delete(shelf)
  const goodsThen = exactQty(stock - correctedByCounts(id, moves))
  const booksThen = { goodsThen, stockThen: stock, mergedThen: mergedIds.length }
  if (text || parts?.text)
    next.set(id, { id: newId(), text, ...(parts && { parts }), ...booksThen, moment: momentNow(moves) })
  else next.delete(id)
  return next
}

/**
 * What was counted of a product, beside the goods that the books had of it then. Where another was merged into it since,
 * each of the two shelves counts as it was found: the other's old corrections came along with its moves, and would pass
 * for new ones. The two were counted at different times, so no move is known to be older than both.
 */
function countOf({ id, mergedIds = NO_ROWS }: Product, counts: Counts, moves: Rows<StockMove>): Counted[] {
  const own = counts.get(id)
  if (own?.mergedThen === mergedIds.length) {
    const counted = countedQty(own)
    if (counted === undefined) return []
    const learnt = own.moment ? learntSince(own.moment, movesOfProduct(id, moves)) : 0
    // Where it explains no difference, goods have moved since.
    const isReason = 2 * ((counted - own.stockThen) / learnt) >= 1
    return [{ ...own, counted, goodsThen: exactQty(own.goodsThen + (isReason ? learnt : 0)) }]
  }
  const shelves = [id, ...mergedIds].flatMap((shelf) => counts.get(shelf) ?? [])
  const found = shelves.filter((typed) => countedQty(typed) !== undefined)
  return found.slice(0, 1).map((first) => ({
    ...first,
    counted: exactQty(sumOf(found, (typed) => countedQty(typed) ?? 0)),
    goodsThen: exactQty(sumOf(found, ({ stockThen }) => stockThen) - correctedByCounts(id, moves)),
    moment: undefined,
  }))
}

/**
 * What papers from before turned out to say while the count waits for its approval: whoever finds a difference looks for its reason,
 * and puts that right first.
 */
function learntSince({ at }: CountMoment, productMoves: readonly StockMove[]): Quantity {
  const since = productMoves.filter((move) => writtenAt(move) > at && !move.foundAt)
  const ofBefore = since.filter(({ evensOut, createdAt = '', invoiceId, date }) =>
    evensOut ? createdAt < at : invoiceId && date < isoDay(Date.parse(at)),
  )
  return sumOf(ofBefore, ({ qty }) => qty)
}

/** The counted products, in the order of the list. */
function countedAmong(tracked: Rows<Product>, counts: Counts, moves: Rows<StockMove>) {
  return (tracked ?? []).flatMap((product) =>
    countOf(product, counts, moves).map((found) => ({ product, ...found })),
  )
}

export function countRows(tracked: Rows<Product>, counts: Counts, moves: Rows<StockMove>): CountRow[] {
  return countedAmong(tracked, counts, moves).map(
    ({ product: { id, name, costPrice }, goodsThen, moment, counted }) => ({
      productId: id,
      name,
      expected: exactQty(
        goodsThen +
          correctedByCounts(id, moves) +
          (moment ? movedUnseen(moment, movesOfProduct(id, moves)) : 0),
      ),
      counted,
      unitCost: costPrice,
    }),
  )
}

/** Also for the shelf of a product that was merged into another. */
const productByShelf = perList(
  (tracked: readonly Product[]) =>
    new Map(tracked.flatMap(({ id, mergedIds = NO_ROWS }) => [id, ...mergedIds].map((shelf) => [shelf, id]))),
)

export function countedProducts(tracked: Rows<Product>, counts: Counts): number {
  const products = productByShelf(tracked)
  const counted = Array.from(counts, ([id, typed]) =>
    countedQty(typed) === undefined ? undefined : products.get(id),
  )
  return new Set(counted.filter(Boolean)).size
}

export function countLines(tracked: Rows<Product>, counts: Counts, moves: Rows<StockMove>): CountLine[] {
  return countedAmong(tracked, counts, moves).map(({ product, id, counted, goodsThen, moment }) => ({
    productId: product.id,
    counted,
    id,
    goodsThen,
    moment,
  }))
}
