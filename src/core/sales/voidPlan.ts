/** What voiding a sale takes back, and how the money that came in for it goes out again. */
import type { Books } from '@/core/books'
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
  { invoices, payments = NO_ROWS }: Books,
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
      goods: goodsOn(sale, lineIndex),
    })),
    refunds: splitRefund(
      Math.min(total, sumPayments(received) - sumPayments(givenBack)),
      received,
      givenBack,
    ),
  }
}

/** What stands on a kitchen's order counts as made with the rest of it. */
export function goodsOn({ orderId, items }: InvoiceRecord, lineIndex: number): VoidedGoods {
  const line = items[lineIndex]
  if (orderId || line?.recipe) return 'made'
  return line?.productId ? 'shelf' : 'none'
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
