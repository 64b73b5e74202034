/**
 * Goods that no purchase lists: they came with their product, because the owner had them. Until he writes down what his
 * business held when its books began, they begin with what the products say. What is typed after that enters the books on
 * its own day.
 */
import type { Books } from '@/core/books'
import type { Product } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { type OpeningBalances, tellsOfGoods, type WrittenOpening } from '@/core/money/openingBalances'
import { onAccount } from '@/core/parties/balances'
import { moveValue } from '@/core/projects/site/siteMaterials'
import { addTo, byId, groupedBy, NO_ROWS, type Rows, summedBy } from '@/core/records/lists'
import type { RecordId, StoredRecord } from '@/core/records/record'
import { salesWith, soldAlone } from '@/core/sales/ingredientCosts'
import { isLedgerDoc } from '@/core/sales/invoice'
import type { BusinessSettings } from '@/core/settings/settings'
import { anchorNow, anchorOf, unitsOfFirst } from '@/core/stock/costAnchor'
import { firstIdOf, type MergedLine } from '@/core/stock/merge/mergedLine'
import { movesNow } from '@/core/stock/recounts'
import {
  documentOf,
  isLookAtShelf,
  isToldCost,
  madeWithUncounted,
  movesOfProduct,
  type StockMove,
} from '@/core/stock/stockMove'
import { inTrueSizes } from '@/core/stock/trueSizes'
import type { CostAnchor } from '@/core/stock/valuation'
import { addDays, type IsoDay, isoDay, laterDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { clamp, roundHalfUp, sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import {
  type GoodsPurchase,
  goodsBought,
  isCostPaid,
  leftOf,
  OFFERED_DAYS,
  purchasesSince,
} from './boughtByAmount'

type GoodsBooks = Pick<Books, 'catalog' | 'stockMoves' | 'expenses' | 'entries'>

const worthOf = ({ qty, cost }: CostAnchor) => roundHalfUp(Math.max(0, qty) * cost)

export const dayOfProduct = ({ createdAt, lastUsedAt }: Product) =>
  isoDay(Date.parse(createdAt ?? lastUsedAt))

const anchoredByDay = summedBy(
  (product: Product) => product.costAnchor && dayOfProduct(product),
  ({ costAnchor }) => (costAnchor ? worthOf(costAnchor) : 0),
)

/** Stored before anything asked for the cost of their stock. */
const unanchored = groupedBy(
  ({ trackStock, costAnchor }: Product) => (trackStock && !costAnchor) || undefined,
)

const entering = groupedBy(({ broughtIn }: StockMove) => broughtIn !== undefined || undefined)
const held = groupedBy(({ ofOpening }: StockMove) => Boolean(ofOpening) || undefined)

/** The moves that tell of goods which came with the product. */
export const movesOfFirstGoods = (productId: RecordId, stockMoves: Rows<StockMove>) =>
  movesOfProduct(productId, stockMoves).filter(({ broughtIn }) => broughtIn !== undefined)

/** How many came with the product in all, and what one of them is said to have cost: both in the unit in which it began. */
export function firstGoodsOf(product: Product, stockMoves: Rows<StockMove>): CostAnchor {
  const { cost } = anchorOf(product, stockMoves)
  return { qty: firstQtyNow(product, stockMoves) / unitsOfFirst(product, stockMoves), cost }
}

/** How many that is in the unit of today, and by what their packs truly hold. */
export function firstQtyNow(product: Product, stockMoves: Rows<StockMove>): Quantity {
  const own = movesOfProduct(product.id, stockMoves)
  const first = anchorNow(product, own).qty
  // Where some had been there, so had all that nothing tells of.
  const isOfFirst = ({ broughtIn, untold, untoldSince }: StockMove) =>
    broughtIn !== undefined || (first > 0 ? untold : untoldSince)
  const came = movesNow(inTrueSizes(own), own).filter(isOfFirst)
  return first + sumOf(came, ({ qty }) => qty)
}

/** What a move tells of a product's first goods that is not in the books by itself. */
function toldBy({ qty, broughtIn }: StockMove, { cost }: CostAnchor): MoneyAmount {
  return broughtIn === undefined ? 0 : roundHalfUp(qty * cost) - broughtIn
}

/** The first goods of these products, at cost, as far as the opening figures have to stand for them. */
export function goodsAtStart(products: Rows<Product>, stockMoves: Rows<StockMove>): MoneyAmount {
  return sumOf(products, (product) => {
    // Those that nobody follows any longer have not left the books.
    if (!product.trackStock && !product.costAnchor) return 0
    const anchor = anchorOf(product, stockMoves)
    return worthOf(anchor) + sumOf(movesOfProduct(product.id, stockMoves), (move) => toldBy(move, anchor))
  })
}

/** What a move tells of goods that their owner had, where no opening figure does. */
const toldBeside = (move: StockMove) => move.broughtIn ?? (isToldCost(move) ? move.revaluedBy : undefined)

const learntByProduct = summedBy(
  (move: StockMove) => (toldBeside(move) === undefined ? undefined : move.productId),
  (move) => (toldBeside(move) ?? 0) + (move.leftUncosted ?? 0),
)

/** What had seemed to come with a product, until its bill was typed, or the books closed over sales that lack its cost. */
const billedByProduct = summedBy(
  ({ ofFirst, productId }: StockMove) => (ofFirst ? productId : undefined),
  (move) => (move.costSinceClosing ?? 0) - moveValue(move) - (move.leftUncosted ?? 0),
)

export type GoodsEntered = {
  /** By how much the goods with which the books began are more than the opening figures say. */
  readonly beyond: MoneyAmount
  /** How much came with products that are newer than these. */
  readonly ofNew: MoneyAmount
}

/** What the books have learnt since they began of the goods that their owner had. */
export function goodsEntered({
  catalog,
  stockMoves,
}: Pick<GoodsBooks, 'catalog' | 'stockMoves'>): GoodsEntered {
  const entered = new Map(learntByProduct(stockMoves))
  for (const [id, billed] of billedByProduct(stockMoves)) {
    const product = byId(catalog).get(id)
    const inOpening = sumOf(movesOfProduct(id, stockMoves), ({ ofOpening = 0 }) => ofOpening)
    const first = goodsAtStart(product && [product], stockMoves) + inOpening + (entered.get(id) ?? 0)
    // Where some had been sold before anybody typed how many there were, the bill is of more.
    addTo(entered, id, -Math.min(billed, first))
  }
  const amounts = [...entered.values()]
  return {
    beyond: sumOf(amounts, (amount) => amount),
    ofNew: sumOf(amounts, (amount) => Math.max(0, amount)),
  }
}

/** When the goods came that came with the product. */
export function dayFirstNamed(product: Product, stockMoves: Rows<StockMove>): IsoDay {
  const came = movesOfFirstGoods(product.id, stockMoves)
  const [first] = came.map(({ date }) => date).sort()
  return first && anchorOf(product, stockMoves).qty <= 0 ? first : dayOfProduct(product)
}

/** The same of all products, and of those that are gone by now, by the day on which they were named. */
function goodsNamed({ catalog, stockMoves }: GoodsBooks): Map<IsoDay, MoneyAmount> {
  const named = new Map(anchoredByDay(catalog))
  for (const product of unanchored(catalog).get(true) ?? NO_ROWS) {
    addTo(named, dayOfProduct(product), worthOf(anchorOf(product, stockMoves)))
  }
  for (const move of entering(stockMoves).get(true) ?? NO_ROWS) {
    const product = byId(catalog).get(move.productId)
    if (!product) continue
    const told = toldBy(move, anchorOf(product, stockMoves))
    if (move.qty >= 0) {
      addTo(named, move.date, told)
      continue
    }
    // What was never there leaves the day that had named it. What others have named since stays theirs.
    const { ofOpening = 0 } = move
    addTo(named, move.date, -ofOpening)
    addTo(named, dayFirstNamed(product, stockMoves), told + ofOpening)
  }
  for (const { date, ofOpening = 0, deleted } of held(stockMoves).get(true) ?? NO_ROWS) {
    // Those of a deleted product count from the day on which they came: no later purchase has paid for them.
    addTo(named, deleted ? dayFirstNamed(deleted, stockMoves) : date, ofOpening)
  }
  return named
}

/**
 * What the opening figures have to say of the goods where nobody has written them down. A product that is typed after goods
 * were bought by their amount alone names them, and brings no others. The rest of those stays unnamed.
 */
function goodsByDay(
  books: GoodsBooks,
  named = goodsNamed(books),
): { readonly ofOpening: MoneyAmount; readonly unnamed: MoneyAmount } {
  const bought = goodsBought(books)
  let [unnamed, ofOpening] = [0, 0]
  for (const day of [...new Set([...named.keys(), ...bought.keys()])].sort()) {
    const worth = named.get(day) ?? 0
    unnamed += bought.get(day) ?? 0
    const known = clamp(worth, 0, unnamed)
    unnamed -= known
    ofOpening += worth - known
  }
  return { ofOpening, unnamed }
}

export const goodsOfOpening = (books: GoodsBooks) => goodsByDay(books).ofOpening

export type PurchaseOffered = {
  readonly purchase: GoodsPurchase
  /** What it has paid for goods that have not named it. */
  readonly left: MoneyAmount
  /** How much of that is taken for the price of products that were typed in since. */
  readonly ofNewProducts: MoneyAmount
}

export type DocumentBooks = Pick<
  Books,
  'catalog' | 'invoices' | 'purchases' | 'purchaseReturns' | 'siteIssues' | 'stockMoves'
>

/**
 * What documents have brought into the books for a product, less what they and production runs took out, while nobody followed its
 * quantity: no move tells its shelf of them. Nothing where there are none since somebody last looked at that shelf. `firstId` asks only
 * for those that named this product until it was merged.
 */
export function goodsUnfollowed(
  productId: RecordId,
  { catalog, invoices, purchases, purchaseReturns, siteIssues, stockMoves }: DocumentBooks,
  firstId?: RecordId,
): MoneyAmount | undefined {
  const moves = movesOfProduct(productId, stockMoves)
  const followed = new Set(
    moves.map((move) => documentOf(move) ?? move.purchaseReturnId ?? move.productionId),
  )
  const lookedAt = moves.filter(isLookAtShelf).map(({ createdAt = '' }) => createdAt)
  const lastLook = lookedAt.sort().at(-1)
  const isUnfollowed = ({ id, createdAt = '' }: StoredRecord) =>
    !followed.has(id) && (lastLook === undefined || createdAt > lastLook)
  // A shelf that began with its first bill began without what is older.
  const firstBills = moves.filter(({ isFirstBill }) => isFirstBill)
  const ownPart = ({ date: day }: Pick<StockMove, 'date'>) =>
    firstBills.some(({ date }) => date > day) ? 0 : 1
  const isOwn = (line: MergedLine) =>
    line.productId === productId && (!firstId || firstIdOf(line) === firstId)

  const { mergedIds = NO_ROWS } = byId(catalog).get(productId) ?? {}
  const firstIds = firstId ? [firstId] : [productId, ...mergedIds]

  // What went straight to a site has left the books again.
  const sentOn = (id: RecordId) => siteIssues?.some(({ purchaseId }) => purchaseId === id)
  const values = [
    ...documentsOfProduct(productId, purchases)
      .filter((purchase) => isUnfollowed(purchase) && !sentOn(purchase.id))
      .flatMap((bill) =>
        bill.items.filter(isOwn).map((line) => ownPart(bill) * line.qty * line.landedUnitCost),
      ),
    ...documentsOfProduct(productId, purchaseReturns)
      .filter(isUnfollowed)
      .flatMap((back) => back.items.filter(isOwn).map((line) => -ownPart(back) * line.qty * line.unitCost)),
    ...salesWith(productId, invoices)
      .filter((document) => isLedgerDoc(document) && isUnfollowed(document))
      .flatMap((sale) =>
        sale.items
          .flatMap(soldAlone)
          // What came back spoiled is on no shelf. A line of none moves none.
          .filter((line) => isOwn(line) && line.qty !== 0 && line.restock !== false)
          // Without a cost, a merged product's goods have left neither the books nor this shelf.
          .filter((line) => line.costAtSale || !line.mergedFrom)
          .map((line) => -onAccount(sale.type, ownPart(sale) * line.qty * (line.costAtSale ?? 0))),
      ),
    // What a run has used is in the worth of what it made.
    ...firstIds.flatMap((id) =>
      (madeWithUncounted(stockMoves).get(id) ?? NO_ROWS)
        .filter(({ productionId = '', createdAt }) => isUnfollowed({ id: productionId, createdAt }))
        .flatMap((made) => {
          const used = made.uncounted?.filter((goods) => goods.productId === id) ?? NO_ROWS
          return used.map(({ qty, cost }) => -ownPart(made) * qty * cost)
        }),
    ),
  ]
  return values.length === 0 ? undefined : roundHalfUp(sumOf(values, (value) => value))
}

/** How many were sold before the bill with which their shelf began. Nothing where it began without one. */
export function soldBeforeBill(
  productId: RecordId,
  { invoices, stockMoves }: Pick<DocumentBooks, 'invoices' | 'stockMoves'>,
): Quantity | undefined {
  const moves = movesOfProduct(productId, stockMoves)
  const bills = moves.filter(({ isFirstBill }) => isFirstBill)
  if (bills.length === 0) return undefined
  // What is only typed after that bill has left its shelf, whatever day it has.
  const followed = new Set(moves.map(({ invoiceId }) => invoiceId))
  const older = salesWith(productId, invoices).filter(
    (sale) => isLedgerDoc(sale) && !followed.has(sale.id) && bills.every(({ date }) => date > sale.date),
  )
  return sumOf(older, ({ type, items }) => {
    const own = items.flatMap(soldAlone).filter((line) => line.productId === productId)
    const qty = sumOf(own, (line) => line.qty)
    return type === 'return' ? -qty : qty
  })
}

/** Goods that are in the books already, and that no product has named, but for what those named that are judged anew: `anew`. */
export function goodsUnnamed(
  opening: WrittenOpening | undefined,
  books: GoodsBooks,
  anew: MoneyAmount = 0,
): MoneyAmount {
  const total = (byDay: ReadonlyMap<IsoDay, MoneyAmount>) => sumOf(byDay.values(), (amount) => amount)
  return Math.max(0, (opening?.stock ?? 0) + total(goodsBought(books)) - total(goodsNamed(books)) + anew)
}

/**
 * The latest purchases to which goods that are typed in now may belong. New products are taken for those of the earliest,
 * which may be wrong: whoever knows better names it all the same.
 */
export function purchasesToName(
  books: GoodsBooks,
  opening: WrittenOpening | undefined,
  today: IsoDay,
): readonly PurchaseOffered[] {
  let unnamed = tellsOfGoods(opening) ? goodsUnnamed(opening, books) : goodsByDay(books).unnamed
  return purchasesSince(addDays(today, -OFFERED_DAYS), books).flatMap((purchase) => {
    const left = leftOf(purchase, books)
    const ofNewProducts = Math.max(0, left - unnamed)
    unnamed -= left - ofNewProducts
    const isUsedUp = left === 0 || isCostPaid({ boughtBy: purchase.id }, books)
    return isUsedUp ? [] : [{ purchase, left, ofNewProducts }]
  })
}

/**
 * The opening figures as they are written down. The goods are what the products tell until somebody writes them down too,
 * and so is the day, since the first was typed. A closed period keeps the figures with which it was closed.
 */
export function openingOf(
  { opening, booksClosedThrough }: Partial<Pick<BusinessSettings, 'opening' | 'booksClosedThrough'>>,
  books: GoodsBooks,
): OpeningBalances | undefined {
  if (tellsOfGoods(opening)) return opening
  const named = goodsNamed(books)
  const stock = goodsByDay(books, named).ofOpening
  if (opening) return { ...opening, stock }
  const days = [...named.keys()].sort()
  // A deleted product may leave its day behind at 0. So do goods whose cost is still to be typed, and they count.
  const first = days.find((day) => named.get(day)) ?? days[0]
  if (!first) return undefined
  const date = booksClosedThrough ? laterDay(first, addDays(booksClosedThrough, 1)) : first
  return { date, cash: 0, bank: 0, stock }
}
