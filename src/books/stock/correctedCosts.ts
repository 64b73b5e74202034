/**
 * What goods that have gone out cost once their bill is corrected, as after a mistyped exchange rate. They follow the goods'
 * cost, or the mistake would stay in the profit for good, and the shelf and the journal would disagree on what is left.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import type { Product } from '@/core/catalogue/product'
import { goodsOnSites } from '@/core/projects/site/goodsOnSites'
import type { SoldCost } from '@/core/purchases/purchase'
import { byId, groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { anchorOf } from '@/core/stock/costAnchor'
import { costsTakenOver } from '@/core/stock/costsTaken'
import { firstIdOf, sinceMerges } from '@/core/stock/merge/mergedLine'
import { reachOf, type Stretch } from '@/core/stock/shelfLine'
import { countsAnew, isToldByMerge, isToldCost, type StockMove, takerOf } from '@/core/stock/stockMove'
import { type CostAnchor, costsAlong, costsFound, goesWith } from '@/core/stock/valuation'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { costAt, shelvesApart } from './costAt'
import {
  followedMoves,
  followedProduct,
  movesAfter,
  placesBack,
  salesBehind,
  takenByMove,
} from './deletedGoods'
import { type CostChange, goodsFollowing, packSold } from './followingGoods'
import { runsFollowing, uncountedCost } from './followingRuns'
import { mayFollowAverage, shelfStart, withHandCosts } from './handCosts'
import { mayFollowNow } from './mistypedCosts'
import { poolsFollowing } from './pooledCosts'
import type { StockChange } from './postMoves'
import { withReadyMade } from './readyMade'
import { withRests } from './recounts'
import { withToldCosts } from './toldCosts'
import { unclaimedAlong } from './unclaimedCosts'

export type Change = Required<Pick<StockChange, 'removed' | 'written'>> &
  Pick<StockChange, 'document' | 'edited'> & {
    /** As it will be stored, where the cost itself is put right with which a product began. */
    readonly begunAnew?: Product
    /** Products of which a merge can be taken back: what had gone before it follows the cost of its own shelf. */
    readonly apart?: readonly Pick<StockMove, 'productId'>[]
  }

/** What a save changes of the cost of one product's goods. */
export type Correction = {
  readonly productId: RecordId
  /** Of what has gone out. */
  readonly changes: readonly CostChange[]
  /** All that had gone out while the average was another, at whatever cost, and all that a count had found at it, or a merge has told. */
  readonly gone: readonly StockMove[]
  /** Those of which more is yet to come after the save than before it. */
  readonly short: readonly StockMove[]
  /** All that the goods had cost at some time. */
  readonly had: ReadonlySet<MoneyAmount>
  /** The same after the save, and whatever somebody had typed as the cost of the product itself. */
  readonly right: ReadonlySet<MoneyAmount>
}

/** At what cost a sale or a production run has taken goods, or one move of a run: its goods may have come from several batches. */
export type TakenCost = Pick<StockMove, 'productId' | 'invoiceId' | 'productionId'> & {
  readonly moveId?: RecordId
  readonly from: MoneyAmount
}

export type Corrections = {
  readonly corrections: readonly Correction[]
  /** For the sales that the books know, and for what came back of them. */
  readonly soldCosts: readonly SoldCost[]
  /** To be written with the goods. */
  readonly following: readonly StockMove[]
}

/** Far more than sales, returns and dishes have ever needed to agree. */
const MOST_ROUNDS = 1_000

