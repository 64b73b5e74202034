/** The packs of a product turn out to hold more than had been said, or fewer. What they brought and took has been as much all the time. */
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { nextMoveId } from '@/books/stock/acrossPhones'
import { moveByHand } from '@/books/stock/adjustments'
import { liveBatchesNow } from '@/books/stock/batches'
import { costCountsOfFirst } from '@/books/stock/settleCounts'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { cleanPacks, type PackSize } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import type { PurchaseItem, PurchaseReturnItem } from '@/core/purchases/purchase'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { batchesByProduct, movedByBatch } from '@/core/stock/batches'
import { growthOfBatches, type PacksTold, timesAsDear } from '@/core/stock/batchesResized'
import { firstAsTold } from '@/core/stock/costAnchor'
import { arrivedBy } from '@/core/stock/lateMoves'
import { movesRead } from '@/core/stock/movesRead'
import { type CorrectedMove, packsCorrected } from '@/core/stock/packsCorrected'
import { codesNow, lowNow, packsNowOf } from '@/core/stock/packsNow'
import { movesNow, productMovesNow } from '@/core/stock/recounts'
import { firstMoveId, moveIdAt, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { inTrueSizes } from '@/core/stock/trueSizes'
import { isoDay } from '@/core/values/days'
import { type Quantity, roundQty, type UnitName } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { exactStockOf } from '@/store/views/kept/products'
import { batchLines, batchMerge, batchPut } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { putEditedPacks } from './anotherUnit'
import { putPartsBack } from './partsBack'

/**
 * The outcome of a recount as the caller knows it: `growth` is signed, so it is negative when the
 * packs hold fewer pieces, and 0 when only the sizes change.
 */
type Told = {
  /** How many pieces more the shelf holds than the books had said. */
  readonly growth: Quantity
  /** The pack that whoever typed or counted it had counted, and no pieces. */
  readonly countedAs?: UnitName
  readonly note?: string
}

type Item = PurchaseItem | PurchaseReturnItem

/**
 * Pairs a collection with the field by which a stock move names its paper there, so that
 * `tellPapers` treats purchases and returns alike.
 */
const PAPERS = [
  ['purchases', 'purchaseId'],
  ['purchaseReturns', 'purchaseReturnId'],
] as const

/**
 * Works out the packs, their codes and the low-stock mark from the moves first. `putPartsBack` is
 * awaited before the rest, and then `putResized` puts packs, moves, batches and papers into a
 * single batch of writes.
 */
export async function resizePacks(stored: Product, typed: ProductInput['packs'], told: Told): Promise<void> {
  const packs = cleanPacks(typed, stored.unit)
  const { stockMoves } = getData()
  const packsNow = packsNowOf(stored, { packs }, productMovesNow(stored.id, stockMoves))
  const packCodes = codesNow(stored.packCodes, packsNow)
  const lowStockAt = lowNow(stored, packsNow, movesOfProduct(stored.id, stockMoves))
  const edited = { ...stored, packs, packCodes, lowStockAt }
  await putPartsBack(stored, packsNow)
  await together((writes) => putResized(writes, stored, edited, { ...told, packsNow }))
}

function putResized(
  writes: WriteBatch,
  stored: Product,
  edited: Product,
  { packsNow, growth, countedAs, note }: Told & Pick<PacksTold, 'packsNow'>,
): void {
  const { id: productId, mergedIds } = stored
  const { stockMoves } = getData()
  const { packs, packCodes, lowStockAt } = edited
  // This is false when the mark stays as it was, and spreading false adds no field, so the merge
  // then does not touch `lowStockAt`.
  const low = lowStockAt !== stored.lowStockAt && { lowStockAt }
  batchMerge(writes, 'catalog', productId, { packs, packCodes, ...low })
  putEditedPacks(writes, stored, edited, packsNow)
  const stock = exactStockOf(stored)
  const held = { ...edited, stock: roundQty(stock + growth) }
  if (!stored.trackStock) {
    // The packs are in the writes by now, so a growth of 0 may end here and they are stored all
    // the same. Without tracking, no move is made or corrected: only the batches and the stock
    // field follow.
    if (growth === 0) return
    const moves = productMovesNow(productId, stockMoves)
    growBatches(writes, { ...stored, stock }, held, { packsNow, moves })
    // Hands over the difference and not the sum that `held` has.
    batchMerge(writes, 'catalog', productId, { stock: addToStock(growth) })
    return
  }

  // A draft of today's move with the whole growth. Its unit cost is 0 because the pieces were paid
  // for with their packs, and finding them must not make the goods worth more. `packsCorrected`
  // decides below how much of it remains and how much goes into older moves.
  const whole = withoutAbsent({
    ...moveByHand({
      // Two phones that correct them unseen by each other write the same move, and it counts once.
      id: nextMoveId(`${productId}-packs`),
      productId,
      qty: growth,
      date: isoDay(),
      reason: 'adjust',
      note,
      packsNow,
    }),
    mergedIds,
    unitCost: 0,
    countedAnew: true as const,
    arrivedThen: arrivedBy(serverTime(), stockMoves),
  })
  const own = movesOfProduct(productId, stockMoves)
  // Tells the reading of the moves which of them lie in a closed period.
  const isFixed = ({ date }: StockMove) => isInClosedPeriod(date)
  const read = movesRead(whole, own, { stock, countedAs, isFixed, ...firstAsTold(stored, own) })
  const { move, others } = packsCorrected(whole, own, read)
  // What the stock comes to with the corrected moves but without the new one. With a stock of 10,
  // a growth of 2 and a new move of 0.5, `held` has 12 and `before` 11.5: the other 1.5 lies in
  // the corrections.
  const before = { ...stored, stock: roundQty(held.stock - move.qty) }
  const { first, ofFirst } = read
  const told = { packsNow, moves: movesNow(read.moves, read.moves), first, ofFirst }
  growBatches(writes, before, held, told, others)
  const removed = others.map(({ was }) => was)
  const written = others.map(({ now }) => now)
  // Papers get the corrected moves only. The new move belongs to no bill and is left out.
  tellPapers(writes, written)
  // The old form of a corrected move goes out as its new form comes in, so the two lists have to
  // come from the same pairs, or a move would count twice or not at all.
  postAmongOthers(writes, { removed, written: [move, ...written], edited, isLate: true })
  afterwards(writes, () => costCountsOfFirst([productId]))
}

/** Papers say what their moves do: by them it is known what is left of a bill, and what its next edit moves. */
function tellPapers(writes: WriteBatch, moves: readonly StockMove[]): void {
  for (const [name, paperId] of PAPERS) {
    for (const [id, own] of groupBy(moves, (move) => move[paperId])) {
      const items = storedRow(name, id)?.items.map((item: Item, at) => {
        // A line finds its move by its place on the paper, through the id made of the paper's id
        // and that place. The lines must therefore keep their order. A line without such a move,
        // or whose move names no pack, stays as it is.
        const move = own.find((each) => firstMoveId(each) === moveIdAt(id, at))
        return move?.pack ? asMoved(item, move.pack, Math.abs(move.qty)) : item
      })
      // The list is written whole, with the untouched lines in it. A paper that is not found is
      // passed over.
      if (items) batchLines(writes, name, id, { items })
    }
  }
}

/** As many pieces more, or fewer, have cost as much. */
function asMoved(item: Item, { unit, per }: PackSize, qty: Quantity): Item {
  // Ten boxes said to hold 12 are 120 pieces at 100 each. If a box holds 24, `qty` is 240 and
  // `times` is 2, so a piece costs 50, the line still comes to 12,000 and `packQty` is still 10.
  const times = qty / item.qty
  return {
    ...item,
    qty,
    packUnit: unit,
    packQty: roundQty(qty / per),
    unitCost: item.unitCost / times,
    ...('landedUnitCost' in item && { landedUnitCost: item.landedUnitCost / times }),
  }
}

/** `before` has what the moves tell once they are `corrected`: the batches follow these by themselves. */
function growBatches(
  writes: WriteBatch,
  before: Product,
  after: Product,
  { moves, ...read }: PacksTold,
  corrected: readonly CorrectedMove[] = NO_ROWS,
): void {
  const own = batchesByProduct(getData().batches).get(before.id) ?? NO_ROWS
  if (own.length === 0) return
  const held = new Map(liveBatchesNow(before.id).map(({ batch, left }) => [batch.id, left]))
  const step = movedByBatch(corrected.map(({ was, now }) => ({ ...now, qty: now.qty - was.qty })))
  // The live batches do not know of the corrections yet, so these are added here. A batch with 8
  // left, of which a move took 3 and not 4, has 9 left. A batch that is not live starts from 0.
  const lefts = own.map((batch) => ({ batch, left: (held.get(batch.id) ?? 0) + (step.get(batch.id) ?? 0) }))
  const told = inTrueSizes(moves)
  const growth = growthOfBatches(lefts, before, after, { ...read, moves: told })
  for (const batch of own) {
    const { id, opening = 0, told: counted, unitCost } = batch
    const more = growth.get(id) ?? 0
    if (more === 0) continue
    const ofBatch = told.filter((move) => move.batchId === id)
    // The opening and the later counts rise by the same amount: with 2 more, an opening of 10
    // becomes 12 and a count of 8 becomes 10. The cost per piece is scaled by the moves of this
    // batch alone, and a cost of 0 or none stays so.
    batchPut(writes, 'batches', {
      ...batch,
      opening: roundQty(opening + more),
      ...(counted && { told: counted.map(({ at, qty }) => ({ at, qty: roundQty(qty + more) })) }),
      ...(unitCost && { unitCost: unitCost * timesAsDear(ofBatch, read.packsNow) }),
    })
  }
}
