/*
 * Runs one small journal through the statements and checks the figures of each against sums that
 * can be done by hand. The window is February 2024, with entries before and after it to show what
 * is carried in and what is left out. Because the tests share the journal, the figures hang
 * together: the profit of 32 appears in both the income statement and the balance sheet, and the
 * cash flow closes at the sum of the cash and bank balances. Changing one entry therefore moves
 * the expected numbers in several tests. Cases that need a broken or altered journal build their
 * own.
 */
import type { JournalEntry } from '@/core/accounting/journal/journalEntry'
import { accountById } from '@/core/money/chart'
import { ledgerOf } from './accountLedger'
import { balanceSheet } from './balanceSheet'
import { cashFlow, flowHeadline } from './cashFlow'
import { incomeStatement } from './incomeStatement'
import { sealDrift } from './sealDrift'
import { trialBalance } from './trialBalance'

const names = new Map([
  ['rent', 'إيجار'],
  ['power', 'كهرباء'],
])

/** Amounts above zero are debits. An account that the chart lacks is a revenue named by its id. */
function entry(
  id: string,
  date: string,
  amounts: Record<string, number>,
  fields: Partial<JournalEntry> = {},
): JournalEntry {
  // The order of the keys becomes the order of the lines, on which the row keys and the names of
  // the other side depend. In 'power' the cash comes second, hence the key 'power#1'.
  const lines = Object.entries(amounts).map(([accountId, amount]) => {
    const { name = accountId, kind = 'revenue' } = accountById(accountId, names) ?? {}
    return { accountId, accountName: name, kind, debit: Math.max(0, amount), credit: Math.max(0, -amount) }
  })
  // The time equals the day, so entries of one day are ordered by id. `fields` comes last and can
  // replace any of the defaults.
  return { id, date, at: date, source: 'manual', sourceId: id, memo: id, lines, ...fields }
}

const [from, to] = ['2024-02-01', '2024-02-29']

/**
 * The debits and credits of each entry are equal. 'old sale' is dated before the opening entry on
 * purpose, and 'later' falls after the window, where its 9,000 would stand out in any figure that
 * let it in.
 */
const journal = [
  entry('old sale', '2024-01-10', { cash: 100, salesRevenue: -100 }),
  entry('opening:shop', '2024-01-31', { cash: 1_000, inventory: 500, openingEquity: -1_500 }),
  entry(
    'sale',
    from,
    { receivable: 660, cogs: 400, salesRevenue: -600, salesTax: -60, inventory: -400 },
    { source: 'invoice', sourceId: 'a/b' },
  ),
  entry('by card', '2024-02-02', { cardClearing: 300, receivable: -300 }),
  entry('payout', '2024-02-03', { bank: 297, cardFee: 3, cardClearing: -300 }),
  entry('return', '2024-02-04', { salesReturns: 50, receivable: -50 }),
  entry('power', '2024-02-05', { 'expense:power': 20, cash: -20 }),
  entry('rent', '2024-02-05', { 'expense:rent': 80, cash: -80 }),
  entry('wages', '2024-02-06', { salaries: 40, cash: -40 }),
  entry('goods', '2024-02-07', { inventory: 70, cash: -70 }),
  entry('transfer', '2024-02-08', { bank: 200, cash: -200 }),
  entry('forgiven', '2024-02-09', { adjustments: 5, receivable: -5 }),
  entry('commission', to, { cash: 30, 'own:commission': -30 }),
  entry('later', '2024-03-01', { cash: 9_000, salesRevenue: -9_000 }),
]

describe('trialBalance', () => {
  it('lists the accounts by kind and size, each on its normal side', () => {
    const { rows, balanced } = trialBalance(journal, from, to)
    // Cash opens at 100 + 1,000 and moves by 30 - 20 - 80 - 40 - 70 - 200 = -380. Size means the
    // movement and not the closing figure, so the bank with 497 precedes cash, which closes
    // higher. The card account went up and down by 300 and keeps its row at zero.
    expect(rows.slice(0, 7).map((row) => [row.accountId, row.opening, row.balance, row.closing])).toEqual([
      ['bank', 0, 497, 497],
      ['cash', 1_100, -380, 720],
      ['inventory', 500, -330, 170],
      ['receivable', 0, 305, 305],
      ['cardClearing', 0, 0, 0],
      ['salesTax', 0, 60, 60],
      ['openingEquity', 1_500, 0, 1_500],
    ])
    expect(balanced).toBe(true)
  })

  it('is thrown out by a lopsided entry inside its window only', () => {
    // One debit of 1 with no credit. Seen from February it lies before the window, so it is in the
    // opening figure and both totals are zero. The balance sheet starts from the first entry and
    // still shows the gap.
    const lopsided = [entry('lopsided', '2024-01-05', { cash: 1 })]
    expect([trialBalance(lopsided).balanced, trialBalance(lopsided, from).balanced]).toEqual([false, true])
    expect(balanceSheet(lopsided).balanced).toBe(false)
  })
})

