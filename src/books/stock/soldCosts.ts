/**
 * Sales of goods whose bill is corrected afterwards, as after a mistyped exchange rate. They follow the goods' cost, or
 * the mistake would stay in the profit for good, and the shelf and the journal would disagree on what is left. So do
 * sales that were made without a line, and come in with the old cost after the correction.
 */
import { haveArrived, knowsDocuments } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { Books } from '@/core/books'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import type { CostCorrection, MistypedCost, Purchase, SoldCost } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS, perList } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import type { TrailEntry } from '@/core/records/trail'
import { hasTaken, withCost } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { movesOfProduct, type StockMove, typedCosts } from '@/core/stock/stockMove'
import { type CostAnchor, costsAlong, costsWhenWritten, gainByTyping } from '@/core/stock/valuation'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, type IsoTime, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { type CostChange, goodsFollowing } from './followingGoods'
import { runsFollowing } from './followingRuns'
import { withHandCosts } from './handCosts'
import { postCostedMoves, type StockChange } from './postMoves'
import { writesCatalogue } from './refold'

/** No phone is without a line for longer. */
const AWAITED_FOR_MS = 60 * DAY_MS

/** A purchase has room for no more. */
const MOST_MISTYPED = 500

type Change = Required<Pick<StockChange, 'removed' | 'written'>>

/** What a save changes of the cost of one product's goods. */
type Correction = {
  readonly productId: RecordId
  /** Of what has gone out. */
  readonly changes: readonly CostChange[]
  /** All that the goods had cost at some time. */
  readonly had: ReadonlySet<MoneyAmount>
  /** The same after the save, and whatever somebody had typed as the cost of the product itself. */
  readonly right: ReadonlySet<MoneyAmount>
}

type Corrections = {
  readonly corrections: readonly Correction[]
  /** For the sales that the books know, and for what came back of them. */
  readonly soldCosts: readonly SoldCost[]
  /** To be written with the goods. */
  readonly following: readonly StockMove[]
}

/** To be asked before the goods are written. `awaited` is what sales have yet to learn of earlier corrections. */
export function correctionsBy(change: Change, awaited: readonly SoldCost[] = NO_ROWS): Corrections {
  const own = [...change.removed, ...change.written]
  const ownIds = new Set(own.map(({ id }) => id))
  const byProduct = new Map<RecordId, Correction>()
  let following: readonly StockMove[] = NO_ROWS
  let news: readonly Pick<StockMove, 'productId'>[] = [...own, ...awaited]
  // What came back changes in its turn what later sales had cost. It only reaches forward in time, so there is an end.
  for (;;) {
    for (const productId of new Set(news.map((move) => move.productId))) {
      const correction = correctionOf(productId, change, awaited, following)
      if (correction) byProduct.set(productId, correction)
    }
    const corrections = [...byProduct.values()]
    const changes = corrections.flatMap((correction) => correction.changes)
    const next = [...goodsFollowing(changes), ...runsFollowing(changes, change)].filter(
      ({ move }) => !ownIds.has(move.id),
    )
    const moves = next.map(({ move, to }) => ({ ...move, unitCost: to }))
    news = [...atOtherCosts(moves, following), ...atOtherCosts(following, moves)]
    if (news.length === 0) {
      const soldCosts = [...changes, ...next].flatMap(({ move: { invoiceId, productId }, from, to }) =>
        invoiceId ? { invoiceId, productId, from, to } : [],
      )
      return { corrections, soldCosts, following }
    }
    following = moves
  }
}

/** Those of `moves` that `others` lack, or have at another cost. */
function atOtherCosts(moves: readonly StockMove[], others: readonly StockMove[]): StockMove[] {
  const costs = new Map(others.map(({ id, unitCost }) => [id, unitCost]))
  return moves.filter(({ id, unitCost }) => !costs.has(id) || costs.get(id) !== unitCost)
}

