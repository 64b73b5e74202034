/** Stock corrected by hand: an adjustment, a count, and the repair of a figure that has drifted from its moves. */

import { haveArrived, refuseUntilMovesArrive } from '@/books/frame/arrival'
import { assertPeriodOpen } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { PUT_RIGHT_WITHIN_DAYS } from '@/core/accounting/boughtByAmount'
import { goodsUnfollowed } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { countOfTyped } from '@/core/stock/foundGoods'
import { countMoment, shelfCount } from '@/core/stock/lateMoves'
import {
  type CountedPack,
  type CountMoment,
  movesOfProduct,
  type StockMove,
  writtenAt,
} from '@/core/stock/stockMove'
import { correctedByCounts, isSameStock } from '@/core/stock/stocktake'
import { DAY_MS, type IsoDay, isoDay, isoTime } from '@/core/values/days'
import { LedgerRefusal, refuseIf } from '@/core/values/refusal'
import { quantityLimitProblem } from '@/core/values/typedLimits'
import type { Quantity } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { inContact } from '@/store/sync/progress'
import { serverTime } from '@/store/sync/serverClock'
import { exactStockOf, productNow } from '@/store/views/kept/products'
import { batchMerge, batchPut, changesIn } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { pendingWrites } from '@/store/writes/journal'
import { requireUid } from '@/store/writes/paths'
import { signed } from './acrossPhones'
import { lastMovedOn } from './deletedGoods'
import { asFirstGoods } from './firstGoods'
import { asTheyCame } from './mergedGoods'
import { postMoves, type StockChange } from './postMoves'
import { isCountSaved } from './settleCounts'
import { areShort, postAmongOthers } from './soldCosts'
import { costShelvesByRecipe } from './typedCost'

/** No move is older. */
const UNKNOWN_MOMENT: CountMoment = { at: isoTime(0), seen: {} }

/** For a shelf that is counted now. */
export const momentNow = (moves: Rows<StockMove>) => countMoment(moves, !inContact(), serverTime())

export type CountLine = {
  readonly productId: RecordId
  readonly counted: Quantity
  /** The packs among these, where he has typed them as such. All else he had counted piece by piece. */
  readonly packs?: readonly CountedPack[]
  /**
   * The stock that the books showed when the shelf was counted, less what counts had corrected until then. What has
   * moved since still counts; the correction of another who has counted the same shelf is not made twice.
   */
  readonly goodsThen?: Quantity
  /** When that was, if it is known. Otherwise no move passes for an older one. */
  readonly moment?: CountMoment
  /** Made with the count, so that saving it again moves nothing more. */
  readonly id?: RecordId
}

export type StockRepair = {
  readonly productId: RecordId
  readonly name: string
  readonly from: Quantity
  readonly to: Quantity
}

/**
 * A move made by hand is valued at the product's cost of the moment, and leaves that cost as it is. Where none is known
 * yet it carries none: a zero would enter the average for good, and lower the cost that is typed later.
 */
export function moveByHand({
  id = newId(),
  productId,
  date,
  unitCost = storedRow('catalog', productId)?.costPrice,
  ...fields
}: Omit<StockMove, 'id' | 'createdAt'> & { readonly id?: RecordId }): StockMove {
  const movedOn = lastMovedOn({ productId, date })
  return withoutAbsent({
    ...asTheyCame(fields),
    id,
    productId,
    date,
    movedOn: movedOn === date ? undefined : movedOn,
    createdAt: isoTime(),
    unitCost: unitCost || undefined,
  })
}

/** `qty` is the change: above zero into stock, below zero out of it. The form may give the id, to do it once. */
export function adjustStock(productId: RecordId, qty: Quantity, note?: string, id?: RecordId): Promise<void> {
  return inTurn(async () => {
    if (!qty || (id && storedRow('stockMoves', id))) return
    requireUid()
    refuseIf(quantityLimitProblem(qty))
    const date = isoDay()
    await assertPeriodOpen(date)
    const move = moveByHand({ id, productId, qty, date, reason: 'adjust', note })
    await together((writes) => postFound(writes, { written: [asFirstGoods(writes, move)] }))
  })
}

