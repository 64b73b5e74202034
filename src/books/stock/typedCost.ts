/**
 * What it says that somebody types another cost for a product: that of its first goods had been mistyped, or that of goods
 * which were typed in later, or all that is there has another price from now on.
 */
import { haveArrived } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { revalue, type Worth } from '@/books/frame/worthOfGoods'
import { firstGoodsOf } from '@/core/accounting/firstGoods'
import {
  bringsOtherCost,
  firstGoodsInDoubt,
  isAtCostThen,
  isAtFirstCost,
  raiseInDoubt,
  typedCostsInDoubt,
} from '@/core/accounting/mistypedCost'
import type { Product } from '@/core/catalogue/product'
import { costNow } from '@/core/catalogue/recipeCost'
import { NO_ROWS, recordsWith } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { anchorOf, unitsOfFirst } from '@/core/stock/costAnchor'
import { unitsTruly } from '@/core/stock/recounts'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import type { CostAnchor } from '@/core/stock/valuation'
import { isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { refuseIf } from '@/core/values/refusal'
import { type Quantity, roundQty, sameUnit } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { exactStockOf } from '@/store/views/kept/products'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { nextMoveId } from './acrossPhones'
import { soldCostsOf } from './deletedGoods'
import { costUnpriced, keepsFirstCost, revaluation } from './firstGoods'
import { madeBy } from './followingRuns'
import { followingProblem, putCostsApartRight } from './mistypedApart'
import { mayFollowNow } from './mistypedCosts'
import {
  type FirstCostPutRight,
  firstCostPutRight,
  firstCostSaidWrong,
  isFirstCostWrong,
  putFirstCostRight,
} from './mistypedFirstCost'
import { costTypedWith, putRaiseRight, putTypedCostsRight, raiseToPutRight } from './mistypedRaise'
import { recostMade } from './recipeCosts'
import { costTakenAnew, postAmongOthers } from './soldCosts'
import { costInBooks } from './typedQuantity'
import { forgetLearntCost, hasLearntCost } from './unseenGoods'

type Typing = {
  readonly stored: Product
  /** As it will be stored, with the typed cost. */
  readonly product: Product
  readonly stockNow: Quantity
  /** This save begins to follow it again, and says how many there are. A merge doesn't say, and values them by itself. */
  readonly isFollowedAgain?: boolean
  /** The change of quantity that is typed with the cost: 0 where there is none. */
  readonly move: StockMove
  /** It is made at the old cost, and only what is there then has the new one. */
  readonly isBeforeCost: boolean
}

/** The cost of which somebody says that it was wrong. */
type SaidWrong = {
  readonly raise?: StockMove
  readonly first?: FirstCostPutRight
  /** The first goods of products that are one by now. */
  readonly apart?: readonly StockMove[]
  /** That of goods which were there, with others that had been typed in vain to put it right. */
  readonly typed?: readonly StockMove[]
}

type TypedCost = {
  /** The typed quantity, at the cost at which it goes. */
  readonly move: StockMove
  /** Whether the books of today change by it. */
  readonly isBooked: boolean
  /** After that quantity. */
  readonly write: (writes: WriteBatch) => void
}

/** That of the goods with which a cost was typed last, or of the first, or else one that was typed for all that was there. */
export function costSaidWrong(stored: Product, typed: Product, isAlone?: boolean): SaidWrong {
  if (!haveArrived('stockMoves', 'invoices')) return {}
  const { settings, ...books } = getData()
  const closing = settings ?? {}
  const raise = raiseInDoubt(stored.id, books, isoDay(), closing)
  if (raise) return { raise }
  const first = firstCostSaidWrong(stored, typed, isAlone)
  if (first) return { first }
  const apart = firstGoodsInDoubt(stored, typed.costPrice, books.stockMoves, isoDay(), closing)
  if (apart.length > 0) {
    refuseIf(followingProblem(stored))
    return { apart }
  }
  return { typed: typedCostsInDoubt(stored, typed.costPrice, books.stockMoves, isoDay(), closing) }
}

export function typedCostOf(typing: Typing, said: SaidWrong = {}, isAlone?: boolean): TypedCost | undefined {
  const { stored, product, stockNow, move, isBeforeCost } = typing
  if (product.trackStock && !stored.trackStock) return ofGoodsLeft(typing)
  // A bill may have brought the right cost by itself.
  const isSaid = Boolean(said.first ?? said.apart ?? said.raise ?? said.typed?.[0])
  const isTyped = isSaid || product.costPrice !== stored.costPrice
  if (!isTyped || !stored.trackStock || !product.trackStock) return undefined
  if (said.raise) return ofLaterGoods(typing, said.raise)
  if (said.typed?.length) return ofStoredGoods(typing, said.typed, putTypedCostsRight)
  if (said.apart) return ofStoredGoods(typing, said.apart, putCostsApartRight)
  const first = said.first ?? firstCostPutRight(stored, product, { isAlone })
  if (first) return ofFirstGoods(typing, first)

  // Typed with more goods, or while there are none, a cost is that of others.
  const isOfShelf = stockNow > 0 && move.qty <= 0 && sameUnit(stored.unit, product.unit)
  const alongside = isBeforeCost ? [move] : NO_ROWS
  const raise = isOfShelf && raiseToPutRight(product.id, product.costPrice, alongside, isAlone)
  if (raise) return ofLaterGoods(typing, raise)
  return fromNowOn(typing)
}

/**
 * Those that are followed again: the books have held them all the while, at what they had cost by then. Where nobody knew that yet, it
 * is told as if they had never been left alone: what has gone of them, and be it all, has cost as much.
 */
function ofGoodsLeft(typing: Typing): TypedCost | undefined {
  const { stored, product, stockNow, isFollowedAgain } = typing
  const costPrice = stored.costAnchor && costInBooks(stored, stockNow)
  const isToTell = costPrice === 0 ? isFollowedAgain : stockNow !== 0
  return costPrice !== undefined && isToTell && costPrice !== product.costPrice
    ? fromNowOn({ ...typing, stored: { ...stored, costPrice } })
    : undefined
}

function ofLaterGoods({ stored, product, isBeforeCost, ...typed }: Typing, raise: StockMove): TypedCost {
  const move = { ...typed.move, unitCost: product.costPrice }
  const alongside = isBeforeCost ? [move] : NO_ROWS
  return {
    move,
    isBooked: true,
    write: (writes) => putRaiseRight(writes, stored, raise, product.costPrice, alongside),
  }
}

function ofStoredGoods(
  { stored, product, move }: Typing,
  goods: readonly StockMove[],
  putRight: typeof putTypedCostsRight,
): TypedCost {
  return {
    move,
    isBooked: true,
    write: (writes) => putRight(writes, stored, goods, product.costPrice),
  }
}

function ofFirstGoods(typing: Typing, putRight: FirstCostPutRight): TypedCost {
  const { stored, product, stockNow, move } = typing
  const worth = revaluation(stored, product, stockLeft(typing), putRight.worth)
  return {
    move,
    isBooked: stockNow !== 0 || putRight.worth !== 0,
    write(writes) {
      putFirstCostRight(writes, putRight)
      revalueShelf(writes, typing, worth)
    },
  }
}

function fromNowOn(typing: Typing): TypedCost {
  const { stored, product, stockNow, move } = typing
  const worth = revaluation(stored, product, stockLeft(typing))
  return {
    move,
    isBooked: stockNow !== 0,
    write(writes) {
      if (worth.broughtIn !== undefined) {
        costUnpriced(writes, stored, product)
        costOnSites(writes, stored, product.costPrice)
        awaitInRuns(writes, stored)
        if (typing.isFollowedAgain) costLearnt(writes, stored.id)
      }
      // It goes right before the goods with which it was typed, where it may be put right later.
      const isOfMore = move.qty > 0 && worth.typedCost !== undefined
      if (worth.typedCost !== undefined && stockLeft(typing) < 0)
        postAmongOthers(writes, { written: [costTypedWith(move, product, worth)] })
      else if (isOfMore) batchPut(writes, 'stockMoves', costTypedWith(move, product, worth))
      // Of goods that are there, it may only have other last digits.
      else if (worth.revaluedBy !== 0 || stockLeft(typing) === 0) revalueShelf(writes, typing, worth)
    },
  }
}

/** Goods for which nobody has typed a cost have cost what their recipe does, if they have one. */
export function atCostNow(product: Product): Product {
  return { ...product, costPrice: costNow(product, getData().catalog) ?? product.costPrice }
}

/** For goods that are on their shelves without a cost, or turn out to be: as if somebody typed that of their recipe now. */
export async function costShelvesByRecipe(productIds: readonly RecordId[]): Promise<void> {
  const costed = recordsWith(productIds, getData().catalog)
    .filter(({ trackStock, costPrice }) => trackStock && costPrice === 0)
    .map((stored) => ({ stored, costPrice: atCostNow(stored).costPrice }))
    .filter(({ costPrice }) => costPrice > 0)
  if (costed.length === 0) return
  await together((writes) => {
    for (const { stored, costPrice } of costed) {
      // Where none came with the product, what is there may be of a run that is typed anew: as first goods, it would count twice.
      const hasFirst = firstGoodsOf(stored, getData().stockMoves).qty !== 0
      const costAnchor = anchorAfter(stored, { ...stored, costPrice }, !hasFirst)
      typeCost(writes, stored, { ...stored, costPrice, costAnchor })
    }
  })
  if (!haveArrived('stockMoves', 'invoices')) return
  // The books would go on holding what was sold of them without a cost.
  const isUncosted = (move: StockMove, cost: MoneyAmount) => cost === 0 && mayFollowNow(move)
  await costTakenAnew(costed.flatMap(({ stored }) => soldCostsOf(stored.id, isUncosted)))
}

/** `said` is what was wrong, where no other product changes with this one. */
function typeCost(writes: WriteBatch, stored: Product, product: Product, said?: SaidWrong): void {
  const { id, costPrice, costAnchor } = product
  const now = { date: isoDay(), createdAt: isoTime() }
  const move: StockMove = { id: newId(), productId: id, qty: 0, reason: 'adjust', ...now }
  const typing = { stored, product, stockNow: exactStockOf(stored), move, isBeforeCost: false }
  batchMerge(writes, 'catalog', id, { costPrice, costAnchor })
  typedCostOf(typing, said, said !== undefined)?.write(writes)
}

/** For goods that were first counted at the cost of a bill which is put right: as if somebody said that theirs had been mistyped. */
export async function putBilledCostRight(productId: RecordId, costPrice: MoneyAmount): Promise<void> {
  const stored = storedRow('catalog', productId)
  const { stockMoves } = getData()
  if (!stored) return
  const typed = { ...stored, costPrice }
  const said = costSaidWrong(stored, typed, true)
  const { first = { costPrice, costAnchor: anchorAfter(stored, typed) } } = said
  const isOfFirst = first.costAnchor?.cost !== anchorOf(stored, stockMoves).cost
  // It would be a new price of all that is there, and others have come since.
  const others = movesOfProduct(productId, stockMoves).filter(({ typedCost }) => typedCost === undefined)
  if (!isOfFirst && others.some(bringsOtherCost)) return
  const product = { ...stored, costPrice: first.costPrice, costAnchor: first.costAnchor }
  await together((writes) => typeCost(writes, stored, product, said))
  await recostMade([productId])
}

/** The moves of a product whose first goods had no cost until now. */
function movesUncosted(stored: Product): readonly StockMove[] {
  const moves = movesOfProduct(stored.id, getData().stockMoves)
  return anchorOf(stored, moves).cost > 0 ? NO_ROWS : moves
}

/** What runs have made of goods without a cost is on the shelf: it costs more at once, and waits for no sale to learn it. */
function awaitInRuns(writes: WriteBatch, stored: Product): void {
  const made = movesUncosted(stored).flatMap(({ productionId = '', qty }) =>
    qty < 0 ? (madeBy(productionId) ?? NO_ROWS) : NO_ROWS,
  )
  if (made.length === 0) return
  const runsAwaitingCost = Object.fromEntries(
    made.map(({ productionId, unitCost = 0 }) => [productionId, unitCost]),
  )
  batchMerge(writes, 'catalog', stored.id, { runsAwaitingCost })
}

/**
 * Sales that learnt their cost while nobody followed these goods have brought its worth along, and so has what came back of them. From
 * now on, their shelf has it.
 */
function costLearnt(writes: WriteBatch, productId: RecordId): void {
  const learnt = soldCostsOf(productId, ({ invoiceId }) => hasLearntCost(invoiceId, productId))
  for (const { invoiceId = '' } of movesOfProduct(productId, getData().stockMoves))
    forgetLearntCost(writes, invoiceId, productId)
  afterwards(writes, () => costTakenAnew(learnt.filter(mayFollowNow)))
}

/** What was sent to sites before anybody knew its cost has cost their projects as much. */
function costOnSites(writes: WriteBatch, stored: Product, unitCost: MoneyAmount): void {
  const { stockMoves } = getData()
  for (const move of movesUncosted(stored)) {
    if (!move.siteIssueId || move.unitCost || isInClosedPeriod(move.date)) continue
    batchMerge(writes, 'stockMoves', move.id, { unitCost: unitCost * unitsTruly(move, stockMoves) })
  }
}

const stockLeft = ({ stockNow, move, isBeforeCost }: Typing): Quantity =>
  isBeforeCost ? roundQty(stockNow + move.qty) : stockNow

function revalueShelf(writes: WriteBatch, { product, move, isBeforeCost }: Typing, worth: Worth): void {
  // Goods that the same save counts out go at their new cost, but those that were never there have left by then.
  const typedAt = Date.parse(move.createdAt ?? isoTime())
  // Two phones may put the cost of the same first goods right, unseen by each other.
  const id = worth.broughtIn === undefined ? undefined : nextMoveId(`${product.id}-worth`)
  revalue(writes, product, { ...worth, createdAt: isoTime(typedAt + (isBeforeCost ? 1 : -1)) }, id)
}

/**
 * Where the product's stock and cost begin, before its first move. The cost follows what is typed on the first day, or while
 * none is known, until a move carries one.
 */
export function anchorAfter(
  stored: Product,
  { id, costPrice: cost, trackStock }: Product,
  /** The same goods are only counted in another unit, or have another price from now on. */
  isFirstKept?: boolean,
): CostAnchor | undefined {
  const { stockMoves } = getData()
  if (!trackStock && !stored.trackStock) return stored.costAnchor
  // The goods with which the books began keep their worth.
  if (isFirstKept) return anchorOf(stored, stockMoves)
  // While it was not tracked, its stock changed without moves: tracking begins anew at what there is. Its first goods
  // have cost what they did, or the average would take in the purchases since then twice.
  const anew = { ...stored, costAnchor: undefined }
  const known = stored.trackStock ? stored : anew
  if (!haveArrived('stockMoves')) return known.costAnchor
  const moves = movesOfProduct(id, stockMoves)
  const anchor = { ...anchorOf(known, moves), ...(stored.costAnchor && { cost: stored.costAnchor.cost }) }
  // Goods that nobody follows from now on have not left the books.
  if (!trackStock || (stored.trackStock && cost === stored.costPrice)) return anchor
  const first = firstGoodsOf(known, stockMoves)
  // Once the first goods have had their cost for a day, another is a new price. Until then, what was found follows them.
  const hasFirstCost = stored.trackStock && first.qty > 0 && first.cost > 0
  const isPutRight = hasFirstCost && isFirstCostWrong(stored)
  const isOfOther = (move: StockMove) =>
    bringsOtherCost(move) &&
    !isAtFirstCost(move, known, stockMoves) &&
    !(isPutRight && isAtCostThen(move, stockMoves))
  const hasOthers = moves.some(isOfOther) || (hasFirstCost && !isPutRight)
  // What is missing keeps the cost of a bill that is gone. Another is no first cost, or whatever took these goods would have both.
  const isCosted = stored.trackStock && stored.costPrice > 0
  const isOfOthers = anchor.cost === 0 && (isCosted || isOfClosed(moves))
  // What had gone by the time nobody followed them any more has left at that cost.
  const isOfGone = !stored.trackStock && stored.costAnchor !== undefined && anchor.cost > 0
  const isKept = keepsFirstCost(stored, anchor) || hasOthers || isOfOthers || isOfGone
  return isKept ? anchor : { ...anchor, cost: cost * unitsOfFirst(known, stockMoves) }
}

/**
 * What has left in a closed period can't learn its cost any more: only what is still there has it. But what has been baked since, or
 * sent to a site, learns it from the first goods.
 */
function isOfClosed(moves: readonly StockMove[]): boolean {
  const gone = moves.filter(({ qty }) => qty < 0)
  const since = gone.filter(({ date }) => !isInClosedPeriod(date))
  return since.length < gone.length && !since.some((move) => move.productionId ?? move.siteIssueId)
}
