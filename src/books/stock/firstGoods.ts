/** How goods that came with their product enter the books, once somebody has written down what these began with. */
import { haveArrived } from '@/books/frame/arrival'
import { takeUnnamed } from '@/books/frame/boughtGoods'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { enterWorth, newToBooks, type Worth } from '@/books/frame/worthOfGoods'
import { leftOf, moneyBehindGoods, purchaseNamed } from '@/core/accounting/boughtByAmount'
import {
  firstGoodsOf,
  firstQtyNow,
  goodsAtStart,
  goodsUnfollowed,
  soldBeforeBill,
} from '@/core/accounting/firstGoods'
import { bringsOtherCost } from '@/core/accounting/mistypedCost'
import { dayOfFirstGoods } from '@/core/accounting/mistypedQuantity'
import { madeOf } from '@/core/catalogue/deleteImpact'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { recipeDependents } from '@/core/catalogue/recipes'
import { tellsOfGoods } from '@/core/money/openingBalances'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import { type ImportMark, withoutAbsent } from '@/core/records/record'
import { salesWithUnnamed } from '@/core/sales/ingredientCosts'
import { anchorNow, anchorOf, unitsOfFirst } from '@/core/stock/costAnchor'
import { sinceMerges } from '@/core/stock/merge/mergedLine'
import { movesNow, unitsNow, unitsTruly } from '@/core/stock/recounts'
import { headOf } from '@/core/stock/shelfLine'
import {
  bringsGoods,
  cameBy,
  dayOnShelf,
  inShelfOrder,
  isByHand,
  isLookAtShelf,
  mergesByProduct,
  movesGoods,
  movesOfProduct,
  type StockMove,
} from '@/core/stock/stockMove'
import {
  averageCost,
  type CostAnchor,
  exceeds,
  gainsByTyping,
  movesBefore,
  orderAmong,
  unitsThen,
  whereItStands,
} from '@/core/stock/valuation'
import { type IsoDay, isoTime, laterDay } from '@/core/values/days'
import { isSameUnitCost, type MoneyAmount, unitCostSlack } from '@/core/values/money'
import { roundHalfUp, roundTo, sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { productNow } from '@/store/views/kept/products'
import { batchMerge } from '@/store/writes/batch'

/** Goods that are typed with a new product. */
export function enterFirstGoods(writes: WriteBatch, product: Product, imported?: ImportMark): void {
  const broughtIn = newToBooks(writes, worthOf(product), imported)
  enterWorth(writes, product, { broughtIn, imported }, `${product.id}-first`)
}

export function worthOf({ trackStock, stock, costPrice }: Product): MoneyAmount {
  return trackStock ? roundHalfUp(Math.max(0, stock) * costPrice) : 0
}

/**
 * What is typed or counted for a product of which nothing has come in yet, neither with it nor later, is valued as if it
 * had come along: a first look at the shelf finds no surplus. Nor does the first one after goods were bought and sold
 * while nobody followed their quantity. The books have those already, and learn only what the shelf is worth beyond them.
 * `isMistyped` is what somebody says of a first quantity from an earlier day. To be asked before the move is posted.
 */
export function asFirstGoods(
  writes: WriteBatch,
  move: StockMove,
  { isMistyped = false, edited }: { readonly isMistyped?: boolean; readonly edited?: Product } = {},
): StockMove {
  const { productId, qty, unitCost = 0, imported } = move
  const product = isLookAtShelf(move) && storedRow('catalog', productId)
  if (!product || !haveArrived('stockMoves', 'purchases')) return move
  const moves = movesOfProduct(productId, getData().stockMoves)
  // The same save may tell what the first goods have cost.
  const after = edited?.id === productId ? edited : product
  const anchor = anchorOf(after, moves)
  const hadGoods = hasHadGoods(product)
  // More goods that a purchase has paid for did not come with the product.
  const isBought = qty > 0 && purchaseNamed(move.boughtBy ?? '', getData()) !== undefined
  const isPutRight = isMistyped || (!isBought && putsRight(product, move))
  const worth = roundHalfUp(qty * unitCost)
  // Without a cost there is nothing to compare: the books keep what they have until one is typed.
  const isComparable = unitCost > 0 && haveArrived('invoices')
  const unfollowed = isComparable ? goodsUnfollowed(productId, getData()) : undefined
  // Where nothing tells how much dishes took of goods that were bought while nobody followed them, what is there passes for what the
  // books have.
  const isUnseen = unitCost > 0 && isBoughtUnseen(product, isPutRight) && hasGoneUnnamed(product)
  const known = isUnseen ? worth : unfollowed
  if (known === undefined && isPutRight)
    return withoutAbsent({ ...move, ...correction(writes, product, move, after) })
  if (known === undefined && (hadGoods || qty < 0)) {
    if (move.boughtBy) takeUnnamed(writes, product, move, moneyBehindGoods(move, getData()).paid)
    return move
  }
  const beyond = worth - (known ?? 0)
  const broughtIn = beyond > 0 ? newToBooks(writes, beyond, imported) : beyond
  // Once goods have been bought, or another cost was typed, one costs something else.
  const isFirstCost = isSameUnitCost(after.costPrice, anchorNow(after, moves).cost)
  const isApart = moves.some(bringsOtherCost) || !isFirstCost || keepsFirstCost(product, anchor)
  const told = roundHalfUp(qty * anchor.cost)
  // The opening figures don't stand for what documents have brought.
  const ofOpening = known === undefined && worth === told ? undefined : worth - told - (known ?? 0)
  // What is missing beyond those that were sold before their first bill had come with one, and is lost.
  const sold = beyond < 0 ? soldBeforeBill(productId, getData()) : undefined
  const lost = sold === undefined ? 0 : Math.max(0, -qty - sold)
  const leftUncosted = roundHalfUp(lost * unitCost) || undefined
  return withoutAbsent({
    ...move,
    unitCost: isApart ? move.unitCost : undefined,
    broughtIn,
    ofOpening,
    leftUncosted,
  })
}

/**
 * Whether a quantity typed by hand corrects the one with which the product began: all of that day, as it often shows with
 * the first sale. What is typed later may have been used up, or stolen, and so may what is missing beyond these goods. More
 * than their purchase has paid for came with another.
 */
function putsRight(product: Product, { reason, date, qty }: StockMove): boolean {
  const books = getData()
  if (reason !== 'adjust' || dayOfFirstGoods(product, books.stockMoves) !== date) return false
  const isPaidUp = ({ boughtBy = '' }: StockMove) => {
    const purchase = purchaseNamed(boughtBy, books)
    return purchase !== undefined && leftOf(purchase, books) === 0
  }
  const there = Math.min(firstQtyNow(product, books.stockMoves), stockNow(product))
  return qty < 0 ? !exceeds(-qty, there) : !movesOfProduct(product.id, books.stockMoves).some(isPaidUp)
}

const stockNow = (product: Product): Quantity => (productNow(product.id) ?? product).stock

/** Goods of several products may be parted again: what they are said to cost later is not what they began with. */
export const keepsFirstCost = ({ id }: Product, { cost }: CostAnchor) =>
  cost > 0 && mergesByProduct(getData().stockMoves).has(id)

/**
 * So many had been there from the start, or had never been. Their move stands there, so that the average and whatever was sold since
 * are what they would be had the quantity been typed right. A closed period keeps its figures, and the move stands behind it.
 */
function correction(writes: WriteBatch, product: Product, move: StockMove, after: Product) {
  const { qty, unitCost = 0, imported } = move
  const { stockMoves, settings } = getData()
  const moves = movesOfProduct(product.id, stockMoves)
  const anchor = anchorOf(after, moves)
  // A cost that is typed with them is that of all that are there now.
  const isTyped = unitCost !== product.costPrice || after.costPrice !== product.costPrice
  const start = startOf(moves)
  const movedOn = laterDay(settings?.booksClosedThrough ?? '', start.movedOn)
  const place = isTyped
    ? {}
    : { movedOn, billedAt: isInClosedPeriod(start.movedOn) ? undefined : start.billedAt }
  const own = isTyped ? unitCost : costFrom(start, anchor, moves, { ...move, ...place })
  const worth = roundHalfUp(qty * own)
  // What the product has brought to the books leaves them. Otherwise the opening figures stand for it.
  const hasEntered = sumOf(moves, ({ broughtIn = 0 }) => broughtIn) > 0
  const broughtIn = worth < 0 && hasEntered ? worth : newToBooks(writes, worth, imported)
  const ofOpening = worth - roundHalfUp(qty * anchor.cost) || undefined
  return { ...place, unitCost: moves.some(bringsOtherCost) ? own : undefined, broughtIn, ofOpening }
}

type Start = Pick<StockMove, 'billedAt' | 'unitCost'> & { readonly movedOn: IsoDay }

/**
 * Where they stand, or had never been: before all others, or right behind the first that were typed for a product which had begun
 * without any. A merge has given what was there a common cost, and so has whoever typed one with more of them: they stand behind that.
 */
function startOf(moves: readonly StockMove[]): Start {
  const last = moves
    .filter((move) => move.mergeId ?? isFirstOfNow(move))
    .sort(inShelfOrder)
    .at(-1)
  if (!last) return { movedOn: '' }
  const { mergeId, unitCost } = last
  // What has put them right before stands there as well, and comes first.
  const there = moves.filter(({ broughtIn, billedAt }) => broughtIn !== undefined && billedAt)
  const [since = ''] = [last, ...there].map(cameBy).sort().slice(-1)
  return {
    movedOn: dayOnShelf(last),
    billedAt: since && isoTime(Date.parse(since) + 1),
    unitCost: mergeId || !unitCost ? undefined : unitCost / unitsNow(last, moves),
  }
}

const isFirstOfNow = ({ broughtIn, qty, movedOn }: StockMove) =>
  broughtIn !== undefined && qty !== 0 && movedOn === undefined

/** At what a move comes or goes that leaves the shelf behind it as if its goods had come, or never been, at their start. */
function costFrom(
  start: Start,
  anchor: CostAnchor,
  moves: readonly StockMove[],
  move: StockMove,
): MoneyAmount {
  const inLine = orderAmong(moves)
  const asFromStart = (other: StockMove) => ({ ...other, unitCost: undefined, broughtIn: 0, ...start })
  // So do those that have put it right before, and stand behind a closed period.
  const isOfFirst = (other: StockMove) =>
    other.broughtIn !== undefined &&
    other.movedOn !== undefined &&
    !other.billedAt &&
    (other.createdAt ?? '') > (start.billedAt ?? '') &&
    inLine(other, move) < 0
  const others = moves.map((other) => (isOfFirst(other) ? asFromStart(other) : other))
  const had = averageCost(anchor, movesBefore(move, moves))
  const right = averageCost(anchor, movesBefore(move, [...others, { ...asFromStart(move), id: '' }]))
  const units = unitsThen(move, moves)
  if (right.onHand <= 0) return had.cost / units
  if (had.onHand <= 0) return right.cost / units
  return roundTo((right.onHand * right.cost - had.onHand * had.cost) / move.qty, 6)
}

/** Whether the first quantity of goods that were bought while nobody followed them is typed now, or put right. */
function isBoughtUnseen(product: Product, isPutRight: boolean): boolean {
  const { stockMoves, purchases } = getData()
  const moves = movesOfProduct(product.id, stockMoves).filter(movesGoods)
  const followed = new Set(moves.map(({ purchaseId }) => purchaseId))
  const isFirst = anchorOf(product, moves).qty <= 0 && (isPutRight || moves.length === 0)
  return isFirst && documentsOfProduct(product.id, purchases).some(({ id }) => !followed.has(id))
}

/**
 * Whether it may have gone into something that doesn't tell of it: older sales and runs only name ingredients that were counted, and
 * others may be yet to arrive.
 */
function hasGoneUnnamed({ id }: Product): boolean {
  if (!haveArrived('invoices')) return true
  const { catalog, invoices, stockMoves } = getData()
  const followed = new Set(movesOfProduct(id, stockMoves).map(({ productionId }) => productionId))
  const lacksIt = ({ productionId, qty, uncounted }: StockMove) =>
    productionId !== undefined && qty > 0 && !uncounted && !followed.has(productionId)
  const within = [id, ...recipeDependents(catalog, [id]).map((dish) => dish.id)]
  const made = within.flatMap((each) => madeOf(catalog).get(each) ?? NO_ROWS)
  const unnamed = salesWithUnnamed(invoices)
  return made.some((dish) => unnamed.has(dish.id) || movesOfProduct(dish.id, stockMoves).some(lacksIt))
}

/** Whether any have ever come in, with the product or later. */
export function hasHadGoods(product: Product): boolean {
  const { stockMoves, purchases } = getData()
  return (
    (product.trackStock && anchorOf(product, stockMoves).qty > 0) ||
    movesOfProduct(product.id, stockMoves).some(bringsGoods) ||
    documentsOfProduct(product.id, purchases).length > 0
  )
}

/** What the books have already of goods whose quantity was typed without a cost. */
function knownOfUncosted({ id }: Product, worth: MoneyAmount): MoneyAmount {
  const { stockMoves: _, ...papers } = getData()
  return worth === 0 ? 0 : (goodsUnfollowed(id, papers) ?? 0)
}

const unpricedOf = ({ id }: Product): readonly StockMove[] =>
  movesOfProduct(id, getData().stockMoves).filter(
    (move) => isByHand(move) && move.broughtIn === undefined && !move.unitCost,
  )

/**
 * What was missing, thrown away or found before anybody knew what the first goods had cost: once that is typed, it is the loss or the
 * surplus that it would have been. Goods that had never been there, or always, have said so with their move.
 */
export function costUnpriced(writes: WriteBatch, before: Product, { costPrice }: Product): void {
  const { stockMoves } = getData()
  for (const move of unpricedSinceFirst(before)) {
    batchMerge(writes, 'stockMoves', move.id, { unitCost: unitsTruly(move, stockMoves) * costPrice })
  }
}

/** What names its purchase is in the books with that. */
function unpricedSinceFirst(before: Product): readonly StockMove[] {
  const { qty, cost } = firstGoodsOf(before, getData().stockMoves)
  return qty > 0 && cost === 0
    ? unpricedOf(before).filter(({ boughtBy, date }) => !boughtBy && !isInClosedPeriod(date))
    : NO_ROWS
}

/**
 * What the shelf gains where its goods are said to have cost something else. Those that were sold keep the cost of their
 * sale, unless it had been mistyped: `followed` is what these turn out to have cost more. Where none was known, it is for
 * the sale to learn it.
 */
export function revaluation(
  before: Product,
  { costPrice, costAnchor }: Product,
  stockNow: Quantity,
  followed: MoneyAmount = 0,
): Worth {
  const { stockMoves } = getData()
  const first = firstGoodsOf(before, stockMoves)
  const change = (costAnchor?.cost ?? first.cost) - first.cost
  // Purchases have set the average, and the first goods are no longer told apart.
  if (change === 0) {
    const revaluedBy = roundHalfUp(Math.max(0, stockNow) * (costPrice - before.costPrice))
    return { revaluedBy, typedCost: costPrice, unitSince: before.unitSince ?? '' }
  }
  // What was counted or typed since is worth something only now.
  const costedByItself = unpricedSinceFirst(before)
  const isSince = (move: StockMove) => !costedByItself.includes(move)
  const since = movesNow(unpricedOf(before).filter(isSince), stockMoves)
  const typedSince = sumOf(since, (move) => move.qty) / unitsOfFirst(before, stockMoves)
  const ofFirst = goodsAtStart([{ ...before, costAnchor }], stockMoves) - goodsAtStart([before], stockMoves)
  const typed = (first.qty + typedSince) * change
  const gain =
    first.cost > 0
      ? stockNow * (costPrice - before.costPrice)
      : typed - (first.qty === 0 ? knownOfUncosted(before, typed) : 0)
  const worth = roundHalfUp(gain) + followed
  // The average is rounded, and with it the shelf.
  const rounded = 2 * (first.qty + Math.abs(stockNow)) * unitCostSlack(Math.max(before.costPrice, costPrice))
  const broughtIn = Math.abs(worth - ofFirst) <= rounded ? ofFirst : worth
  return { broughtIn, ofOpening: broughtIn - ofFirst || undefined }
}

/**
 * A typed cost stands, also where the goods from before it turn out to have cost something else, or to be more or fewer:
 * the shelf has gained another amount by it. `before` and `after` are the product's moves without this change and
 * with it, the oldest first. What was typed before a merge has learnt of it with that, by `withPooledCosts`.
 */
export function followTypedCosts(
  writes: WriteBatch,
  product: Product,
  before: readonly StockMove[],
  after: readonly StockMove[],
): void {
  const anchor = anchorOf(product, before)
  const { tail, tailAnew } = headOf(anchor, before, after)
  const changed = [...tail, ...tailAnew]
  const inLine = orderAmong(after)
  const isTypedSince = sinceMerges(after)
  const gains = gainsByTyping(anchor, after)
  for (const typed of after.filter((move) => move.typedCost !== undefined && isTypedSince(move))) {
    const revaluedBy = gains.get(typed.id)
    if (revaluedBy !== typed.revaluedBy && changed.some((move) => inLine(whereItStands(move), typed) < 0))
      batchMerge(writes, 'stockMoves', typed.id, gainedAnew(typed, revaluedBy))
  }
}

/** What had come back, and was none of the owner's, stays so. */
function gainedAnew(
  { revaluedBy: known = 0, leftUncosted }: StockMove,
  revaluedBy: MoneyAmount = 0,
): Pick<StockMove, 'revaluedBy' | 'leftUncosted'> {
  const isNoneOfHis = leftUncosted !== undefined && leftUncosted + known === 0
  return { revaluedBy, ...(isNoneOfHis && { leftUncosted: 0 - revaluedBy || undefined }) }
}

/**
 * For products that are deleted. The opening figures go on standing for their first goods, and what was left of these is
 * a loss. One that never moved, and that nobody has written down, goes as if it had not been there.
 */
export function openingPart(
  product: Product,
  stockMoves: Rows<StockMove> = getData().stockMoves,
): Pick<StockMove, 'broughtIn' | 'ofOpening'> {
  const { settings } = getData()
  const goods = goodsAtStart([product], stockMoves)
  if (goods === 0) return {}
  // A cost that was typed over theirs has changed what the books have of them.
  const isKnown = (move: StockMove) => movesGoods(move) || Boolean(move.revaluedBy)
  const isForgotten =
    !tellsOfGoods(settings?.opening) && !movesOfProduct(product.id, stockMoves).some(isKnown)
  return isForgotten ? { broughtIn: 0 } : { ofOpening: goods }
}
