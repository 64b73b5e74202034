/**
 * Goods that are counted since their first bill. Whatever was sold of them from its day on has left the shelf, also where the sale
 * comes in later: from a phone that had not heard of the bill, or out of the trash.
 */
import { haveArrived, refuseUntilMovesArrive } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { isInClosedPeriod } from '@/books/frame/periodLock'
import { together } from '@/books/frame/together'
import { goodsUnfollowed } from '@/core/accounting/firstGoods'
import type { Books } from '@/core/books'
import { countedIn } from '@/core/catalogue/anotherUnit'
import { awaitsFirstBill, type Product } from '@/core/catalogue/product'
import type { Purchase, PurchaseItem, SoldCost } from '@/core/purchases/purchase'
import { groupBy, groupedBy, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { newestFirst, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { goodsOf } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { anchorOf } from '@/core/stock/costAnchor'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { firstIdOf } from '@/core/stock/merge/mergedLine'
import type { MergeRecord } from '@/core/stock/merge/mergeRecord'
import { billedMove } from '@/core/stock/purchaseMoves'
import { unitsNow } from '@/core/stock/recounts'
import { isOfRecount } from '@/core/stock/shelfLine'
import {
  documentOf,
  hadPartIn,
  isFirstQuantity,
  isLookAtShelf,
  madeWithUncounted,
  mergesByProduct,
  moveIdAt,
  movesByDocument,
  movesByRun,
  movesOfProduct,
  type StockMove,
  takerOf,
} from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, isoDay, isoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { roundQty } from '@/core/values/units'
import type { WriteBatch } from '@/platform/database/types'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { keptRows } from '@/store/views/kept/keptRows'
import { straysNow } from '@/store/views/kept/products'
import { batchDelete, batchMerge, batchOnlyWith, batchPut, batchReplace } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { followedMoves, followedProduct, salesBehind, takenByMove } from './deletedGoods'
import type { StockChange } from './postMoves'
import { refreshRecipeCosts } from './recipeCosts'
import { withRests } from './recounts'
import { correctSales, costTakenAnew, postAmongOthers, tellAnew } from './soldCosts'
import { qtyNow } from './uncountedGoods'
import { costedApart, goneUnseen } from './unseenCosts'
import { firstCountSince, tellsUnseen, unseenBefore } from './unseenGoods'

/** The moves that tell since when a product is counted, by its first id. */
export const firstBills = groupedBy((move: StockMove) => (move.isFirstBill ? firstIdOf(move) : undefined))

type FirstBills = ReturnType<typeof firstBills>

const firstBillsByShelf = groupedBy(({ isFirstBill, productId }: StockMove) => isFirstBill && productId)

export const firstBillsOf = (productId: RecordId) =>
  firstBillsByShelf(getData().stockMoves).get(productId) ?? NO_ROWS

/** All of them in one list, which stays the same until there is another. */
const allFirstBills = groupedBy(({ isFirstBill }: StockMove) => isFirstBill)

type BilledBooks = Pick<Books, 'invoices' | 'stockMoves'> & { readonly bills: Rows<StockMove> }

/** Goods of a shelf that named one product at first. Those that are counted already say since when that is known. */
type Begun = Pick<StockMove, 'productId' | 'mergedFrom' | 'createdAt'>

/** The goods of a product, and of all that were merged into it. */
export function goodsOfShelf(productId: RecordId): readonly Begun[] {
  const { mergedIds = NO_ROWS } = storedRow('catalog', productId) ?? {}
  return [{ productId }, ...mergedIds.map((mergedFrom) => ({ productId, mergedFrom }))]
}

type Uncounted = {
  /** What bills have brought while nobody counted them. */
  readonly billed?: readonly StockMove[]
  /** Whether they have gone from another shelf, and were missed there. */
  readonly isMissed?: (move: StockMove) => boolean
}

/** The moves by which goods begin to be counted with a bill of this day. */
export function countedSince(
  date: IsoDay,
  goods: readonly Begun[],
  { billed = NO_ROWS, isMissed = () => false }: Uncounted = {},
): readonly StockMove[] {
  const now = isoTime()
  const begun = goods.map(
    ({ productId, mergedFrom, createdAt = now }): StockMove =>
      withoutAbsent({
        id: newId(),
        productId,
        mergedFrom,
        date,
        createdAt,
        qty: 0,
        reason: 'adjust',
        // It has no part in what the goods cost.
        evensOut: true,
        isFirstBill: true,
        // Until then, nobody knew another cost.
        mistypedCosts: [{ productId, cost: 0, correctedAt: now }],
      }),
  )
  const sales = lackingMoves({ ...getData(), bills: begun })
  const sold = sales.flatMap((sale) => movesLeftOut(sale, undefined, firstBills(begun)))
  const gone = [...sold, ...usedUpSince(date, goods)]
  const late = [...billed, ...gone.filter((move) => !isMissed(move))]
  return [...begun.flatMap((bill) => withoutOlder(bill, late, gone.filter(isMissed))), ...late]
}

/** Call it once these goods have another bill, or one less. */
export async function followBills(items: readonly Pick<PurchaseItem, 'productId'>[]): Promise<void> {
  if (!haveArrived('stockMoves', 'invoices')) return
  const productIds = [...new Set(items.flatMap((item) => item.productId ?? []))]
  for (const id of productIds) await stopUnbilled(id)
  await beginWithOldest(productIds.flatMap(firstBillsOf))
}

/** In whatever order bills are typed, put right and deleted, a shelf begins with the oldest. */
async function beginWithOldest(bills: readonly StockMove[]): Promise<void> {
  for (const bill of bills) {
    const since = oldestBill(bill)
    if (!since || since === bill.date || [since, bill.date].some(isInClosedPeriod)) continue
    await leaveToOlder(bill, since)
    await beginWith(countedSince(since, [bill]), [bill])
  }
}

/** In the place of the first `bills` with which these goods began until now. */
export async function beginWith(
  written: readonly StockMove[],
  bills: readonly StockMove[] = NO_ROWS,
  { edited, write }: { readonly edited?: Product; readonly write?: (writes: WriteBatch) => void } = {},
): Promise<void> {
  const removed = bills.flatMap((bill) => [bill, ...unseenBefore(bill)])
  await together((writes) => {
    write?.(writes)
    for (const { id } of bills) batchOnlyWith(writes, 'stockMoves', id)
    postAmongOthers(writes, { removed, written, isLate: true, edited })
  })
  await costLate(written, new Set(written.map(({ productId }) => productId)))
}

/**
 * With the day on which these goods began to be counted, that may have been the bill of others that are one with them by now. So it is
 * where they have none of their own.
 */
export function oldestBill(goods: Begun & { readonly date?: IsoDay }): IsoDay | undefined {
  const { stockMoves } = getData()
  const moves = movesOfProduct(goods.productId, stockMoves)
  // What was baked has come with its run.
  const bills = moves.filter((move) => (move.purchaseId ?? move.productionId) && move.qty > 0)
  const own = bills.filter((move) => firstIdOf(move) === firstIdOf(goods) || move.date === goods.date)
  const days = (own.length > 0 ? own : bills).map(({ date }) => date)
  const shelf = storedRow('catalog', goods.productId)
  // Of the others, somebody may have typed how many there were before any bill.
  const isOfTyped = shelf?.mergedIds && (anchorOf(shelf, moves).qty > 0 || moves.some(isFirstQuantity))
  return [...days, ...(goods.date && isOfTyped ? [goods.date] : NO_ROWS)].sort()[0]
}

/**
 * Without any bill, goods that were counted since their first are what they had been before it. Another phone may know of a first bill
 * a moment before it has the goods, so only whoever changes their bills may tell.
 */
async function stopUnbilled(productId: RecordId): Promise<void> {
  const product = storedRow('catalog', productId)
  const begun = new Set(firstBillsOf(productId).map(firstIdOf))
  // Others that are one with them may have been counted before.
  if (!product || !goodsOfShelf(productId).every((goods) => begun.has(firstIdOf(goods)))) return
  const moves = movesOfProduct(productId, getData().stockMoves)
  // What was baked of them goes on costing what their bill had told, and so does what was sold before the books were closed.
  if (moves.some(({ productionId, date }) => productionId || isInClosedPeriod(date))) return
  const { qty: stock, cost: costPrice } = anchorOf(product, moves)
  const goods = countedIn({ stock, costPrice }, unitsNow({ productId }, moves))
  await stopCounting({ id: productId, ...goods })
}

/** What is counted again besides, where a bill of that day comes back which had brought these. */
export function countedAgain(date: IsoDay, moves: readonly StockMove[]) {
  const { catalog, purchases, stockMoves } = getData()
  const ids = new Set(moves.map(({ productId }) => productId))
  const products = recordsWith([...ids], catalog).filter((product) => awaitsFirstBill(product, purchases))
  if (products.length > 0) refuseUntilMovesArrive('invoices', 'purchases')
  const written = countedSince(
    date,
    products.flatMap(({ id }) => goodsOfShelf(id)),
  )
  return {
    written,
    write(writes: WriteBatch) {
      if (products.length === 0) return
      for (const product of products) {
        const costAnchor = anchorOf({ ...product, costAnchor: undefined }, stockMoves)
        batchReplace(writes, 'catalog', product.id, { trackStock: true, costAnchor })
      }
      afterwards(writes, async () => {
        await costLate(written, ids)
        // What came back of those sales has its cost from them now.
        await tellAnew(products)
      })
    },
  }
}

const movedBy = (moves: Rows<StockMove>) => roundQty(sumOf(moves, ({ qty }) => qty))

const isTaken = (move: StockMove) =>
  move.evensOut || move.invoiceId || (move.productionId && move.qty < 0) || tellsUnseen(move)

type AsBefore = Pick<Product, 'id' | 'stock' | 'costPrice' | 'costAnchor'>

type CountedByMerge = Pick<MergeRecord, 'countedEarlier' | 'soldAt'> & Partial<Pick<MergeRecord, 'mergedAt'>>

/**
 * As the goods were before anybody counted them. Whoever has bought, counted or costed them since goes on counting them. Bills from
 * before the merge that began it don't matter. What had moved while they were `countedEarlier` stays, and tells how many there are and
 * at what cost.
 */
export async function stopCounting(
  { id, costAnchor, ...uncounted }: AsBefore,
  { mergedAt: since = '', countedEarlier, soldAt }: CountedByMerge = {},
): Promise<void> {
  const staying = new Set(countedEarlier)
  const moves = movesOfProduct(id, getData().stockMoves).filter((move) => !staying.has(move.id))
  const stored = storedRow('catalog', id)
  const taken = moves.filter((move) => !isOfRecount(move))
  const isOlder = ({ purchaseId, purchaseReturnId, createdAt = '' }: StockMove) =>
    !costAnchor && (purchaseId ?? purchaseReturnId) && createdAt < since
  if (!stored || !taken.every((move) => isTaken(move) || isOlder(move))) return
  await together((writes) => {
    // Papers from before another unit go on speaking of theirs.
    const { removed, written } = withRests({ removed: taken })
    for (const move of removed) batchDelete(writes, 'stockMoves', move.id)
    for (const move of written) batchPut(writes, 'stockMoves', move)
    const { costPrice } = countedEarlier ? stored : uncounted
    const gone = countedEarlier ? movedBy(removed) - movedBy(written) : stored.stock - uncounted.stock
    const before = { trackStock: false, costPrice, costAnchor }
    batchReplace(writes, 'catalog', id, { ...before, stock: addToStock(-gone) })
    correctSales(writes, soldAnew(taken, costPrice, soldAt))
    afterwards(writes, () => refreshRecipeCosts(new Map([[id, { costPrice }]])))
  })
}

/** `cost` is that of one of today's units, for all but the sales that are known to have had another. */
const soldAnew = (
  moves: readonly StockMove[],
  cost: MoneyAmount,
  known: MergeRecord['soldAt'] = {},
): readonly SoldCost[] =>
  moves.flatMap((move) => {
    const { invoiceId = '', productId } = move
    const to = known[invoiceId] ?? cost * unitsNow(move, getData().stockMoves) * (move.unitsBack ?? 1)
    return takenByMove(move).map((from) => ({ invoiceId, productId, from, to }))
  })

function costBefore(productId: RecordId): MoneyAmount {
  const product = followedProduct(productId)
  const moves = followedMoves(productId)
  return product ? anchorOf(product, moves).cost / unitsNow({ productId }, moves) : 0
}

/** What was sold or baked before that day, and before anybody counted, was of other goods than those that the shelf begins with. */
async function leaveToOlder(bill: StockMove, since: IsoDay): Promise<void> {
  const { productId, createdAt: countedAt = '' } = bill
  const removed = movesOfProduct(productId, getData().stockMoves).filter((move) => {
    const { date, createdAt = '' } = move
    const isOlder = takerOf(move) && firstIdOf(move) === firstIdOf(bill) && date < since
    return isOlder && createdAt < countedAt && !firstCountSince(createdAt, productId)
  })
  if (removed.length === 0) return
  const sold = soldAnew(removed, costBefore(productId))
  await together((writes) => {
    for (const { id } of removed) batchOnlyWith(writes, 'stockMoves', id)
    postAmongOthers(writes, { removed, isLate: true })
    correctSales(writes, sold)
  })
  // What came back of them costs as much as they do, and the bill tells the rest.
  const saleIds = new Set(sold.map(({ invoiceId }) => invoiceId))
  const { stockMoves } = getData()
  const back = movesOfProduct(productId, stockMoves).filter((move) => {
    const behind = move.qty > 0 && firstIdOf(move) === firstIdOf(bill) ? salesBehind()(move) : NO_ROWS
    return behind.length > 0 && behind.every((id) => saleIds.has(id)) && !isInClosedPeriod(move.date)
  })
  if (back.length === 0) return
  const cost = costBefore(productId)
  const written = back.map((move) => ({ ...move, unitCost: cost * unitsNow(move, stockMoves) }))
  await together((writes) => {
    postAmongOthers(writes, { removed: back, written })
    correctSales(writes, soldAnew(back, cost))
  })
}

/** What production runs have used up since that day while nobody counted these goods, or on a phone that had not heard of it. */
function usedUpSince(since: IsoDay, goods: readonly Begun[]): readonly StockMove[] {
  const { stockMoves } = getData()
  return goods.flatMap(({ productId, mergedFrom }) => {
    const product = followedProduct(productId)
    const firstId = firstIdOf({ productId, mergedFrom })
    const isTakenBy = (productionId = '') =>
      movesByRun(stockMoves)
        .get(productionId)
        ?.some((move) => firstIdOf(move) === firstId)
    const isLacking = ({ productionId, date, createdAt = '' }: StockMove) =>
      date >= since && !isTakenBy(productionId) && !firstCountSince(createdAt, productId)
    const made = madeWithUncounted(stockMoves).get(firstId)?.filter(isLacking) ?? NO_ROWS
    return made.flatMap(({ productionId, date, createdAt, note, uncounted }) => {
      const used = uncounted?.find((each) => each.productId === firstId)
      const qty = product && used ? qtyNow(used, product) : 0
      const id = `${productionId}-${firstId}`
      const run = { productionId, date, createdAt, note, reason: 'sale' } as const
      return qty > 0 ? withoutAbsent({ ...run, id, productId, mergedFrom, qty: -qty }) : NO_ROWS
    })
  })
}

/**
 * What papers from before have in the books, or lack there, is none of the shelf that begins with a first bill. What was `missed` on
 * another shelf was sold, and not lost.
 */
function withoutOlder(
  bill: StockMove,
  late: readonly StockMove[],
  missed: readonly StockMove[],
): readonly StockMove[] {
  const { productId, createdAt = '' } = bill
  const { stockMoves, ...books } = getData()
  // Whoever has looked at the shelf since it began has not seen them there.
  const isSince = (move: StockMove) => isLookAtShelf(move) && (move.createdAt ?? '') > createdAt
  const known = movesOfProduct(productId, stockMoves).filter((move) => !move.isFirstBill && !isSince(move))
  const worthBeside = (moves: readonly StockMove[]) =>
    goodsUnfollowed(productId, { ...books, stockMoves: [...known, ...moves] }, firstIdOf(bill)) ?? 0
  // A sale that has learnt its cost since may have told it already, beside a look at the shelf.
  const learnt = known.filter((move) => tellsUnseen(move) && move.createdAt !== createdAt)
  const worth = worthBeside(late)
  const older = worth + sumOf(learnt, ({ broughtIn = 0 }) => broughtIn)
  if (!older) return [bill]
  const leftUncosted = worth - worthBeside([...late, ...missed]) || undefined
  const told = withoutAbsent({ ...bill, broughtIn: -older, ofOpening: -older, leftUncosted })
  // A closed period keeps its figures.
  const { isFirstBill: _, ...toldNow } = { ...told, id: newId(), date: isoDay() }
  return isInClosedPeriod(bill.date) ? [bill, toldNow] : [told]
}

/** Nearly all documents have their moves, and seeing so is much cheaper than planning them. */
function lackingMoves({ bills = NO_ROWS, invoices, stockMoves }: BilledBooks): readonly InvoiceRecord[] {
  // Of two products that are one by now, the older bill counts.
  const since = new Map([...bills].sort(newestFirst).map(({ productId, date }) => [productId, date]))
  const [oldest] = [...since.values()].sort()
  if (!oldest || !invoices) return NO_ROWS
  const moves = movesByDocument(stockMoves)
  return invoices.filter(({ id, type, date, items }) => {
    const lacksMove = ({ productId }: Pick<StockMove, 'productId'>) => {
      const day = since.get(productId)
      return day && day <= date && !moves.get(id)?.some((move) => move.productId === productId)
    }
    return type !== 'quote' && oldest <= date && items.some((line) => goodsOf(line).some(lacksMove))
  })
}

/** After a sale, only that one is looked at. Another first bill lets all be looked through. */
const lackingNow = keptRows<BilledBooks, RecordId, InvoiceRecord>({
  rule: lackingMoves,
  touched: { invoices: ({ id }) => [id], stockMoves: (move) => [documentOf(move)] },
  only: (books, ids) => ({ ...books, invoices: recordsWith(ids, books.invoices) }),
  keyOf: ({ id }) => id,
  order: (a, b) => compareText(a.id, b.id),
})

/**
 * The moves that a document lacks beside its `own`. Where somebody has looked at the shelf since, the goods were missing there
 * already.
 */
export function movesLeftOut(
  document: InvoiceRecord,
  own: readonly StockMove[] = movesOfDocument(document.id),
  bills: FirstBills = firstBills(getData().stockMoves),
): readonly StockMove[] {
  const { id, date, createdAt = '' } = document
  const counted = new Set(own.map(firstIdOf))
  const countedBefore = new Set(movesOfDocument(id).map(firstIdOf))
  return invoiceMoves(document, () => true).flatMap((move, at) => {
    const firstId = firstIdOf(move)
    const [bill] = bills.get(firstId) ?? NO_ROWS
    if (!bill || counted.has(firstId)) return NO_ROWS
    const isOlder = () => bill.date > date || firstCountSince(createdAt, move.productId)
    if (!countedBefore.has(firstId) && isOlder()) return NO_ROWS
    // A phone that has yet to hear of the bill may give any place among the others to other goods.
    return { createdAt, ...move, id: moveIdAt(`${id}-${firstId}`, at) }
  })
}

/** The same of a bill that comes back, whose goods nobody counted when it was deleted. */
export function billedLeftOut(purchase: Purchase, own: readonly StockMove[]): readonly StockMove[] {
  const counted = new Set(own.map(firstIdOf))
  const bills = firstBills(getData().stockMoves)
  return purchase.items.flatMap((item, at) => {
    const move = billedMove(purchase, item, at)
    const [begun] = bills.get(firstIdOf(move)) ?? NO_ROWS
    const isLeftOut = begun && move.qty !== 0 && !counted.has(firstIdOf(move))
    return isLeftOut && !firstCountSince(begun.createdAt ?? '', move.productId) ? move : NO_ROWS
  })
}

const movesOfDocument = (id: RecordId) => movesByDocument(getData().stockMoves).get(id) ?? NO_ROWS

/**
 * The moves of a sale that say something else than it does by now, and those that are right: a phone that had not heard of the first
 * bill has written it, edited it, or deleted it.
 */
function misstatedOn(saleId: RecordId): Required<Pick<StockChange, 'removed' | 'written'>> {
  const sale = storedRow('invoices', saleId)
  const own = groupBy(movesOfDocument(saleId), (move) => (move.invoiceId ? firstIdOf(move) : undefined))
  const held = groupBy(sale && movesLeftOut(sale, NO_ROWS), firstIdOf)
  const bills = firstBills(getData().stockMoves)
  const misstated = [...new Set([...own.keys(), ...held.keys()])].filter(
    (id) => bills.has(id) && movedBy(own.get(id)) !== movedBy(held.get(id)),
  )
  return {
    removed: misstated.flatMap((id) => own.get(id) ?? []),
    written: misstated.flatMap((id) => (own.has(id) ? held.get(id) : held.get(id)?.map(sinceMerge)) ?? []),
  }
}

/** Also of one that is gone. */
export function isMisstated({ id }: InvoiceRecord): boolean {
  if (firstBills(getData().stockMoves).size === 0) return false
  const { removed, written } = misstatedOn(id)
  return removed.length + written.length > 0
}

/**
 * Several phones may notice at once, so each puts a new move in the place of the one that tells of the first bill, and only the first
 * finds that one there.
 */
export async function settleFirstBills(): Promise<void> {
  if (!haveArrived('invoices') || !isServerFresh(['invoices', 'stockMoves'])) return
  await beginWithOldest(allFirstBills(getData().stockMoves).get(true) ?? NO_ROWS)
  const { invoices, stockMoves } = getData()
  const bills = firstBills(stockMoves)
  if (bills.size === 0) return
  const lacking = lackingNow({ invoices, stockMoves, bills: allFirstBills(stockMoves).get(true) })
  const saleIds = [...lacking.map(({ id }) => id), ...straysNow().map(({ documentId }) => documentId)]
  const misstated = [...new Set(saleIds)].map(misstatedOn)
  const astray = misstated.flatMap(({ removed }) => removed)
  const baked = [...bills.values()].flatMap(([bill]) => (bill ? usedUpSince(bill.date, [bill]) : NO_ROWS))
  const late = [...misstated.flatMap(({ written }) => written), ...baked.map(sinceMerge)]
  const lateIds = new Set([...astray, ...late].map(firstIdOf))
  const unsettled = [...bills].filter(([id, own]) => own.length > 1 || lateIds.has(id)).map(([, own]) => own)
  if (unsettled.length === 0) return
  const removed = [...astray, ...unsettled.flat()]
  const anew = unsettled.flatMap(([bill]) => (bill ? { ...bill, id: newId() } : NO_ROWS))
  await together((writes) => {
    for (const { id } of removed) batchOnlyWith(writes, 'stockMoves', id)
    for (const [bill, another] of unsettled) if (bill && another) countOnce(writes, bill)
    postAmongOthers(writes, { removed, written: [...late, ...anew], isLate: true })
  })
  await costLate(late, new Set([...astray, ...late].map(({ productId }) => productId)))
}

/** Whoever had not heard of a merge has sold of what that had left on the shelf. */
function sinceMerge(move: StockMove): StockMove {
  const merges = mergesByProduct(getData().stockMoves).get(move.productId) ?? NO_ROWS
  const last = merges.filter((merge) => hadPartIn(merge, move)).sort(newestFirst)[0]
  if (!last?.createdAt || last.createdAt < (move.createdAt ?? '')) return move
  return { ...move, movedOn: last.date, createdAt: isoTime(Date.parse(last.createdAt) + 1) }
}

/** What sales turn out to have taken of these products' shelves, or not to have taken, costs what it had cost there. */
async function costLate(late: readonly StockMove[], productIds: ReadonlySet<RecordId>): Promise<void> {
  // What came back has the cost of its sale, which may be right by now.
  const cameBack = late.flatMap((move) =>
    salesBehind()(move).map((invoiceId) => ({
      invoiceId,
      productId: move.productId,
      from: move.unitCost ?? 0,
    })),
  )
  const sold = costedApart(productIds).flatMap((product) => goneUnseen(product).sold)
  await costTakenAnew([...sold, ...cameBack])
}

/** Two phones that typed a first bill unseen by each other have both taken the same sales off the stored figure. */
function countOnce(writes: WriteBatch, { productId }: StockMove): void {
  const product = storedRow('catalog', productId)
  if (!product) return
  // Also by the moves that go astray: what these have taken comes back with them.
  const moves = followedMoves(productId)
  const known = anchorOf(product, moves)
  // One of them may have begun at nothing where the other has merged goods into these.
  const merged = known.qty === 0 ? moves.findLast((move) => move.costAnchor)?.costAnchor : undefined
  const moved = (merged ?? known).qty + sumOf(moves, ({ qty }) => qty)
  const stock = addToStock(roundQty(moved - product.stock))
  batchMerge(writes, 'catalog', productId, { stock, ...(merged && { costAnchor: merged }) })
}

/** For goods that nobody counts any longer. */
export function forgetFirstBill(writes: WriteBatch, productId: RecordId): void {
  for (const { id } of firstBillsOf(productId)) batchDelete(writes, 'stockMoves', id)
}
