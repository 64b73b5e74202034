/** The figures of a window of days: what was sold, earned, spent and collected. */

import type { Expense } from '@/core/expenses/expense'
import { type HoldIndex, NO_HOLDS } from '@/core/projects/contract/holds'
import { NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { DueInvoice } from '@/core/sales/dues'
import type { DocumentType, InvoiceRecord } from '@/core/sales/invoice'
import type { Payment } from '@/core/sales/payment'
import { costOf, taxOf } from '@/core/sales/totals'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import { type CostCoverage, type CostScope, costCoverage, GOODS_SCOPE } from './costCoverage'
import { spendSplit } from './spending'

export type SalesSummary = {
  /** With their tax, and with the retention that was held on them. */
  readonly sales: MoneyAmount
  readonly returns: MoneyAmount
  readonly net: MoneyAmount
  readonly tax: MoneyAmount
  /** As the journal books it: a line without a cost is all profit. Screens show `shownProfit`. */
  readonly profit: MoneyAmount
  readonly expenses: MoneyAmount
  readonly stockPurchases: MoneyAmount
  readonly supplierPayments: MoneyAmount
  readonly netProfit: MoneyAmount
  readonly saleCount: number
  readonly coverage: CostCoverage
}

/** The documents and expenses are those of the window. */
export function summarise(
  documents: Rows<InvoiceRecord>,
  expenses: Rows<Expense>,
  decimals = 3,
  holds: HoldIndex = NO_HOLDS,
  scope: CostScope = GOODS_SCOPE,
): SalesSummary {
  const sold = { work: 0, tax: 0, cost: 0, count: 0 }
  const returned = { ...sold }
  for (const document of documents ?? NO_ROWS) {
    if (document.type === 'quote' || holds.releases.has(document.id)) continue
    const sums = document.type === 'return' ? returned : sold
    sums.work += document.total + (holds.retention.get(document.id) ?? 0)
    sums.tax += taxOf(document, decimals)
    sums.cost += costOf(document)
    sums.count += 1
  }
  const [sales, returns, tax] = [sold.work, returned.work, sold.tax - returned.tax]
  const profit = sales - returns - tax - (sold.cost - returned.cost)
  const spent = spendSplit(expenses)
  return {
    sales,
    returns,
    net: sales - returns,
    tax,
    profit,
    expenses: spent.cost,
    stockPurchases: spent.goods,
    supplierPayments: spent.suppliers,
    netProfit: profit - spent.cost,
    saleCount: sold.count,
    coverage: costCoverage(documents, decimals, scope, holds),
  }
}

export function netBeforeTax({ net, tax }: SalesSummary): MoneyAmount {
  return net - tax
}

/** The profit that is known: sales without a cost are left out of it. */
export function shownProfit({ coverage }: SalesSummary): MoneyAmount {
  return coverage.profit
}

/** `extra` is money that left otherwise than as an expense: what was paid with purchases, or to the staff. */
export function cashOut(summary: SalesSummary, extra: MoneyAmount = 0): MoneyAmount {
  return summary.expenses + summary.stockPurchases + summary.supplierPayments + extra
}

/** Money that came in on sales. A refund is none, nor is credit that a customer spent. */
export function sumCollected(
  payments: Rows<Pick<Payment, 'invoiceId' | 'amount' | 'fromBalance'>>,
  typeById: Pick<ReadonlyMap<RecordId, DocumentType>, 'get'>,
): MoneyAmount {
  return sumOf(payments, ({ invoiceId, amount, fromBalance }) =>
    !fromBalance && typeById.get(invoiceId) === 'sale' ? amount : 0,
  )
}

/** What the sales of a window still ask for today, whenever the rest of them was paid or came back. */
export function uncollectedInWindow(
  documents: Rows<Pick<DueInvoice, 'type' | 'date' | 'due'>>,
  window: DayWindow,
): MoneyAmount {
  return sumOf(documents, ({ type, date, due }) => (type === 'sale' && isInWindow(date, window) ? due : 0))
}
