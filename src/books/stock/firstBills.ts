/**
 * Goods that are counted since their first bill. Whatever was sold of them from its day on has left the shelf, also where the sale
 * comes in later: from a phone that had not heard of the bill, or out of the trash.
 */
import { haveArrived } from '@/books/frame/arrival'
import { together } from '@/books/frame/together'
import { groupedBy, groupedByEach, NO_ROWS } from '@/core/records/lists'
import { newId, type RecordId } from '@/core/records/record'
import { goodsOf } from '@/core/sales/ingredientCosts'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import { moveIdAt, movesByDocument, type StockMove } from '@/core/stock/stockMove'
import { type IsoDay, isoTime } from '@/core/values/days'
import type { WriteBatch } from '@/platform/database/types'
import { isServerFresh } from '@/store/live/freshness'
import { getData, storedRow } from '@/store/state/snapshot'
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

/** By product, also where a dish takes it. */
const documentsMoving = groupedByEach(({ items }: InvoiceRecord) =>
  items.flatMap(goodsOf).map(({ productId }) => productId),
)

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
  return [...begun, ...leftOutOfAll(firstBills(begun))]
}

function leftOutOfAll(bills: FirstBills): readonly StockMove[] {
  // Mostly there are none, and the index below is of all sales.
  if (bills.size === 0) return NO_ROWS
  const { invoices, stockMoves } = getData()
  const [ofProducts, moves] = [documentsMoving(invoices), movesByDocument(stockMoves)]
  const documents = [...bills.values()].flatMap(([bill]) => {
    // Nearly all have theirs, and seeing so is much cheaper than planning them.
    const lacksMoves = ({ id, date }: InvoiceRecord) =>
      bill && bill.date <= date && !moves.get(id)?.some(({ productId }) => productId === bill.productId)
    return (ofProducts.get(bill?.productId ?? '') ?? NO_ROWS).filter(lacksMoves)
  })
  return [...new Set(documents)].flatMap((document) => movesLeftOut(document, undefined, bills))
}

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
  const bills = firstBills(getData().stockMoves)
  const late = leftOutOfAll(bills)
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
