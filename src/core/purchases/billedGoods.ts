/** Which bills have brought the goods that go back to a supplier, and what they say of them. */
import type { Books } from '@/core/books'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { NO_ROWS, perList, rememberLast } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { unitCalled, unitsTrulyOn } from '@/core/stock/recounts'
import type { IsoDay, IsoTime } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import type { Purchase, PurchaseReturn, PurchaseReturnItem, ToldPrice } from './purchase'

type Known = Pick<Books, 'purchases' | 'purchaseReturns' | 'stockMoves'>

/** The bill that brought goods, where it is known, and the place of their line on it. */
export type BroughtBy = Partial<Pick<ToldPrice, 'purchaseId' | 'line'>>

/** Goods of one product that go back, or did. */
type GoingBack = BroughtBy & {
  readonly qty: Quantity
  /** None for stock without an expiry day. */
  readonly batchId?: RecordId
  /** Whole packs first go back to the bills that brought them as such. */
  readonly packUnit?: string
  /** Where no bill is known, his bills tell, or those of anybody where he has none. */
  readonly supplierId?: RecordId
  /** When they go back. Without a day, every bill may have brought them. */
  readonly date?: IsoDay
}

type Asked = GoingBack & {
  readonly productId: RecordId
  /** What goes back with them, on earlier lines. */
  readonly earlier?: readonly Gone[]
}

/** What one line of a bill has brought. */
export type BilledLine = {
  readonly bill: Purchase
  readonly qty: Quantity
  /** In the home currency. */
  readonly unitCost: MoneyAmount
  readonly batchId?: RecordId
  readonly packUnit?: string
  readonly unitIds?: readonly RecordId[]
  readonly told: ToldPrice
}

/** `told` is absent where somebody else's bill says it. */
export type BilledGoods = Pick<BilledLine, 'qty' | 'unitCost'> & Partial<Pick<BilledLine, 'told'>>

const isPriced = ({ unitCost }: BilledLine) => unitCost > 0

/**
 * As many as the latest bill by that day has brought and did not get back yet, then of the one before, and at the very end what
 * he gave for free. All that no bill has brought counts as of the earliest that has a price.
 */
export function billedGoods(books: Known, goods: Asked): readonly BilledGoods[] {
  const { productId, supplierId, earlier = NO_ROWS } = goods
  const withThem = earlier.filter((item) => item.productId === productId)
  const left = linesWithout(
    withThem.map((item) => ({ ...item, supplierId })),
    linesNotBack(productId, books),
  )
  const lines = linesFor(goods, left)
  const earliest = lines.findLast(isPriced) ?? lines.at(-1)
  const unbilled = Math.max(0, goods.qty - sumOf(lines, ({ qty }) => qty))
  const billed: BilledGoods[] = []
  let open = goods.qty
  for (const line of lines) {
    const { bill, unitCost, told } = line
    const qty = roundQty(Math.min(open, line === earliest ? line.qty + unbilled : line.qty))
    if (qty > 0) billed.push({ qty, unitCost, ...(bill.supplierId === supplierId && { told }) })
    open = roundQty(open - qty)
  }
  return billed
}

/** Which of the lines may have brought the goods. What he gave for free goes back last. */
function linesFor(
  { purchaseId, line, supplierId, batchId, packUnit, date }: GoingBack,
  lines: readonly BilledLine[],
): readonly BilledLine[] {
  const own = lines.filter(({ bill }) => bill.id === purchaseId)
  const ofLine = own.filter(({ told }) => told.line === line)
  const his = lines.filter(({ bill }) => supplierId && bill.supplierId === supplierId)
  const [known = lines] = [ofLine, own, his].filter(({ length }) => length > 0)
  const byThen = known.filter(({ bill }) => !date || bill.date <= date)
  const brought = byThen.length > 0 ? byThen : known.filter(({ bill }) => bill === known.at(-1)?.bill)
  const ofBatch = brought.filter((each) => each.batchId === batchId)
  const rank = (each: BilledLine) =>
    isPriced(each) ? 1 + Number(packUnit !== undefined && each.packUnit === packUnit) : 0
  return [...(ofBatch.length > 0 ? ofBatch : brought)].sort((a, b) => rank(b) - rank(a))
}

