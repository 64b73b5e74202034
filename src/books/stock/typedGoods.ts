/** Goods that were typed in before the expense or the bill that has paid for them is written, and that name it then. */
import { takeBackGiven, takeUnnamed } from '@/books/frame/boughtGoods'
import { unnamedIn } from '@/books/frame/worthOfGoods'
import {
  type GoodsPurchase,
  isBoughtByAmount,
  movesByPurchaseNamed,
  purchaseNamed,
  typedWorth,
} from '@/core/accounting/boughtByAmount'
import { mayCostAsPaid, type TypedGoods, typedGoods } from '@/core/accounting/typedGoods'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { groupBy } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { isoDay, laterDay } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { mistypedFor, retype, takeCostBack } from './mistypedRaise'

/**
 * An expense or a bill for goods is written, and has paid for these, which were typed in before it, and for no others that
 * name it. Without an answer, and where goods have been named by another phone, all stays as it is. `isAllTheirs` says that it
 * has paid for nothing else, so that they cost what it did.
 */
export function nameTypedGoods(
  writes: WriteBatch,
  purchase: GoodsPurchase,
  goodsIds: readonly RecordId[] | undefined,
  isAllTheirs = false,
): void {
  if (!goodsIds || !isBoughtByAmount(purchase)) return
  const { settings, ...books } = getData()
  // What an old one has let go, it may take back.
  const [day = ''] = [isoDay(), purchase.date].sort()
  const chosen = typedGoods(purchase, books, settings ?? {}, day).filter(
    ({ move, isNamed }) => isNamed !== goodsIds.includes(move.id),
  )
  const changed =
    isAllTheirs && mayCostAsPaid(chosen)
      ? atCostPaid(writes, chosen, purchase.amount)
      : withoutNewPrices(writes, chosen, purchase.amount)
  if (changed.length === 0) return
  // The store does not show a new one yet.
  const isNew = !purchaseNamed(purchase.id, books) && !storedRow('expenses', purchase.id)
  if (isNew) unnamedIn(writes).left += purchase.amount
  const paidUpTo = (worth: MoneyAmount) => clamp(worth, 0, purchase.amount)
  let typed = sumOf(movesByPurchaseNamed(books.stockMoves).get(purchase.id), (move) => typedWorth(move))
  for (const { move, corrections, product, isNamed } of changed) {
    const before = typed
    const boughtBy = isNamed ? undefined : purchase.id
    typed += (isNamed ? -1 : 1) * sumOf([move, ...corrections], (each) => typedWorth(each))
    takeUnnamed(writes, product, { boughtBy: purchase.id }, paidUpTo(typed) - paidUpTo(before))
    for (const { id } of corrections) batchMerge(writes, 'stockMoves', id, { boughtBy })
    if (isNamed || move.broughtIn === undefined) batchMerge(writes, 'stockMoves', move.id, { boughtBy })
    else {
      // Beside opening goods that are written down they were their owner's until they were paid for: older days stay as they were.
      const date = tellsOfGoods(settings?.opening) ? laterDay(move.date, purchase.date) : move.date
      batchPut(writes, 'stockMoves', { ...move, date, boughtBy })
    }
  }
  const cameAlong = changed.filter(({ move }) => move.broughtIn !== undefined)
  const naming = new Set(cameAlong.map(({ product }) => product.id))
  if (isNew) takeBackGiven(writes, purchase.amount - paidUpTo(typed), (id) => naming.has(id))
}

/** What was paid, shared out by what they had been said to cost. */
function atCostPaid(
  writes: WriteBatch,
  chosen: readonly TypedGoods[],
  paid: MoneyAmount,
): readonly TypedGoods[] {
  const times = paid / sumOf(chosen, ({ worth }) => worth)
  const atCost = (move: StockMove): StockMove => ({
    ...move,
    unitCost: move.unitCost && roundUnitCost(move.unitCost * times, Math.abs(move.qty)),
  })
  const costed = chosen.map((goods) => ({
    ...goods,
    move: atCost(goods.move),
    corrections: goods.corrections.map(atCost),
  }))
  for (const ofProduct of groupBy(costed, ({ product }) => product.id).values()) {
    retype(
      writes,
      ofProduct.flatMap(({ move, corrections }) => [move, ...corrections]),
    )
  }
  return costed
}

/**
 * A cost that was changed on the day on which its goods were typed had been mistyped. But where their purchase has paid for
 * just what was typed first, it is a new price.
 */
function withoutNewPrices(
  writes: WriteBatch,
  chosen: readonly TypedGoods[],
  paid: MoneyAmount,
): readonly TypedGoods[] {
  const asTyped = (move: StockMove): StockMove => {
    const mistyped = mistypedFor(move)
    return mistyped ? { ...move, unitCost: mistyped.cost } : move
  }
  const lots = chosen.flatMap(({ move, corrections, isNamed }) => (isNamed ? [] : [move, ...corrections]))
  const putRight = new Set(lots.flatMap((move) => mistypedFor(move)?.typed ?? []))
  const typed = sumOf(lots, (move) => typedWorth(asTyped(move)))
  if (putRight.size === 0 || Math.abs(typed - paid) > lots.length) return chosen
  for (const cost of putRight) takeCostBack(writes, cost)
  return chosen.map((goods) =>
    goods.isNamed
      ? goods
      : { ...goods, move: asTyped(goods.move), corrections: goods.corrections.map(asTyped) },
  )
}
