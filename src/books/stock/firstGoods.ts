/** How goods that came with their product enter the books, once somebody has written down what these began with. */
import { haveArrived } from '@/books/frame/arrival'
import {
  type GoodsPurchase,
  isBoughtByAmount,
  leftOf,
  moneyBehindGoods,
  movesByPurchaseNamed,
  purchaseNamed,
  typedWorth,
  worthPutRight,
} from '@/core/accounting/boughtByAmount'
import { firstGoodsOf, goodsAtStart, goodsUnfollowed, goodsUnnamed } from '@/core/accounting/firstGoods'
import { dayOfFirstGoods, type TypedQuantity } from '@/core/accounting/mistypedQuantity'
import { typedGoods } from '@/core/accounting/typedGoods'
import { madeOf } from '@/core/catalogue/deleteImpact'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import type { Expense } from '@/core/expenses/expense'
import { anchorOf } from '@/core/projects/site/siteIssueLines'
import { NO_ROWS, perRecord } from '@/core/records/lists'
import {
  type ImportMark,
  isOfImport,
  newestFirst,
  newId,
  type RecordId,
  withoutAbsent,
} from '@/core/records/record'
import { isByHand, isLookAtShelf, movesGoods, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { gainByTyping, setsCost } from '@/core/stock/valuation'
import { compareText } from '@/core/values/arabicText'
import { isoDay, isoTime, laterDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, roundHalfUp, sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchMerge, batchPut } from '@/store/writes/batch'

/** While a move from an older system brings in the goods, their value is taken from the products once all are there. */
export function isOpeningOfProducts(): boolean {
  const { opening, migration } = getData().settings ?? {}
  return !opening?.stock || opening.stock === migration?.stockSet
}

/** The products of one batch share them. */
const unnamedIn = perRecord((_writes: WriteBatch) => ({
  // A new phone does not know yet what the products have named.
  left: haveArrived('catalog', 'stockMoves') ? goodsUnnamed(getData().settings?.opening, getData()) : 0,
  givenBack: 0,
}))

/** How much of it is new to the books. Until opening figures are written down, they are what the products say. */
function newToBooks(writes: WriteBatch, worth: MoneyAmount, imported?: ImportMark): MoneyAmount {
  const { opening, migration } = getData().settings ?? {}
  const isOfMove = isOfImport(migration?.batch)({ imported }) && isOpeningOfProducts()
  if (!opening || isOfMove) return 0
  const unnamed = unnamedIn(writes)
  const held = clamp(worth, 0, Math.max(0, unnamed.left))
  unnamed.left -= held
  return worth - held
}

/**
 * Goods name their purchase, which pays this much of them. What new products had taken for theirs until then was the
 * owner's, and is theirs again where a mistyped quantity or cost is put right.
 */
function takeUnnamed(
  writes: WriteBatch,
  product: Product,
  { boughtBy = '' }: Pick<StockMove, 'boughtBy'>,
  paid: MoneyAmount,
): void {
  if (paid > 0) {
    revalue(writes, product, { broughtIn: paid, boughtBy })
    return
  }
  const named = movesByPurchaseNamed(getData().stockMoves).get(boughtBy)
  const unnamed = unnamedIn(writes)
  const entered = sumOf(named, ({ qty, broughtIn = 0 }) => (qty === 0 ? broughtIn : 0)) - unnamed.givenBack
  const back = Math.min(entered, -paid)
  unnamed.left -= paid + back
  unnamed.givenBack += back
  enterWorth(writes, product, { broughtIn: -back, boughtBy })
}

/**
 * An expense or a bill for goods is written, and has paid for these, which were typed in before it, and for no others that
 * name it. Without an answer, and where goods have been named by another phone, all stays as it is.
 */
export function nameTypedGoods(
  writes: WriteBatch,
  purchase: GoodsPurchase,
  goodsIds: readonly RecordId[] | undefined,
): void {
  if (!goodsIds || !isBoughtByAmount(purchase)) return
  const { settings, ...books } = getData()
  // What an old one has let go, it may take back.
  const [day = ''] = [isoDay(), purchase.date].sort()
  const changed = typedGoods(purchase, books, settings ?? {}, day).filter(
    ({ move, isNamed }) => isNamed !== goodsIds.includes(move.id),
  )
  if (changed.length === 0) return
  // The store does not show a new one yet.
  if (!purchaseNamed(purchase.id, books) && !storedRow('expenses', purchase.id))
    unnamedIn(writes).left += purchase.amount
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
      // Beside written opening figures they were their owner's until they were paid for: older days stay as they were.
      const date = settings?.opening ? laterDay(move.date, purchase.date) : move.date
      batchPut(writes, 'stockMoves', { ...move, date, boughtBy })
    }
  }
}

