/** Goods that were bought under one name and sold under another, where somebody has counted both. */
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { movesInOrder, takenByMove } from '@/books/stock/deletedGoods'
import { PUT_RIGHT_WITHIN_DAYS } from '@/core/accounting/boughtByAmount'
import type { Product } from '@/core/catalogue/product'
import { costedAlike } from '@/core/stock/merge/moduleReferences'
import { movesNow } from '@/core/stock/recounts'
import { isLookAtShelf, type StockMove } from '@/core/stock/stockMove'
import { daysBetween } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'

/**
 * They were missed under the first, and found under the second as if they had come with it. Once both are one, they were neither lost
 * nor the owner's own, and the merge takes them back from both.
 */
export function countedApart(
  [keep, drop]: readonly Product[],
  when: Pick<StockMove, 'date' | 'createdAt'>,
): StockMove | undefined {
  if (!keep || !drop || !costedAlike(keep, drop)) return undefined
  const worth = worthOfBoth(keep, drop) + worthOfBoth(drop, keep)
  const place = { ...when, id: `${drop.id}-told-${keep.id}-counted`, productId: keep.id, qty: 0 }
  const told = { broughtIn: 0, leftUncosted: -worth, note: 'جُردت باسمين قبل الدمج' }
  return worth > 0 ? { ...place, ...told, reason: 'adjust' } : undefined
}

function worthOfBoth(bought: Product, sold: Product): MoneyAmount {
  const isOfFirst = ({ broughtIn, ofFirst }: StockMove) => broughtIn !== undefined || ofFirst === true
  const differences = movesOf(bought).filter(
    (move) => isLookAtShelf(move) && move.unitCost && !isOfFirst(move),
  )
  // What is found at a known cost makes up for the loss by itself.
  const finds = movesOf(sold).filter((move) => isLookAtShelf(move) && (!move.unitCost || isOfFirst(move)))
  // A closed sale never learns its cost: the loss stands for it.
  const uncosted = movesOf(sold).filter(
    (move) => move.invoiceId && isInClosedPeriod(move.date) && !takenByMove(move).some(Boolean),
  )
  const missed = near(differences, finds)
  const lost = -quantityOf(missed)
  const qty = Math.min(lost, quantityOf(near(finds, differences)), quantityOf([...finds, ...uncosted]))
  const cost = -sumOf(missed, (move) => move.qty * (move.unitCost ?? 0)) / lost
  return qty > 0 ? roundHalfUp(qty * Math.min(cost, sold.costPrice || cost)) : 0
}

const movesOf = ({ id }: Product) => movesNow(movesInOrder(id), movesInOrder(id))

const quantityOf = (moves: readonly StockMove[]) => sumOf(moves, ({ qty }) => qty)

const near = (moves: readonly StockMove[], others: readonly StockMove[]) =>
  moves.filter(({ date }) =>
    others.some((other) => Math.abs(daysBetween(date, other.date)) <= PUT_RIGHT_WITHIN_DAYS),
  )
