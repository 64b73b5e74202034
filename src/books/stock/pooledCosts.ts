/**
 * What two products had on their shelves when they were merged is worth what it had cost them apart. Whatever changes later of
 * the time before changes that worth by as much, and nobody has to know any more whose goods they were.
 */
import type { Product } from '@/core/catalogue/product'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { soldAlone } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anchorOf } from '@/core/stock/costAnchor'
import { isTypedFor, sinceMerges } from '@/core/stock/merge/mergedLine'
import { hadPartIn, mergesByProduct, movesByRun, type StockMove } from '@/core/stock/stockMove'
import { isSameStock } from '@/core/stock/stocktake'
import { type CostAnchor, orderAmong } from '@/core/stock/valuation'
import { isSameUnitCost, type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { costWhenTaken } from './costAt'
import { documentOf, followedMoves, followedProduct, linesOfMove } from './deletedGoods'
import type { CostChange } from './followingGoods'
import type { StockChange } from './postMoves'
import { hasLearntCost } from './unseenGoods'

/** What a bill tells of older goods may stand among the opening figures. */
const gainOf = ({ revaluedBy = 0, ofOpening = 0, typedCost }: StockMove): MoneyAmount =>
  revaluedBy + (typedCost === undefined ? 0 : ofOpening)

const worthAt = (cost: MoneyAmount, move: StockMove) => move.qty * cost + gainOf(move)

type PooledChange = { readonly gone: readonly StockMove[]; readonly come: readonly StockMove[] }

/** A product's moves, where those of its merges know of a change, and the costs that were typed before these. */
export function withPooledCosts(
  moves: readonly StockMove[],
  productId: RecordId,
  { gone, come }: PooledChange,
): readonly StockMove[] {
  const undone = gone.map((move) => ({
    ...move,
    qty: -move.qty,
    revaluedBy: -gainOf(move),
    ofOpening: undefined,
  }))
  const changed = [...undone, ...come].filter((move) => move.productId === productId && !move.mergeId)
  const inLine = orderAmong(moves)
  const isSince = sinceMerges(moves)
  // One that comes in late says itself what it has made of the goods that were there.
  const typed = moves
    .filter(({ id, typedCost }) => typedCost !== undefined && !come.some((other) => other.id === id))
    .sort(inLine)
  return moves.map((move) => {
    const { mergeId, typedCost, revaluedBy = 0, costSinceClosing = 0 } = move
    if (!mergeId && (!typed.includes(move) || isSince(move))) return move
    const isEarlier = (other: StockMove) => inLine(other, move) < 0
    const isOfThese = (other: StockMove) =>
      mergeId ? hadPartIn(move, other) : isTypedFor(move, other, moves)
    const earlier = changed.filter((other) => isEarlier(other) && isOfThese(other))
    if (earlier.length === 0) return move
    // A cost that was typed in between stands, whatever the goods before it had cost.
    const costOf = (change: StockMove) =>
      typed.findLast(
        (later) => isEarlier(later) && inLine(change, later) < 0 && isTypedFor(later, change, moves),
      )?.typedCost ?? costInBooks(change)
    const added = sumOf(earlier, (change) => change.qty)
    const worthAdded = sumOf(earlier, (change) => worthAt(costOf(change), change))
    if (typedCost !== undefined) {
      const gain = roundHalfUp(added * typedCost - worthAdded)
      return gain === 0 ? move : { ...move, revaluedBy: revaluedBy + gain }
    }
    const back = moves.find((other) => other.mergeId === mergeId && other.unitCost !== undefined)
    const { qty, unitCost = 0 } = back ?? move
    const held = roundQty(qty + added)
    const worth = qty * unitCost + worthAdded
    const bill = earlier.findLast((change) => change.qty > 0 && come.includes(change))
    // Goods of a bill that a count had found: it makes up for them next, and needs all of their worth.
    const isHalfDone = earlier.some(({ foundAt }) => foundAt)
    // What is missing costs what its bill says, and nothing costs less than nothing. The rest is that of goods that had gone.
    const isShared = held !== 0 && (isHalfDone || (worth / held >= 0 && (!bill || qty >= 0)))
    const cost = isShared ? roundUnitCost(worth / held, held) : bill ? costOf(bill) : unitCost
    if (move === back) return { ...move, qty: held, unitCost: cost }
    const left = isShared ? 0 : roundHalfUp(worth - held * cost)
    return { ...move, qty: -held, ...(left !== 0 && { costSinceClosing: costSinceClosing + left }) }
  })
}

/** What the papers of these goods have brought into the books. `firstCost` is that of goods that came with their product. */
function worthTold(moves: readonly StockMove[], firstCost: MoneyAmount): MoneyAmount {
  const runs = movesByRun(getData().stockMoves)
  return sumOf(moves, (move) => {
    const ofRun = runs.get(move.productionId ?? '') ?? NO_ROWS
    const [costed = move] = costedTakers([move], ofRun)
    return worthAt(costInBooks(costed, firstCost), costed)
  })
}

type Pool = {
  /** All goods went out by one move and came in by the other, and nothing between them. */
  readonly out: StockMove
  readonly back: StockMove
  /** What moves tell of the goods that had a part in it. */
  readonly told: { readonly qty: Quantity; readonly worth: () => MoneyAmount }
}

/** What stood on the shelf at each merge of a product. */
function poolsOf(productId: RecordId): readonly Pool[] {
  const merges = mergesByProduct(getData().stockMoves).get(productId) ?? NO_ROWS
  if (merges.length === 0) return NO_ROWS
  const moves = followedMoves(productId)
  const inLine = orderAmong(moves)
  return merges.flatMap((back) => {
    const { mergeId, unitCost, costAnchor } = back
    const out = merges.find((move) => move.mergeId === mergeId && move.unitCost === undefined)
    // Older ones don't say what the first goods had cost.
    if (!out || unitCost === undefined || !costAnchor) return NO_ROWS
    const earlier = moves.filter((move) => !move.mergeId && inLine(move, out) < 0 && hadPartIn(back, move))
    const worth = () => worthTold(earlier, costAnchor.cost)
    return { out, back, told: { qty: sumOf(earlier, ({ qty }) => qty), worth } }
  })
}

/** What changes with goods that had gone before a merge: what that has left is worth as much more as these cost less. */
export function poolsFollowing(
  changes: readonly CostChange[],
  { removed, written }: Required<Pick<StockChange, 'removed' | 'written'>>,
): CostChange[] {
  const merges = mergesByProduct(getData().stockMoves)
  return [...groupBy(changes, ({ move }) => move.productId)].flatMap(([productId, ofProduct]) =>
    (merges.get(productId) ?? NO_ROWS).flatMap((back) => {
      const { unitCost: from = 0, qty } = back
      const inLine = orderAmong(followedMoves(productId))
      // What was counted or thrown away says itself what it has cost.
      const isTaken = ({ unitCost }: StockMove) => unitCost === undefined
      const gone = ofProduct.filter(
        ({ move }) => isTaken(move) && inLine(move, back) < 0 && hadPartIn(back, move),
      )
      const gained = sumOf(gone, (change) => change.move.qty * (change.to - change.from))
      const to = qty > 0 ? roundUnitCost(from + gained / qty, qty) : from
      const worthOf = (moves: readonly StockMove[]) =>
        sumOf(moves, (move) => {
          const isPart = move.productId === productId && inLine(move, back) < 0 && hadPartIn(back, move)
          return isPart ? move.qty * (move.unitCost ?? 0) : 0
        })
      // It may gain more than that by a cost which is typed with it, or by the bill itself.
      const isBelowNothing =
        to < 0 &&
        !written.some((move) => move.productId === productId && gainOf(move) > 0) &&
        qty * to + Math.max(0, worthOf(written) - worthOf(removed)) < 0
      return from === 0 || from === to || isBelowNothing ? NO_ROWS : { move: back, from, to }
    }),
  )
}

/**
 * Notes what its merges have left beyond what the papers of these goods tell. What a paper is worth may depend on which products are
 * one, as where goods were made of others or sent back with them: so each further merge, and each that is taken back, notes it anew.
 */
export function putUntold(writes: WriteBatch, productId: RecordId): void {
  for (const { out, back, told } of poolsOf(productId)) {
    const { id, qty, unitCost = 0 } = back
    const worth = qty * unitCost + (out.costSinceClosing ?? 0) - told.worth()
    const leftUntold = { qty: roundQty(qty - told.qty), worth }
    batchMerge(writes, 'stockMoves', id, { leftUntold })
  }
}

/** For merges after which the app was closed too soon. */
export function putUntoldMissing(writes: WriteBatch): void {
  const lacksIt = ({ unitCost, costAnchor, leftUntold }: StockMove) =>
    unitCost !== undefined && costAnchor && !leftUntold
  for (const [productId, merges] of mergesByProduct(getData().stockMoves)) {
    if (merges.some(lacksIt)) putUntold(writes, productId)
  }
}

const heldIn = ({ back: { qty, leftUntold }, told }: Pool): Quantity =>
  leftUntold ? roundQty(leftUntold.qty + told.qty) : qty

/** Whether goods have moved before a merge that does not count them yet. */
export const isMovedUnseen = (productId: RecordId): boolean =>
  poolsOf(productId).some((pool) => pool.back.qty !== heldIn(pool))

/**
 * The moves of its merges as they should be, whatever a phone that had not heard of these has done to the papers from before them:
 * typed, corrected or deleted.
 */
export function pooledUnseen(productId: RecordId): readonly Pick<StockMove, 'id' | 'qty' | 'unitCost'>[] {
  return poolsOf(productId).flatMap((pool): ReturnType<typeof pooledUnseen> => {
    const { id, qty, unitCost = 0, leftUntold } = pool.back
    if (!leftUntold) return NO_ROWS
    const held = heldIn(pool)
    const worth = leftUntold.worth + pool.told.worth() - (pool.out.costSinceClosing ?? 0)
    // Nothing costs less than nothing.
    const cost = held === 0 || worth / held < 0 ? unitCost : roundUnitCost(worth / held, held)
    if (qty === held && isSameUnitCost(unitCost, cost)) return NO_ROWS
    return [
      { id: pool.out.id, qty: 0 - held },
      { id, qty: held, unitCost: cost },
    ]
  })
}

/**
 * Where the replay of a merged product should begin, once a phone that had not heard of the merge has typed a cost for the first goods
 * of one: it has written down how many these were, and not those of both.
 */
export function anchorUnseen({ id, stock, costAnchor }: Product): CostAnchor | undefined {
  if (!costAnchor || !mergesByProduct(getData().stockMoves).has(id)) return undefined
  const moves = followedMoves(id)
  const merged = moves.findLast((move) => move.costAnchor)?.costAnchor
  const moved = sumOf(moves, ({ qty }) => qty)
  const leadsToStock = (anchor: CostAnchor) => isSameStock(anchor.qty + moved, stock)
  return merged && leadsToStock(merged) && !leadsToStock(costAnchor) ? merged : undefined
}

export function putAnchorsUnseen(writes: WriteBatch): void {
  for (const id of mergesByProduct(getData().stockMoves).keys()) {
    const product = storedRow('catalog', id)
    const costAnchor = product && anchorUnseen(product)
    if (costAnchor) batchMerge(writes, 'catalog', id, { costAnchor })
  }
}

/**
 * One product's moves, where sales and runs have taken it at what that had cost them: they carry no cost of their own.
 * `changed` has all moves of these runs, and `document` is a sale as it will be stored.
 */
export function costedTakers(
  moves: readonly StockMove[],
  changed: readonly StockMove[],
  document?: InvoiceRecord,
): readonly StockMove[] {
  return moves.map((move) => {
    if (move.qty >= 0 || move.unitCost !== undefined) return move
    if (move.invoiceId) return { ...move, unitCost: costOnSale(move, document) }
    return move.productionId ? { ...move, unitCost: costOnRun(move, changed) } : move
  })
}

function costOnSale(move: StockMove, document: InvoiceRecord | undefined): MoneyAmount | undefined {
  const { invoiceId = '', productId, mergedFrom } = move
  if (documentOf(invoiceId, document)?.type !== 'sale') return undefined
  if (hasLearntCost(invoiceId, productId)) return 0
  const taken = linesOfMove(move, document)
    .flatMap(soldAlone)
    .filter((line) => line.productId === productId && line.mergedFrom === mergedFrom)
  const qty = sumOf(taken, (line) => line.qty)
  return qty > 0 ? sumOf(taken, (line) => line.qty * (line.costAtSale ?? 0)) / qty : undefined
}

/** The opening figures may stand for goods that came with their product: they follow what these are said to have cost by now. */
function costInBooks(change: StockMove, firstCost?: MoneyAmount): MoneyAmount {
  const { productId, qty, broughtIn, ofOpening = 0 } = change
  const product = broughtIn !== undefined && qty !== 0 && followedProduct(productId)
  if (!product) return costThatLeft(change)
  if (broughtIn) return broughtIn / qty
  return (firstCost ?? anchorOf(product, followedMoves(productId)).cost) + ofOpening / qty
}

/**
 * Of goods sent back, with what their supplier did not give for them, or gave beyond it: that has left the books, too. Of several
 * products, nobody knows any more whose it was.
 */
function costThatLeft({ purchaseReturnId, unitCost = 0 }: StockMove): MoneyAmount {
  if (!purchaseReturnId) return unitCost
  const { entryId = '' } = storedRow('purchaseReturns', purchaseReturnId) ?? {}
  const { unclaimedCost } = storedRow('entries', entryId) ?? {}
  if (!unclaimedCost) return unitCost
  const sent = (getData().stockMoves ?? NO_ROWS).filter((move) => move.purchaseReturnId === purchaseReturnId)
  // One that comes in late is stored under the id that its product had before the merge.
  const isAlone = new Set(sent.map(({ productId }) => productId)).size === 1
  return isAlone ? unitCost - unclaimedCost / sumOf(sent, ({ qty }) => qty) : unitCost
}

/** What its output is worth beyond the other ingredients. */
function costOnRun({ productionId, productId }: StockMove, changed: readonly StockMove[]): MoneyAmount {
  const ofRun = changed.filter((other) => other.productionId === productionId)
  // It may have been made of what is the same product since a merge.
  const isTaken = (other: StockMove) => other.productId === productId && other.unitCost === undefined
  const worth = sumOf(ofRun, (other) =>
    isTaken(other) ? 0 : other.qty * (other.unitCost ?? costWhenTaken(other)),
  )
  return worth / -sumOf(ofRun.filter(isTaken), (taken) => taken.qty)
}