/**
 * An expense for goods gets another amount, is deleted, or turns out to be for something else. New products may have taken
 * what it paid for theirs: what it pays no longer was their owner's, until it pays that again.
 */
export function followPurchase(
  writes: WriteBatch,
  { before, after }: { readonly before?: Expense; readonly after?: Expense },
): void {
  const { catalog, ...books } = getData()
  const paidBy = (expense?: Expense) => (expense && isBoughtByAmount(expense) ? leftOf(expense, books) : 0)
  const lost = paidBy(before) - paidBy(after)
  if (lost === 0 || !haveArrived('catalog', 'stockMoves')) return
  const products = [...(catalog ?? NO_ROWS)].sort(latestFirst)
  const product = products.find((each) => goodsAtStart([each], books.stockMoves) > 0) ?? products[0]
  if (product) takeUnnamed(writes, product, { boughtBy: (before ?? after)?.id }, lost)
}

/**
 * Another expense or bill for goods is written, which may stand for one that was deleted. What new products' owner was given
 * for that one, this one has paid.
 */
export function takeBackGiven(writes: WriteBatch, purchase: GoodsPurchase): void {
  const books = getData()
  if (!isBoughtByAmount(purchase) || !haveArrived('catalog', 'stockMoves')) return
  let rest = purchase.amount
  for (const [boughtBy, moves] of movesByPurchaseNamed(books.stockMoves)) {
    if (purchaseNamed(boughtBy, books)) continue
    const entered = moves.filter(({ qty, broughtIn }) => qty === 0 && broughtIn)
    const given = sumOf(entered, ({ broughtIn = 0 }) => broughtIn)
    const back = clamp(given, 0, rest)
    const product = storedRow('catalog', entered[0]?.productId ?? '')
    if (!product || back === 0) continue
    enterWorth(writes, product, { broughtIn: -back, boughtBy })
    rest -= back
  }
}

const latestFirst = (a: Product, b: Product) => compareText(b.createdAt, a.createdAt)

type Worth = Pick<
  StockMove,
  'createdAt' | 'broughtIn' | 'boughtBy' | 'ofOpening' | 'revaluedBy' | 'typedCost' | 'imported'
>

/** A move without goods: they are on the shelf already, and the books learn what they are worth. */
function enterWorth(writes: WriteBatch, { id: productId, name }: Product, worth: Worth, id = newId()): void {
  if (!worth.broughtIn && !worth.ofOpening && !worth.revaluedBy) return
  // Goods that the same save counts out go at their new cost, unless they were mistyped.
  const now = { date: isoDay(), createdAt: isoTime(Date.now() - 1) }
  const move = { id, productId, qty: 0, reason: 'adjust', note: name, ...now, ...worth } as const
  batchPut(writes, 'stockMoves', withoutAbsent(move))
}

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
 * `isMistyped` is what somebody says of a first quantity from an earlier day.
 */
