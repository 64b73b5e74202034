/** All that the books tell of one product: its sales, who bought it, its purchases and how its stock moved. */
import { dayOfProduct } from '@/core/accounting/firstGoods'
import type { Books } from '@/core/books'
import { roundStock } from '@/core/catalogue/product'
import { documentsOfProduct } from '@/core/catalogue/productDocuments'
import { supplierNameNow, underNameNow } from '@/core/parties/nameNow'
import type { PurchaseItem } from '@/core/purchases/purchase'
import { addTo, byId, groupBy } from '@/core/records/lists'
import { newestFirst, type RecordId } from '@/core/records/record'
import { firstInOrder } from '@/core/records/sorted'
import type { InvoiceLine, InvoiceRecord } from '@/core/sales/invoice'
import { discountFor, lineOn, unitCostOf } from '@/core/sales/totals'
import { anchorOf } from '@/core/stock/costAnchor'
import { unitsNowIn } from '@/core/stock/recounts'
import { movesGoods, movesOfProduct, type StockMove } from '@/core/stock/stockMove'
import { listedMoves } from '@/core/stock/trueSizes'
import { compareText } from '@/core/values/arabicText'
import { addMonths, type IsoDay, monthOf, startOfMonth } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp, sumOf } from '@/core/values/numbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { type CostScope, GOODS_SCOPE, lineCost } from './costCoverage'

/** What a line was counted in, where one of it is less than today's unit: cans out of a carton. */
export type CountedParts = {
  readonly qty: Quantity
  /** Absent where it was the product's own unit of that day. */
  readonly unit?: string
}

/** One line of an invoice that holds the product. */
export type ProductSaleLine = {
  readonly invoiceId: RecordId
  readonly number: string
  readonly type: 'sale' | 'return'
  readonly date: IsoDay
  readonly customerId?: RecordId
  readonly customerName: string
  readonly qty: Quantity
  readonly parts?: CountedParts
  readonly unitPrice: MoneyAmount
  readonly total: MoneyAmount
  /** Without what is not known yet of its goods, or of its ingredients. */
  readonly cost: MoneyAmount
  readonly isUncosted: boolean
  readonly projectId?: RecordId
}

/** What one customer took, less what he brought back. */
export type ProductBuyer = {
  /** Walk-in sales under one name are one buyer's. */
  readonly key: string
  readonly customerId?: RecordId
  readonly name: string
  readonly qty: Quantity
  readonly total: MoneyAmount
  /** On how many lines of sales he bought it. */
  readonly invoices: number
  readonly last: IsoDay
}

export type ProductPurchaseLine = {
  readonly purchaseId: RecordId
  readonly date: IsoDay
  readonly supplierId?: RecordId
  readonly supplierName: string
  readonly qty: Quantity
  readonly parts?: CountedParts
  /** With its share of the bill's extras. */
  readonly unitCost: MoneyAmount
}

/** `month` is text such as "2024-05". */
export type ProductMonth = { readonly month: string; readonly qty: Quantity; readonly total: MoneyAmount }

/**
 * Returns are taken off quantities and amounts. In days, invoices and lines without cost they do not count. All quantities,
 * prices and costs are those of today's unit.
 */
export type ProductFileData = {
  /** The newest first, as are the purchases and the moves. */
  readonly sales: readonly ProductSaleLine[]
  /** Who paid the most stands first. */
  readonly buyers: readonly ProductBuyer[]
  readonly purchases: readonly ProductPurchaseLine[]
  /** The last twelve, the oldest first. */
  readonly months: readonly ProductMonth[]
  readonly qtySold: Quantity
  readonly qtyReturned: Quantity
  readonly revenue: MoneyAmount
  readonly cost: MoneyAmount
  readonly profit: MoneyAmount
  /** Some of its documents had a discount, which is taken off no line: the profit is that before it. */
  readonly isDiscounted: boolean
  readonly noCostLines: number
  readonly avgPrice?: MoneyAmount
  readonly invoiceCount: number
  readonly firstSold?: IsoDay
  readonly lastSold?: IsoDay
  readonly qtyBought: Quantity
  readonly lastCost?: MoneyAmount
  readonly lastBought?: IsoDay
  /** The last of them may be the quantity that came with the product. */
  readonly moves: readonly StockMove[]
}

