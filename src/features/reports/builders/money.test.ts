/*
 * Runs the money reports by name through reportOf against small ledgers, and compares the worded
 * view with the plain numbers of the digest. Amounts are stored in thousandths, so 5_000 reads as
 * 5. The shared employees and payroll serve both the payroll report and the first forecast. Days
 * late and days ahead are counted from the fixed TODAY of the test shop.
 */
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aCheque } from '@/core/money/testing/fixtures'
import { anEmployee, aPayrollEntry } from '@/core/staff/testing/fixtures'
import { headlineOf, reportOf, SHOP, TODAY } from '@/features/reports/testing/shop'
import { forecastDays } from './forecast'

/**
 * Gives the cells of the first section, or undefined when the report has no section.
 */
const tableOf = (...asked: Parameters<typeof reportOf>) =>
  reportOf(...asked).view.sections[0]?.rows.map(({ cells }) => cells)

it('shows the till first, and card money apart until it arrives', () => {
  // Changes one payment to card and leaves the rest of the shop as it is, so its 30 moves to the
  // clearing line.
  const payments = SHOP.payments?.map((payment) =>
    payment.id === 'p2' ? { ...payment, method: 'card' } : payment,
  )
  const { view, digest } = reportOf('cash_position', { ledger: { ...SHOP, payments } })
  // The total is -97 + 10 = -87. The 30 still being cleared stays outside it.
  expect(headlineOf(view)).toEqual({
    'إجمالي النقدية': '87 بالسالب',
    الخزينة: '97 بالسالب',
    'المصارف والمحافظ': '10',
    'بطاقات تحت التحصيل': '30',
  })
  expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
    ['الخزينة', '97 دائن'],
    ['المصرف والبطاقات', '10'],
    ['بطاقات تحت التحصيل', '30'],
  ])
  expect(digest.figures).toEqual({ total: -87, cash: -97, banks_and_wallets: 10, card_clearing: 30 })
  // An empty ledger still shows the till, at zero, while the other two lines disappear.
  expect(tableOf('cash_position', { ledger: {} })).toEqual([['الخزينة', '0']])
})

// Seven days ahead still presses and eight does not, which the cheques of the 27th and 28th pin
// down. The cleared one must not show up in any sum.
it('lists the cheques that press before the others', () => {
  const cheques = [
    aCheque({ id: 'late', dueDate: '2024-05-18', amount: 5_000 }),
    aCheque({ id: 'week', kind: 'issued', dueDate: '2024-05-27' }),
    aCheque({ id: 'far', dueDate: '2024-05-28' }),
    aCheque({ id: 'cashed', status: 'cleared' }),
  ]
  const { view, digest } = reportOf('cheques', { ledger: { cheques } })
  expect(headlineOf(view)).toEqual({
    'صكوك لنا معلّقة': '15',
    'صكوك علينا معلّقة': '10',
    'متأخرة لنا (1)': '5',
    'تستحق علينا خلال أسبوع (1)': '10',
  })
  // The first section mixes both directions, a late cheque owed to the shop and one that the shop
  // must pay, because urgency decides and not the side.
  expect(view.sections.map(({ rows }) => rows.map(({ cells }) => cells.at(-1)))).toEqual([
    ['متأخر يومين', 'بعد 7 أيام'],
    ['بعد 8 أيام'],
  ])
  expect(digest.rows?.[1]).toEqual(['out', 'سالم', '2024-05-27', 10])
})

/**
 * The inactive employee has a salary on record, which must not enter the monthly total of 900 or
 * the head count of 1.
 */
const employees = [
  anEmployee({ id: 'ali', name: 'علي', salary: 900_000, payDay: 3 }),
  anEmployee({ id: 'gone', name: 'أنس', salary: 500_000, active: false }),
]
/**
 * The advance is from January and still open, so it has to be found although it lies outside the
 * period. The salary falls within it.
 */
const payroll = [
  aPayrollEntry({
    id: 'a',
    employeeId: 'gone',
    kind: 'advance',
    amount: 100_000,
    deducted: 0,
    net: 100_000,
    date: '2024-01-01',
  }),
  aPayrollEntry({
    id: 's',
    employeeId: 'ali',
    kind: 'salary',
    amount: 900_000,
    deducted: 0,
    net: 900_000,
    date: '2024-05-03',
  }),
]