function correctionOf(
  productId: RecordId,
  { removed, written }: Change,
  awaited: readonly SoldCost[],
  following: readonly StockMove[],
): Correction | undefined {
  const product = storedRow('catalog', productId)
  if (!product) return undefined
  const isOwn = (move: StockMove) => move.productId === productId
  const changed = [...removed, ...written, ...following]
  const replaced = new Set(changed.map(({ id }) => id))
  const before = movesOfProduct(productId, getData().stockMoves)
  const kept = before.filter(({ id }) => !replaced.has(id))
  const anchor = anchorOf(product, before)
  const costs = costsAlong(anchor, before)
  const after = [...kept, ...[...written, ...following].filter(isOwn)]
  const planned = withHandCosts(product, after, changed)
  const corrected = costsAlong(anchor, planned)
  // What was sold or used up took the cost that was known by then, and may stand behind goods that were typed later.
  const [since = isoTime()] = changed
    .filter(isOwn)
    .flatMap(({ createdAt }) => createdAt ?? [])
    .sort()
  const known = costsWhenWritten(anchor, before, since)
  const knownAnew = costsWhenWritten(anchor, planned, since)
  const hasTakenKnown = ({ id, invoiceId = '', productionId }: StockMove) => {
    const cost = known.get(id)
    if (cost === undefined || productionId) return cost !== undefined
    return storedRow('invoices', invoiceId)?.items.some((line) => hasTaken(line, { productId, cost }))
  }
  const isGone = removed.some(isOwn) && !written.some(isOwn)
  const short = isGone ? soldShort(anchor, after) : undefined
  const awaitedBySale = groupBy(awaited, (cost) =>
    cost.productId === productId ? cost.invoiceId : undefined,
  )
  const changes = before.flatMap((move) => {
    const [had, has] = hasTakenKnown(move) ? [known, knownAnew] : [costs, corrected]
    const to = has.get(move.id) ?? 0
    // Where the bill no longer names the goods, what they cost is not known better than before.
    const isKnown = to > 0 && !short?.has(move.id)
    if (move.qty >= 0 || !isKnown) return []
    const old = awaitedBySale.get(move.invoiceId ?? '') ?? [{ from: had.get(move.id) ?? 0 }]
    return old.flatMap(({ from }) => (from === to ? [] : { move, from, to }))
  })
  const typed = before.flatMap(({ id, revaluedBy }) => (revaluedBy ? (costs.get(id) ?? []) : []))
  // What came back of a deleted bill's goods has the cost that was typed there, and proves nothing.
  const proven = isGone
    ? costsAlong(
        anchor,
        after.filter(({ reason }) => reason !== 'return'),
      )
    : corrected
  const right = new Set([...proven.values(), ...typed])
  return { productId, changes, had: new Set(costs.values()), right }
}

/** The moves that left less than nothing: without a bill for them, these goods came with one that is yet to be typed. */
function soldShort({ qty }: CostAnchor, moves: readonly StockMove[]): ReadonlySet<RecordId> {
  let onHand = qty
  const short = [...moves].sort(oldestFirst).filter((move) => {
    onHand = roundQty(onHand + move.qty)
    return onHand < 0
  })
  return new Set(short.map(({ id }) => id))
}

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
  // A cost that was typed meanwhile would stand above the new bill, too.
  const typed = typedCosts(stockMoves)
  if ([...productIds].some((productId) => typed.has(productId))) return undefined
  const yesterday = isoTime(now() - DAY_MS)
  const deleted = trail?.filter(
    ({ at, correction }) =>
      at > yesterday &&
      correction?.date === date &&
      correction.mistypedCosts?.some(({ productId }) => productIds.has(productId)),
  )
  const place = deleted?.sort((a, b) => compareText(b.at, a.at))[0]?.correction?.createdAt
  return purchases?.some(({ createdAt }) => createdAt === place) ? undefined : place
}

