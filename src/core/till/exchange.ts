/** Goods brought back against others: what either side pays. */
import type { MoneyAmount } from '@/core/values/money'

export type ExchangeFigures = {
  readonly back: MoneyAmount
  readonly out: MoneyAmount
  /** Of what the sale was paid with, what the return pays in cash. */
  readonly refund: MoneyAmount
  /** Of the refund, what pays for the new goods at once. */
  readonly leg: MoneyAmount
  readonly due: MoneyAmount
  readonly handBack: MoneyAmount
  /** What stays on the customer's account. */
  readonly credit: MoneyAmount
  /** Above zero, the customer takes the dearer goods. */
  readonly difference: MoneyAmount
}
