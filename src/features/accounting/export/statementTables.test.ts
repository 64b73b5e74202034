/*
 * Builds the statement tables from one sample shop and checks their rows as text. The cases cover
 * the income statement's full run of steps, its agreement with the report screen, the split of
 * earnings at the start of the window, and the trial balance and journal.
 */
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { toDecimalString } from '@/core/values/money'
import { headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'
import { type StatementKey, statementTable } from './statementTables'

const journal = journalOfLedger(SHOP)
const MAY = { from: '2024-05-01', to: '2024-05-20' }

const tableOf = (
  statement: StatementKey,
  window: { from?: string; to: string } = MAY,
  uncollected?: number,
) => statementTable(statement, { journal, uncollected }, window, (amount) => toDecimalString(amount, 2))

// The steps add up: 55 - 6 = 49, 49 - 36 = 13, and 13 - 8 = 5. An uncollected amount of 0 still
// gets its row, while an unknown one gets none, hence ten rows and then nine.
it('writes the income statement with every step, and what is not known yet not at all', () => {
  expect(tableOf('income', MAY, 0).rows).toEqual([
    ['المبيعات', '55'],
    ['مردودات المبيعات', '6'],
    ['صافي المبيعات', '49'],
    ['تكلفة البضاعة المباعة', '36'],
    ['مجمل الربح', '13'],
    ['إيجار', '8'],
    ['مجموع المصروفات', '8'],
    ['تسويات الحسابات', '0'],
    ['صافي الربح', '5'],
    ['من مبيعات الفترة لم يُحصَّل بعد', '0'],
  ])
  expect(tableOf('income').rows).toHaveLength(9)
})

it('agrees with the reports of the same days', () => {
  const figures = headlineOf(reportOf('income_statement', { from: MAY.from, to: MAY.to }).view)
  expect(tableOf('income').rows).toContainEqual(['صافي الربح', figures['صافي الربح']])
})

// 17 earned before the window and 5 within it make the 22 that stands on one line when there is no
// start.
it('splits the earnings of the position where its window begins', () => {
  const earnings = (from?: string) =>
    tableOf('position', { from, to: MAY.to }).rows.filter(([item]) => /^(الأرباح|ربح)/.test(String(item)))
  expect(earnings(MAY.from)).toEqual([
    ['الأرباح المحتجزة حتى 2024-04-30', 'حقوق الملكية', '17'],
    ['ربح الفترة', 'حقوق الملكية', '5'],
  ])
  expect(earnings()).toEqual([['الأرباح المحتجزة', 'حقوق الملكية', '22']])
})

it('lists accounts that moved only before the window, and the journal line by line in its own order', () => {
  // Nothing was debited or credited within these days, yet the closing balance of 140 must still
  // show.
  expect(tableOf('trial').rows).toContainEqual(['ذمم الموردين', '0', '0', '140'])
  const lines = tableOf('journal').rows
  expect(lines[0]).toEqual(['2024-05-01', expect.any(String), 'إيجار', '8', undefined])
  // ISO days sort as text in the order of time, so the plain sort is a fair measure.
  expect(lines.map(([date]) => date)).toEqual([...lines.map(([date]) => date)].sort())
})
