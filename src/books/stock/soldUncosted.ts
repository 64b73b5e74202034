/**
 * Goods that were sold before anybody knew their cost. The books hold them until their sale learns it. Once its day is closed, it never
 * will: then they are none of the goods with which their owner began, as where he types their cost only after the closing.
 */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { groupedBy, groupedByEach, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { lockedAmong } from '@/core/reports/costBackfill'
import { uncostedGoods } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anchorOf } from '@/core/stock/costAnchor'
import type { StockMove } from '@/core/stock/stockMove'
import { takenShort } from '@/core/stock/valuation'
import { addDays, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { costsApart, shelvesApart } from './costAt'
import { followedMoves, followedProduct, takenByMove } from './deletedGoods'

/** The sales, and what came back of them, by the products whose cost these lack. */
export const uncostedSales = groupedByEach(({ items }: InvoiceRecord) =>
  items.flatMap(uncostedGoods).flatMap(({ productId }) => productId ?? NO_ROWS),
)

const bookedByProduct = groupedBy(({ costSinceClosing, ofFirst, productId }: StockMove) =>
  costSinceClosing !== undefined && ofFirst ? productId : undefined,
)

/** What those were worth whose sale is closed, by the ids of their moves. Below 0 for what came back. */
export type WorthUncosted = ReadonlyMap<RecordId, MoneyAmount>

export function worthUncosted(productId: RecordId): WorthUncosted {
  const { invoices, settings } = getData()
  const documents = uncostedSales(invoices).get(productId) ?? NO_ROWS
  const locked = documents.filter(lockedAmong(invoices, settings?.booksClosedThrough))
  const product = locked.length > 0 && followedProduct(productId)
  if (!product) return new Map()
  const ids = new Set(locked.map(({ id }) => id))
  const moves = followedMoves(productId)
  // What had been sold before it came learns from its bill, or from a merge, and the books with it.
  const short = shelvesApart(anchorOf(product, moves), moves).map((own) => takenShort(own.shelf, own.moves))
  const isUncosted = (move: StockMove) =>
    ids.has(move.invoiceId ?? '') &&
    move.unitCost === undefined &&
    takenByMove(move).every((cost) => cost === 0)
  const costs = costsApart(getData())(product)
  const uncosted = moves.filter((move) => isUncosted(move) && !short.some((own) => own.has(move.id)))
  return new Map(uncosted.map(({ id, qty }) => [id, -qty * (costs.get(id) ?? 0)]))
}

/** They leave the books on the first open day. */
export function changedUncosted(productId: RecordId, uncosted: WorthUncosted): StockMove[] {
  const { stockMoves, settings } = getData()
  const product = followedProduct(productId)
  // Before they are there, no day seems to be closed.
  if (!product || !settings) return []
  const booked = bookedByProduct(stockMoves).get(productId) ?? NO_ROWS
  const worth = roundHalfUp(sumOf(uncosted.values(), (each) => each))
  const more = worth - sumOf(booked, ({ costSinceClosing = 0 }) => costSinceClosing)
  if (more === 0) return []
  const stored = booked.find(({ date }) => !isInClosedPeriod(date))
  const date = stored?.date ?? addDays(settings.booksClosedThrough ?? '', 1)
  const id = `${productId}-uncosted-${date}`
  const move = { id, productId, date, qty: 0, reason: 'adjust', note: product.name, ofFirst: true } as const
  const costSinceClosing = (stored?.costSinceClosing ?? 0) + more
  return [{ createdAt: isoTime(), ...move, ...stored, costSinceClosing }]
}