function awaitedOf(correction: CostCorrection | undefined): readonly MistypedCost[] {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return (correction?.mistypedCosts ?? NO_ROWS).filter(({ correctedAt }) => correctedAt > oldest)
}

/**
 * Without a line, a sale may long have other lines than this device knows, and writing ours would undo them. The purchase
 * then keeps the new costs until somebody knows both, but for dishes: a café sells more of them than it has room for.
 */
export function putSoldCosts(writes: WriteBatch, purchaseId: RecordId, changes: readonly SoldCost[]): void {
  if (knowsDocuments()) {
    correctSales(writes, changes)
    return
  }
  const ofGoods = changes.filter(({ invoiceId, productId }) =>
    storedRow('invoices', invoiceId)?.items.some((line) => !line.recipe && line.productId === productId),
  )
  if (ofGoods.length > 0) batchMerge(writes, 'purchases', purchaseId, { soldCosts: ofGoods })
}

export function correctSales(writes: WriteBatch, changes: readonly SoldCost[]): void {
  for (const [invoiceId, ofSale] of groupBy(changes, (change) => change.invoiceId)) {
    const sale = storedRow('invoices', invoiceId)
    if (!sale || isInClosedPeriod(sale.date)) continue
    const items = sale.items.map((line) => ofSale.reduce(withCost, line))
    if (items.some((line, at) => line !== sale.items[at]))
      batchMerge(writes, 'invoices', invoiceId, { items })
  }
}

/** What came back follows its sale. */
function mayFollowLate({ type, date }: InvoiceRecord): boolean {
  return type === 'sale' && !isInClosedPeriod(date)
}

const correctedPurchases = perList((purchases: readonly Purchase[]) =>
  purchases.filter(({ soldCosts, mistypedCosts }) => soldCosts ?? mistypedCosts),
)

const correctedByDeletion = perList((trail: readonly TrailEntry[]) => {
  const oldest = isoTime(now() - AWAITED_FOR_MS)
  return trail.flatMap(({ at, correction }) => (correction && at > oldest ? correction : []))
})

/** What sales have yet to learn of their goods, or may have. */
export function costCorrections({ purchases, trail }: Pick<Books, 'purchases' | 'trail'>): CostCorrection[] {
  return [...correctedPurchases(purchases), ...correctedByDeletion(trail)]
}

/** The products of which a sale may still come in with a mistyped cost. */
export function mistypedProducts(books: Pick<Books, 'purchases' | 'trail'>): ReadonlySet<RecordId> {
  const mistyped = costCorrections(books).flatMap(({ mistypedCosts }) => mistypedCosts ?? NO_ROWS)
  return new Set(mistyped.map(({ productId }) => productId))
}

export function putLateSoldCosts(): Promise<void> {
  return inTurn(async () => {
    const haveAll = haveArrived('purchases', 'invoices', 'stockMoves', 'catalog')
    if (!haveAll || !knowsDocuments() || runsAreOff()) return
    for (const { id, soldCosts } of correctedPurchases(getData().purchases)) {
      if (!soldCosts) continue
      const awaited = soldCosts.filter(({ invoiceId }) => {
        const sale = storedRow('invoices', invoiceId)
        return sale && mayFollowLate(sale)
      })
      const corrections = lateCorrections(awaited)
      if (!corrections) continue
      await together((writes) => {
        batchMerge(writes, 'purchases', id, { soldCosts: undefined })
        putLate(writes, corrections)
      })
    }
    const { purchases, trail } = getData()
    const late = [
      ...lateSoldCosts(correctedPurchases(purchases), isLate),
      // A deletion may have been made without a line, and another bill typed since in its place.
      ...lateSoldCosts(
        correctedByDeletion(trail),
        (move, { correctedAt }) => isLate(move) || (move.createdAt ?? '') < correctedAt,
      ),
    ]
    const corrections = lateCorrections(late)
    await together((writes) => {
      if (corrections) putLate(writes, corrections)
      for (const { id, revaluedBy } of gainsTypedUnseen())
        batchMerge(writes, 'stockMoves', id, { revaluedBy })
    })
  })
}

