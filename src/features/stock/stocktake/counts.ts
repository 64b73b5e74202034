/** What has been counted so far. A count remembers the stock of its moment, so that later sales are not undone by it. */
import { type CountLine, momentNow } from '@/books/stock/adjustments'
import { type PackSize, qtyOfPacks } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { changedBy } from '@/core/stock/lateMoves'
import { countedBeyond, productMovesNow, unitsNow } from '@/core/stock/recounts'
import { type CountMoment, type StockMove, writtenAt } from '@/core/stock/stockMove'
import { type CountRow, correctedByCounts } from '@/core/stock/stocktake'
import { type IsoTime, isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { parseQty, toLatinDigits } from '@/core/values/typedNumbers'
import { exactQty, type Quantity } from '@/core/values/units'

/** Beside single pieces, whole packs: how many, and what each holds. */
export type TypedPack = PackSize & { readonly text: string }

export type TypedCount = {
  /** Of the move that it may become. */
  readonly id: RecordId
  /** In the product's own unit. */
  readonly text: string
  readonly packs: readonly TypedPack[]
  readonly goodsThen: Quantity
  readonly stockThen: Quantity
  /** How many products had been merged into this one by then. */
  readonly mergedThen: number
  readonly moment: CountMoment
  /** Since when its unit was counted: '' from the first day. */
  readonly unitSince: IsoTime
}

/** By product id. */
export type Counts = ReadonlyMap<RecordId, TypedCount>

type Found = Omit<TypedCount, 'packs'> & Pick<CountLine, 'packs'> & { readonly counted: Quantity }

/** Without a moment where two shelves were counted at different times, and are one since. */
type Counted = Pick<Found, 'id' | 'goodsThen' | 'counted' | 'packs'> & Partial<Pick<Found, 'moment'>>

export const NO_COUNTS: Counts = new Map()

/** Nothing for texts without a digit, such as a lone point: that shelf has not been counted. */
export function countedQty(typed: TypedCount | undefined): Quantity | undefined {
  if (!typed) return undefined
  const { text, packs } = typed
  if (!/\d/.test(toLatinDigits(text + packs.map((pack) => pack.text).join('')))) return undefined
  return parseQty(text) + sumOf(packs, (pack) => qtyOfPacks(parseQty(pack.text), pack))
}

/** Where it has packs, he has typed these beside single pieces. Otherwise nothing tells what he had counted. */
const packsCounted = ({ packs }: TypedCount): CountLine['packs'] =>
  packs.length === 0
    ? undefined
    : packs.flatMap(({ unit, per, text }) => {
        const count = parseQty(text)
        return count > 0 ? { unit, per, count } : NO_ROWS
      })

/** The fields beside that of its unit: its packs of today, and those that it has lost since he typed how many there are. */
export function packsToCount(
  { packs = NO_ROWS }: Pick<Product, 'packs'>,
  typed: readonly TypedPack[] = NO_ROWS,
): readonly TypedPack[] {
  const textOf = (unit: string) => typed.find((pack) => pack.unit === unit)?.text ?? ''
  const lost = typed.filter(({ unit }) => !packs.some((pack) => pack.unit === unit))
  return [...packs.map(({ unit, per }) => ({ unit, per, text: textOf(unit) })), ...lost]
}

export function withCount(
  counts: Counts,
  {
    id,
    stock,
    mergedIds = NO_ROWS,
    unitSince = '',
  }: Pick<Product, 'id' | 'stock' | 'mergedIds' | 'unitSince'>,
  text: string,
  moves: Rows<StockMove>,
  packs: readonly TypedPack[] = NO_ROWS,
): Counts {
  const next = new Map(counts)
  // Counted anew, a shelf holds what was merged into it as well.
  for (const shelf of mergedIds) next.delete(shelf)
  const goodsThen = exactQty(stock - correctedByCounts(id, moves))
  const booksThen = { goodsThen, stockThen: stock, mergedThen: mergedIds.length, unitSince }
  if (text || packs.some((pack) => pack.text))
    next.set(id, { id: newId(), text, packs, ...booksThen, moment: momentNow(moves) })
  else next.delete(id)
  return next
}

/** What was typed for a product, or for one that was merged into it since. */
export const typedOn = ({ id, mergedIds = NO_ROWS }: Product, counts: Counts): TypedCount | undefined =>
  [id, ...mergedIds].map((shelf) => counts.get(shelf)).find((typed) => countedQty(typed) !== undefined) ??
  counts.get(id)

/** Whether these figures still speak of all that the product has on its shelf, and of its unit. */
export const isWholeShelf = ({ unitSince = '', mergedIds = NO_ROWS }: Product, typed: TypedCount) =>
  typed.unitSince >= unitSince && typed.mergedThen === mergedIds.length

/** What was found on one shelf of a product, in the unit of today. */
function foundOn(shelf: RecordId, id: RecordId, counts: Counts, moves: Rows<StockMove>): Found | undefined {
  const typed = counts.get(shelf)
  const counted = countedQty(typed)
  if (!typed || counted === undefined) return undefined
  const goods = { productId: id, mergedFrom: shelf === id ? undefined : shelf, unitSince: typed.unitSince }
  const per = unitsNow(goods, moves)
  if (per === 1) return { ...typed, counted, packs: packsCounted(typed) }
  return {
    ...typed,
    packs: undefined,
    counted: qtyOfPacks(counted, { per }),
    stockThen: qtyOfPacks(typed.stockThen, { per }),
    goodsThen: exactQty(qtyOfPacks(typed.goodsThen, { per }) + countedBeyond(id, typed.moment, moves)),
  }
}

/**
 * What was counted of a product, beside the goods that the books had of it then. Where another was merged into it since,
 * each of the two shelves counts as it was found: the other's old corrections came along with its moves, and would pass
 * for new ones. The two were counted at different times, so no move is known to be older than both.
 */
function countOf({ id, mergedIds = NO_ROWS }: Product, counts: Counts, moves: Rows<StockMove>): Counted[] {
  const found = [id, ...mergedIds].flatMap((shelf) => foundOn(shelf, id, counts, moves) ?? [])
  const [own] = found
  if (own?.mergedThen === mergedIds.length) {
    const learnt = learntSince(own.moment, productMovesNow(id, moves))
    // Where it explains no difference, goods have moved since.
    const isReason = 2 * ((own.counted - own.stockThen) / learnt) >= 1
    return [{ ...own, goodsThen: exactQty(own.goodsThen + (isReason ? learnt : 0)) }]
  }
  return found.slice(0, 1).map((first) => ({
    ...first,
    counted: exactQty(sumOf(found, ({ counted }) => counted)),
    packs: undefined,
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
      expected: exactQty(goodsThen + changedBy(id, moment, moves)),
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
  return countedAmong(tracked, counts, moves).map(({ product, id, counted, packs, goodsThen, moment }) => ({
    productId: product.id,
    counted,
    packs,
    id,
    goodsThen,
    moment,
  }))
}