const MONTHS = 12
export const MOVES_SHOWN = 30

const signOf = ({ type }: ProductSaleLine) => (type === 'return' ? -1 : 1)

export function productFile(
  productId: RecordId,
  {
    catalog,
    invoices,
    purchases,
    stockMoves,
    customers,
    suppliers,
  }: Pick<Books, 'catalog' | 'invoices' | 'purchases' | 'stockMoves' | 'customers' | 'suppliers'>,
  today: IsoDay,
  scope: CostScope = GOODS_SCOPE,
): ProductFileData {
  const documents = documentsOfProduct(productId, invoices)
  const listed = documents.map((document) => underNameNow(document, customers))
  const unitsOn = unitsNowIn(stockMoves)
  const sales = saleLines(productId, listed, { unitsOn, scope })
  const sold = sales.filter(({ type }) => type === 'sale')
  const bought = documentsOfProduct(productId, purchases).flatMap((bill) =>
    bill.items
      .filter((item) => item.productId === productId)
      .map((item) => {
        const units = unitsOn(bill, item)
        return {
          purchaseId: bill.id,
          date: bill.date,
          supplierId: bill.supplierId,
          supplierName: supplierNameNow(bill, suppliers).trim() || 'مورّد',
          qty: item.qty * units,
          parts: partsOf(item, units),
          unitCost: landedCost(item) / units,
        }
      }),
  )

  const qtySold = roundQty(sumOf(sales, (line) => signOf(line) * line.qty))
  const revenue = sumOf(sales, (line) => signOf(line) * line.total)
  const cost = sumOf(sales, (line) => signOf(line) * line.cost)
  return {
    sales,
    buyers: buyersOf(sales),
    purchases: bought,
    months: monthsOf(sales, today),
    qtySold,
    qtyReturned: roundQty(sumOf(sales, ({ type, qty }) => (type === 'return' ? qty : 0))),
    revenue,
    cost,
    profit: revenue - cost,
    isDiscounted: documents.some(
      ({ type, subtotal, discount }) => type !== 'quote' && discountFor(subtotal, discount) > 0,
    ),
    noCostLines: sold.filter((line) => line.isUncosted).length,
    avgPrice: qtySold > 0 ? roundHalfUp(revenue / qtySold) : undefined,
    // The lines of one invoice stand together.
    invoiceCount: sold.filter(({ invoiceId }, at) => invoiceId !== sold[at - 1]?.invoiceId).length,
    firstSold: sold.at(-1)?.date,
    lastSold: sold[0]?.date,
    qtyBought: roundQty(sumOf(bought, ({ qty }) => qty)),
    lastCost: bought[0]?.unitCost,
    lastBought: bought[0]?.date,
    moves: latestMoves(productId, { catalog, stockMoves }),
  }
}

/** The newest first. */
export function latestMoves(
  productId: RecordId,
  { catalog, stockMoves }: Pick<Books, 'catalog' | 'stockMoves'>,
  most = MOVES_SHOWN,
): readonly StockMove[] {
  const product = byId(catalog).get(productId)
  const stored = movesOfProduct(productId, stockMoves)
  const all = listedMoves(stored, stockMoves)
  // A run whose goods were all sold before has moved nothing, but can be deleted here alone.
  const listed = all.filter((move) => movesGoods(move) || move.soldBefore)
  const latest = firstInOrder(listed, newestFirst, most)
  if (!product?.trackStock || latest.length === most) return latest
  // Goods that came with their product have no move. They are counted in today's unit here, as the others are.
  const qty = roundStock(anchorOf(product, stockMoves).qty + movedIn(stored) - movedIn(all))
  if (qty === 0) return latest
  const day = dayOfProduct(product)
  const [date = day] = [day, ...latest.map((move) => move.date)].sort()
  return [...latest, { id: productId, productId, qty, date, reason: 'adjust', broughtIn: 0 }]
}

