/**
 * What a corrected bill or cost leaves for later: sales that were made without a line come in with the old cost after the
 * correction, and whoever deletes a bill may type it anew.
 */
import { knowsDocuments } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { costIdOf } from '@/core/accounting/mistypedCost'
import type { Books } from '@/core/books'
import type { CostCorrection, MistypedCost, Purchase, SoldCost } from '@/core/purchases/purchase'
import { groupBy, groupedBy, groupedByEach, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { costsTaken, goodsOf } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { returnsOfSale } from '@/core/sales/returns'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenAlong } from '@/core/stock/costsTaken'
import { countedShelves } from '@/core/stock/lateMoves'
import { dayOnShelf, movesByDocument, type StockMove, typedCosts, writtenAt } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount } from '@/core/values/money'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { isOwnDocument } from './acrossPhones'
import type { Correction } from './correctedCosts'
import { followedMoves, followedProduct, salesBehind } from './deletedGoods'

/** No phone is without a line for longer. */
export const AWAITED_FOR_MS = 60 * DAY_MS

/** A purchase has room for no more. */
const MOST_MISTYPED = 500

/** A cost that is right at any time is no mistake: a sale may have taken it then. */
export function mistypedCostsAfter(
  stored: Purchase | undefined,
  corrections: readonly Correction[],
): Purchase['mistypedCosts'] {
  const correctedAt = isoTime()
  const found = corrections.flatMap(({ productId, had }) =>
    Array.from(had, (cost) => ({ productId, cost, correctedAt })),
  )
  const rightCosts = new Map(corrections.map(({ productId, right }) => [productId, right]))
  const mistyped = [...awaitedOf(stored), ...found].filter(
    ({ productId, cost }) => !rightCosts.get(productId)?.has(cost),
  )
  return mistyped.length > 0 ? mistyped.slice(-MOST_MISTYPED) : undefined
}

/** The same for a cost that was typed by hand with these goods. It comes first, and then what had followed from it. */
export function mistypedCostsWith(
  { id, productId, unitCost: cost = 0 }: StockMove,
  corrections: readonly Correction[],
  known: readonly MistypedCost[] = storedRow('stockMoves', costIdOf(id))?.mistypedCosts ?? NO_ROWS,
): readonly MistypedCost[] {
  const typed = { productId, cost, correctedAt: isoTime() }
  return [...known, typed, ...(mistypedCostsAfter(undefined, corrections) ?? NO_ROWS)]
}

/** An empty shelf had taken the cost of the bill outright. */
const withOwnCosts =
  ({ items }: Purchase) =>
  (correction: Correction): Correction => {
    const own = items.filter(({ productId }) => productId === correction.productId)
    return { ...correction, had: new Set([...correction.had, ...own.map((item) => item.landedUnitCost)]) }
  }

/** What a deletion leaves for later, as no purchase is there to keep it. */
export function leftByDeletion(
  purchase: Purchase,
  corrections: readonly Correction[],
): CostCorrection | undefined {
  const mistypedCosts = mistypedCostsAfter(purchase, corrections.map(withOwnCosts(purchase)))
  const { date, createdAt } = purchase
  return mistypedCosts && withoutAbsent({ date, createdAt, mistypedCosts })
}

/**
 * When the bill was written in whose place this one is typed: whoever has chosen a wrong supplier may delete it and begin
 * anew. What was sold between them goes at the new one's cost, as if it had been edited.
 */
