/**
 * What the stock account has of a product is what its shelf is worth. All that changes a cost sees to that, each in its way: where
 * they have parted all the same, as by two phones that knew nothing of each other, the difference is a cost.
 */
import { together } from '@/books/frame/together'
import { worthInBooks } from '@/core/accounting/worthInBooks'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { groupedBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { salesInDishes } from '@/core/sales/ingredientCosts'
import { anchorOf } from '@/core/stock/costAnchor'
import { movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { isSameStock } from '@/core/stock/stocktake'
import { addDays, DAY_MS, type IsoTime, isoDay, isoTime, laterDay } from '@/core/values/days'
import { type MoneyAmount, quantise, SCALE } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { costedApart } from './unseenCosts'

/** Averages are rounded each time that goods come in. By that, a shelf takes years to part from the books this far. */
const ROUNDED_OFF: MoneyAmount = SCALE

/** A plain sale takes goods at their average, and leaves no difference. */
export const tellsCost = ({ unitCost, typedCost, purchaseId }: StockMove): boolean =>
  (unitCost ?? typedCost ?? purchaseId) !== undefined

const dayOf = (time: IsoTime) => time.slice(0, 10)

const costedByDay = groupedBy((move: StockMove) =>
  tellsCost(move) && move.createdAt ? dayOf(move.createdAt) : undefined,
)

const booked = groupedBy(({ untoldCost }: StockMove) => untoldCost !== undefined || undefined)

/**
 * The products whose worth may have parted from the books, by what phones did unseen by each other or what was typed since
 * yesterday, and those for which a difference was booked that may be gone.
 */
export function mayDiffer(): readonly Product[] {
  const { stockMoves } = getData()
  const byDay = costedByDay(stockMoves)
  const latest = [now() - DAY_MS, now()].flatMap((time) => byDay.get(dayOf(isoTime(time))) ?? NO_ROWS)
  const moves = [...latest, ...(booked(stockMoves).get(true) ?? NO_ROWS)]
  const ids = new Set([...costedApart().map(({ id }) => id), ...moves.map(({ productId }) => productId)])
  return [...ids].flatMap((id) => storedRow('catalog', id) ?? NO_ROWS)
}

type Judged = { readonly by: readonly unknown[]; readonly lacking: StockMove | undefined }

/** Years of papers are added up for it: only what has changed since is looked at again. */
const judged = new Map<RecordId, Judged>()

/** The move that makes up for the difference, unless it is right as it stands. Two phones that notice write the same. */
export function untoldCostOf(product: Product): StockMove | undefined {
  const { id } = product
  const { settings, stockMoves, invoices, purchases } = getData()
  const by = [
    settings?.booksClosedThrough,
    product,
    movesOfProduct(id, stockMoves),
    documentsOfProduct(id, invoices),
    salesInDishes(invoices).get(id),
    documentsOfProduct(id, purchases),
  ]
  const last = judged.get(id)
  if (last && by.every((each, at) => each === last.by[at])) return last.lacking
  const lacking = judge(product)
  judged.set(id, { by, lacking })
  return lacking
}

function judge(product: Product): StockMove | undefined {
  const { id: productId, name: note, trackStock, stock, costPrice } = product
  const { settings, ...books } = getData()
  const { booksClosedThrough = '', decimals = 3 } = settings ?? {}
  const moves = movesOfProduct(productId, books.stockMoves)
  const isWhole = isSameStock(anchorOf(product, moves).qty + sumOf(moves, ({ qty }) => qty), stock)
  // Goods that are missing have no cost until their bill is typed.
  const worth = trackStock && stock >= 0 && isWhole ? worthInBooks(product, books, decimals) : undefined
  if (worth === undefined) return undefined

  const open = moves.find(({ untoldCost, date }) => untoldCost !== undefined && date > booksClosedThrough)
  const known = open?.untoldCost ?? 0
  const cost = quantise(known + worth - stock * costPrice, decimals)
  const untoldCost = Math.abs(cost) < ROUNDED_OFF ? 0 : cost
  if (untoldCost === known || (untoldCost !== 0 && Math.abs(untoldCost - known) < ROUNDED_OFF))
    return undefined
  const id = [productId, 'untold', booksClosedThrough].filter(Boolean).join('-')
  const date = booksClosedThrough ? laterDay(isoDay(), addDays(booksClosedThrough, 1)) : isoDay()
  const move = { id, productId, date, createdAt: isoTime(), qty: 0, reason: 'adjust', note } as const
  return { ...move, ...open, untoldCost }
}

/** Call it once all else has followed that could. */
export async function putUntoldCosts(): Promise<void> {
  const changed = mayDiffer().flatMap((product) => untoldCostOf(product) ?? NO_ROWS)
  if (changed.length === 0) return
  await together((writes) => {
    for (const move of changed) {
      if (move.untoldCost) batchPut(writes, 'stockMoves', move)
      else batchDelete(writes, 'stockMoves', move.id)
    }
  })
}
