/** Which bill has told the price of goods that went back to a supplier, and which of its lines, as these stand by now. */
import type { Books } from '@/core/books'
import { purchasesBySupplier } from '@/core/parties/supplierLedger'
import { byId, NO_ROWS, pairedByLikeness } from '@/core/records/lists'
import { oldestFirst, type RecordId } from '@/core/records/record'
import { unitsNowOn, unitsTrulyOn } from '@/core/stock/recounts'
import {
  isSameUnitCost,
  type MoneyAmount,
  parseUnitCost,
  roundUnitCost,
  unitCostText,
} from '@/core/values/money'
import { type BilledLine, linesOn } from './billedGoods'
import type { Purchase, PurchaseReturn, PurchaseReturnItem, ToldPrice } from './purchase'

type Known = Pick<Books, 'purchases' | 'batches' | 'serialUnits' | 'stockMoves'>

/** Each with the price that a bill has told, if one has. */
export function itemsAsTold(sentBack: PurchaseReturn, books: Known, decimals: number): PurchaseReturnItem[] {
  return sentBack.items.map((item) => {
    const told = toldPrice(sentBack, item, books, decimals)
    return told ? { ...item, told } : { ...item, isAgreed: true }
  })
}

/** As it was told then, or else by the bill that brought the goods where that is known, or by the latest that says so. */
function toldPrice(
  sentBack: PurchaseReturn,
  item: PurchaseReturnItem,
  books: Known,
  decimals: number,
): ToldPrice | undefined {
  if (item.told || item.isAgreed) return item.told
  const { purchases, stockMoves } = books
  const { supplierId, date } = sentBack
  const known = billsOf(sentBack, item, books)
  const written = asWritten(item.unitCost, item, decimals)
  return (purchasesBySupplier(purchases).get(supplierId) ?? NO_ROWS)
    .filter((bill) => bill.date <= date && (known.length === 0 || known.includes(bill.id)))
    .sort(oldestFirst)
    .flatMap((bill) =>
      linesAsCounted(bill, sentBack, item, stockMoves).filter(
        ({ told }) => asWritten(told.unitCost * bill.rate, item, decimals) === written,
      ),
    )
    .at(-1)?.told
}

/** A price of one unit, as the form of the return writes it: for a pack where the goods are counted in packs. */
function asWritten(unitCost: MoneyAmount, item: PurchaseReturnItem, decimals: number): MoneyAmount {
  const perPack = unitsEach(item)
  return parseUnitCost(unitCostText(roundUnitCost(unitCost * perPack), decimals), decimals) / perPack
}

/** Those that brought the goods, as far as that is known. A numbered device has its own. */
export function billsOf(
  { purchaseId }: PurchaseReturn,
  { units = NO_ROWS, batchId = '' }: PurchaseReturnItem,
  { batches, serialUnits }: Known,
): readonly RecordId[] {
  const ofDevices = units.flatMap(({ id }) => byId(serialUnits).get(id)?.purchaseId ?? NO_ROWS)
  if (ofDevices.length > 0) return ofDevices
  const known = purchaseId ?? byId(batches).get(batchId)?.purchaseId
  return known ? [known] : NO_ROWS
}

/** What a bill says of these goods, line by line, with the price of one of the unit in which they went back. */
export function linesAsCounted(
  bill: Purchase,
  sentBack: PurchaseReturn,
  item: PurchaseReturnItem,
  stockMoves: Known['stockMoves'],
): readonly BilledLine[] {
  if (!item.productId) return NO_ROWS
  const units = unitsTrulyOn(sentBack, item, stockMoves)
  // Of boxes that turned out to hold more, only a whole one costs what it did. Loose pieces stay at what they were said to cost by then.
  const isResized = units !== unitsNowOn(sentBack, item, stockMoves)
  const lines = linesOn(bill, item.productId, stockMoves, isResized ? undefined : (sentBack.createdAt ?? ''))
  return lines.map((line) => ({ ...line, told: { ...line.told, unitCost: line.told.unitCost * units } }))
}

/**
 * The line that told a price. Lines may have moved since, so one that still says the same comes before another that has taken its
 * place.
 */
export function lineOf(price: ToldPrice, lines: readonly BilledLine[]): BilledLine | undefined {
  const isInPlace = ({ told }: BilledLine) => told.line === price.line
  const alike = lines.filter((each) => each.told.currency === price.currency && isPricedAs(each, price))
  return alike.find(isInPlace) ?? alike[0] ?? lines.find(isInPlace)
}

/**
 * The line that told a price, as it stands on the bill by now. Whoever puts a bill right may take a line out and type it again
 * below: the more it says the same, the sooner it is the same, and surely where it names the same devices. None once it is gone, and
 * then the price stays.
 */
export function lineNow(
  told: ToldPrice,
  before: readonly BilledLine[],
  after: readonly BilledLine[],
): BilledLine | undefined {
  const line = lineOf(told, before)
  const found = pairedByLikeness(before, after, (one, now) => {
    const isInPlace = before.indexOf(one) === after.indexOf(now)
    const hasItsDevices = one.unitIds?.some((id) => now.unitIds?.includes(id)) ?? false
    const likeness =
      8 * Number(hasItsDevices) +
      4 * Number(isPricedAs(now, one.told)) +
      2 * Number(now.qty === one.qty) +
      Number(isInPlace)
    return likeness || undefined
  })
  return line && found.get(line)
}

const isPricedAs = ({ told }: BilledLine, { unitCost }: ToldPrice) => isSameUnitCost(told.unitCost, unitCost)

export const unitsEach = ({ qty, packQty }: Pick<PurchaseReturnItem, 'qty' | 'packQty'>) =>
  packQty ? qty / packQty : 1