export function placeOfDeleted({ date, items }: Pick<Purchase, 'date' | 'items'>): IsoTime | undefined {
  const { stockMoves, trail, purchases } = getData()
  const productIds = new Set(items.map(({ productId = '' }) => productId))
  const yesterday = isoTime(now() - DAY_MS)
  const deleted = trail?.filter(
    ({ at, coll, correction }) =>
      at > yesterday &&
      coll === 'purchases' &&
      correction?.date === date &&
      correction.mistypedCosts?.some(({ productId }) => productIds.has(productId)),
  )
  const place = deleted?.sort((a, b) => compareText(b.at, a.at))[0]?.correction?.createdAt
  // A cost that was typed meanwhile would stand above the new bill, too.
  const typed = [...productIds].flatMap((productId) => typedCosts(stockMoves).get(productId) ?? NO_ROWS)
  const isTypedSince = typed.some(({ createdAt = '' }) => place && createdAt > place)
  // Nor had a shelf heard of this one that was looked at meanwhile.
  const isLookedAtSince = items.some(({ productId = '', foundAt }) => {
    const counts = countedShelves(stockMoves).get(productId) ?? NO_ROWS
    return foundAt && place && [foundAt, ...counts.map(writtenAt)].some((at) => at > place)
  })
  return isTypedSince || isLookedAtSince || purchases?.some(({ createdAt }) => createdAt === place)
    ? undefined
    : place
}

function awaitedOf(correction: CostCorrection | undefined): readonly MistypedCost[] {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return (correction?.mistypedCosts ?? NO_ROWS).filter(({ correctedAt }) => correctedAt > oldest)
}

const correctedPurchases = perList((purchases: readonly Purchase[]) =>
  purchases.filter(({ soldCosts, mistypedCosts }) => soldCosts ?? mistypedCosts),
)

const correctedByDeletion = perList((trail: readonly TrailEntry[]) => {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return trail.flatMap(({ at, correction }) => (correction && at > oldest ? correction : []))
})

const correctedByMoves = groupedBy(
  ({ mistypedCosts, isFirstBill }: StockMove) => mistypedCosts && (isFirstBill ? 'bill' : 'hand'),
)

/** Costs that were typed by hand, and put right. */
const retyped = (stockMoves: Rows<StockMove>) => correctedByMoves(stockMoves).get('hand') ?? NO_ROWS

/** Goods that had no cost until their first bill. */
const firstBilled = (stockMoves: Rows<StockMove>) => correctedByMoves(stockMoves).get('bill') ?? NO_ROWS

type CorrectedBooks = Pick<Books, 'purchases' | 'trail' | 'stockMoves'>

/** What sales have yet to learn of their goods, or may have. */
export function costCorrections({ purchases, trail, stockMoves }: CorrectedBooks): CostCorrection[] {
  return [
    ...correctedPurchases(purchases),
    ...correctedByDeletion(trail),
    ...retyped(stockMoves),
    ...firstBilled(stockMoves),
  ]
}

/** The mistyped costs with which a sale may still come in. */
export function mistypedCostsIn(books: CorrectedBooks): MistypedCost[] {
  return costCorrections(books).flatMap(({ mistypedCosts }) => mistypedCosts ?? NO_ROWS)
}

/** Their products. */
export function mistypedProducts(books: CorrectedBooks): ReadonlySet<RecordId> {
  return new Set(mistypedCostsIn(books).map(({ productId }) => productId))
}

/** Without a line, another phone may have changed its own sales and returns: they wait for one, each with the other. */
export function mayFollowNow({ invoiceId }: Pick<StockMove, 'invoiceId'>): boolean {
  if (!invoiceId || knowsDocuments()) return true
  const { type, items = NO_ROWS } = storedRow('invoices', invoiceId) ?? {}
  const sales = type === 'return' ? items.flatMap(({ sourceId }) => sourceId ?? []) : [invoiceId]
  const returns = sales.flatMap((id) => returnsOfSale(getData().invoices, id))
  return [...sales, ...returns.map(({ id }) => id)].every(isOwnDocument)
}

/** What came back follows its sale. */
export function mayFollowLate({ type, date }: InvoiceRecord): boolean {
  return type === 'sale' && !isInClosedPeriod(date)
}

/**
 * Sales that were made without a line, or edited, perhaps in the moment of the correction; and dishes, which their moves name:
 * those of a correction without a line still wait.
 */
const isLate = ({ offline, updatedAt, note }: StockMove) => Boolean(offline || updatedAt || note)

const lateMoves = groupedBy((move: StockMove) =>
  move.invoiceId && isLate(move) ? move.productId : undefined,
)

