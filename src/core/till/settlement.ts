/** What is handed over for a bill, and what becomes of it. */
import type { MoneyAmount } from '@/core/values/money'

export type Tender = { readonly method: string; readonly amount: MoneyAmount }

export type TillSettlement = {
  readonly tendered: MoneyAmount
  readonly change: MoneyAmount
  readonly remaining: MoneyAmount
  /** One for each method, in the order of their first tender. */
  readonly payments: readonly Tender[]
  /** Change comes only out of cash, so nobody can pay more than the bill by other means. */
  readonly overpaidNonCash: boolean
}