/** To be asked before the goods are written. `awaited` is what sales and runs have yet to learn of earlier corrections. */
export function correctionsBy(planned: Change, awaited: readonly TakenCost[] = NO_ROWS): Corrections {
  const given = withRests(withReadyMade(planned))
  let change = withToldCosts(given)
  const own = [...change.removed, ...change.written]
  const writtenIds = new Set(change.written.map(({ id }) => id))
  const goneIds = new Set(change.removed.flatMap(({ id }) => (writtenIds.has(id) ? [] : id)))
  const byProduct = new Map<RecordId, Correction>()
  const begun = change.begunAnew ? [{ productId: change.begunAnew.id }] : NO_ROWS
  let news: readonly Pick<StockMove, 'productId'>[] = [...own, ...awaited, ...begun]
  let following: readonly StockMove[] = NO_ROWS
  /** Without what came back and would follow. */
  let alone: Corrections | undefined
  // What came back changes in its turn what later sales had cost. It only reaches forward in time, so there is an end: but
  // should two ever depend on each other, the app must not stand still.
  for (let round = 1; ; round++) {
    const productIds = [...new Set(news.map(({ productId }) => productId))]
    for (const productId of productIds) {
      const correction = correctionOf(productId, change, awaited, following)
      if (correction) byProduct.set(productId, correction)
    }
    const corrections = [...byProduct.values()]
    const changes = corrections.flatMap((correction) => correction.changes)
    const next = [
      ...goodsFollowing(
        changes.filter(({ move }) => mayFollowNow(move)),
        change,
      ),
      ...runsFollowing(changes, change.written),
      ...poolsFollowing(changes, change),
    ].filter(({ move }) => !goneIds.has(move.id))
    const moves = next.map(({ move, to }) => ({ ...move, unitCost: to }))
    news = [...atOtherCosts(moves, following), ...atOtherCosts(following, moves)]
    const placesOf = placesBack(change.document, change.written)
    const soldCostsOf = (changed: typeof next | typeof changes) =>
      changed.flatMap(({ move, from, to }) => {
        const { invoiceId, productId } = move
        const [packUnit, places] = [packSold(move, change.written), placesOf(move)]
        return invoiceId ? { invoiceId, productId, firstId: firstIdOf(move), packUnit, places, from, to } : []
      })
    if (news.length === 0) return { corrections, soldCosts: soldCostsOf([...changes, ...next]), following }
    alone ??= { corrections, soldCosts: soldCostsOf(changes), following: NO_ROWS }
    // A cost that grows with each round is none, and may be past all numbers before the last.
    if (round === MOST_ROUNDS || moves.some(({ unitCost }) => unitCost === Infinity)) return alone
    following = moves
    // What came back without a cost has it from the bill that tells one, and no longer once it follows its sale.
    change = withToldCosts({ ...given, following })
  }
}

/** What is written together with what follows: this may be a part of it, and has the right cost then. */
function withCosts(written: readonly StockMove[], following: readonly StockMove[]): readonly StockMove[] {
  const followingIds = new Set(following.map(({ id }) => id))
  return [...written.filter(({ id }) => !followingIds.has(id)), ...following]
}

/** Those of `moves` that `others` lack, or have at another cost. */
function atOtherCosts(moves: readonly StockMove[], others: readonly StockMove[]): StockMove[] {
  const costs = new Map(others.map(({ id, unitCost }) => [id, unitCost]))
  return moves.filter(({ id, unitCost }) => !costs.has(id) || costs.get(id) !== unitCost)
}

