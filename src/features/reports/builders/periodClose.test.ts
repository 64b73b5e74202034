/*
 * Checks the period_close report from question to finished view and digest, over one small ledger.
 * A client-funded project on a percentage, a project at a fixed price and a finished one are set
 * beside company costs that belong to no project. Most tests ask through reportOf and compare
 * formatted cells, headline and figures; the refusal is read through ask. Amounts are stored in
 * thousandths, so 500_000 appears as 500. The default period runs from 1 to 20 May 2024, which
 * makes the April records history that shows only in opening balances and batches.
 */
import { anExpense } from '@/core/money/testing/fixtures'
import {
  aContract,
  aFundStatement,
  anEquipmentDay,
  aProject,
  fundedWith,
} from '@/core/projects/testing/fixtures'
import { anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aPayrollEntry } from '@/core/staff/testing/fixtures'
import { ask, headlineOf, reportOf } from '@/features/reports/testing/shop'
import type { StoreSnapshot } from '@/store/state/snapshot'

const villa = aProject({ id: 'villa', name: 'فيلا السراج', funding: 'client' })
const road = aProject({ id: 'road', name: 'الطريق', customerId: 'salem', customerName: '' })
const old = aProject({ id: 'old', name: 'القديم', status: 'done' })

/**
 * fundedWith returns two lists that belong together, and the ledger below needs both. Batch a
 * falls before the period, batch b inside it.
 */
const { holds, entries } = fundedWith(
  { id: 'a', projectId: 'villa', date: '2024-04-10', amount: 1_000_000 },
  { id: 'b', projectId: 'villa', date: '2024-05-10', amount: 500_000 },
)

/**
 * Leaving projectId undefined makes the expense a running cost of the company.
 */
const spent = (id: string, projectId: string | undefined, date: string, amount: number) =>
  anExpense({ id, projectId, date, amount })

/**
 * Changing an amount here shifts several expectations at once, since the tests share this ledger;
 * a test that needs other records spreads it into a new object.
 */
const ledger: StoreSnapshot = {
  projects: [villa, road, old],
  contracts: [aContract({ id: 'villa', earn: 'pct', feePct: 10 })],
  projectHolds: holds,
  entries,
  expenses: [
    spent('v1', 'villa', '2024-04-20', 600_000),
    spent('v2', 'villa', '2024-05-12', 800_000),
    spent('r1', 'road', '2024-05-05', 40_000),
    spent('office', undefined, '2024-05-02', 30_000),
  ],
  equipmentDays: [anEquipmentDay({ projectId: 'road', owned: true, date: '2024-05-06', rate: 5_000 })],
  payroll: [aPayrollEntry({ kind: 'salary', date: '2024-05-01', net: 20_000 })],
  invoices: [
    anInvoice({
      id: 'claim',
      projectId: 'road',
      customerId: 'salem',
      date: '2024-05-08',
      taxRate: 10,
      items: [anInvoiceLine({ unitPrice: 100_000 })],
    }),
  ],
  payments: [aPayment({ invoiceId: 'claim', amount: 60_000, date: '2024-05-09' })],
}

const cells = (question: object, section = 0) =>
  reportOf('period_close', { ledger, ...question }).view.sections[section]?.rows.map((row) => row.cells)

it('tells what each project brought in the period, and where it stands with its client', () => {
  // Villa: 10% of the 800 spent is a fee of 80. April left 1,000 - 600 - 60 = 340 in hand, and 340
  // + 500 - 800 - 80 = -40, so the client owes 40. Road: revenue is 100 before tax, profit is 100
  // - 40 - 5 for the owned machine = 55, and the client owes 110 with tax less 60 paid = 50. The
  // finished project had no movement and is absent.
  expect(cells({})).toEqual([
    ['فيلا السراج · سالم', '500', '800', '80', '80', '40 عليه'],
    ['الطريق', '60', '40', '100', '55', '50 عليه'],
  ])
  const { view, digest } = reportOf('period_close', { ledger })
  // Net is the projects' 80 + 55 = 135 less company costs of 30 + 20 = 50, which leaves 85.
  expect(headlineOf(view)).toEqual({
    'المستلم من العملاء': '560',
    'المصروف على المشاريع': '840',
    'مصاريف الشركة': '50',
    'صافي الربح': '85',
  })
  expect(view.sections[2]?.rows.map((row) => row.cells)).toEqual([
    ['مصروفات أخرى', '30'],
    ['الرواتب', '20'],
  ])
  expect(digest.figures).toMatchObject({ profit_on_projects: 135, own_machines_charged: 5, net: 85 })
})

it('follows the client’s money from batch to batch', () => {
  // A batch ends the day before the next one begins, and what it leaves is carried over: the 340
  // closing the first row opens the second.
  expect(cells({ target: 'مشروع السراج' }, 2)).toEqual([
    ['عهدة رقم 1', '10/04/2024', '09/05/2024', '·', '1,000', '600', '60', '340 له'],
    ['عهدة رقم 2', '10/05/2024', 'حتى الآن', '340 له', '500', '800', '80', '40 عليه'],
  ])
})

it('lists the costs of a project at a fixed price, and speaks of its own profit', () => {
  const { view } = reportOf('period_close', { ledger, target: 'road' })
  // With a single project asked for, the company's costs drop out of the headline and the profit
  // is the project's own 55, not the net 85.
  expect(headlineOf(view)).toEqual({ 'المستلم من العملاء': '60', 'المصروف على المشاريع': '40', الربح: '55' })
  expect(view.sections.at(-1)?.title).toBe('الطريق: المصروف')
  expect(view.href).toBe('/period-close?from=2024-05-01&to=2024-05-20&project=road')
})

it('shows zeros for a project on which nothing happened, never the figures of the others', () => {
  const { view, digest } = reportOf('period_close', { ledger, target: 'القديم' })
  expect(headlineOf(view)).toEqual({ 'المستلم من العملاء': '0', 'المصروف على المشاريع': '0', الربح: '0' })
  // The finished project is missing from the full list, yet gets its row when asked for by name.
  // Empty cells are dots in the table but zeros in the headline.
  expect(view.sections[0]?.rows.map((row) => row.cells)).toEqual([['القديم · سالم', '·', '·', '·', '·', '·']])
  expect(digest.figures).toMatchObject({ projects: 1, spent_on_projects: 0 })
})

// The fee comes from the fund statement, 70, and the cement of 50 is borne by the business, so the
// profit is 70 - 50 = 20. The closing balance is left out of the comparison by the slice.
it('takes costs that the business bears itself off its profit, not out of the fund', () => {
  const contracts = [aContract({ id: 'villa', earn: 'pct', feePct: 10, materialsOn: 'contractor' })]
  const expenses = [{ ...spent('cement', 'villa', '2024-05-12', 50_000), stockPurchase: true }]
  const statements = [aFundStatement({ projectId: 'villa', date: '2024-05-15', fee: 70_000 })]
  const [villaRow] =
    cells({
      ledger: { ...ledger, contracts, expenses, fundStatements: statements },
      target: 'villa',
    }) ?? []
  expect(villaRow?.slice(0, 5)).toEqual(['فيلا السراج · سالم', '500', '50', '70', '20'])
})

it('names the projects when it knows no such one', () => {
  // Nothing resembles the name asked for, so the candidates are all the projects in ledger order,
  // the finished one included.
  expect(ask('period_close', { ledger, target: 'المطار' })).toEqual({
    error: 'not_found',
    candidates: ['فيلا السراج', 'الطريق', 'القديم'],
  })
})
