/** What a supplier gives back for goods, as the bill that told their price says it: in its currency, and at its rate. */
import type { Books } from '@/core/books'
import { foreignDecimals, isHome } from '@/core/money/currencies'
import type { PartyEntry } from '@/core/parties/partyEntry'
import { purchasesBySupplier } from '@/core/parties/supplierLedger'
import { byId, NO_ROWS } from '@/core/records/lists'
import { oldestFirst } from '@/core/records/record'
import { unitsNowOn } from '@/core/stock/recounts'
import { lineTotal, type MoneyAmount, roundShare } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { lineValue } from './landedCost'
import type { Purchase, PurchaseReturn, PurchaseReturnItem } from './purchase'

type Known = Pick<Books, 'purchases' | 'purchaseReturns' | 'batches' | 'stockMoves'>

/**
 * Those whose price this bill has told, as they are once its rate is put right. Without a new rate they keep their price, as
 * does what was agreed in dinars.
 */
export function returnsAtRate(
  bill: Purchase,
  rate: number | undefined,
  books: Known,
  decimals: number,
): readonly PurchaseReturn[] {
  return (books.purchaseReturns ?? NO_ROWS).flatMap((sentBack) => {
    if (!bill.supplierId || sentBack.supplierId !== bill.supplierId) return []
    const items = sentBack.items.map((item) => {
      const told = toldPrice(sentBack, item, books, decimals)
      if (told?.bill.id !== bill.id) return item
      return { ...item, ...(rate && { unitCost: asWritten(told.unitCost * rate, item, decimals) }) }
    })
    if (items.every((item, at) => item === sentBack.items[at])) return []
    return { ...sentBack, items, total: sumOf(items, (item) => lineTotal(item.unitCost, item.qty, decimals)) }
  })
}

/** What a return takes off a debt in his currency, where bills in that one have told all its prices. Else it is in dinars. */
export function foreignCredit(
  sentBack: PurchaseReturn,
  books: Known,
  decimals: number,
): Pick<PartyEntry, 'currency' | 'amountForeign'> {
  const lines = sentBack.items
    .filter(({ unitCost }) => unitCost > 0)
    .map((item) => ({ qty: item.qty, ...toldPrice(sentBack, item, books, decimals) }))
  const [currency, ...others] = new Set(lines.map(({ bill }) => bill?.currency))
  if (isHome(currency) || others.length > 0) return {}
  const billed = sumOf(lines, ({ qty, unitCost = 0 }) =>
    lineValue({ qty, unitCost }, foreignDecimals(currency)),
  )
  return { currency, amountForeign: -billed }
}

type Told = {
  readonly bill: Purchase
  /** In the currency of the bill. */
  readonly unitCost: MoneyAmount
}

/** By the bill that brought the goods where that is known, or else by the latest that says so. */
function toldPrice(
  sentBack: PurchaseReturn,
  item: PurchaseReturnItem,
  { purchases, batches, stockMoves }: Known,
  decimals: number,
): Told | undefined {
  const { supplierId, date } = sentBack
  const { productId = '', batchId = '' } = item
  const known = sentBack.purchaseId ?? byId(batches).get(batchId)?.purchaseId
  const written = asWritten(item.unitCost, item, decimals)
  const units = unitsNowOn(sentBack, item, stockMoves)
  return (purchasesBySupplier(purchases).get(supplierId) ?? NO_ROWS)
    .filter((bill) => bill.date <= date && (!known || bill.id === known))
    .flatMap((bill) =>
      bill.items
        .filter((line) => line.productId === productId)
        .map((line) => ({ bill, unitCost: (line.unitCost * units) / unitsNowOn(bill, line, stockMoves) })),
    )
    .filter(({ bill, unitCost }) => asWritten(unitCost * bill.rate, item, decimals) === written)
    .sort((a, b) => oldestFirst(a.bill, b.bill))
    .at(-1)
}

/** A price of one unit, as the form of the return writes it: for a pack where the goods are counted in packs. */
function asWritten(
  unitCost: MoneyAmount,
  { qty, packQty }: PurchaseReturnItem,
  decimals: number,
): MoneyAmount {
  const perPack = packQty ? qty / packQty : 1
  return roundShare(unitCost * perPack, decimals) / perPack
}