/** In the unit of today. Without a day they go back just now. */
type Gone = PurchaseReturnItem & Partial<Pick<PurchaseReturn, 'supplierId' | 'date'>>

/**
 * What lines have left once these goods are gone. Those that went at no bill's price were of the latest that the supplier had
 * written by then.
 */
function linesWithout(gone: readonly Gone[], lines: readonly BilledLine[]): readonly BilledLine[] {
  if (gone.length === 0) return lines
  const left = new Map(lines.map((line) => [line, line.qty]))
  function takeFrom(some: readonly BilledLine[], qty: Quantity): Quantity {
    let open = qty
    for (const line of some) {
      const taken = Math.min(open, left.get(line) ?? 0)
      left.set(line, roundQty((left.get(line) ?? 0) - taken))
      open = roundQty(open - taken)
      if (open === 0) break
    }
    return open
  }
  for (const item of [...gone].sort((a, b) => Number(!a.told) - Number(!b.told))) {
    const { told, supplierId, date, qty } = item
    const isNamed = ({ bill, told: { line } }: BilledLine) =>
      bill.id === told?.purchaseId && line === told.line
    const open = told ? takeFrom(lines.filter(isNamed), qty) : qty
    if (open === 0) continue
    const known = lines.filter(({ bill }) => !date || (bill.supplierId === supplierId && bill.date <= date))
    takeFrom(linesFor({ ...item, purchaseId: told?.purchaseId }, known), open)
  }
  return lines.map((line) => ({ ...line, qty: left.get(line) ?? 0 }))
}

/** What each line has brought and did not go back yet, the latest bill first. Kept, since a form asks with each keystroke. */
const linesLeft = perList((bills: readonly Purchase[]) =>
  rememberLast((productId: RecordId, returns: readonly PurchaseReturn[], stockMoves: Known['stockMoves']) => {
    // On one bill the dearest come first.
    const lines = bills.flatMap((bill) =>
      linesOn(bill, productId, stockMoves).sort((a, b) => b.unitCost - a.unitCost),
    )
    const gone = returns.flatMap((sentBack) => {
      const { supplierId, date, items } = sentBack
      const own = items.filter((item) => item.productId === productId)
      return own.map((item) => ({
        ...item,
        supplierId,
        date,
        qty: item.qty * unitsTrulyOn(sentBack, item, stockMoves),
      }))
    })
    return linesWithout(gone, lines)
  }),
)

/** What the bills that brought a product have left of it, line by line, the latest bill first. */
export function linesNotBack(
  productId: RecordId,
  { purchases, purchaseReturns, stockMoves }: Known,
): readonly BilledLine[] {
  const returns = documentsOfProduct(productId, purchaseReturns)
  return linesLeft(documentsOfProduct(productId, purchases))(productId, returns, stockMoves)
}

/** Whether some of a bill's goods have gone back since. */
export function hasGoodsGone(bill: Purchase, books: Known): boolean {
  return [...new Set(bill.items.map(({ productId = '' }) => productId))].some((productId) => {
    if (documentsOfProduct(productId, books.purchaseReturns).length === 0) return false
    const left = linesNotBack(productId, books).filter((line) => line.bill.id === bill.id)
    return sumOf(left, ({ qty }) => qty) < sumOf(linesOn(bill, productId, books.stockMoves), ({ qty }) => qty)
  })
}

/** What a bill says of a product, line by line, in the unit of today. */
export function linesOn(
  bill: Purchase,
  productId: RecordId,
  stockMoves: Known['stockMoves'],
  by?: IsoTime,
): BilledLine[] {
  const { id: purchaseId, currency, rate, items } = bill
  return items.flatMap((item, line) => {
    if (item.productId !== productId) return NO_ROWS
    const units = unitsTrulyOn(bill, item, stockMoves, by)
    const unitCost = item.unitCost / units
    const told = { purchaseId, line, currency, rate, unitCost }
    // Cartons that were the unit itself are packs since cans are counted.
    const { batchId, packUnit = unitCalled(productId, units, stockMoves), unitIds } = item
    return { bill, qty: item.qty * units, unitCost: unitCost * rate, batchId, packUnit, unitIds, told }
  })
}
