/** What a supplier gives back for goods, as the bill that told their price says it: in its currency, and at its rate. */
import type { Books } from '@/core/books'
import { isSameSize } from '@/core/catalogue/packs'
import { foreignDecimals, HOME_CURRENCY, isHome } from '@/core/money/currencies'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { purchasesBySupplier } from '@/core/parties/supplierLedger'
import { addTo, byId, groupBy, NO_ROWS, type Rows } from '@/core/records/lists'
import { oldestFirst, type RecordId, withoutAbsent } from '@/core/records/record'
import { isOfOlderUnit, unitsTrulyOn } from '@/core/stock/recounts'
import { exceeds } from '@/core/stock/valuation'
import { isSameUnitCost } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import type { Quantity } from '@/core/values/units'
import { type BilledLine, linesNotBack } from './billedGoods'
import { lineValue } from './landedCost'
import {
  creditedAt,
  type Purchase,
  type PurchaseReturn,
  type PurchaseReturnItem,
  type ToldPrice,
  totalSentBack,
} from './purchase'
import { billsOf, itemsAsTold, lineNow, lineOf, linesAsCounted, unitsEach } from './toldPrices'

type Known = Pick<Books, 'purchases' | 'purchaseReturns' | 'batches' | 'serialUnits' | 'stockMoves'>

/** A bill as it stood, unless it is new or comes back, and as it stands from now on, unless it is deleted. */
export type BillChange = {
  readonly before?: Purchase
  readonly after?: Purchase
  /** The deleted one that a new bill is typed for, or that comes back. */
  readonly inPlaceOf?: RecordId
}

type Repriced = (item: PurchaseReturnItem, told: ToldPrice, sentBack: PurchaseReturn) => PurchaseReturnItem

export function purchasesAfter(
  { before, after }: BillChange,
  purchases: Rows<Purchase>,
): readonly Purchase[] {
  const others = (purchases ?? NO_ROWS).filter(({ id }) => id !== (after ?? before)?.id)
  return after ? [...others, after] : others
}

/** Whether goods of this bill went back to somebody else than the supplier on whose account it stands now. */
export const wentToAnother = (
  sentBack: PurchaseReturn,
  { id, supplierId }: Pick<Purchase, 'id' | 'supplierId'>,
): boolean => sentBack.supplierId !== supplierId && sentBack.items.some(({ told }) => told?.purchaseId === id)

/**
 * Whether they went back at a price or a rate that the bill no longer has, or has at another place: one of two phones had not heard
 * of the other.
 */
export const wentAtOldPrice = (sentBack: PurchaseReturn, bill: Purchase, { stockMoves }: Known): boolean =>
  sentBack.items.some((item) => {
    const { told } = item
    if (told?.purchaseId !== bill.id || told.currency !== bill.currency) return false
    const lines = linesAsCounted(bill, sentBack, item, stockMoves)
    const { unitCost, line } = lineOf(told, lines)?.told ?? told
    const isAsTold = isSameUnitCost(unitCost, told.unitCost) && (told.line ?? line) === line
    return !isAsTold || (told.rate ?? bill.rate) !== bill.rate
  })

/**
 * The returns whose prices this bill has told, or the one in whose place it stands, as they are from then on. Given to another
 * supplier, it takes along those of its goods, once all their other bills are his as well. What the former one's other bills may have
 * brought stays with him, as theirs.
 */
export function returnsAfter(change: BillChange, books: Known, decimals: number): readonly PurchaseReturn[] {
  const { before, after, inPlaceOf } = change
  const bill = after ?? before
  const toldBy = inPlaceOf ?? before?.id
  if (!bill?.supplierId || !toldBy) return NO_ROWS
  const { supplierId, supplierName = '' } = bill
  const ofBill = (books.purchaseReturns ?? NO_ROWS).flatMap((sentBack) => {
    const isHis = sentBack.supplierId === supplierId
    const wasHis =
      sentBack.supplierId === before?.supplierId || wentToAnother(sentBack, { id: toldBy, supplierId })
    if (!isHis && !wasHis) return NO_ROWS
    const asTold = { ...sentBack, items: itemsAsTold(sentBack, books, decimals) }
    return isHis || isOnlyOf({ id: toldBy, supplierId }, asTold, books) ? asTold : NO_ROWS
  })
  const ofAnother = ofBill.filter((sentBack) => sentBack.supplierId !== supplierId)
  const booksAfter = { ...books, purchases: purchasesAfter(change, books.purchases) }
  const staying = stayingOf(ofAnother, booksAfter, decimals)
  const repriced = !after
    ? keepingPriceOf(bill)
    : before
      ? atRate(before, after, books, decimals)
      : atPriceOf(after, books, decimals)
  const following = ofBill.flatMap((sentBack) => {
    if (byId(staying).has(sentBack.id)) return NO_ROWS
    const his = sentBack.supplierId === supplierId ? sentBack : { ...sentBack, supplierId, supplierName }
    const items = sentBack.items.map((item) => {
      const { told } = item
      return told?.purchaseId === toldBy ? repriced(item, told, sentBack) : item
    })
    if (items.some((item, at) => item !== sentBack.items[at]))
      return { ...his, items, total: totalSentBack(items) }
    return his === sentBack ? NO_ROWS : his
  })
  return [...staying, ...following]
}

