/**
 * A delivery is cooked like any order, but sold only when its driver hands over the money: what it comes to, whether
 * it was billed, and how far it has got.
 */
import { type Catalogue, productsById } from '@/core/catalogue/product'
import { type RecordId, withoutAbsent } from '@/core/records/record'
import { type Discount, type InvoiceLine, NO_DISCOUNT } from '@/core/sales/invoice'
import { computeTotals } from '@/core/sales/totals'
import type { CartLine } from '@/core/till/cart'
import type { MoneyAmount } from '@/core/values/money'
import { roundHalfUp } from '@/core/values/numbers'
import { cartItems } from './cartItems'
import { addOnsOf } from './dishChoice'
import { type CounterOrder, liveLine, type OrderLine, orderLines } from './order'

/** The name of the line that carries the fee on the sale. */
export const FEE_LINE = 'رسوم التوصيل'

export const DELIVERY_STATE_LABEL = {
  kitchen: 'قيد التحضير',
  ready: 'جاهز للخروج',
  out: 'مع السائق',
  delivered: 'وصل',
  paid: 'تمت المحاسبة',
  cancelled: 'ملغى',
} as const

export type DeliveryState = keyof typeof DELIVERY_STATE_LABEL

/** The invoices that are in the books now. A set of ids is one, and so is `byId(invoices)`. */
export type LiveInvoices = { readonly has: (id: RecordId) => boolean }

export function isDeliveryOrder({ channel }: { readonly channel?: string }): boolean {
  return channel === 'delivery'
}

export function feeItem(fee: MoneyAmount): InvoiceLine {
  return { name: FEE_LINE, qty: 1, unitPrice: fee, costAtSale: 0 }
}

/** What a sale of the order lists, of all its lines or of these. Without a catalogue its goods have no cost. */
export function orderItems(
  order: Pick<CounterOrder, 'lines' | 'deliveryFee'>,
  catalog?: Catalogue,
  lineKeys?: readonly string[],
): InvoiceLine[] {
  const products = productsById(catalog)
  const costOf = (id: RecordId | undefined) => products.get(id ?? '')?.costPrice ?? 0
  const sold = orderLines(order).flatMap(([key, line]) =>
    liveLine(line) && line.qty > 0 && (!lineKeys || lineKeys.includes(key))
      ? soldLine(key, line, costOf)
      : [],
  )
  const fee = Math.max(0, roundHalfUp(order.deliveryFee ?? 0))
  return fee > 0 ? [...cartItems(sold), feeItem(fee)] : cartItems(sold)
}

function soldLine(key: string, line: OrderLine, costOf: (id: RecordId | undefined) => MoneyAmount): CartLine {
  const { productId, name, qty, unitPrice, options, pack, batchId, units } = line
  const addOns = addOnsOf(options).flatMap((option) => option.productId ?? [])
  const cost = costOf(productId) * (pack?.per ?? 1)
  const addCosts = options?.length ? Object.fromEntries(addOns.map((id) => [id, costOf(id)])) : undefined
  return withoutAbsent({
    key,
    productId,
    name,
    qty,
    unitPrice,
    cost,
    options,
    addCosts,
    pack,
    batchId,
    units,
  })
}

export function orderDiscount({ discount = NO_DISCOUNT }: Pick<CounterOrder, 'discount'>): Discount {
  return discount
}

export function orderTotal(order: CounterOrder, decimals: number, taxRate = 0): MoneyAmount {
  return computeTotals(orderItems(order), orderDiscount(order), decimals, taxRate).total
}

/**
 * One id for each order: two cashiers who settle it offline make one sale, and a sale that was deleted and one that was
 * billed in its place never stand side by side.
 */
export function orderSaleId(orderId: RecordId): RecordId {
  return `${orderId}-sale`
}

/** For as long as the sale stands that billed it. */
export function isBilled(
  { id, bills = {} }: Pick<CounterOrder, 'id' | 'bills'>,
  live: LiveInvoices,
): boolean {
  return live.has(orderSaleId(id)) || Object.keys(bills).some((saleId) => live.has(saleId))
}

/**
 * How far the driver has got with it. A kitchen that has not heard that it left may set its stage back, but only taking
 * it from the driver clears the hour.
 */
export function tripOf({ stage, outAt, deliveredAt }: CounterOrder): 'out' | 'delivered' | undefined {
  if (stage === 'delivered' || stage === 'out') return stage
  if (!outAt) return undefined
  return deliveredAt ? 'delivered' : 'out'
}

export function deliveryState(order: CounterOrder, live: LiveInvoices): DeliveryState {
  if (order.status === 'cancelled') return 'cancelled'
  if (isBilled(order, live)) return 'paid'
  const trip = tripOf(order)
  if (trip) return trip
  const lines = Object.values(order.lines).filter(liveLine)
  const isReady = order.stage === 'ready' || (lines.length > 0 && lines.every(({ readyAt }) => readyAt))
  return isReady ? 'ready' : 'kitchen'
}
