/** What voiding a sale takes back, and how the money that came in for it goes out again. */
import type { Books } from '@/core/books'
import { type Catalogue, productsById } from '@/core/catalogue/product'
import { groupBy, NO_ROWS } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import type { InvoiceRecord } from './invoice'
import { type Payment, sumPayments } from './payment'
import {
  linesLeftOf,
  type ReturnAllocation,
  type ReturnableLine,
  returnedFrom,
  returnsOfSale,
  totalsBack,
} from './returns'

export type RefundShare = Pick<Payment, 'method' | 'bankAccountId' | 'amount'>

/** Made for the customer, so that its parts left the shelf; goods off the shelf themselves; or labour and the like. */
export type VoidedGoods = 'made' | 'shelf' | 'none'

export type VoidPlan = {
  /** Empty where all of it has come back before. */
  readonly allocations: readonly (ReturnAllocation & { readonly goods: VoidedGoods })[]
  /** What these leave of the goods' value goes to the customer's account. */
  readonly refunds: readonly RefundShare[]
}

export function linesLeftOn(sale: InvoiceRecord, invoices: Books['invoices']): ReturnableLine[] {
  return sale.type === 'sale' ? linesLeftOf(sale, returnedFrom([sale.id], invoices)) : []
}

export function voidPlan(
  sale: InvoiceRecord,
  { invoices, payments = NO_ROWS, catalog }: Books,
  decimals: number,
): VoidPlan {
  const goods = linesLeftOn(sale, invoices).map((line) => ({ line, qty: line.remaining }))
  const { total } = totalsBack(goods, invoices, decimals)

  const received = payments.filter(({ invoiceId, fromBalance }) => invoiceId === sale.id && !fromBalance)
  const returnIds = new Set(returnsOfSale(invoices, sale.id).map(({ id }) => id))
  const givenBack = payments.filter(({ invoiceId }) => returnIds.has(invoiceId))
  return {
    allocations: goods.map(({ line: { invoiceId, lineIndex }, qty }) => ({
      invoiceId,
      lineIndex,
      qty,
      goods: goodsOn(sale, lineIndex, catalog),
    })),
    refunds: splitRefund(
      Math.min(total, sumPayments(received) - sumPayments(givenBack)),
      received,
      givenBack,
    ),
  }
}

/** On a kitchen's order, what nobody counts is a dish, too. What is counted was on the shelf before anybody ordered it. */
export function goodsOn(
  { orderId, items }: InvoiceRecord,
  lineIndex: number,
  catalog: Catalogue,
): VoidedGoods {
  // What was added to a dish stands behind it, and fares as it does.
  const line = items.findLast(({ addOn }, at) => at <= lineIndex && !addOn)
  if (!line?.productId) return 'none'
  // Goods that were deleted since are asked about as if they stood there.
  const isCounted = productsById(catalog).get(line.productId)?.trackStock ?? true
  return line.recipe || (orderId && !isCounted) ? 'made' : 'shelf'
}

const wayOf = ({ method, bankAccountId = '' }: Payment) => `${method}|${bankAccountId}`

/** By the ways the money came in, less what each has given back, and out of the drawer last. */
function splitRefund(
  refund: MoneyAmount,
  received: readonly Payment[],
  givenBack: readonly Payment[],
): RefundShare[] {
  const isCash = ({ method }: Payment) => Number(method === 'cash')
  const cashLast = [...received].sort((a, b) => isCash(a) - isCash(b))

  const shares: RefundShare[] = []
  let left = refund
  for (const [way, alike] of groupBy(cashLast, wayOf)) {
    const [first] = alike
    const back = givenBack.filter((payment) => wayOf(payment) === way)
    const amount = Math.min(left, sumPayments(alike) - sumPayments(back))
    if (!first || amount <= 0) continue
    shares.push({ method: first.method, bankAccountId: first.bankAccountId, amount })
    left -= amount
  }
  return shares
}
