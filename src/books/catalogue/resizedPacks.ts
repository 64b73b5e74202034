/** The packs of a product turn out to hold more than had been said, or fewer. What they brought and took has been as much all the time. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { nextMoveId } from '@/books/stock/acrossPhones'
import { moveByHand } from '@/books/stock/adjustments'
import { liveBatchesNow } from '@/books/stock/batches'
import { postAmongOthers } from '@/books/stock/soldCosts'
import { cleanPacks, packOfCode } from '@/core/catalogue/packs'
import type { Product } from '@/core/catalogue/product'
import type { ProductInput } from '@/core/catalogue/productInput'
import { NO_ROWS } from '@/core/records/lists'
import { withoutAbsent } from '@/core/records/record'
import { batchesByProduct, type StockBatch } from '@/core/stock/batches'
import { growthOfBatches, type PacksTold } from '@/core/stock/batchesResized'
import { emptying } from '@/core/stock/emptied'
import { arrivedBy } from '@/core/stock/lateMoves'
import { type Corrected, packsCorrected } from '@/core/stock/packsCorrected'
import { codesNow, packsNowOf, timesAsDear } from '@/core/stock/packsNow'
import { productMovesNow } from '@/core/stock/recounts'
import { movesOfProduct } from '@/core/stock/stockMove'
import { inTrueSizes } from '@/core/stock/trueSizes'
import { isoDay } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty, type UnitName } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData } from '@/store/state/snapshot'
import { serverTime } from '@/store/sync/serverClock'
import { exactStockOf } from '@/store/views/kept/products'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { putEditedPacks } from './anotherUnit'

type Told = {
  /** How many pieces more the shelf holds than the books had said. */
  readonly growth: Quantity
  /** The pack that whoever typed or counted it had counted, and no pieces. */
  readonly countedAs?: UnitName
  readonly note?: string
}

/**
 * Puts everything into the writes of the caller and awaits nothing, so the packs, the moves and
 * the batches go out with whatever else the caller has put there.
 */
export function resizePacks(
  writes: WriteBatch,
  stored: Product,
  { packs: typed }: ProductInput,
  { growth, countedAs, note }: Told,
): void {
  const { id: productId, mergedIds, unit } = stored
  const { stockMoves, settings } = getData()
  const packs = cleanPacks(typed, unit)
  // Read once, for the packs as they are now and for the moves in true sizes below, so that both
  // speak of the same moves.
  const moved = productMovesNow(productId, stockMoves)
  const packsNow = packsNowOf(stored, { packs }, moved)
  const edited = { ...stored, packs, packCodes: codesNow(stored.packCodes, packsNow) }
  batchMerge(writes, 'catalog', productId, { packs, packCodes: edited.packCodes })
  putEditedPacks(writes, stored, edited, packsNow)
  if (!stored.trackStock) {
    // Goods that are not tracked get no move and no corrected batches. A growth of 0 leaves the
    // stock field alone.
    if (growth !== 0) batchMerge(writes, 'catalog', productId, { stock: addToStock(growth) })
    return
  }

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
  const stock = exactStockOf(stored)
  const closedThrough = settings?.booksClosedThrough
  const told = { packsNow, moves: inTrueSizes(moved), closedThrough }
  // Without a counted pack, or when none is found for it, both sizes are 1. A pack without a
  // former size takes `per` for it. Either way they are equal and `asPacks` stays undefined. A
  // pack that holds 24 and was said to hold 12 gives `times` 2.
  const { per = 1, was = per } = (countedAs && packOfCode(packsNow, { unit: countedAs })) || {}
  // Splits the growth between today's move and older ones: `looks` has the older moves as they
  // were and as they are now. It is told which moves are in a closed period and which ones
  // `emptying` finds to have emptied the shelf.
  const { move, looks } = packsCorrected(whole, growth, own, {
    isFixed: ({ date }) => isInClosedPeriod(date),
    emptied: new Set(emptying(stock, told.moves, closedThrough).map(({ id }) => id)),
    asPacks: per === was ? undefined : { stock, times: per / was },
  })
  const after = { ...edited, stock: roundQty(stock + growth) }
  // The batches are compared from the exact stock to the stock with all the growth. What the
  // corrected moves took or brought is settled for each batch in `batchesGrown`.
  for (const batch of batchesGrown({ ...stored, stock }, after, told, looks))
    batchPut(writes, 'batches', batch)
  const removed = looks.map(({ was }) => was)
  // Today's move is written beside the new forms, while `removed` has only the old forms, as
  // nothing stood in its place before.
  const written = [move, ...looks.map(({ now }) => now)]
  postAmongOthers(writes, { removed, written, edited, isLate: true })
}

/**
 * Gives back only the batches that change, and writes nothing itself. Its growth has two sources:
 * the rise of the stock, shared out by `growthOfBatches`, and what the corrected moves took from a
 * batch beyond what they had said.
 */
function batchesGrown(
  before: Product,
  after: Product,
  told: PacksTold,
  looks: Corrected['looks'],
): readonly StockBatch[] {
  const own = batchesByProduct(getData().batches).get(before.id) ?? NO_ROWS
  const held = new Map(liveBatchesNow(before.id).map(({ batch, left }) => [batch.id, left]))
  const batches = own.map((batch) => ({ batch, left: held.get(batch.id) ?? 0 }))
  // With the stock unchanged there is nothing to share out, and a batch can still change through
  // its corrected moves.
  const growth = before.stock === after.stock ? undefined : growthOfBatches(batches, before, after, told)
  return own.flatMap((batch): StockBatch | readonly StockBatch[] => {
    const { id, opening = 0, told: counted, unitCost } = batch
    // What was thrown away beyond what had been said was in it, too.
    const gone = sumOf(looks, ({ was, now }) => (was.batchId === id ? was.qty - now.qty : 0))
    // A write-off of 3 pieces that turns out to be 6 has `was` -3 and `now` -6, so `gone` is 3.
    // With 2 more still on the shelf, `more` is 5, and an opening of 20 becomes 25.
    const more = roundQty((growth?.get(id) ?? 0) + gone)
    // The empty list vanishes in `flatMap`, so a batch that stays the same is not written.
    if (more === 0) return NO_ROWS
    const ofBatch = told.moves.filter((move) => move.batchId === id)
    // The later counts move with the opening, by the same `more`. The unit cost is scaled from the
    // moves of this batch, and only where there is one other than 0.
    return {
      ...batch,
      opening: roundQty(opening + more),
      ...(counted && { told: counted.map(({ at, qty }) => ({ at, qty: roundQty(qty + more) })) }),
      ...(unitCost && { unitCost: unitCost * timesAsDear({ stock: 0 }, told.packsNow, ofBatch) }),
    }
  })
}
