/**
 * The goods of deleted products. Their papers may still be corrected, deleted or brought back, and a sale may come in late:
 * their shelf is followed as before, and all that it would hold is written off.
 */
import { haveArrived } from '@/books/frame/arrival'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { runsAreOff } from '@/books/frame/runs'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import type { Product } from '@/core/catalogue/product'
import { tellsOfGoods } from '@/core/money/openingBalances'
import type { SoldCost } from '@/core/purchases/purchase'
import { addTo, groupBy, groupedBy, kept, NO_ROWS, perList, type Rows } from '@/core/records/lists'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { mendSorted } from '@/core/records/sorted'
import { isEqual } from '@/core/records/unchanged'
import { costsTaken } from '@/core/sales/ingredientCosts'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { salesUndoneBy } from '@/core/sales/returns'
import { anchorOf } from '@/core/stock/costAnchor'
import { isIngredient, lineMoving } from '@/core/stock/invoiceMoves'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import type { SerialUnit } from '@/core/stock/serials'
import { keepLine } from '@/core/stock/shelfLine'
import {
  dayOnShelf,
  inShelfOrder,
  isToldCost,
  mergesByProduct,
  movesByDocument,
  movesOfProduct,
  type StockMove,
} from '@/core/stock/stockMove'
import { unitStatesIn, unitsInStock } from '@/core/stock/unitStates'
import { takenShort } from '@/core/stock/valuation'
import { addDays, type IsoDay, isoDay, isoTime, laterDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { getData, storedRow } from '@/store/state/snapshot'
import { batchDelete, batchPut } from '@/store/writes/batch'
import { openingPart } from './firstGoods'
import { withProductsNow } from './mergedGoods'

/** Two phones that delete a product unseen by each other write its stock off once. */
export const writeOffId = (productId: RecordId): RecordId => `${productId}-deleted`

export const isOfDeletion = ({ id, productId }: StockMove) => id.startsWith(writeOffId(productId))

/** The moves that have deleted a product, by that. */
export const deletionsByProduct = groupedBy(({ deleted, productId }: StockMove) => deleted && productId)

/** As it was when it was deleted. Nothing for one whose quantity nobody had followed. */
export const deletedProduct = (id: RecordId = ''): Product | undefined =>
  getData().catalog && !storedRow('catalog', id)
    ? storedRow('stockMoves', writeOffId(id))?.deleted
    : undefined

/** The product, also once it is deleted: as it would be by now. */
export function followedProduct(id: RecordId): Product | undefined {
  const stored = storedRow('catalog', id)
  const deleted = stored ? undefined : storedRow('stockMoves', writeOffId(id))?.deleted
  if (!deleted) return stored
  const moves = followedMoves(id)
  const stock = roundQty(anchorOf(deleted, moves).qty + sumOf(moves, ({ qty }) => qty))
  return { ...deleted, stock }
}

/** Sorted when they are first asked for, and from then on mended. */
const sortedByProduct = kept(
  (_moves: readonly StockMove[]) => new Map<RecordId, readonly StockMove[]>(),
  (sorted, { gone, come }) => {
    const cameTo = groupBy(come, ({ productId }) => productId)
    const wentFrom = groupBy(gone, ({ productId }) => productId)
    for (const id of new Set([...wentFrom.keys(), ...cameTo.keys()])) {
      const own = sorted.get(id)
      const changes = { gone: wentFrom.get(id) ?? NO_ROWS, come: cameTo.get(id) ?? NO_ROWS }
      if (!own) continue
      const mended = mendSorted(own, changes, inShelfOrder)
      keepLine(own, mended)
      sorted.set(id, mended)
    }
    return sorted
  },
)

/** A product's moves, the oldest first. A save replays them several times, and would sort them each time. */
export function movesInOrder(productId: RecordId): readonly StockMove[] {
  const { stockMoves } = getData()
  const sorted = sortedByProduct(stockMoves)
  const moves = sorted.get(productId) ?? [...movesOfProduct(productId, stockMoves)].sort(inShelfOrder)
  sorted.set(productId, moves)
  return moves
}

/** Goods of an earlier day that are taken at the cost of now go behind all that has moved by then. */
export function lastMovedOn({ productId, date }: Pick<StockMove, 'productId' | 'date'>): IsoDay {
  const last = date < isoDay() && haveArrived('stockMoves') ? movesInOrder(productId).at(-1) : undefined
  return last ? laterDay(date, dayOnShelf(last)) : date
}

/**
 * Of several products, nobody can tell what had cost what before they were merged: what is taken late has their common cost. Of
 * goods without a cost, it has the one that their first bill told.
 */
export function behindKnownCosts<Goods extends Pick<StockMove, 'productId' | 'date'>>(
  goods: Goods,
): Goods & Pick<StockMove, 'movedOn'> {
  const { productId, date } = goods
  const merges = mergesByProduct(getData().stockMoves).get(productId) ?? NO_ROWS
  const billed = movesInOrder(productId).find(({ purchaseId }) => purchaseId)
  const known = billed && isToldCost(billed) ? laterDay(date, dayOnShelf(billed)) : date
  const movedOn = merges.reduce((day, merge) => laterDay(day, merge.date), known)
  return movedOn === date ? goods : { ...goods, movedOn }
}

const withoutWriteOffs = perList((moves: readonly StockMove[]) => moves.filter((move) => !isOfDeletion(move)))

/**
 * The moves of its shelf, from which nothing is written off while it is deleted. The oldest come first.
 */
export function followedMoves(productId: RecordId): readonly StockMove[] {
  const moves = movesInOrder(productId)
  return storedRow('catalog', productId) ? moves : withoutWriteOffs(moves)
}

/** The same once `changed` have gone or been replaced, and `come` are there. */
export function movesAfter(
  before: readonly StockMove[],
  changed: readonly StockMove[],
  come: readonly StockMove[],
): readonly StockMove[] {
  const gone = changed.flatMap(({ id }) => storedRow('stockMoves', id) ?? NO_ROWS)
  return mendSorted(before, { gone, come }, inShelfOrder)
}

/** Call it once the moves of these products are written. Those that are not deleted are passed by. */
export async function writeOffDeleted(productIds: Iterable<RecordId>): Promise<void> {
  if (!haveArrived('stockMoves', 'catalog')) return
  const deletions = deletionsByProduct(getData().stockMoves)
  const deleted = [...new Set(productIds)].filter((id) => deletions.has(id) && !storedRow('catalog', id))
  const changed = deleted
    .flatMap(writeOffsOf)
    .filter((move) => !isEqual(move, storedRow('stockMoves', move.id)))
  const back = deleted.length > 0 && haveArrived(...DEVICE_LISTS) ? devicesOnShelf(deleted) : NO_ROWS
  if (changed.length + back.length === 0) return
  await together((writes) => {
    for (const move of changed) batchPut(writes, 'stockMoves', move)
    for (const { id } of back) batchDelete(writes, 'serialUnits', id)
  })
}

export const DEVICE_LISTS = ['serialUnits', 'invoices', 'purchaseReturns'] as const

/**
 * Those of deleted products leave the register, or their numbers could never be entered again. One that is sold stays until it comes
 * back.
 */
export function devicesOnShelf(productIds: readonly RecordId[]): readonly SerialUnit[] {
  const states = unitStatesIn(getData())
  return productIds.flatMap((id) => unitsInStock(id, states))
}

/** For what a phone has sold or bought of them before it heard of the deletion. */
export function writeOffLate(): Promise<void> {
  return inTurn(async () => {
    if (!runsAreOff()) await writeOffDeleted(deletionsByProduct(getData().stockMoves).keys())
  })
}

function writeOffsOf(productId: RecordId): StockMove[] {
  const product = storedRow('catalog', productId) ? undefined : followedProduct(productId)
  const first = product && storedRow('stockMoves', writeOffId(productId))
  if (!first) return []
  const { stockMoves, settings } = getData()
  const moves = followedMoves(productId)
  const written = movesOfProduct(productId, stockMoves).filter(isOfDeletion)
  const closed = written.filter(({ date }) => isInClosedPeriod(date))
  const left = leftByDay(written, anchorOf(product, moves).qty, [...moves, ...closed])

  const cost = costOfLeft(product)
  const worth = product.stock * cost + sumOf(closed, ({ qty, unitCost = 0 }) => qty * unitCost)
  const qtyLeft = roundQty(sumOf(left.values(), (qty) => qty))
  const unitCost = closed.length > 0 && qtyLeft !== 0 ? worth / qtyLeft : cost

  const { deleted, broughtIn, ofOpening, ...shared } = first
  const known = tellsOfGoods(settings?.opening) ? { broughtIn, ofOpening } : openingPart(product, moves)
  const days = new Set([...written.map(({ date }) => date), ...left.keys()])
  return [...days].flatMap((date): StockMove[] => {
    const qty = 0 - roundQty(left.get(date) ?? 0)
    if (isInClosedPeriod(date)) return []
    if (date === first.date) return [withoutAbsent({ ...shared, deleted, ...known, qty, unitCost })]
    const id = `${first.id}-${date}`
    const before = storedRow('stockMoves', id)
    return before || qty !== 0
      ? [{ ...shared, createdAt: isoTime(), ...before, id, date, qty, unitCost }]
      : []
  })
}

const storedOr = (saved: InvoiceRecord | undefined, invoiceId: RecordId = '') =>
  saved?.id === invoiceId ? saved : storedRow('invoices', invoiceId)

/** The document of some goods, where the one that is being saved is given as it will be stored. It may name a merged product yet. */
export function documentOf(invoiceId?: RecordId, saved?: InvoiceRecord): InvoiceRecord | undefined {
  const sale = storedOr(saved, invoiceId)
  return sale && withProductsNow(sale)
}

/** At what costs a sale has taken a product's goods. */
export const takenBy = (invoiceId: RecordId, productId: RecordId, saved?: InvoiceRecord): MoneyAmount[] =>
  costsOn(documentOf(invoiceId, saved)?.items, productId)

/** The same for one of its moves. */
export const takenByMove = (move: StockMove, saved?: InvoiceRecord): MoneyAmount[] =>
  costsOn(linesOfMove(move, saved), move.productId, firstIdOf(move))

/** What was added to a document once its goods were counted in another unit has moves of its own. */
export function linesOfMove(
  { invoiceId, createdAt }: StockMove,
  saved?: InvoiceRecord,
): readonly InvoiceLine[] {
  const lines = documentOf(invoiceId, saved)?.items ?? NO_ROWS
  const added = lines.filter(({ addedAt }) => addedAt && addedAt === createdAt)
  return added.length > 0 ? added : lines.filter(({ addedAt }) => !addedAt)
}

const costsOn = (lines: Rows<InvoiceLine>, productId: RecordId, firstId?: RecordId) => [
  ...new Set(lines?.flatMap((line) => costsTaken(line, productId, firstId))),
]

type Back = Pick<StockMove, 'id' | 'productId' | 'mergedFrom' | 'note' | 'invoiceId'>

/**
 * The places of the lines on a return that have brought these goods: of one, or of all dishes with an ingredient. None for other
 * documents. One that is being saved is given with its moves.
 */
export const placesBack =
  (saved?: InvoiceRecord, written?: readonly StockMove[]) =>
  (move: Back): readonly number[] => {
    const document = storedOr(saved, move.invoiceId)
    if (document?.type !== 'return') return NO_ROWS
    const { id, items } = document
    const moves = document === saved ? written : movesByDocument(getData().stockMoves).get(id)
    const line = lineMoving(move, document, moves ?? NO_ROWS)
    if (line) return [items.indexOf(line)]
    const isOfDish = ({ recipe }: InvoiceLine) =>
      isIngredient(move) && recipe?.uses.some((use) => firstIdOf(use) === firstIdOf(move))
    const dishes = items.flatMap((each, at) => (isOfDish(each) ? at : []))
    return dishes.length > 0 ? dishes : [...items.keys()]
  }

/** Of which sales goods came back. */
export const salesBehind = (saved?: InvoiceRecord, written?: readonly StockMove[]) => {
  const placesOf = placesBack(saved, written)
  return (move: Back): readonly RecordId[] => {
    const document = storedOr(saved, move.invoiceId)
    const sales = document ? salesUndoneBy(document) : NO_ROWS
    if (sales.length < 2) return sales
    return [...new Set(placesOf(move).flatMap((at) => document?.items[at]?.sourceId ?? NO_ROWS))]
  }
}

/** What sales have taken of a product's goods, each at its cost, to be told what that had been. */
export function soldCostsOf(
  productId: RecordId,
  isAsked: (move: StockMove, cost: MoneyAmount) => boolean,
): SoldCost[] {
  return followedMoves(productId).flatMap((move) => {
    const { invoiceId, qty } = move
    if (!invoiceId || qty >= 0) return []
    const costs = takenByMove(move).filter((cost) => isAsked(move, cost))
    return costs.map((from) => ({ invoiceId, productId, from, to: 0 }))
  })
}

/** What one costs that is written off. No bill tells of goods that are missing below zero: they went out at some cost. */
export function costOfLeft(product: Product): MoneyAmount {
  const { id: productId, stock, costPrice } = product
  if (stock >= 0) return costPrice
  const moves = followedMoves(productId)
  const short = takenShort(anchorOf(product, moves), moves)
  const taken = moves
    .filter(({ id, qty }) => qty < 0 && short.has(id))
    .flatMap((move) => {
      const { qty, unitCost, purchaseReturnId } = move
      // Where a supplier gave more or less than they had cost, the books have the difference already.
      const [cost = purchaseReturnId ? costPrice : unitCost] = takenByMove(move)
      return cost ? { qty, worth: qty * cost } : []
    })
  return taken.length > 0 ? sumOf(taken, ({ worth }) => worth) / sumOf(taken, ({ qty }) => qty) : costPrice
}

/**
 * What has moved since the deletion goes on its own day, and what a closed period lacks on the first open one that has been
 * `written`, or today.
 */
function leftByDay(
  written: readonly StockMove[],
  atStart: Quantity,
  moves: readonly StockMove[],
): ReadonlyMap<IsoDay, Quantity> {
  const { booksClosedThrough = '' } = getData().settings ?? {}
  const days = written.map(({ date }) => date).sort()
  const [deletedOn = isoDay()] = days
  const today = booksClosedThrough ? laterDay(isoDay(), addDays(booksClosedThrough, 1)) : isoDay()
  const firstOpen = days.find((day) => day > booksClosedThrough) ?? today
  const left = new Map<IsoDay, Quantity>()
  for (const { date, qty } of [{ date: deletedOn, qty: atStart }, ...moves]) {
    const day = laterDay(date, deletedOn)
    addTo(left, isInClosedPeriod(day) ? firstOpen : day, qty)
  }
  return left
}
