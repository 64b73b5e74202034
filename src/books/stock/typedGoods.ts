/** Goods that were typed in before the expense or the bill that has paid for them is written, and that name it then. */
import { takeBackGiven, takeUnnamed } from '@/books/frame/boughtGoods'
import { unnamedIn } from '@/books/frame/worthOfGoods'
import {
  type GoodsPurchase,
  isBoughtByAmount,
  isWorthPaid,
  movesByPurchaseNamed,
  purchaseNamed,
  typedWorth,
} from '@/core/accounting/boughtByAmount'
import { mayCostAsPaid, type TypedGoods, typedGoods } from '@/core/accounting/typedGoods'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import { isoDay, laterDay } from '@/core/values/days'
import { type MoneyAmount, roundUnitCost } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'
import { mistypedFor, retype, takeCostBack } from './mistypedRaise'

export type GoodsPaid = {
  /** All `typedGoods` that it has bought, by their moves. Absent, it stays with those that name it. */
  readonly goodsIds?: readonly RecordId[]
  /** It has paid for nothing else, so that they cost what it did. */
  readonly isAllTheirs?: boolean
  /** What they had cost until that was said in an edit which is undone. */
  readonly costsBefore?: GoodsCosts
}

/** By their moves. */
type GoodsCosts = ReadonlyMap<RecordId, MoneyAmount | undefined>

/**
 * An expense or a bill for goods is written, and has paid for these, which were typed in before it, and for no others that
 * name it. Without an answer, and where goods have been named by another phone, all stays as it is.
 */
export function nameTypedGoods(
  writes: WriteBatch,
  purchase: GoodsPurchase,
  { goodsIds, isAllTheirs, costsBefore }: GoodsPaid,
): void {
  if (!(goodsIds || isAllTheirs) || !isBoughtByAmount(purchase)) return
  const { settings, ...books } = getData()
  // What an old one has let go, it may take back.
  const [day = ''] = [isoDay(), purchase.date].sort()
  const offered = typedGoods(purchase, books, settings ?? {}, day)
  const isTheirs = ({ move, isNamed }: TypedGoods) => goodsIds?.includes(move.id) ?? isNamed
  const theirs = offered.filter(isTheirs)
  const costs = isAllTheirs && mayCostAsPaid(theirs) ? costsPaid(theirs, purchase.amount) : costsBefore
  const chosen = offered.filter((goods) => costs?.has(goods.move.id) || goods.isNamed !== isTheirs(goods))
  const changed = costs
    ? atCosts(writes, chosen, costs, purchase.id)
    : withoutNewPrices(writes, chosen, purchase.amount)
  if (changed.length === 0) return
  // The store does not show a new one yet.
  const isNew = !purchaseNamed(purchase.id, books) && !storedRow('expenses', purchase.id)
  if (isNew) unnamedIn(writes).left += purchase.amount
  const paidUpTo = (worth: MoneyAmount) => clamp(worth, 0, purchase.amount)
  const worthOf = (goods?: TypedGoods) => sumOf(goods && movesOfGoods(goods), typedWorth)
  let typed = sumOf(movesByPurchaseNamed(books.stockMoves).get(purchase.id), typedWorth)
  for (const [at, goods] of changed.entries()) {
    const { move, corrections, product, isNamed } = goods
    const before = typed
    const boughtBy = isTheirs(goods) ? purchase.id : undefined
    typed += (boughtBy ? worthOf(goods) : 0) - (isNamed ? worthOf(chosen[at]) : 0)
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

const movesOfGoods = ({ move, corrections }: TypedGoods) => [move, ...corrections]

export const costsOfGoods = (goods: readonly TypedGoods[]): GoodsCosts =>
  new Map(goods.flatMap(movesOfGoods).map(({ id, unitCost }) => [id, unitCost]))

/** What was paid, shared out by what they had been said to cost. */
function costsPaid(goods: readonly TypedGoods[], paid: MoneyAmount): GoodsCosts {
  const moves = goods.flatMap(movesOfGoods)
  // Their worth is rounded, which shows in the cost of a few that are cheap.
  const times = paid / sumOf(moves, ({ qty, unitCost = 0 }) => qty * unitCost)
  const costOf = ({ qty, unitCost = 0 }: StockMove) => roundUnitCost(unitCost * times, Math.abs(qty))
  return new Map(moves.map((move) => [move.id, costOf(move)]))
}

function atCosts(
  writes: WriteBatch,
  chosen: readonly TypedGoods[],
  costs: GoodsCosts,
  paidBy: RecordId,
): readonly TypedGoods[] {
  const atCost = (move: StockMove): StockMove => {
    const unitCost = costs.get(move.id) ?? move.unitCost
    return unitCost === move.unitCost ? move : { ...move, unitCost }
  }
  const changed = chosen.flatMap(movesOfGoods).filter((move) => atCost(move) !== move)
  for (const ofProduct of groupBy(changed, ({ productId }) => productId).values())
    retype(writes, ofProduct.map(atCost), NO_ROWS, paidBy)
  return chosen.map((goods) => ({
    ...goods,
    move: atCost(goods.move),
    corrections: goods.corrections.map(atCost),
  }))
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
  if (putRight.size === 0 || !isWorthPaid(typed, paid, lots)) return chosen
  for (const cost of putRight) takeCostBack(writes, cost)
  return chosen.map((goods) =>
    goods.isNamed
      ? goods
      : { ...goods, move: asTyped(goods.move), corrections: goods.corrections.map(asTyped) },
  )
}
