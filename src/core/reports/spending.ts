/** What was spent, and on what. Only part of it is a cost: goods are stock, and a supplier's payment settles a debt. */

import type { Expense } from '@/core/expenses/expense'
import { expenseNature } from '@/core/money/chart'
import type { PartyEntry } from '@/core/parties/partyEntry'
import type { Purchase } from '@/core/purchases/purchase'
import { addTo, NO_ROWS, type Rows } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { isInWindow } from '@/core/values/periods'

export type SpendSplit = Readonly<Record<'total' | 'cost' | 'goods' | 'suppliers', MoneyAmount>> & {
  readonly count: number
}

export type CategoryTotal = { readonly categoryId?: RecordId; readonly amount: MoneyAmount }

export function spendSplit(expenses: Rows<Expense>): SpendSplit {
  const sums = { cost: 0, goods: 0, 'settles-supplier': 0 }
  for (const expense of expenses ?? NO_ROWS) sums[expenseNature(expense)] += expense.amount
  const { cost, goods, 'settles-supplier': suppliers } = sums
  return { total: cost + goods + suppliers, cost, goods, suppliers, count: expenses?.length ?? 0 }
}

/** What was paid with purchases. Freight and duties are paid on the spot; only the goods can be owed. */
export function paidWithPurchases(purchases: Rows<Purchase>): Pick<SpendSplit, 'goods' | 'suppliers'> {
  const all = sumOf(purchases, ({ total, goodsTotal, paid }) => total - (goodsTotal - paid))
  const suppliers = sumOf(purchases, ({ supplierId, paid }) => (supplierId ? paid : 0))
  return { goods: all - suppliers, suppliers }
}

/** The costs of a window, the largest category first. */
export function expensesByCategory(expenses: Rows<Expense>, from?: IsoDay, to?: IsoDay): CategoryTotal[] {
  const sums = new Map<RecordId, MoneyAmount>()
  for (const expense of expenses ?? NO_ROWS) {
    if (expenseNature(expense) === 'cost' && isInWindow(expense.date, { from, to })) {
      addTo(sums, expense.categoryId ?? '', expense.amount)
    }
  }
  const totals = Array.from(sums, ([categoryId, amount]) =>
    categoryId ? { categoryId, amount } : { amount },
  )
  return totals.sort((a, b) => b.amount - a.amount)
}

/** Suppliers' bills that are costs of the window, paid or not. */
export function billsAsExpense(entries: Rows<PartyEntry>, from?: IsoDay, to?: IsoDay): MoneyAmount {
  return sumOf(entries, ({ party, kind, stockPurchase, amount, date }) =>
    party === 'supplier' && kind === 'bill' && !stockPurchase && amount > 0 && isInWindow(date, { from, to })
      ? amount
      : 0,
  )
}