/** Those of a bill that is another supplier's by now whose goods the former one's other bills have left as well. */
function stayingOf(
  ofBill: readonly PurchaseReturn[],
  books: Known,
  decimals: number,
): readonly PurchaseReturn[] {
  let others = (books.purchaseReturns ?? NO_ROWS).filter(({ id }) => !byId(ofBill).has(id))
  return [...ofBill].sort(oldestFirst).flatMap((sentBack) => {
    const ofOthers = asOfOthers(sentBack, { ...books, purchaseReturns: others }, decimals)
    if (!ofOthers) return NO_ROWS
    others = [...others, ofOthers]
    return ofOthers
  })
}

/**
 * Goods that only their price ascribes to a bill may be of any that their supplier had written by then and that has as many left. They
 * are of those once that bill turns out to be another's, and keep their price.
 */
function asOfOthers(sentBack: PurchaseReturn, books: Known, decimals: number): PurchaseReturn | undefined {
  const { supplierId, items } = sentBack
  if (items.some((item) => billsOf(sentBack, item, books).length > 0)) return undefined
  const mayHaveBrought = ({ bill, qty }: BilledLine) =>
    qty > 0 && bill.supplierId === supplierId && oldestFirst(bill, { ...sentBack, id: bill.id }) <= 0
  const linesOf = ({ productId = '' }: PurchaseReturnItem) =>
    linesNotBack(productId, books).filter(mayHaveBrought)
  const isShort = (item: PurchaseReturnItem) => {
    const same = items.filter(({ told, productId }) => told && productId === item.productId)
    const qty = sumOf(same, (each) => each.qty * unitsTrulyOn(sentBack, each, books.stockMoves))
    const left = sumOf(linesOf(item), (line) => line.qty)
    return exceeds(qty, left)
  }
  if (items.some(isShort)) return undefined
  const ofOthers = items.map((item) => {
    const lines = linesOf(item)
    const { bill } = (item.told && (lineOf(item.told, lines) ?? lines[0])) ?? {}
    if (!item.told || !bill) return item
    const told = withoutAbsent({ ...item.told, purchaseId: bill.id, line: undefined })
    const anew = withoutAbsent({ ...item, told, ofDeleted: undefined })
    return told.currency === bill.currency ? atRate(bill, bill, books, decimals)(anew, told, sentBack) : anew
  })
  return { ...sentBack, items: ofOthers, total: totalSentBack(ofOthers) }
}

/** Of this bill, and of others on its account. Lines of which no bill is known went back together with the others. */
function isOnlyOf(
  { id: billId, supplierId }: Pick<Purchase, 'id' | 'supplierId'>,
  sentBack: PurchaseReturn,
  books: Known,
): boolean {
  const bills = sentBack.items.flatMap((item) => item.told?.purchaseId ?? billsOf(sentBack, item, books))
  const his = purchasesBySupplier(books.purchases).get(supplierId ?? '') ?? NO_ROWS
  const isHis = (id: RecordId) => his.some((bill) => bill.id === id || bill.inPlaceOf === id)
  return bills.includes(billId) && bills.every((id) => id === billId || isHis(id))
}

/** Once the bill is put right. */
const atRate =
  (before: Purchase, after: Purchase, { stockMoves }: Known, decimals: number): Repriced =>
  (item, told, sentBack) => {
    const linesOf = (each: Purchase) => linesAsCounted(each, sentBack, item, stockMoves)
    const now = lineNow(told, linesOf(before), linesOf(after))?.told
    const { unitCost } = now ?? told
    const price = unitCost * after.rate
    const { currency, rate } = after
    const anew = { ...item, told: withoutAbsent({ ...told, line: now?.line, currency, unitCost, rate }) }
    // Other decimals may be shown than when it was credited.
    const isAsBefore =
      before.currency === after.currency && price === told.unitCost * (told.rate ?? before.rate)
    return isAsBefore ? anew : creditedAt(price, anew, decimals)
  }

/** Once the bill is gone: its supplier still owes what they went back at, until it is back or typed anew. */
const keepingPriceOf =
  ({ currency }: Purchase): Repriced =>
  (item, told) =>
    told.currency === currency ? { ...item, ofDeleted: { unitCost: item.unitCost, told } } : item