export function asFirstGoods(writes: WriteBatch, move: StockMove, isMistyped = false): StockMove {
  const { productId, qty, unitCost = 0, createdBy, imported } = move
  const product = isLookAtShelf(move) && !createdBy && storedRow('catalog', productId)
  if (!product || !haveArrived('stockMoves', 'purchases')) return move
  const hadGoods = hasHadGoods(product)
  const isPutRight = isMistyped || putsRight(product, move)
  const worth = roundHalfUp(qty * unitCost)
  // Without a cost there is nothing to compare: the books keep what they have until one is typed. And an ingredient has
  // left them with its dishes, whose sales don't say how much of it: what is there passes for what they have.
  const isIngredient = madeOf(getData().catalog).has(productId)
  const isComparable = unitCost > 0 && !isIngredient && haveArrived('invoices')
  const unfollowed = isComparable ? goodsUnfollowed(productId, hadGoods ? unitCost : 0, getData()) : undefined
  const isUnseen = unitCost > 0 && isIngredient && isBoughtUnseen(product, isPutRight)
  const known = isUnseen ? worth : unfollowed
  if (known === undefined && isPutRight)
    return withoutAbsent({ ...move, ...correction(writes, product, move, isMistyped) })
  if (known === undefined && (hadGoods || qty < 0)) {
    if (move.boughtBy) takeUnnamed(writes, product, move, moneyBehindGoods(move, getData()).paid)
    return move
  }
  const beyond = worth - (known ?? 0)
  const broughtIn = beyond > 0 ? newToBooks(writes, beyond, imported) : beyond
  // The opening figures don't stand for what documents have brought.
  const ofOpening = known === undefined ? undefined : 0 - known
  return withoutAbsent({ ...move, unitCost: undefined, broughtIn, ofOpening })
}

/**
 * Whether a quantity typed by hand corrects the one with which the product began: all of that day, as it often shows with
 * the first sale. What is typed later may have been used up, or stolen.
 */
function putsRight(product: Product, { reason, date }: StockMove): boolean {
  return reason === 'adjust' && dayOfFirstGoods(product, getData().stockMoves) === date
}

/** The move that set the average cost last. */
const lastCosted = (moves: readonly StockMove[]) => moves.filter(setsCost).sort(newestFirst)[0]

function correction(
  writes: WriteBatch,
  product: Product,
  { qty, unitCost = 0, imported }: StockMove,
  isMistyped = false,
) {
  const moves = movesOfProduct(product.id, getData().stockMoves)
  const latest = lastCosted(moves)
  const isShared = latest !== undefined && latest.typedCost === undefined
  // Goods that were never there leave the average as it had been without them, and a corrected bill still reaches it.
  const own =
    isMistyped && isShared && unitCost === product.costPrice ? anchorOf(product, moves).cost : undefined
  const worth = roundHalfUp(qty * (own ?? unitCost))
  // What the product has brought to the books leaves them. Otherwise the opening figures stand for it.
  const hasEntered = sumOf(moves, ({ broughtIn = 0 }) => broughtIn) > 0
  const broughtIn = worth < 0 && hasEntered ? worth : newToBooks(writes, worth, imported)
  // The shelf loses or gains at the average, also where a purchase has changed that since.
  const told = moves.some(setsCost) ? roundHalfUp(qty * anchorOf(product, moves).cost) : worth
  return { unitCost: own, broughtIn, ofOpening: worth - told || undefined }
}

/**
 * What a product costs once goods leave its shelf that were never there. What was bought since had shared the average with
 * them.
 */
export function costWithout(
  { isFirst }: TypedQuantity,
  product: Product,
  mistyped: Quantity,
  left: Quantity,
): MoneyAmount {
  const { costPrice } = product
  const moves = movesOfProduct(product.id, getData().stockMoves)
  const latest = lastCosted(moves)
  const { cost } = anchorOf(product, moves)
  const worth = (left + mistyped) * costPrice - mistyped * cost
  // A cost that was typed since then stands.
  const isShared = isFirst && latest?.typedCost === undefined
  return isShared && left > 0 && worth > 0 ? roundHalfUp(worth / left) : costPrice
}

/** Whether the first quantity of goods that were bought while nobody followed them is typed now, or put right. */
function isBoughtUnseen(product: Product, isPutRight: boolean): boolean {
  const { stockMoves, purchases } = getData()
  const moves = movesOfProduct(product.id, stockMoves).filter(movesGoods)
  const followed = new Set(moves.map(({ purchaseId }) => purchaseId))
  const isFirst = anchorOf(product, moves).qty <= 0 && (isPutRight || moves.length === 0)
  return isFirst && documentsOfProduct(product.id, purchases).some(({ id }) => !followed.has(id))
}

function hasHadGoods(product: Product): boolean {
  const { stockMoves, purchases } = getData()
  return (
    (product.trackStock && anchorOf(product, stockMoves).qty > 0) ||
    movesOfProduct(product.id, stockMoves).some(
      (move) => move.qty > 0 && move.reason !== 'return' && movesGoods(move),
    ) ||
    documentsOfProduct(product.id, purchases).length > 0
  )
}

