/** The steps in which a demo distributor buys by the unit and sells by the carton. */
import { packLine } from '@/core/catalogue/packs'
import type { PriceList } from '@/core/catalogue/priceLists'
import type { Product } from '@/core/catalogue/product'
import type { CustomerRecord, SupplierRecord } from '@/core/parties/parties'
import type { Purchase } from '@/core/purchases/purchase'
import { type RecordId, type StoredRecord, withoutAbsent } from '@/core/records/record'
import { unitPriceFor } from '@/core/sales/customerPrices'
import { type InvoiceLine, type InvoiceRecord, NO_DISCOUNT } from '@/core/sales/invoice'
import { FIRST_PAYMENT_NOTE, type Payment } from '@/core/sales/payment'
import { computeTotals } from '@/core/sales/totals'
import { invoiceMoves } from '@/core/stock/invoiceMoves'
import type { StockMove } from '@/core/stock/stockMove'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { dueByTerms } from '@/core/wholesale/collections'
import { d } from '@/features/demo/toolbox/amounts'
import { arrivalsOf, plainPurchase } from '@/features/demo/toolbox/plainPurchase'
import { rowIn } from '@/features/demo/toolbox/rowIn'
import { at } from '@/features/demo/toolbox/stamps'

type Author = Pick<StoredRecord, 'createdBy' | 'createdByName'>

/** In packs, where the product has any. */
export type GoodsLine = readonly [productId: RecordId, qty: number]

export type SaleSpec = {
  readonly id: RecordId
  readonly number: number
  readonly date: IsoDay
  readonly customerId: RecordId
  readonly lines: readonly GoodsLine[]
  readonly hour?: number
  /** Only ordered: nothing leaves the store yet. */
  readonly order?: boolean
  /**
   * Paid in full at the hour of the sale. It moves no money when the sale is only an order.
   */
  readonly cash?: boolean
  readonly by: Author
}

type Trade = {
  readonly products: readonly Product[]
  readonly customers: readonly CustomerRecord[]
  readonly suppliers: readonly SupplierRecord[]
  readonly priceLists: readonly PriceList[]
}

export type WholesaleBook = ReturnType<typeof wholesaleBook>

/**
 * Keeps one set of books for the demo: the functions it returns all write to the same three arrays
 * and share one receipt count. Records stand in the order of the calls, not of their dates, and a
 * sale has to be written before anything is collected on it or taken back from it.
 */
