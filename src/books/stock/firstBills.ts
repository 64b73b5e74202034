/**
 * Goods that are counted since their first bill. Whatever was sold of them from its day on has left the shelf, also where the sale
 * comes in later: from a phone that had not heard of the bill, or out of the trash.
 */
import { haveArrived } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import type { Books } from '@/core/books'
import { groupedBy, NO_ROWS, type Rows, recordsWith } from '@/core/records/lists'
import { newestFirst, newId, type RecordId } from '@/core/records/record'
import { goodsOf } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { documentOf, moveIdAt, movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { compareText } from '@/core/values/arabicText'
import { type IsoDay, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
import { keptRows } from '@/store/views/kept/keptRows'
import { productNow } from '@/store/views/kept/products'
import { batchDelete, batchMerge, batchOnlyWith } from '@/store/writes/batch'
import { addToStock } from '@/store/writes/fieldValues'
import { salesBehind } from './deletedGoods'
import { lateSoldCosts } from './mistypedCosts'
import { costTakenAnew, postAmongOthers } from './soldCosts'
import { firstCountSince } from './unseenGoods'

/** The product that it named at first. What was merged into another since may not have been counted. */
const firstIdOf = ({ mergedFrom, productId }: Pick<StockMove, 'mergedFrom' | 'productId'>) =>
  mergedFrom ?? productId

/** The moves that tell since when a product is counted, by its first id. */
export const firstBills = groupedBy((move: StockMove) => (move.isFirstBill ? firstIdOf(move) : undefined))

type FirstBills = ReturnType<typeof firstBills>

/** All of them in one list, which stays the same until there is another. */
const allFirstBills = groupedBy(({ isFirstBill }: StockMove) => isFirstBill)

type BilledBooks = Pick<Books, 'invoices' | 'stockMoves'> & { readonly bills: Rows<StockMove> }

/** The moves by which products begin to be counted with a bill of this day. */
export function countedSince(date: IsoDay, productIds: readonly RecordId[]): readonly StockMove[] {
  const createdAt = isoTime()
  const begun = productIds.map(
    (productId): StockMove => ({
      id: newId(),
      productId,
      date,
      createdAt,
      qty: 0,
      reason: 'adjust',
      // It has no part in what the goods cost.
      evensOut: true,
      isFirstBill: true,
      // Until then, nobody knew another cost.
      mistypedCosts: [{ productId, cost: 0, correctedAt: createdAt }],
    }),
  )
  const sales = lackingMoves({ ...getData(), bills: begun })
  return [...begun, ...sales.flatMap((sale) => movesLeftOut(sale, undefined, firstBills(begun)))]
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
  own: readonly StockMove[] = movesByDocument(getData().stockMoves).get(document.id) ?? NO_ROWS,
  bills: FirstBills = firstBills(getData().stockMoves),
): readonly StockMove[] {
  const { id, date, createdAt = '' } = document
  const counted = new Set(own.map(firstIdOf))
  return invoiceMoves(document, () => true)
    .filter((move) => {
      const [bill] = bills.get(firstIdOf(move)) ?? NO_ROWS
      const isLeftOut = bill && bill.date <= date && !counted.has(firstIdOf(move))
      return isLeftOut && !firstCountSince(createdAt, move.productId)
    })
    .map((move, at) => ({ createdAt, ...move, id: moveIdAt(id, own.length + at) }))
}

/**
 * Several phones may notice at once, so each puts a new move in the place of the one that tells of the first bill, and only the first
 * finds that one there.
 */
export async function settleFirstBills(): Promise<void> {
  if (!haveArrived('invoices') || !isServerFresh(['invoices', 'stockMoves'])) return
  const { invoices, stockMoves } = getData()
  const bills = firstBills(stockMoves)
  const lacking = lackingNow({ invoices, stockMoves, bills: allFirstBills(stockMoves).get(true) })
  const late = lacking.flatMap((sale) => movesLeftOut(sale))
  const lateIds = new Set(late.map(firstIdOf))
  const unsettled = [...bills].filter(([id, own]) => own.length > 1 || lateIds.has(id)).map(([, own]) => own)
  if (unsettled.length === 0) return
  const removed = unsettled.flat()
  const anew = unsettled.flatMap(([bill]) => (bill ? { ...bill, id: newId() } : NO_ROWS))
  await together((writes) => {
    for (const { id } of removed) batchOnlyWith(writes, 'stockMoves', id)
    for (const [bill, another] of unsettled) if (bill && another) countOnce(writes, bill)
    postAmongOthers(writes, { removed, written: [...late, ...anew], isLate: true })
  })
  // What came back has the cost of its sale, which may be right by now.
  const cameBack = late.flatMap((move) =>
    salesBehind()(move).map((invoiceId) => ({
      invoiceId,
      productId: move.productId,
      from: move.unitCost ?? 0,
    })),
  )
  await costTakenAnew([...lateSoldCosts(getData()), ...cameBack])
}

/** Two phones that typed a first bill unseen by each other have both taken the same sales off the stored figure. */
function countOnce(writes: WriteBatch, { productId }: StockMove): void {
  const [stored, now] = [storedRow('catalog', productId), productNow(productId)]
  if (stored && now) batchMerge(writes, 'catalog', productId, { stock: addToStock(now.stock - stored.stock) })
}

/** For goods that nobody counts any longer. */
export function forgetFirstBill(writes: WriteBatch, productId: RecordId): void {
  for (const { id } of firstBills(getData().stockMoves).get(productId) ?? NO_ROWS)
    batchDelete(writes, 'stockMoves', id)
}