/**
 * What the shelf gains where its goods are said to have cost something else. Those that were sold keep the cost of their
 * sale; where none was known, it is for the sale to learn it.
 */
export function revaluation(before: Product, { costPrice, costAnchor }: Product, stockNow: Quantity): Worth {
  const first = firstGoodsOf(before, getData().stockMoves)
  const change = (costAnchor?.cost ?? first.cost) - first.cost
  // Purchases have set the average, and the first goods are no longer told apart.
  if (change === 0) {
    const revaluedBy = roundHalfUp(Math.max(0, stockNow) * (costPrice - before.costPrice))
    return { revaluedBy, typedCost: costPrice }
  }
  // What was counted or typed since is worth something only now. Without first goods, documents have brought all of it.
  const unpriced = movesOfProduct(before.id, getData().stockMoves).filter(
    (move) => isByHand(move) && move.broughtIn === undefined && !move.unitCost,
  )
  const typedSince = sumOf(unpriced, ({ qty }) => qty)
  const valued = first.cost > 0 ? stockNow : first.qty && first.qty + typedSince
  const broughtIn = roundHalfUp(valued * change)
  return { broughtIn, ofOpening: broughtIn - roundHalfUp(first.qty * change) || undefined }
}

export function revalue(writes: WriteBatch, product: Product, worth: Worth): void {
  const { broughtIn } = worth
  const isFirst = broughtIn !== undefined
  enterWorth(writes, product, isFirst ? { ...worth, broughtIn: newToBooks(writes, broughtIn) } : worth)
}

/**
 * Beside `revaluation`, which gives the owner whatever the shelf gains: where a mistyped cost is put right, the purchase
 * that these goods named has paid for it. `alongside` are moves of the same save.
 */
export function putWorthRight(
  writes: WriteBatch,
  before: Product,
  { costPrice }: Product,
  alongside: readonly StockMove[],
): void {
  const { id: productId, name: note } = before
  const { stockMoves = NO_ROWS, ...others } = getData()
  const books = { ...others, stockMoves: alongside.length > 0 ? [...stockMoves, ...alongside] : stockMoves }
  const date = isoDay()
  for (const worth of worthPutRight(before, costPrice, books, date)) {
    const move: StockMove = { ...worth, date, productId, qty: 0, reason: 'adjust', note }
    takeUnnamed(writes, before, move, moneyBehindGoods(move, books).paid)
    batchPut(writes, 'stockMoves', move)
  }
}

/**
 * A typed cost stands, also where the goods from before it turn out to have cost something else, or to be more or fewer:
 * the shelf has gained another amount by it. `before` and `after` are the moves without this change and with it.
 */
export function followTypedCosts(
  writes: WriteBatch,
  product: Product,
  before: readonly StockMove[],
  after: readonly StockMove[],
): void {
  const { id, mergedIds } = product
  const anchor = anchorOf(product, before)
  const moves = movesOfProduct(id, after)
  for (const typed of moves.filter(({ typedCost }) => typedCost !== undefined)) {
    const gain = gainByTyping(typed, anchor, moves)
    const change = gain - gainByTyping(typed, anchor, movesOfProduct(id, before))
    if (change === 0) continue
    // The moves of a merged product count the goods of both, though the cost was typed for one.
    const revaluedBy = mergedIds ? (typed.revaluedBy ?? 0) + change : gain
    batchMerge(writes, 'stockMoves', typed.id, { revaluedBy })
  }
}

/**
 * For products that are deleted. The opening figures go on standing for their first goods, and what was left of these is
 * a loss. One that never moved, and that nobody has written down, goes as if it had not been there.
 */
export function openingPart(product: Product): Pick<StockMove, 'broughtIn' | 'ofOpening'> {
  const { settings, stockMoves } = getData()
  const goods = goodsAtStart([product], stockMoves)
  if (goods === 0) return {}
  const isForgotten = !settings?.opening && !movesOfProduct(product.id, stockMoves).some(movesGoods)
  return isForgotten ? { broughtIn: 0 } : { ofOpening: goods }
}