it('tells what the staff was paid, and what somebody who left still owes', () => {
  const { view, digest } = reportOf('payroll', { ledger: { employees, payroll } })
  expect(headlineOf(view)).toEqual({
    'الرواتب الشهرية': '900',
    'سلف لم تُسترد': '100',
    'رواتب مدفوعة في الفترة': '900',
    'عدد الموظفين': '1',
  })
  expect(view.sections[0]?.rows.map(({ cells }) => cells)).toEqual([
    ['علي', '900', '·', '900', '03/05/2024'],
    ['أنس (ترك العمل)', '500', '100', '0', '·'],
  ])
  // The one who left is listed in the view but not in the digest rows.
  expect(digest.rows).toEqual([['علي', 900, 0, 900]])
})

describe('the forecast', () => {
  it('puts everything on its day, and what is late on today', () => {
    const expenseSchedules = [anExpenseSchedule({ startsOn: '2024-06-10', amount: 40_000 })]
    const cheques = [aCheque({ dueDate: '2024-06-01', amount: 7_000, partyName: 'هدى' })]
    // The salary of 3 May is already paid, so the next one is expected on 3 June. The overdue sale
    // lands on today, as its own day has gone by.
    const { view, digest } = reportOf('forecast', {
      ledger: { ...SHOP, employees, payroll, expenseSchedules, cheques },
    })
    expect(view.title).toBe('توقعات السيولة: 30 يومًا')
    expect(view.sections[1]?.rows.map(({ cells }) => cells)).toEqual([
      ['20/05/2024', 'سالم #3', '15', '·'],
      ['01/06/2024', 'صك هدى', '7', '·'],
      ['03/06/2024', 'راتب علي', '·', '900'],
      ['10/06/2024', 'إيجار', '·', '40'],
    ])
    // In is 15 + 7 and out is 900 + 40, so -1057 + 22 - 940 closes at -1975. The 140 owed to
    // suppliers has no day and is told apart, not deducted.
    expect(digest.figures).toEqual({
      days: 30,
      opening: -1057,
      in: 22,
      out: 940,
      closing: -1975,
      lowest: -1975,
      overdue_receivables_in_week_1: 15,
      supplier_dues_undated: 140,
    })
    // Thirty days from 20 May make four full weeks and a last stretch of two days.
    expect(view.sections[0]?.rows.at(-1)?.cells[0]).toBe('من 17 إلى 18 يونيو 2024')
  })

  // A cheque of 10 leaves 5 of the 15 that the customer owes and 130 of the 140 due to the
  // supplier. Counting both in full would expect the same money twice.
  it('expects no debt a second time that an open cheque is to pay', () => {
    const toPay = { dueDate: '2024-06-01', amount: 10_000 }
    const cheques = [
      aCheque({ id: 'in', ...toPay, partyType: 'customer', partyId: 'salem' }),
      aCheque({ id: 'out', ...toPay, kind: 'issued', partyType: 'supplier', partyId: 'oasis' }),
    ]
    const { view, digest } = reportOf('forecast', { ledger: { ...SHOP, cheques } })
    expect(view.sections[1]?.rows.map(({ cells }) => cells)).toEqual([
      ['20/05/2024', 'سالم #3', '5', '·'],
      ['01/06/2024', 'صك سالم', '10', '·'],
      ['01/06/2024', 'صك سالم', '·', '10'],
    ])
    expect(digest.figures).toMatchObject({ overdue_receivables_in_week_1: 5, supplier_dues_undated: 130 })
  })

  // A far end is cut to 180 days, and an end of today falls back to 30. This month gives 12, from
  // 20 to 31 May with both days counted.
  it.each([
    [{ to: '2025-12-31' }, 180],
    [{ to: TODAY }, 30],
    [{ period: 'this_month' }, 12],
    [{ period: 'last_90_days' }, 90],
  ])('asked for %j looks %i days ahead', (args, days) => {
    expect(forecastDays({ args: { kind: 'forecast', ...args }, today: TODAY })).toBe(days)
  })
})
