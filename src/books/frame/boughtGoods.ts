/**
 * Goods that were bought by their amount alone, with an expense or a supplier's bill. New products take that money for
 * theirs, and goods that are typed in later may name their purchase: both follow it when it changes, goes or comes back.
 */
import {
  type GoodsPurchase,
  isBoughtByAmount,
  isOfMoneyOnly,
  leftOf,
  movesByPurchaseNamed,
  purchaseNamed,
} from '@/core/accounting/boughtByAmount'
import { goodsAtStart } from '@/core/accounting/firstGoods'
import type { Product } from '@/core/catalogue/product'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { addTo, byId, NO_ROWS, perRecord } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { moveIdAt, type StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { DAY_MS, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, sumOf } from '@/core/values/numbers'
import type { WriteBatch } from '@/platform/database/types'
import { now } from '@/platform/device/clock'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge } from '@/store/writes/batch'
import { haveArrived } from './arrival'
import { isInClosedPeriod } from './periodLock'
import { enterWorth, revalue, unnamedIn } from './worthOfGoods'

/**
 * Goods name their purchase, which pays this much of them. What new products had taken for theirs until then was the
 * owner's, and is theirs again where a mistyped quantity or cost is put right.
 */
export function takeUnnamed(
  writes: WriteBatch,
  product: Product,
  { boughtBy = '' }: Pick<StockMove, 'boughtBy'>,
  paid: MoneyAmount,
  id = newId(),
): void {
  if (paid > 0) {
    revalue(writes, product, { broughtIn: paid, boughtBy }, id)
    return
  }
  const named = movesByPurchaseNamed(getData().stockMoves).get(boughtBy)
  const unnamed = unnamedIn(writes)
  const given = sumOf(named?.filter(isOfMoneyOnly), ({ broughtIn = 0 }) => broughtIn)
  const back = Math.min(given - (unnamed.takenBack.get(boughtBy) ?? 0), -paid)
  unnamed.left -= paid + back
  addTo(unnamed.takenBack, boughtBy, back)
  enterWorth(writes, product, { broughtIn: -back, boughtBy }, id)
}

/**
 * A purchase of goods gets another amount, is deleted or restored, or turns out to be for something else. New products may
 * have taken what it paid for theirs: what it pays no longer was their owner's, until it pays that again.
 */
export function followPurchase(
  writes: WriteBatch,
  { before, after }: { readonly before?: GoodsPurchase; readonly after?: GoodsPurchase },
): void {
  const books = getData()
  const paidBy = (purchase?: GoodsPurchase) =>
    purchase && isBoughtByAmount(purchase) ? leftOf(purchase, books) : 0
  const lost = paidBy(before) - paidBy(after)
  if (lost === 0 || !haveArrived('catalog', 'stockMoves')) return
  const { id = '' } = before ?? after ?? {}
  // What one product was given is not taken from another.
  const entered = movesByPurchaseNamed(books.stockMoves).get(id)?.find(isOfMoneyOnly)
  const product = storedRow('catalog', entered?.productId ?? '') ?? latestProduct(writes)
  if (product) takeUnnamed(writes, product, { boughtBy: id }, lost, nextMoveId(id))
}

/** The latest that came with goods. A batch may delete hundreds of purchases. */
const latestProduct = perRecord((_writes: WriteBatch) => {
  const { catalog = NO_ROWS, stockMoves } = getData()
  const products = [...catalog].sort((a, b) => compareText(b.createdAt, a.createdAt))
  return products.find((product) => goodsAtStart([product], stockMoves) > 0) ?? products[0]
})

/** Two phones that delete or restore the same purchase enter its worth once. */
function nextMoveId(purchaseId: RecordId): RecordId {
  let place = 0
  while (storedRow('stockMoves', moveIdAt(purchaseId, place))) place += 1
  return moveIdAt(purchaseId, place)
}

/**
 * Another purchase of goods is written, which may stand for one that was deleted. What new products' owner was given for
 * that one, this one has paid, up to `left`; but not for products that name it themselves.
 */
export function takeBackGiven(
  writes: WriteBatch,
  left: MoneyAmount,
  isNaming: (productId: RecordId) => boolean = () => false,
): void {
  const books = getData()
  if (left <= 0 || !haveArrived('catalog', 'stockMoves')) return
  let rest = left
  for (const [boughtBy, moves] of movesByPurchaseNamed(books.stockMoves)) {
    if (purchaseNamed(boughtBy, books)) continue
    const entered = moves.filter((move) => isOfMoneyOnly(move) && !isNaming(move.productId))
    const given = sumOf(entered, ({ broughtIn = 0 }) => broughtIn)
    const back = clamp(given, 0, rest)
    const product = storedRow('catalog', entered[0]?.productId ?? '')
    if (!product || back === 0) continue
    enterWorth(writes, product, { broughtIn: -back, boughtBy })
    rest -= back
  }
}

/**
 * A supplier's bill by its amount can't be edited, so it is deleted and typed anew; an expense may turn out to have paid a
 * supplier whose bill is typed next. The next one is then for the goods that had named the purchase before.
 */
export function takeOverGoods(writes: WriteBatch, bill: PartyEntry): void {
  const { stockMoves, expenses, trail } = getData()
  const named = movesByPurchaseNamed(stockMoves)
  if (named.size === 0 || storedRow('entries', bill.id)) return
  const deleted = (trail ?? NO_ROWS).flatMap(({ at, coll, docId: id }) =>
    coll === 'entries' ? { id, at } : [],
  )
  const changed = [...named.keys()].flatMap((id) => {
    const expense = byId(expenses).get(id)
    return expense?.supplierId === bill.partyId ? { id, at: expense.updatedAt ?? '' } : []
  })
  const yesterday = isoTime(now() - DAY_MS)
  // What new products were given is taken back as far as this one pays.
  const goodsOf = (id: RecordId) => named.get(id)?.filter((move) => !isOfMoneyOnly(move)) ?? NO_ROWS
  const isOpen = (id: RecordId) =>
    goodsOf(id).length > 0 && goodsOf(id).every(({ date }) => !isInClosedPeriod(date))
  const [first] = [...deleted, ...changed]
    .filter(({ id, at }) => at > yesterday && isOpen(id))
    .sort((a, b) => compareText(a.at, b.at))
  for (const { id } of goodsOf(first?.id ?? '')) batchMerge(writes, 'stockMoves', id, { boughtBy: bill.id })
  takeBackGiven(writes, leftOf({ ...bill, id: first?.id ?? bill.id }, getData()))
}
