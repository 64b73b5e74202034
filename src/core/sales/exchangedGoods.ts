/**
 * Goods that paid for others in an exchange. The return holds a refund for them and the new sale a payment, both in cash,
 * though no money moved: only what the refund has beyond that payment was handed back.
 */
import { EXCHANGE_METHOD } from '@/core/money/paymentMethods'
import { byId, NO_ROWS, type Rows } from '@/core/records/lists'
import type { MoneyAmount } from '@/core/values/money'
import { exchangedSaleId, paidForBy } from './builtOn'
import type { InvoiceRecord } from './invoice'
import { firstPaymentId, type Payment } from './payment'

type ExchangeBooks = {
  readonly invoices?: Rows<Pick<InvoiceRecord, 'id' | 'type' | 'source'>>
  readonly payments?: Rows<Payment>
}

/** Nothing where the books hold only one of the two payments, so that an account adds up. */
function paidInGoods({ id, invoiceId }: Payment, { invoices, payments }: ExchangeBooks): MoneyAmount {
  if (id !== firstPaymentId(invoiceId)) return 0
  const documents = byId(invoices)
  const isReturn = documents.get(invoiceId)?.type === 'return'
  const sale = documents.get(isReturn ? exchangedSaleId(invoiceId) : invoiceId)
  const returnId = sale && paidForBy(sale)
  if (!returnId) return 0
  const [paid = 0, refunded = 0] = [sale.id, returnId].map(
    (documentId) => byId(payments).get(firstPaymentId(documentId))?.amount,
  )
  return Math.min(paid, refunded)
}

/** The money among them. */
export function moneyAmong(payments: Rows<Payment>, books: ExchangeBooks): Payment[] {
  return (payments ?? NO_ROWS).flatMap((payment) => {
    const amount = payment.amount - paidInGoods(payment, books)
    if (amount === payment.amount) return payment
    return amount > 0 ? { ...payment, amount } : []
  })
}

/** As pages and papers tell them: what was paid in goods stands by itself, before the money. */
export function withGoodsApart(payments: Rows<Payment>, books: ExchangeBooks): Payment[] {
  return (payments ?? NO_ROWS).flatMap((payment) => {
    const amount = paidInGoods(payment, books)
    const goods = { ...payment, id: `${payment.id}-goods`, amount, method: EXCHANGE_METHOD }
    return amount > 0 ? [goods, ...moneyAmong([payment], books)] : payment
  })
}
