/** What the business owns and owes at the end of a day. */

import type { Journal } from '@/core/accounting/journal/journalEntry'
import type { AccountKind } from '@/core/money/chart'
import { addDays, type IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sumOf } from '@/core/values/numbers'
import { incomeOf, incomeStatement } from './incomeStatement'
import { type TrialRow, trialBalance } from './trialBalance'

export type BalanceSheet = {
  readonly assets: readonly TrialRow[]
  readonly liabilities: readonly TrialRow[]
  readonly equity: readonly TrialRow[]
  readonly totalAssets: MoneyAmount
  readonly totalLiabilities: MoneyAmount
  /** With the retained earnings. */
  readonly totalEquity: MoneyAmount
  readonly retainedEarnings: MoneyAmount
  /** The retained earnings split in two: those made through a day, and the profit since. */
  readonly period?: {
    readonly through: IsoDay
    readonly earningsBefore: MoneyAmount
    readonly profit: MoneyAmount
  }
  readonly balanced: boolean
}

/** What earnings that were not taken out are called. Below zero they are losses, and are written without a sign. */
export function retainedName(earnings: MoneyAmount): string {
  return earnings < 0 ? 'الخسائر المتراكمة' : 'الأرباح المحتجزة'
}

/** The sheet at the end of `to`. `from` changes no figure; it only says where the earnings are split. */
export function balanceSheet(journal: Journal, to?: IsoDay, from?: IsoDay): BalanceSheet {
  const { rows } = trialBalance(journal, undefined, to)
  const ofKind = (kind: AccountKind) => rows.filter((row) => row.kind === kind && row.balance !== 0)
  const totalOf = (section: readonly TrialRow[]) => sumOf(section, (row) => row.balance)

  const [assets, liabilities, equity] = [ofKind('asset'), ofKind('liability'), ofKind('equity')]
  const retainedEarnings = incomeOf(rows).netProfit
  const totalAssets = totalOf(assets)
  const totalLiabilities = totalOf(liabilities)
  const totalEquity = totalOf(equity) + retainedEarnings
  const sheet = {
    assets,
    liabilities,
    equity,
    totalAssets,
    totalLiabilities,
    totalEquity,
    retainedEarnings,
    balanced: totalAssets === totalLiabilities + totalEquity,
  }
  if (!from || (to && from > to)) return sheet

  const profit = incomeStatement(journal, from, to).netProfit
  return {
    ...sheet,
    period: { through: addDays(from, -1), earningsBefore: retainedEarnings - profit, profit },
  }
}
