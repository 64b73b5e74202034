/** The five statements as tables: every amount signed, whatever its label says on screen. */
import type { Journal } from '@/core/accounting/journal/journalEntry'
import { type BalanceSheet, balanceSheet } from '@/core/accounting/statements/balanceSheet'
import { type CashFlow, cashFlow } from '@/core/accounting/statements/cashFlow'
import { type IncomeStatement, incomeStatement } from '@/core/accounting/statements/incomeStatement'
import { type TrialBalance, type TrialRow, trialBalance } from '@/core/accounting/statements/trialBalance'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { type DayWindow, isInWindow } from '@/core/values/periods'
import type { Table } from './exportTable'

export type StatementKey = 'income' | 'trial' | 'position' | 'cash' | 'journal'

/**
 * Handed in by the caller, who thereby settles the decimals. The tables do no rounding of their
 * own.
 */
type Write = (amount: MoneyAmount) => string

type Books = {
  readonly journal: Journal
  /** Absent while it is not known. */
  readonly uncollected: MoneyAmount | undefined
}

/**
 * Computes the statement that was asked for and lays it out as header and rows. The end of the
 * window is required, since the statements are drawn up to that day; the start may be missing.
 */
export function statementTable(
  statement: StatementKey,
  { journal, uncollected }: Books,
  window: DayWindow & { readonly to: IsoDay },
  write: Write,
): Table {
  const { from, to } = window
  switch (statement) {
    case 'income':
      return incomeTable(incomeStatement(journal, from, to), uncollected, write)
    case 'trial':
      return trialTable(trialBalance(journal, from, to), write)
    case 'position':
      // The end comes first here, unlike in the calls above: the position is that of the day `to`,
      // and `from` serves to split the earnings.
      return positionTable(balanceSheet(journal, to, from), write)
    case 'cash':
      return cashTable(cashFlow(journal, from, to), write)
    case 'journal':
      // The journal is no computed statement, so its table gets the whole window and picks the
      // entries itself.
      return journalTable(journal, window, write)
  }
}

const PER_ITEM = ['البند', 'المبلغ']

/**
 * Rows hold plain amounts until the last line, where all are written in one place. Their order
 * follows the calculation, from sales down to net profit.
 */
function incomeTable(income: IncomeStatement, uncollected: MoneyAmount | undefined, write: Write): Table {
  const { otherRevenue, totalOtherRevenue, expenses, totalExpenses } = income
  const rows: [string, MoneyAmount][] = [
    ['المبيعات', income.sales],
    ['مردودات المبيعات', income.returns],
    ['صافي المبيعات', income.netSales],
    ['تكلفة البضاعة المباعة', income.cogs],
    ['مجمل الربح', income.grossProfit],
  ]
  for (const { accountName, amount } of otherRevenue) rows.push([accountName, amount])
  // Other revenue gets a total only when it has lines, whereas the total of expenses stands even
  // when there are none.
  if (otherRevenue.length > 0) rows.push(['مجموع الإيرادات الأخرى', totalOtherRevenue])
  for (const { accountName, amount } of expenses) rows.push([accountName, amount])
  rows.push(
    ['مجموع المصروفات', totalExpenses],
    ['تسويات الحسابات', income.adjustments],
    ['صافي الربح', income.netProfit],
  )
  // Compared with undefined rather than tested for truth, because 0 is a known amount and must be
  // written.
  if (uncollected !== undefined) rows.push(['من مبيعات الفترة لم يُحصَّل بعد', uncollected])
  return { header: PER_ITEM, rows: rows.map(([item, amount]) => [item, write(amount)]) }
}

/**
 * Inflows, outflows and financing follow one another without subtotals, between the opening
 * balance and the net movement. Signs stay as the cash flow gives them.
 */
function cashTable({ opening, inflows, outflows, financing, net, closing }: CashFlow, write: Write): Table {
  return {
    header: PER_ITEM,
    rows: [
      ['الرصيد الافتتاحي', write(opening)],
      ...[...inflows, ...outflows, ...financing].map(({ label, amount }) => [label, write(amount)]),
      ['صافي الحركة', write(net)],
      ['الرصيد الختامي', write(closing)],
    ],
  }
}

/**
 * The totals row leaves its balance cell undefined rather than dropping it, so that it keeps the
 * four columns of the header.
 */
function trialTable({ rows, totalDebit, totalCredit }: TrialBalance, write: Write): Table {
  return {
    header: ['الحساب', 'مدين', 'دائن', 'الرصيد'],
    rows: [
      ...rows.map(({ accountName, debit, credit, closing }) => [
        accountName,
        write(debit),
        write(credit),
        write(closing),
      ]),
      ['المجموع', write(totalDebit), write(totalCredit), undefined],
    ],
  }
}

function positionTable(sheet: BalanceSheet, write: Write): Table {
  const { assets, liabilities, equity, period } = sheet
  // A flat table has no headings between its rows, so each account names its group in the second
  // column.
  const accounts = (group: string, rows: readonly TrialRow[]) =>
    rows.map(({ accountName, balance }) => [accountName, group, write(balance)])
  const ofOwner = (item: string, amount: MoneyAmount) => [item, 'حقوق الملكية', write(amount)]
  // With a period, earnings take two rows, such as 17 held up to the day before the window and 5
  // for the window itself. Without one they are a single row of 22. Either way they stand under
  // equity, ahead of its total.
  const earnings = period
    ? [
        ofOwner(`الأرباح المحتجزة حتى ${period.through}`, period.earningsBefore),
        ofOwner('ربح الفترة', period.profit),
      ]
    : [ofOwner('الأرباح المحتجزة', sheet.retainedEarnings)]
  return {
    header: ['البند', 'المجموعة', 'الرصيد'],
    rows: [
      ...accounts('الأصول', assets),
      ['مجموع الأصول', 'الأصول', write(sheet.totalAssets)],
      ...accounts('الخصوم', liabilities),
      ['مجموع الخصوم', 'الخصوم', write(sheet.totalLiabilities)],
      ...accounts('حقوق الملكية', equity),
      ...earnings,
      ofOwner('مجموع حقوق الملكية', sheet.totalEquity),
    ],
  }
}

function journalTable(journal: Journal, window: DayWindow, write: Write): Table {
  // A side without an amount stays an empty cell instead of a written zero: a debit of 8 gives '8'
  // and undefined.
  const orNothing = (amount: MoneyAmount) => (amount === 0 ? undefined : write(amount))
  // An entry spreads into as many rows as it has lines, with date and memo repeated on each, so
  // that a row can be read alone. Filtering and flattening both keep the journal's own order.
  return {
    header: ['التاريخ', 'البيان', 'الحساب', 'مدين', 'دائن'],
    rows: journal
      .filter(({ date }) => isInWindow(date, window))
      .flatMap(({ date, memo, lines }) =>
        lines.map(({ accountName, debit, credit }) => [
          date,
          memo,
          accountName,
          orNothing(debit),
          orNothing(credit),
        ]),
      ),
  }
}