/** Once the bill is back, as they were; or at the price of the one that is typed anew. */
const atPriceOf =
  (bill: Purchase, { stockMoves }: Known, decimals: number): Repriced =>
  (item, { purchaseId }, sentBack) => {
    const { ofDeleted, ...rest } = item
    if (!ofDeleted) return item
    if (purchaseId === bill.id) return { ...rest, unitCost: ofDeleted.unitCost, told: ofDeleted.told }
    const lines = linesAsCounted(bill, sentBack, item, stockMoves)
    const { told } = (ofDeleted.told && lineOf(ofDeleted.told, lines)) ?? lines[0] ?? {}
    return told ? creditedAt(told.unitCost * bill.rate, { ...rest, told }, decimals) : item
  }

/**
 * Why a bill may not get another unit, or null. Whoever typed rolls as metres has sent some back as metres too, and two of those are
 * not two rolls. Single metres of a roll went back at another price, and follow it.
 */
export function sentBackInUnitProblem(
  [before, after]: readonly [Purchase, Purchase],
  books: Known,
  decimals: number,
): string | null {
  /** How many have gone back of each line. */
  const back = new Map<number, Quantity>()
  for (const sentBack of books.purchaseReturns ?? NO_ROWS) {
    if (sentBack.supplierId !== before.supplierId) continue
    for (const item of itemsAsTold(sentBack, books, decimals)) {
      const { told, name } = item
      if (told?.purchaseId !== before.id || told.unitCost === 0) continue
      const linesOf = (bill: Purchase) => linesAsCounted(bill, sentBack, item, books.stockMoves)
      const lines = linesOf(before)
      const stood = readToday(lineOf(told, lines), books)
      const now = readToday(lineNow(told, lines, linesOf(after)), books)
      if (!stood || !now || isSameSize(stood.size, now.size)) continue
      const priceEach = told.unitCost * unitsEach(item)
      const isMistyped = [stood, now].every((line) => isSameUnitCost(line.priceEach, priceEach))
      // Of cartons that went back before cans were counted, one would be a can, unless the line has as many cans as they hold.
      const isOlder = isOfOlderUnit(sentBack, item, books.stockMoves)
      addTo(back, stood.place, item.qty * unitsTrulyOn(sentBack, item, books.stockMoves))
      const isAsMany = isSameSize(stood.qty, now.qty) || isSameUnitCost(stood.unitCost, now.unitCost)
      const isSameGoods = isAsMany && !exceeds(back.get(stood.place) ?? 0, now.qty)
      if (!isMistyped && (!isOlder || isSameGoods)) continue
      const { supplierName } = sentBack
      return `رجع من «${name}» إلى ${supplierName} بالوحدة السابقة. احذف الراجع أولًا من صفحة ${supplierName}، ثم صحّح الوحدة وسجّله من جديد.`
    }
  }
  return null
}

/** A line of a bill in the unit of today, and what it speaks of itself: of packs, or of pieces. */
function readToday(line: BilledLine | undefined, { stockMoves }: Known) {
  const place = line?.told.line ?? 0
  const item = line?.bill.items[place]
  if (!line || !item) return undefined
  const { qty, unitCost } = item
  const units = unitsTrulyOn(line.bill, item, stockMoves)
  const each = unitsEach(item)
  return {
    place,
    qty: qty * units,
    unitCost: unitCost / units,
    size: each * units,
    priceEach: unitCost * each,
  }
}

/** As its bill says, if one has told: in dinars, a piece for a few cents may be rounded to nothing. */
const isPriced = ({ told, ...item }: PurchaseReturnItem) => (told ?? item).unitCost > 0

/**
 * The goods of a return, apart by the currency that their bills are in: each debt falls by its own goods. What the supplier gives
 * nothing for goes with the first.
 */
export function itemsByCurrency(items: readonly PurchaseReturnItem[], books: Known): PurchaseReturnItem[][] {
  const currencyOf = ({ told }: PurchaseReturnItem) => (told && currencyNow(told, books)) ?? HOME_CURRENCY
  const [first = HOME_CURRENCY] = items.filter(isPriced).map(currencyOf)
  return [...groupBy(items, (item) => (isPriced(item) ? currencyOf(item) : first)).values()]
}

/** What a return takes off a debt in his currency, where bills in that one have told all its prices. Else it is in dinars. */
export function foreignCredit(
  sentBack: PurchaseReturn,
  books: Known,
  decimals: number,
): Pick<PartyEntry, 'currency' | 'amountForeign'> {
  const items = itemsAsTold(sentBack, books, decimals).filter(isPriced)
  const [currency, ...others] = new Set(items.map(({ told }) => told && currencyNow(told, books)))
  if (isHome(currency) || others.length > 0) return {}
  const billed = sumOf(items, ({ qty, told }) =>
    lineValue({ qty, unitCost: told?.unitCost ?? 0 }, foreignDecimals(currency)),
  )
  return { currency, amountForeign: -billed }
}

/** None for as long as the bill is in another currency than it was then. */
function currencyNow({ purchaseId, currency }: ToldPrice, { purchases }: Known): string | undefined {
  const bill = byId(purchases).get(purchaseId)
  return bill && bill.currency !== currency ? undefined : currency
}