function correctionOf(
  productId: RecordId,
  { removed, written, begunAnew, document, apart = NO_ROWS }: Change,
  awaited: readonly TakenCost[],
  following: readonly StockMove[],
): Correction | undefined {
  const product = followedProduct(productId)
  if (!product) return undefined
  const isOwn = (move: StockMove) => move.productId === productId
  const come = withCosts(written, following).filter(isOwn)
  const changed = [...removed.filter(isOwn), ...come]
  // What a run took of these goods is told by all of its moves.
  const ofRuns = [...removed, ...written].filter((move) => move.productionId && !isOwn(move))
  const before = followedMoves(productId)
  const after = movesAfter(before, changed, come)
  const anchor = anchorOf(product, before)
  const isBegunAnew = begunAnew?.id === productId
  const awaitedByTaker = groupBy(awaited, (cost) =>
    cost.productId === productId ? (cost.moveId ?? takerOf(cost)) : undefined,
  )
  const anchorAfter = isBegunAnew ? anchorOf(begunAnew, before) : undefined
  const start = isBegunAnew ? [shelfStart(productId)] : NO_ROWS
  const news = [...start, ...changed, ...ofRuns]
  const planned = withHandCosts(product, after, news, { anchorAfter, document })
  const isGone = removed.some(isOwn) && !written.some((move) => isOwn(move) && !move.restOf)
  // What packs hold changes all that ever went, also from shelves that have become one since. So does a cost that is typed at their start.
  const isOfShelves =
    apart.some((merge) => merge.productId === productId) ||
    changed.some(
      ({ packsNow, typedCost, movedOn }) => packsNow ?? (typedCost !== undefined && movedOn === ''),
    )
  const isWhole = isBegunAnew || awaitedByTaker.size > 0 || isOfShelves
  const shelvesOf = (shelf: CostAnchor, moves: readonly StockMove[]) =>
    isOfShelves ? shelvesApart(shelf, moves) : [{ shelf, moves }]
  const reach = isWhole
    ? {
        before: shelvesOf(anchor, before),
        after: shelvesOf(anchorAfter ?? anchor, planned),
        costs: NO_ROWS,
      }
    : reachOf(anchor, before, planned)
  const { costs, missing } = costsTakenOver(reach.before, salesBehind(), product.costPrice)
  const { costs: corrected, missing: stillMissing } = costsTakenOver(
    reach.after,
    salesBehind(document, written),
    product.costPrice,
  )
  // The shelf that a merge found takes in all of any other change from before it.
  const isSince = isOfShelves ? ({ mergeId }: StockMove) => !mergeId : sinceMerges(before)
  // Where a line has left a sale, the others have moved up, and another move has its id. Their place tells them.
  function idAfter({ id, invoiceId, createdAt, pack }: StockMove): RecordId {
    if (!document || document.id !== invoiceId) return id
    const added = come.filter((move) => move.invoiceId === invoiceId && move.createdAt === createdAt)
    return (added.find((move) => move.pack?.unit === pack?.unit) ?? added[0])?.id ?? ''
  }
  const unclaimed = unclaimedAlong(isOfShelves ? reach.before : NO_ROWS)
  const unclaimedAfter = unclaimedAlong(isOfShelves ? reach.after : NO_ROWS)
  // What went back at its own price has left the others theirs, unless another part of what it had cost is lost by now.
  function isSentBackAsBefore(move: StockMove): boolean {
    if (!isOfShelves || !move.purchaseReturnId || move.atAverage) return false
    const now = byId(planned).get(move.id)
    const isSamePrice = now?.unitCost === move.unitCost && !now?.atAverage
    return isSamePrice && unclaimed(move) === unclaimedAfter(move)
  }
  const gone: StockMove[] = []
  const foundAt = averagesAtFinding(productId, reach.before)
  const foundAtAfter = averagesAtFinding(productId, reach.after)
  const reached = isWhole ? before : reach.before.flatMap(({ moves }) => moves)
  const changes = reached.flatMap((move): CostChange[] => {
    const { id, invoiceId, productionId, qty } = move
    const now = idAfter(move)
    const [from, to = 0] = [costs.get(id), corrected.get(now)]
    const wasFoundAtOther = foundAt.get(id) !== foundAtAfter.get(now)
    if (wasFoundAtOther || (from !== to && isToldByMerge(move))) gone.push(move)
    if (qty >= 0 || countsAnew(move) || from === undefined) return []
    const wasMissing = missing.get(id) ?? 0
    const hasCome = wasMissing > (stillMissing.get(now) ?? 0)
    // Mostly the average has long been the same again.
    if (from === to && !hasCome && awaitedByTaker.size === 0) return []
    // What a run has not taken after all costs it nothing.
    if (!corrected.has(now) && !productionId) return []
    if (from !== to && !isSentBackAsBefore(move)) gone.push(move)
    if (!isSince(move) || isInClosedPeriod(move.date)) return []
    const taken =
      (awaitedByTaker.get(id) ?? awaitedByTaker.get(takerOf(move) ?? ''))?.map((cost) => cost.from) ??
      (invoiceId
        ? takenByMove(move, document).filter((cost) => wasMissing > 0 || goesWith(cost, from, to))
        : [from])
    return taken.flatMap((cost) => (cost === to ? [] : { move, from: cost, to }))
  })
  // What comes back from the trash, or is taken anew by an edit, has its cost of now, and a run that is typed late that of what
  // came since.
  const isBack = document && !storedRow('invoices', document.id)
  const places = new Set(removed.filter(isOwn).map(({ createdAt }) => createdAt))
  const isAnew = ({ invoiceId, createdAt }: StockMove) =>
    document?.id === invoiceId && places.size > 0 && !places.has(createdAt)
  // A run may tell itself what goods cost that nobody has made yet.
  const known = [...before, ...come.filter(({ typedCost }) => typedCost !== undefined)]
  const takenAnew = come.flatMap((move): CostChange[] => {
    const { id, invoiceId, productionId, qty, date, movedOn, createdAt = '' } = move
    const to = corrected.get(id)
    const isOfNow = isBack || isAnew(move)
    if (qty >= 0 || !to || !isSince(move) || (costs.has(id) && !isAnew(move))) return []
    const ofSale = isOfNow && invoiceId ? takenByMove(move, document) : NO_ROWS
    const [from = to, another] = productionId
      ? [uncountedCost(productionId, productId) ?? costAt({ date, movedOn, createdAt }, product, known)]
      : ofSale
    return from === to || another !== undefined ? [] : [{ move, from, to }]
  })
  const short = reached.filter((move) => (stillMissing.get(idAfter(move)) ?? 0) > (missing.get(move.id) ?? 0))
  const had = new Set([...reach.costs, ...costs.values()])
  const right = isGone
    ? costsProven(anchor, before, after)
    : new Set([...reach.costs, ...corrected.values(), ...typedAmong(reached, costs)])
  return { productId, changes: [...changes, ...takenAnew], gone, short, had, right }
}