export function wholesaleBook({ products, customers, suppliers, priceLists }: Trade) {
  const invoices: InvoiceRecord[] = []
  const payments: Payment[] = []
  const stockMoves: StockMove[] = []
  // Counts cash sales and later collections together.
  let receipts = 0

  /** Quantities are in base units. Moves the stock, and leaves it to the caller to store the purchase. */
  function purchase(
    id: RecordId,
    date: IsoDay,
    supplierId: RecordId,
    lines: readonly GoodsLine[],
    paid: number,
    method: string,
    supplierRef?: string,
  ): Purchase {
    const items = lines.map(([productId, qty]) => {
      const { name, costPrice } = rowIn(products, productId)
      // The goods come in at the product's own cost price, the same field from which a sale takes
      // its cost.
      return { productId, name, qty, unitCost: costPrice, landedUnitCost: costPrice }
    })
    // What was paid is given in dinars and stored in thousandths. A paid of 0 stays 0, a purchase
    // wholly on credit, because plainPurchase puts in the full total only where the amount is
    // missing.
    const written = { id, date, items, paid: d(paid), method, supplierRef, createdAt: at(date, 9) }
    const bought = plainPurchase(rowIn(suppliers, supplierId), written)
    stockMoves.push(...arrivalsOf(bought))
    return bought
  }

  // Sells by the product's first pack if it has one, and by the base unit if not. Two cartons of
  // 24 at 46 dinars become 48 pieces at 46,000 / 24 each, with the 2 kept as packQty.
  function itemFor([productId, qty]: GoodsLine, customer: CustomerRecord): InvoiceLine {
    const product = rowIn(products, productId)
    const [pack] = product.packs ?? []
    const { price } = unitPriceFor(product, customer, priceLists, { decimals: 3, pack })
    const sold = pack ? packLine(pack, qty, price) : { qty, unitPrice: price }
    return { productId, name: product.name, ...sold, costAtSale: product.costPrice }
  }

  function sale({
    id,
    number,
    date,
    customerId,
    lines,
    hour = 11,
    order,
    cash,
    by,
  }: SaleSpec): InvoiceRecord {
    const customer = rowIn(customers, customerId)
    const items = lines.map((line) => itemFor(line, customer))
    const { subtotal, total } = computeTotals(items, NO_DISCOUNT)
    const createdAt = at(date, hour)
    // The keys left undefined here are dropped, so an order has no dueDate and a plain sale no
    // salesOrder.
    const invoice: InvoiceRecord = withoutAbsent({
      id,
      number: order ? `Q-${number}` : String(number),
      type: order ? 'quote' : 'sale',
      salesOrder: order || undefined,
      date,
      customerId,
      customerName: customer.name,
      customerPhone: customer.phone,
      items,
      discount: NO_DISCOUNT,
      taxRate: 0,
      subtotal,
      total,
      paymentType: cash ? 'cash' : 'credit',
      dueDate: order ? undefined : dueByTerms(customer, date),
      priorBalance: 0,
      createdAt,
      updatedAt: createdAt,
      ...by,
    })
    invoices.push(invoice)
    // An order ends here, before goods or money move, even if it is marked as cash.
    if (order) return invoice
    moveGoods(invoice)
    if (cash) {
      const note = FIRST_PAYMENT_NOTE
      pay({ id: `pay-${id}`, invoiceId: id, amount: total, date, method: 'cash', note }, hour, by)
    }
    return invoice
  }

  function moveGoods({ createdAt, ...document }: InvoiceRecord): void {
    invoiceMoves(document, () => true).forEach((move, place) => {
      // The place keeps the moves of one document apart: sm-i-0, sm-i-1. Purchases build their
      // move ids in the same way, so a purchase, a sale and a return must not share an id.
      stockMoves.push({ ...move, id: `sm-${document.id}-${place}`, createdAt })
    })
  }

  function pay(payment: Omit<Payment, 'receiptNumber' | 'groupId'>, hour: number, by: Author): void {
    // Raised before use, so the first receipt is 1 and its group rg-1.
    receipts += 1
    const numbered = { ...payment, receiptNumber: receipts, groupId: `rg-${receipts}` }
    payments.push({ ...numbered, createdAt: at(payment.date, hour), ...by })
  }

  /** What a shop pays later on a sale; without an amount, all of it. */
  function collect(
    invoiceId: RecordId,
    date: IsoDay,
    method: string,
    by: Author,
    amount: MoneyAmount = rowIn(invoices, invoiceId).total,
    hour = 13,
  ): void {
    // The id joins the invoice and the day, which leaves room for one collection per invoice and
    // day. The default amount is the invoice's whole total, whatever was paid on it before.
    pay({ id: `pay-${invoiceId}-${date}`, invoiceId, amount, date, method }, hour, by)
  }

  /** Takes a part of one line back into the store. The shop owes that much less. */
  function takeBack(
    { id, number, date, by }: Pick<SaleSpec, 'id' | 'number' | 'date' | 'by'>,
    saleId: RecordId,
    packs: number,
    returnReason: string,
  ): void {
    const { customerId, customerName, customerPhone, items } = rowIn(invoices, saleId)
    // Only the first line of a sale can come back, which is why sourceLine below is 0.
    const [sold] = items
    // This also guards the division below, since a packQty of 0 stops here as well.
    if (!sold?.packQty) throw new Error(`demo: ${saleId} has sold no packs`)
    // Finds the pieces in a pack from the sale itself: 48 pieces in 2 packs give 24, so one pack
    // back is 24 pieces. The unit price and cost stay those of the sale.
    const back = { ...sold, qty: (sold.qty / sold.packQty) * packs, packQty: packs }
    const returned = [{ ...back, sourceId: saleId, sourceLine: 0 }]
    const { subtotal, total } = computeTotals(returned, NO_DISCOUNT)
    const createdAt = at(date, 12)
    const document: InvoiceRecord = withoutAbsent({
      id,
      number: String(number),
      type: 'return',
      date,
      customerId,
      customerName,
      customerPhone,
      items: returned,
      discount: NO_DISCOUNT,
      taxRate: 0,
      subtotal,
      total,
      paymentType: 'credit',
      returnOfId: saleId,
      returnReason,
      createdAt,
      updatedAt: createdAt,
      ...by,
    })
    // Returns stand among the invoices. No payment is written for them.
    invoices.push(document)
    moveGoods(document)
  }

  // The arrays are filled in place, so callers see later records too. The receipt count is a plain
  // number and would stay at 0 if it were returned directly, hence the function.
  return { invoices, payments, stockMoves, receiptCount: () => receipts, purchase, sale, collect, takeBack }
}