/** What is found on an overdrawn shelf had been there all along: what was sold too much has the cost of that. */
export function postFound(
  writes: WriteBatch,
  change: Required<Pick<StockChange, 'written'>> & Pick<StockChange, 'edited'>,
): void {
  const isAmongOthers = ({ date, movedOn, qty, productId }: StockMove) =>
    (movedOn !== undefined && movedOn <= date) || (qty > 0 && areShort([{ productId }]))
  if (change.written.some(isAmongOthers)) postAmongOthers(writes, change)
  else postMoves(writes, change)
}

/** For a quantity that is typed over that of the books, once its move is in the batch. */
export function putCountBeside(writes: WriteBatch, product: Product, moveId: RecordId): void {
  // Beside half of the earlier counts it would correct the shelf by the others.
  if (!haveArrived('stockMoves')) return
  const move = changesIn(writes, 'stockMoves').get(moveId)?.after
  if (!move) return
  const count = countOfTyped(product, move, !inContact(), getData().stockMoves)
  batchPut(writes, 'stockMoves', signed(count, NO_ROWS))
}

/**
 * Whether a paper of these days may yet be put right. The books may agree with a shelf only because a slip is as large as what was stolen:
 * such a count is kept, though it moves nothing.
 */
function mayAgreeByChance(productId: RecordId): boolean {
  const since = isoTime(Date.now() - PUT_RIGHT_WITHIN_DAYS * DAY_MS)
  return movesOfProduct(productId, getData().stockMoves).some(
    (move) => move.reason !== 'count' && writtenAt(move) > since,
  )
}

/** Gives the number of products whose stock had to move. */
export function saveCount(
  lines: readonly CountLine[],
  date: IsoDay = isoDay(),
  note?: string,
): Promise<number> {
  return inTurn(async () => {
    requireUid()
    for (const { counted } of lines) refuseIf(quantityLimitProblem(counted))
    await assertPeriodOpen(date)
    await costShelvesByRecipe(lines.flatMap(({ productId, counted }) => (counted > 0 ? productId : NO_ROWS)))
    const { stockMoves } = getData()
    const written = lines.flatMap(
      ({
        id,
        productId,
        counted,
        packs,
        goodsThen,
        moment = goodsThen === undefined ? momentNow(stockMoves) : UNKNOWN_MOMENT,
      }) => {
        const product = productNow(productId)
        if (!product?.trackStock || (id && isCountSaved(id, movesOfProduct(productId, stockMoves)))) return []
        const goods = goodsThen ?? exactStockOf(product) - correctedByCounts(productId, stockMoves)
        const count = shelfCount(product, { counted, goods, moment }, stockMoves)
        const { found: qty } = count
        // The books may have goods yet that came and went while nobody followed them.
        const mayLeaveBooks = qty === 0 && haveArrived('invoices', 'purchases')
        const isFoundSame = (mayLeaveBooks && Boolean(goodsUnfollowed(productId, getData()))) || undefined
        if (qty === 0 && !isFoundSame && !mayAgreeByChance(productId)) return []
        const told = packs ? { ...count, counted: packs } : count
        const unitCost = qty === 0 && !isFoundSame ? 0 : undefined
        return moveByHand({
          id,
          productId,
          qty,
          date,
          reason: 'count',
          note,
          unitCost,
          shelfCount: told,
          isFoundSame,
        })
      },
    )
    if (written.length > 0) {
      await together((writes) =>
        postFound(writes, { written: written.map((move) => asFirstGoods(writes, move)) }),
      )
    }
    return written.filter(({ qty }) => qty !== 0).length
  })
}

/** Sets the stock of these products, or of all, to what their anchors and moves give. */
export function repairStockFromMoves(productIds?: readonly RecordId[]): Promise<StockRepair[]> {
  return inTurn(async () => {
    requireUid()
    refuseUntilMovesArrive()
    if (pendingWrites() > 0) throw new LedgerRefusal('بقيت تغييرات لم تصل بعد. أصلح المخزون بعد وصولها.')
    const { catalog = NO_ROWS } = getData()
    const listed = productIds && new Set(productIds)
    const repairs = catalog.flatMap(({ id: productId, name, stock: from }): StockRepair[] => {
      const to = productNow(productId)?.stock ?? from
      const isWanted = !listed || listed.has(productId)
      return isWanted && !isSameStock(to, from) ? [{ productId, name, from, to }] : []
    })
    // By the difference, so that what another phone sells meanwhile still counts.
    await together((writes) => {
      for (const { productId, from, to } of repairs) {
        batchMerge(writes, 'catalog', productId, { stock: addToStock(to - from) })
      }
    })
    return repairs
  })
}