/** The average at which goods were found. On an empty shelf they tell it themselves from then on, though they had it from those before. */
function averagesAtFinding(
  productId: RecordId,
  stretches: readonly Stretch<StockMove>[],
): ReadonlyMap<RecordId, MoneyAmount> {
  const averages = new Map<RecordId, MoneyAmount>()
  for (const { shelf, moves } of stretches) {
    const found = moves.filter((move) => move.qty > 0 && mayFollowAverage(move))
    if (found.length === 0) continue
    const costs = costsFound(shelf, moves, { late: new Map(), away: goodsOnSites(productId, getData()) })
    for (const { id } of found) averages.set(id, costs.get(id) ?? 0)
  }
  return averages
}

/** What a bill has told goes with it. */
const typedAmong = (moves: readonly StockMove[], costs: ReadonlyMap<RecordId, MoneyAmount>) =>
  moves.flatMap((move) => (move.revaluedBy && !isToldCost(move) ? (costs.get(move.id) ?? []) : []))

/** What came back of a deleted bill's goods has the cost that was typed there, and proves nothing. */
function costsProven(anchor: CostAnchor, before: readonly StockMove[], after: readonly StockMove[]) {
  const others = after.filter(({ reason }) => reason !== 'return')
  const typed = before.some(({ revaluedBy }) => revaluedBy)
    ? typedAmong(before, costsAlong(anchor, before))
    : NO_ROWS
  return new Set([...costsAlong(anchor, others).values(), ...typed])
}
