/** The sale of a cart, with all that is handed over for it, as one document. */
import { plannedOrder } from '@/books/food/counterOrders'
import { storedOrder } from '@/books/food/storedOrder'
import { haveArrived } from '@/books/frame/arrival'
import { afterwards } from '@/books/frame/followUps'
import { getSettings } from '@/books/frame/settings'
import { together } from '@/books/frame/together'
import { inTurn } from '@/books/frame/turns'
import { plannedInvoice } from '@/books/sales/saveInvoice'
import { storedInvoice } from '@/books/sales/storedInvoice'
import type { AuditApproval, AuditInput } from '@/core/activity/auditEvent'
import { cartItems } from '@/core/food/cartItems'
import type { CounterOrder } from '@/core/food/order'
import { cleanName, newId, type RecordId, withoutAbsent } from '@/core/records/record'
import { unitPriceFor } from '@/core/sales/customerPrices'
import type { InvoiceRecord } from '@/core/sales/invoice'
import { computeTotals } from '@/core/sales/totals'
import type { TillCart } from '@/core/till/cart'
import { recountLines } from '@/core/till/cartLines'
import { settle, type Tender, type TillSettlement } from '@/core/till/settlement'
import { type IsoDay, isoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { getData, storedRow } from '@/store/state/snapshot'
import { recordAudit } from '@/store/team/recordAudit'

export type TillSaleInput = Pick<InvoiceRecord, 'channel' | 'notes'> & {
  readonly cart: TillCart
  readonly tenders: readonly Tender[]
  readonly taxRate: number
  /** Receives what is paid by a method that reaches a bank. */
  readonly bankAccountId?: RecordId
  /** A manager's consent to its discount or prices. */
  readonly approval?: AuditApproval
  readonly date?: IsoDay
  /** Given, the kitchen gets an order for it, and the sale's notes name that order. */
  readonly order?: Pick<CounterOrder, 'channel' | 'app' | 'appRef'>
}

export type TillSaleResult = {
  readonly id: RecordId
  readonly total: MoneyAmount
  readonly settlement: TillSettlement
  /** That the kitchen calls out. */
  readonly orderNumber?: string
}

/** Codes, for which the till has its own words. */
export type TillSaleProblem = 'pos_empty' | 'pos_overpaid' | 'pos_needs_customer'

const refuse = (problem: TillSaleProblem): never => {
  throw new Error(problem)
}

/** A cart that was sold before gives the sale that it became, whatever has been done to it since. */
export function sellAtTill(input: TillSaleInput): Promise<TillSaleResult> {
  return inTurn(async () => {
    const { cart, tenders, taxRate, bankAccountId, date = isoDay(), channel, notes } = input
    const id = cart.id ?? newId()
    const sold = await storedInvoice(id)
    if (sold)
      return { id, total: sold.total, settlement: settle(sold.total, tenders), ...(await orderOf(sold)) }

    const { stockMoves, catalog } = getData()
    const items = cartItems(recountLines(cart.lines, stockMoves, catalog))
    if (items.length === 0) refuse('pos_empty')
    const { decimals } = await getSettings()
    const { total } = computeTotals(items, cart.discount, decimals, taxRate)
    const settlement = settle(total, tenders)
    if (settlement.overpaidNonCash) refuse('pos_overpaid')
    const customerId = knownCustomer(cart)
    const customerName = cleanName(cart.customerName ?? '')
    const isOwed = settlement.remaining > 0
    if (isOwed && !customerId && !customerName) refuse('pos_needs_customer')

    const placed = input.order && plannedOrder({ ...input.order, cart, invoiceId: id, day: date })
    const [first, ...others] = settlement.payments
    const sale = await plannedInvoice({
      id,
      type: 'sale',
      customerId,
      customerName,
      date,
      items,
      discount: cart.discount,
      taxRate,
      paymentType: isOwed ? 'credit' : 'cash',
      dueByTerms: true,
      orderId: placed?.order.id,
      channel: placed?.order.channel ?? channel,
      notes: placed?.notes ?? notes,
      initialPaid: first?.amount,
      initialMethod: first?.method,
      initialBankAccountId: bankAccountId,
      alsoPaid: others.map((tender) => ({ ...tender, bankAccountId })),
    })
    const override = overrideOf(input, id, { total, decimals })
    await together((writes) => {
      sale.write(writes)
      placed?.write(writes)
      if (override) afterwards(writes, () => recordAudit(override))
    })
    return withoutAbsent({ id, total, settlement, orderNumber: placed?.order.number })
  })
}

/** One who was deleted since he was chosen is a new name again, or nobody would find what he owes. */
function knownCustomer({ customerId }: TillCart): RecordId | undefined {
  const isGone = customerId && haveArrived('customers') && !storedRow('customers', customerId)
  return isGone ? undefined : customerId
}

export async function orderOf({ orderId }: InvoiceRecord): Promise<Pick<TillSaleResult, 'orderNumber'>> {
  const order = orderId ? await storedOrder(orderId) : undefined
  return order ? { orderNumber: order.number } : {}
}

/** What the trail keeps of prices set by hand and of a discount. */
function overrideOf(
  { cart, approval }: TillSaleInput,
  docId: RecordId,
  { total: amount, decimals }: { readonly total: MoneyAmount; readonly decimals: number },
) {
  const prices = cart.lines.flatMap(({ priceTouched, productId, name, qty, unitPrice, pack }) => {
    const product = storedRow('catalog', productId ?? '')
    const from = product ? unitPriceFor(product, undefined, undefined, { pack, decimals }).price : 0
    // A manager is also asked about goods whose price has risen since they were put on the bill.
    const isOverridden = priceTouched || (approval && unitPrice < from)
    return isOverridden && productId && unitPrice !== from ? { name, qty, from, to: unitPrice } : []
  })
  const discount = cart.discount.value > 0 ? cart.discount : undefined
  if (prices.length === 0 && !discount) return undefined
  const event: AuditInput = {
    action: 'override',
    coll: 'invoices',
    docId,
    label: 'بيع من نقطة البيع',
    amount,
    after: withoutAbsent({ prices: prices.length > 0 ? prices : undefined, discount }),
    approval,
  }
  return event
}
