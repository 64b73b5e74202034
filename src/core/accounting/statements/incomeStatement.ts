/** What the business earned in a window of days. */

import type { Journal } from '@/core/accounting/journal/journalEntry'
import { ACCOUNT, type AccountKind } from '@/core/money/chart'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf, unsignedZero } from '@/core/values/numbers'
import { type TrialRow, trialBalance } from './trialBalance'

/**
 * A line of the expenses or of the other revenue. The amount is above zero on the side on which
 * the account grows, so a refunded expense can be below zero.
 */
export type IncomeRow = {
  readonly accountId: string
  readonly accountName: string
  readonly amount: MoneyAmount
}

export type IncomeStatement = {
  readonly sales: MoneyAmount
  /** Above zero, though it lowers the sales. */
  readonly returns: MoneyAmount
  readonly netSales: MoneyAmount
  readonly cogs: MoneyAmount
  readonly grossProfit: MoneyAmount
  readonly expenses: readonly IncomeRow[]
  readonly totalExpenses: MoneyAmount
  readonly otherRevenue: readonly IncomeRow[]
  readonly totalOtherRevenue: MoneyAmount
  readonly adjustments: MoneyAmount
  readonly netProfit: MoneyAmount
}

/** The accounts that have a figure of their own, and so are in neither list. */
const SHOWN_APART = new Set<string>([
  ACCOUNT.salesRevenue,
  ACCOUNT.salesReturns,
  ACCOUNT.cogs,
  ACCOUNT.adjustments,
])

/**
 * The statement reads `balance`, the movement inside the window, so what an account held before
 * `from` has no part in it.
 */
export function incomeStatement(journal: Journal, from?: IsoDay, to?: IsoDay): IncomeStatement {
  return incomeOf(trialBalance(journal, from, to).rows)
}

/** The statement of a trial balance that is already at hand. */
export function incomeOf(rows: readonly TrialRow[]): IncomeStatement {
  // An account without lines has no row, and counts as zero.
  const balanceOf = (accountId: string) => rows.find((row) => row.accountId === accountId)?.balance ?? 0
  const sales = balanceOf(ACCOUNT.salesRevenue)
  // Returns are debits on an account that grows by credit: a return of 50 has the balance -50 and
  // is shown as 50. Without `unsignedZero`, a window with no returns would give -0.
  const returns = unsignedZero(-balanceOf(ACCOUNT.salesReturns))
  const cogs = balanceOf(ACCOUNT.cogs)
  // Keeps its sign, unlike the returns: a debt of 5 forgiven is -5, and is added to the profit as
  // it stands.
  const adjustments = balanceOf(ACCOUNT.adjustments)

  const expenses = listed(rows, 'expense')
  const otherRevenue = listed(rows, 'revenue')
  const totalExpenses = sumOf(expenses, (row) => row.amount)
  const totalOtherRevenue = sumOf(otherRevenue, (row) => row.amount)

  // With sales 600, returns 50 and cost 400, net sales are 550 and gross profit 150. Other revenue
  // of 30, expenses of 143 and adjustments of -5 then leave a net profit of 32.
  const netSales = sales - returns
  const grossProfit = netSales - cogs
  return {
    sales,
    returns,
    netSales,
    cogs,
    grossProfit,
    expenses,
    totalExpenses,
    otherRevenue,
    totalOtherRevenue,
    adjustments,
    netProfit: grossProfit + totalOtherRevenue - totalExpenses + adjustments,
  }
}

/**
 * Takes the accounts of one kind that moved, largest amount first, so that amounts below zero come
 * last.
 */
function listed(rows: readonly TrialRow[], kind: AccountKind): IncomeRow[] {
  return rows
    .filter((row) => row.kind === kind && row.balance !== 0 && !SHOWN_APART.has(row.accountId))
    .map(({ accountId, accountName, balance }) => ({ accountId, accountName, amount: balance }))
    .sort((a, b) => b.amount - a.amount)
}