/** Goods that came back change the average cost: that waits for somebody who may write it. */
function lateCorrections(awaited: readonly SoldCost[]): Corrections | undefined {
  const corrections = correctionsBy({ removed: NO_ROWS, written: NO_ROWS }, awaited)
  return corrections.following.length > 0 && !writesCatalogue() ? undefined : corrections
}

function putLate(writes: WriteBatch, { soldCosts, following }: Corrections): void {
  correctSales(writes, soldCosts)
  if (following.length > 0) postCostedMoves(writes, { following })
}

/** For sales whose goods turn out to have cost something else by another way than a bill. */
export async function costSalesAnew(sold: readonly SoldCost[]): Promise<void> {
  const corrections = lateCorrections(sold)
  if (corrections) await together((writes) => putLate(writes, corrections))
}

/**
 * Where a cost was typed on one phone, and another had corrected a bill from before, or sold some of the goods without a
 * line.
 */
function gainsTypedUnseen(): Pick<StockMove, 'id' | 'revaluedBy'>[] {
  const { stockMoves } = getData()
  return [...typedCosts(stockMoves)].flatMap(([productId, ofProduct]) => {
    const product = storedRow('catalog', productId)
    // Here the other product's goods would count too.
    if (!product || product.mergedIds) return []
    const moves = movesOfProduct(productId, stockMoves)
    return ofProduct.flatMap((typed) => {
      if (isInClosedPeriod(typed.date)) return []
      const revaluedBy = gainByTyping(typed, anchorOf(product, moves), moves)
      return revaluedBy === typed.revaluedBy ? [] : { id: typed.id, revaluedBy }
    })
  })
}

/** For a sale that comes back from the trash: its goods' bill may have been corrected meanwhile. */
export function correctRestoredSale(id: RecordId): Promise<void> {
  const late = lateSoldCosts(correctedPurchases(getData().purchases), ({ invoiceId }) => invoiceId === id)
  return late.length > 0 ? together((writes) => correctSales(writes, late)) : Promise.resolve()
}

/** Made without a line; or of a dish, which its move names: those of a correction without a line still wait. */
const isLate = ({ offline, note }: StockMove) => Boolean(offline || note)

/** For sales since the day of the purchase that have taken a mistyped cost, as far as `mayWait` lets them follow. */
function lateSoldCosts(
  corrections: readonly CostCorrection[],
  mayWait: (move: StockMove, mistyped: MistypedCost) => boolean,
): SoldCost[] {
  return corrections.flatMap((correction) =>
    awaitedOf(correction).flatMap((mistyped) => {
      const { productId, cost: from } = mistyped
      const product = storedRow('catalog', productId)
      const moves = movesOfProduct(productId, getData().stockMoves)
      const late = moves.filter((move) => {
        const sale =
          mayWait(move, mistyped) && move.date >= correction.date
            ? storedRow('invoices', move.invoiceId ?? '')
            : undefined
        return sale?.items.some((line) => hasTaken(line, { productId, cost: from })) && mayFollowLate(sale)
      })
      if (!product || late.length === 0) return []
      const anchor = anchorOf(product, moves)
      const costs = costsAlong(anchor, moves)
      // Another purchase may have made it right since.
      if ([...costs.values()].includes(from)) return []
      // Of a deleted purchase only the correction is left, until another is typed in its place.
      const isThere = getData().purchases?.some(({ createdAt }) => createdAt === correction.createdAt)
      const short = isThere ? undefined : soldShort(anchor, moves)
      return late.flatMap(({ id, invoiceId = '' }) => {
        const to = costs.get(id) ?? 0
        return to > 0 && !short?.has(id) ? { invoiceId, productId, from, to } : []
      })
    }),
  )
}
