/*
 * Builds whole reports from the sample shop and compares their rows, headlines, notes and digest
 * figures with amounts worked out by hand. Most cases go through reportOf, which gives a finished
 * report; those expecting a refusal use ask, which returns the error itself. Where the books must
 * differ, a case spreads SHOP into a new ledger, so the shared sample stays unchanged for the
 * others.
 */
import { aManualEntry, aManualLine } from '@/core/money/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { ask, headlineOf, reportOf, SHOP } from '@/features/reports/testing/shop'

/**
 * Gives the displayed texts of one section, the first unless told otherwise. A missing section
 * yields undefined, which fails the comparison instead of throwing.
 */
const cells = (report: ReturnType<typeof reportOf>, section = 0) =>
  report.view.sections[section]?.rows.map((row) => row.cells)

// The figures follow from one another: 55 - 6 = 49, 49 - 36 = 13 and 13 - 8 = 5.
it('tells what was earned in May, and in April before it', () => {
  const report = reportOf('income_statement', { compare: true })
  expect(headlineOf(report.view)).toEqual({ 'صافي المبيعات': '49', 'مجمل الربح': '13', 'صافي الربح': '5' })
  expect(cells(report)).toEqual([
    ['المبيعات', '55'],
    ['مردودات المبيعات', '6'],
    ['صافي المبيعات', '49'],
    ['تكلفة البضاعة المباعة', '36'],
    ['مجمل الربح', '13'],
    ['المصروفات', '8'],
    ['إيجار', '8'],
  ])
  expect(report.digest.previous).toEqual({ net_sales: 60, gross_profit: 20, net_profit: 20 })
  expect(report.view.notes).toEqual([
    'من مبيعات الفترة لم يُحصَّل بعد 15.',
    'الفترة السابقة: من 1 إلى 20 أبريل 2024.',
  ])
})

it('splits what was earned where the month began, and both sides are equal', () => {
  const { view, digest } = reportOf('balance_sheet')
  expect(view.period).toBe('حتى 20 مايو 2024')
  expect(view.sections[2]?.rows.map((row) => row.cells)).toEqual([
    ['الأرباح المحتجزة حتى 30 أبريل 2024', '17'],
    ['ربح الفترة', '5'],
  ])
  // The defaults satisfy the types, but would let missing figures pass as 0 = 0; the named figures
  // checked below rule that out.
  const { assets = 0, liabilities = 0, equity = 0 } = digest.figures ?? {}
  expect(assets).toBe(liabilities + equity)
  expect(digest.figures).toMatchObject({ receivables: 15, payables: 140, inventory: 204 })
  expect(view.notes).toBeUndefined()
})

it('follows the money from one balance to the next, and tells a partner from a customer', () => {
  // Amounts are entered in thousandths, so 4_000 is shown as 4. The second line balances the
  // entry.
  const lines = [aManualLine({ credit: 4_000 }), aManualLine({ accountId: 'openingEquity', debit: 4_000 })]
  const ledger = { ...SHOP, manualEntries: [aManualEntry({ date: '2024-05-18', lines })] }
  const { view, digest } = reportOf('cash_flow', { ledger })
  expect(headlineOf(view)).toEqual({
    'الرصيد أول الفترة': '83 بالسالب',
    'صافي الداخل': '22',
    'سحب الشريك': '4',
    'الرصيد آخر الفترة': '61 بالسالب',
  })
  expect(view.sections[0]?.rows.at(-1)?.cells[1]).toBe('4 خارج')
  // The partner's 4 is already within the net: -83 + 22 = -61.
  expect(digest.figures).toMatchObject({ opening: -83, net: 22, partner: -4, closing: -61 })
})

it('says so when an entry lacks its other side', () => {
  // A single debit with no credit to match. The untouched shop is checked first, to show that this
  // entry alone tips the balance.
  const ledger = { ...SHOP, manualEntries: [aManualEntry({ lines: [aManualLine({ debit: 1_000 })] })] }
  expect(headlineOf(reportOf('trial_balance').view)).toHaveProperty('الميزان', 'متوازن')
  const broken = reportOf('trial_balance', { ledger })
  expect(headlineOf(broken.view)).toHaveProperty('الميزان', 'غير متوازن')
  expect(broken.digest.figures).toHaveProperty('balanced', 0)
  expect(reportOf('balance_sheet', { ledger }).digest.notes).toEqual(['غير متوازنة'])
  expect(reportOf('journal', { ledger }).view.notes).toEqual(['1 من القيود غير متوازنة.'])
})

it('shows empty books as zeros', () => {
  const kinds = ['income_statement', 'balance_sheet', 'cash_flow', 'trial_balance'] as const
  for (const kind of kinds) {
    const { view } = reportOf(kind, { ledger: {} })
    // Notes must be absent, not an empty list.
    expect(view.notes).toBeUndefined()
    expect(view.sections[0]?.total?.cells[1]).toBe('0')
  }
})

describe('the ledger of one account', () => {
  it.each([
    ['1000', 'الخزينة'],
    ['خزنة', 'الخزينة'],
    ['مردود', 'مردودات المبيعات'],
    ['سالم', 'سالم'],
  ])('finds by "%s" %s', (target, name) => {
    expect(reportOf('account_ledger', { target }).view.title).toBe(`حركة حساب: ${name}`)
  })

  it('runs from the balance before the period to the one after it', () => {
    const report = reportOf('account_ledger', { target: 'الصندوق' })
    // Drops the first three cells, leaving debit, credit and running balance. A credit balance of
    // 91 less a debit of 30 is 61, and a credit of 6 makes it 67.
    expect(cells(report)?.map((row) => row.slice(3))).toEqual([
      ['·', '8', '91 دائن'],
      ['30', '·', '61 دائن'],
      ['·', '6', '67 دائن'],
    ])
  })

  it('keeps what goods cost from who may not see it', () => {
    // An owner in everything but seeCost, so the refusal can come from that capability alone.
    const can = { ...capabilitiesOf('owner'), seeCost: false }
    expect(ask('account_ledger', { target: 'المخزون', can })).toEqual({ error: 'not_allowed' })
  })

  it.each([
    [null, { error: 'target_required' }],
    ['سا', { error: 'not_found', candidates: [] }],
  ])('cannot show %s', (target, refusal) => {
    expect(ask('account_ledger', { target, ledger: { ...SHOP, customers: [] } })).toEqual(refusal)
  })
})