it('draws up the income statement of a window', () => {
  const { expenses, otherRevenue, ...figures } = incomeStatement(journal, from, to)
  expect(figures).toEqual({
    sales: 600,
    returns: 50,
    netSales: 550,
    cogs: 400,
    grossProfit: 150,
    totalExpenses: 143,
    totalOtherRevenue: 30,
    adjustments: -5,
    netProfit: 32,
  })
  // By amount: 80, 40, 20 and 3, which add up to the 143 above.
  expect(expenses.map((row) => row.accountId)).toEqual([
    'expense:rent',
    'salaries',
    'expense:power',
    'cardFee',
  ])
  expect(otherRevenue.map((row) => row.accountId)).toEqual(['own:commission'])
})

it('draws up the balance sheet without idle accounts, its earnings split at the start of the period', () => {
  const sheet = balanceSheet(journal, to, from)
  // These balances run from the first entry, so cash at 720 now precedes the bank at 497. The
  // accounts at zero, such as the cleared card account, are gone.
  expect(sheet.assets.map((row) => row.accountId)).toEqual(['cash', 'bank', 'receivable', 'inventory'])
  expect(sheet).toMatchObject({
    totalAssets: 1_692,
    totalLiabilities: 60,
    totalEquity: 1_632,
    balanced: true,
  })
  // The retained earnings of 132 are the old sale of 100 and February's profit of 32. With the
  // opening equity of 1,500 they make 1,632.
  expect(sheet.period).toEqual({ through: '2024-01-31', earningsBefore: 100, profit: 32 })
  // The days are swapped here, so the period would start after the sheet's own day, and no split
  // is given.
  expect(balanceSheet(journal, from, to).period).toBeUndefined()
})

it('follows the money: card takings count when they are paid out, transfers never', () => {
  // The card sale itself touches no money account. The payout brings 300 from customers and takes
  // 3 in fees, and the transfer has money on both sides, so it adds no row.
  const flow = cashFlow(journal, from, to)
  expect(
    [...flow.inflows, ...flow.outflows, ...flow.financing].map((row) => [row.label, row.amount]),
  ).toEqual([
    ['من العملاء', 300],
    ['للمورّدين والبضاعة', -70],
    ['إيجار', -80],
    ['كهرباء', -20],
    ['الرواتب والسلف', -40],
    ['رسوم البطاقات', -3],
    ['الشريك', 30],
  ])
  // The closing 1,217 is cash 720 and bank 497 together.
  expect(flow).toMatchObject({ opening: 1_100, net: 117, closing: 1_217 })
  expect(flowHeadline(flow)).toEqual({ inflow: 300, outflow: 213, partner: 30 })
})

it('takes the goods that the owner began with for no money, neither brought nor spent', () => {
  // The opening entry credits equity with 1,500, but only the 1,000 in cash counts as brought in.
  // The 500 of goods comes to zero and its row is dropped.
  const flow = cashFlow(journal, '2024-01-31', '2024-01-31')
  expect(flow).toMatchObject({ outflows: [], financing: [{ label: 'الشريك', amount: 1_000 }], net: 1_000 })
})

describe('ledgerOf', () => {
  it('starts with the opening balances whatever their day, and runs a balance', () => {
    const { rows } = ledgerOf(journal, 'cash', { to: '2024-02-05' })
    expect(rows.map((row) => [row.key, row.balance])).toEqual([
      ['opening:shop#0', 1_000],
      ['old sale#0', 1_100],
      ['power#1', 1_080],
      ['rent#1', 1_000],
    ])
  })

  it('carries in what came before the window, and names the other side of each row', () => {
    expect(ledgerOf(journal, 'salesRevenue', { from, to })).toMatchObject({
      normal: 'credit',
      opening: 100,
      totalCredit: 600,
      closing: 700,
      rows: [{ contra: 'ذمم العملاء، تكلفة البضاعة المباعة', href: '/invoice?id=a%2Fb' }],
    })
    // The sale credits three accounts against the receivable, one more than is named.
    expect(ledgerOf(journal, 'receivable').rows[0]?.contra).toBe(
      'إيرادات المبيعات، ضريبة المبيعات المستحقة وغيره',
    )
  })

  it('takes an account that the chart lacks from its lines', () => {
    // No names are passed, so the kind and the name come from the journal's lines, or from the id
    // when there are none.
    expect(ledgerOf(journal, 'own:commission')).toMatchObject({ kind: 'revenue', closing: 30 })
    expect(ledgerOf(journal, 'nothing')).toMatchObject({ accountName: 'nothing', kind: 'asset', rows: [] })
  })
})

it('finds what has moved inside closed books, and nothing after them', () => {
  const seal = { through: to, rows: trialBalance(journal, undefined, to).rows }
  expect(sealDrift(seal, journal)).toEqual([])

  const tampered = [
    ...journal.filter(({ id }) => id !== 'wages'),
    entry('loan', to, { staffAdvances: 7, cash: -7 }),
  ]
  // Without the wages, cash is 40 higher, and the loan takes 7: 720 + 40 - 7 = 753. The
  // differences are 40, 33 and 7, which gives the order. An account found on one side only counts
  // as zero on the other.
  expect(sealDrift(seal, tampered).map((row) => [row.accountId, row.sealed, row.now])).toEqual([
    ['salaries', 40, 0],
    ['cash', 720, 753],
    ['staffAdvances', 0, 7],
  ])
})
