/** Which bills have brought the goods that go back to a supplier, and what they say of them. */
import type { Books } from '@/core/books'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitsNowOn } from '@/core/stock/recounts'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { Purchase, ToldPrice } from './purchase'

type Known = Pick<Books, 'purchases' | 'purchaseReturns' | 'stockMoves'>

type GoingBack = {
  readonly productId: RecordId
  readonly qty: Quantity
  /** None for stock without an expiry day. */
  readonly batchId?: RecordId
  /** The bill that brought the goods, where it is known. */
  readonly purchaseId?: RecordId
  /** Else his bills tell, or those of anybody where he has none. */
  readonly supplierId?: RecordId
}

/** What one line of a bill has brought. */
type BilledLine = {
  readonly qty: Quantity
  /** In the home currency. */
  readonly unitCost: MoneyAmount
  readonly batchId?: RecordId
  readonly told: ToldPrice
}

/** `told` is absent where somebody else's bill says it. */
export type BilledGoods = Pick<BilledLine, 'qty' | 'unitCost'> & Partial<Pick<BilledLine, 'told'>>

/**
 * As many as the latest bill has brought and did not get back yet, then of the one before. All that no bill has brought counts
 * as of the earliest.
 */
export function billedGoods(books: Known, goods: GoingBack): readonly BilledGoods[] {
  const { productId, batchId, purchaseId, supplierId } = goods
  const all = documentsOfProduct(productId, books.purchases)
  const own = all.filter(({ id }) => id === purchaseId)
  const his = all.filter((bill) => supplierId && bill.supplierId === supplierId)
  const [bills = all] = [own, his].filter(({ length }) => length > 0)
  const isHis = bills[0]?.supplierId === supplierId
  // On one bill the dearest come first: what he gave for free goes back last.
  const brought = bills.flatMap((bill) =>
    linesOn(bill, productId, books.stockMoves).sort((a, b) => b.unitCost - a.unitCost),
  )
  const ofBatch = brought.filter((line) => line.batchId === batchId)
  const lines = ofBatch.length > 0 ? ofBatch : brought

  const billed: BilledGoods[] = []
  let open = goods.qty
  for (const line of lines) {
    const { unitCost, told } = line
    const left = line === lines.at(-1) ? open : line.qty - sentBackOf(line, productId, books)
    const qty = roundQty(Math.min(open, left))
    if (qty > 0) billed.push({ qty, unitCost, ...(isHis && { told }) })
    open = roundQty(open - Math.max(0, qty))
    if (open === 0) break
  }
  return billed
}

/** What a bill says of a product, line by line, in the unit of today. */
export function linesOn(bill: Purchase, productId: RecordId, stockMoves: Known['stockMoves']): BilledLine[] {
  const { id: purchaseId, currency, rate, items } = bill
  return items.flatMap((item, line) => {
    if (item.productId !== productId) return NO_ROWS
    const units = unitsNowOn(bill, item, stockMoves)
    const unitCost = item.unitCost / units
    const told = { purchaseId, line, currency, unitCost }
    return { qty: item.qty * units, unitCost: unitCost * rate, batchId: item.batchId, told }
  })
}

function sentBackOf(
  { told }: BilledLine,
  productId: RecordId,
  { purchaseReturns, stockMoves }: Known,
): Quantity {
  return sumOf(documentsOfProduct(productId, purchaseReturns), (sentBack) =>
    sumOf(sentBack.items, (item) =>
      item.told?.purchaseId === told.purchaseId && item.told.line === told.line
        ? item.qty * unitsNowOn(sentBack, item, stockMoves)
        : 0,
    ),
  )
}