const movedIn = (moves: readonly StockMove[]) => sumOf(moves, ({ qty }) => qty)

type LineSettings = {
  readonly unitsOn: ReturnType<typeof unitsNowIn>
  readonly scope: CostScope
}

function partsOf(
  { qty, packUnit, packQty = qty }: Pick<InvoiceLine, 'qty' | 'packUnit' | 'packQty'>,
  units: number,
): CountedParts | undefined {
  return packQty > roundQty(qty * units) ? { qty: packQty, unit: packUnit } : undefined
}

const landedCost = ({ landedUnitCost, unitCost }: PurchaseItem) => landedUnitCost || unitCost

/** In plain loops: a staple of a large shop has tens of thousands of lines, and its page opens at a tap. */
function saleLines(
  productId: RecordId,
  invoices: readonly InvoiceRecord[],
  settings: LineSettings,
): ProductSaleLine[] {
  const lines: ProductSaleLine[] = []
  for (const invoice of invoices) {
    if (invoice.type === 'quote') continue
    for (const line of invoice.items) {
      if (line.productId === productId) lines.push(saleLine(invoice, line, settings))
    }
  }
  return lines
}

function saleLine(
  invoice: InvoiceRecord,
  line: InvoiceLine,
  { unitsOn, scope }: LineSettings,
): ProductSaleLine {
  const { id, number, type, date, customerId, customerName, projectId } = invoice
  const { qty, unitPrice } = line
  const units = unitsOn(invoice, line)
  return {
    invoiceId: id,
    number,
    type: type === 'return' ? 'return' : 'sale',
    date,
    customerId,
    customerName: customerName?.trim() || 'زبون نقدي',
    qty: qty * units,
    parts: partsOf(line, units),
    unitPrice: unitPrice / units,
    total: lineOn(invoice, line),
    cost: roundHalfUp(unitCostOf(line) * qty),
    isUncosted: lineCost(line, scope, false, date) === 'missing',
    projectId,
  }
}

/** `sales` stand newest first, so a buyer's first line names him. */
function buyersOf(sales: readonly ProductSaleLine[]): ProductBuyer[] {
  const byBuyer = groupBy(sales, ({ customerId, customerName }) => customerId || `name:${customerName}`)
  return Array.from(byBuyer, ([key, lines]): ProductBuyer => {
    const [newest] = lines as [ProductSaleLine, ...ProductSaleLine[]]
    return {
      key,
      customerId: newest.customerId,
      name: newest.customerName,
      qty: roundQty(sumOf(lines, (line) => signOf(line) * line.qty)),
      total: sumOf(lines, (line) => signOf(line) * line.total),
      invoices: lines.filter(({ type }) => type === 'sale').length,
      last: newest.date,
    }
  })
    .filter(({ qty, total }) => qty !== 0 || total !== 0)
    .sort((a, b) => b.total - a.total || compareText(b.last, a.last))
}

function monthsOf(sales: readonly ProductSaleLine[], today: IsoDay): ProductMonth[] {
  const [qtys, totals] = [new Map<string, number>(), new Map<string, number>()]
  for (const line of sales) {
    addTo(qtys, monthOf(line.date), signOf(line) * line.qty)
    addTo(totals, monthOf(line.date), signOf(line) * line.total)
  }
  return Array.from({ length: MONTHS }, (_, at) => {
    const month = monthOf(addMonths(startOfMonth(today), at + 1 - MONTHS))
    return { month, qty: roundQty(qtys.get(month) ?? 0), total: totals.get(month) ?? 0 }
  })
}