const soldWithoutCost = groupedByEach(({ items }: InvoiceRecord) =>
  items.flatMap(goodsOf).flatMap(({ productId, cost }) => (cost === 0 ? productId : [])),
)

function movesWithoutCost(productId: RecordId): readonly StockMove[] {
  const { invoices, stockMoves } = getData()
  const sales = soldWithoutCost(invoices).get(productId) ?? NO_ROWS
  const moves = sales.flatMap(({ id }) => movesByDocument(stockMoves).get(id) ?? NO_ROWS)
  return moves.filter((move) => move.productId === productId)
}

/** What sales have taken at mistyped costs since. */
export function lateSoldCosts({ purchases, trail, stockMoves }: CorrectedBooks): SoldCost[] {
  return [
    ...mistypedSales(correctedPurchases(purchases), (id) => lateMoves(stockMoves).get(id)),
    // These may have been made without a line, and another bill typed since in the place of a deleted one.
    ...mistypedSales([...correctedByDeletion(trail), ...retyped(stockMoves)], followedMoves),
    ...mistypedSales(firstBilled(stockMoves), movesWithoutCost),
  ]
}

/** For sales since the day of the purchase that have taken a mistyped cost. `soldOf` gives the moves among which to look. */
function mistypedSales(
  corrections: readonly CostCorrection[],
  soldOf: (productId: RecordId) => Rows<StockMove>,
): SoldCost[] {
  const awaited = corrections.flatMap((correction) =>
    awaitedOf(correction).map((mistyped) => ({ ...mistyped, correction })),
  )
  return [...groupBy(awaited, ({ productId }) => productId)].flatMap(([productId, ofProduct]) => {
    const [since = ''] = ofProduct.map(({ correction }) => correction.date).sort()
    const taken = (soldOf(productId) ?? NO_ROWS).flatMap((move) => {
      const sale = dayOnShelf(move) < since ? undefined : storedRow('invoices', move.invoiceId ?? '')
      if (!sale || !mayFollowLate(sale)) return []
      const costs = new Set(sale.items.flatMap((line) => costsTaken(line, productId)))
      return Array.from(costs, (cost) => ({ cost, move }))
    })
    // A café has sold thousands of dishes since, and typed hundreds of bills late.
    const takenAt = groupBy(taken, ({ cost }) => cost)
    const waiting = [...groupBy(ofProduct, ({ cost }) => cost)].flatMap(([cost, atCost]) => {
      const sold = [...takenAt].filter(([from]) => isSameUnitCost(from, cost))
      return atCost.flatMap(({ correctedAt, correction }) => {
        // No cost at all is what a phone writes that has not heard of the bill, also with a line.
        const mayWait = ({ move }: (typeof taken)[number]) =>
          dayOnShelf(move) >= correction.date &&
          (cost === 0 || isLate(move) || (move.createdAt ?? '') < correctedAt)
        return sold.flatMap(([from, sales]) => {
          const late = sales.filter(mayWait)
          return late.length > 0 ? { from, correction, late } : []
        })
      })
    })
    const product = waiting.length > 0 ? followedProduct(productId) : undefined
    if (!product) return []
    const moves = followedMoves(productId)
    const anchor = anchorOf(product, moves)
    const { costs, missing } = costsTakenAlong(anchor, moves, salesBehind())
    const known = [...new Set(costs.values())]
    const isRight = (from: MoneyAmount) => known.some((cost) => isSameUnitCost(from, cost))
    const right = new Set([...takenAt.keys()].filter(isRight))
    return waiting.flatMap(({ from, correction, late }) => {
      // Another purchase may have made it right since.
      if (from !== 0 && right.has(from)) return []
      // Of a deleted purchase only the correction is left, until another is typed in its place.
      const isThere =
        'qty' in correction ||
        getData().purchases?.some(({ createdAt }) => createdAt === correction.createdAt)
      return late.flatMap(({ move: { id, invoiceId = '' } }) => {
        const to = costs.get(id) ?? 0
        return to > 0 && (isThere || !missing.has(id)) ? { invoiceId, productId, from, to } : []
      })
    })
  })
}
