/**
 * Goods that were bought by their amount alone, with an expense or a supplier's bill: the books have their worth before
 * anybody types how many they are. The move that does may name its purchase, and adds only what that has not paid.
 */
import type { Books } from '@/core/books'
import type { Expense } from '@/core/expenses/expense'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { moveValue } from '@/core/projects/site/siteMaterials'
import { addTo, byId, groupedBy, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import { newestFirst, oldestFirst, type RecordId } from '@/core/records/record'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import { lostByRounding, type MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'

export type GoodsPurchase = Expense | PartyEntry

export type PurchaseBooks = Pick<Books, 'expenses' | 'entries' | 'stockMoves'>

type Nature = Pick<Expense, 'stockPurchase' | 'supplierId'> & Pick<PartyEntry, 'returnId'>

export const isBoughtByAmount = ({ stockPurchase, supplierId, returnId }: Nature) =>
  Boolean(stockPurchase && !supplierId && !returnId)

const boughtByAmount = groupedBy((record: GoodsPurchase) => isBoughtByAmount(record) || undefined)

const amountsByDay = summedBy(
  (record: GoodsPurchase) => (isBoughtByAmount(record) ? record.date : undefined),
  ({ amount }) => amount,
)

/** The moves that name a purchase. It has paid for the earliest first. */
export const movesByPurchaseNamed = groupedBy(({ boughtBy }: StockMove) => boughtBy, oldestFirst)

/**
 * A move that names no goods: it only tells what new products took for theirs, or were given, as their purchase was written,
 * changed, deleted or restored.
 */
export const isOfMoneyOnly = ({ qty, broughtIn }: StockMove) => qty === 0 && Boolean(broughtIn)

/** Nothing where it was deleted, or is no purchase of goods any longer. */
export function purchaseNamed(id: RecordId, { expenses, entries }: PurchaseBooks): GoodsPurchase | undefined {
  const record = byId(expenses).get(id) ?? byId(entries).get(id)
  return record && isBoughtByAmount(record) ? record : undefined
}

/** What a move says that the goods of its purchase are worth. */
export const typedWorth = (move: StockMove) => move.putRightBy ?? moveValue(move)

/**
 * How much of a move's worth was paid by the purchase that it names, and how much is a surplus beyond that. The rest was its
 * owner's: so it is with all of it once there is no such purchase. First goods carry no cost, and take nothing.
 */
export function moneyBehindGoods(
  move: StockMove,
  books: PurchaseBooks,
): { paid: MoneyAmount; surplus: MoneyAmount } {
  const purchase = move.boughtBy && purchaseNamed(move.boughtBy, books)
  if (!purchase) return { paid: 0, surplus: 0 }
  const earlier = movesByPurchaseNamed(books.stockMoves)
    .get(purchase.id)
    ?.filter((other) => oldestFirst(other, move) < 0)
  const before = sumOf(earlier, typedWorth)
  const after = before + typedWorth(move)
  // A quantity that is put right gives back first what the purchase had not paid.
  const paidUpTo = (worth: MoneyAmount) => clamp(worth, 0, purchase.amount)
  const beyond = (worth: MoneyAmount) => Math.max(0, worth - purchase.amount)
  return { paid: paidUpTo(after) - paidUpTo(before), surplus: beyond(after) - beyond(before) }
}

/** What a purchase has paid for goods whose quantity nobody has typed yet. */
export function leftOf({ id, amount }: GoodsPurchase, { stockMoves }: PurchaseBooks): MoneyAmount {
  const typed = sumOf(movesByPurchaseNamed(stockMoves).get(id), typedWorth)
  return amount - clamp(typed, 0, amount)
}

/** Whether goods are worth just what was paid for them, but for what the rounded cost of one loses. */
export const isWorthPaid = (
  worth: MoneyAmount,
  paid: MoneyAmount,
  moves: readonly Pick<StockMove, 'qty'>[],
): boolean => Math.abs(worth - paid) <= sumOf(moves, ({ qty }) => lostByRounding(qty))

/**
 * Whether a purchase has paid for just what its goods are worth, so that it tells what these have cost, and no average does. Another
 * cost is a new price.
 */
export function isCostPaid({ boughtBy = '' }: Pick<StockMove, 'boughtBy'>, books: PurchaseBooks): boolean {
  const purchase = purchaseNamed(boughtBy, books)
  if (!purchase) return false
  const named = movesByPurchaseNamed(books.stockMoves).get(boughtBy) ?? NO_ROWS
  return isWorthPaid(sumOf(named, typedWorth), purchase.amount, named)
}

/** The days on which the goods of a purchase were typed in: what it has paid counts there, too. */
export function daysOfGoods(purchaseId: RecordId, stockMoves: Rows<StockMove>): IsoDay[] {
  return (movesByPurchaseNamed(stockMoves).get(purchaseId) ?? NO_ROWS).map(({ date }) => date)
}

/** What is left of them all, by day. One that paid for goods of an earlier day was there by then. */
export function goodsBought(books: PurchaseBooks): Map<IsoDay, MoneyAmount> {
  const bought = new Map(amountsByDay(books.expenses))
  for (const [day, amount] of amountsByDay(books.entries)) addTo(bought, day, amount)
  for (const [id, [first]] of movesByPurchaseNamed(books.stockMoves)) {
    const purchase = purchaseNamed(id, books)
    if (!purchase) continue
    const { date, amount } = purchase
    addTo(bought, date, -amount)
    addTo(bought, first && first.date < date ? first.date : date, leftOf(purchase, books))
  }
  return bought
}

export const OFFERED_DAYS = 30
/** The latest come first. */
export function purchasesSince(day: IsoDay, { expenses, entries }: PurchaseBooks): GoodsPurchase[] {
  return [expenses, entries]
    .flatMap((records) => boughtByAmount(records).get(true) ?? NO_ROWS)
    .filter(({ date }) => date >= day)
    .sort(newestFirst)
}

/** Whatever is fewer after that has been lost rather than mistyped, unless far fewer are there. */
export const PUT_RIGHT_WITHIN_DAYS = 7
