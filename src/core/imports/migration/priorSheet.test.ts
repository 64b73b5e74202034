/*
 * Pins down how a report of past sales is read, from the text of one cell up to the record that is
 * stored. The first tests take the steps singly, the cell of a period and then the row of
 * headings; the later ones send small sheets through planPriorSalesImport and look at its rows,
 * skipped lines and counts. Amounts are expected in thousandths, as three decimals are the
 * default, so a cell of "100" stands as 100_000.
 */
import type { PriorSale } from '@/core/sales/priorSale'
import { parsePeriodCell } from './priorPeriod'
import { mapPriorColumns, planPriorSalesImport, priorSaleRecord } from './priorSheet'

// The refusals matter as much as the readings. "constructor 2024" must not find a property that
// objects inherit, "13/2024" has no such month, and "2024/03/05" is refused because a year and a
// slash begin a month here.
it.each([
  ['2024-03-05 10:12', 'd 2024-03-05'],
  ['5/3/2024', 'd 2024-03-05'],
  ['٥/٣/٢٤', 'd 2024-03-05'],
  ['2024-3', 'm 2024-03-01'],
  ['03-2024', 'm 2024-03-01'],
  ['مارس 2024', 'm 2024-03-01'],
  ['2024 March', 'm 2024-03-01'],
  ['شهر 3  2024', 'm 2024-03-01'],
  ['يونيه، 2024', undefined],
  ['يونيه 2024', 'm 2024-06-01'],
  ['13/2024', undefined],
  ['3/1989', undefined],
  ['Q1 2024', undefined],
  ['constructor 2024', undefined],
  ['2024/03/05', undefined],
  ['2025-02-31', undefined],
  ['2024', undefined],
])('reads "%s" as a period', (cell, expected) => {
  const { period, date } = parsePeriodCell(cell) ?? {}
  // Only the first letter of the period is compared, "d" or "m". A cell that is refused gives
  // undefined on both sides.
  expect(period && `${period[0]} ${date}`).toBe(expected)
})

it('finds the columns by their headings, the leftmost first', () => {
  const { date, sales, invoices } = mapPriorColumns(['التاريخ', 'الإجمالي', 'المبيعات'])
  // Two headings here could name the sales, and the one at index 1 wins over the one at 2. A field
  // without a heading gets -1.
  expect([date, sales, invoices]).toEqual([0, 1, -1])
  expect(mapPriorColumns(['اليوم', null, 'المبيعات (د.ل)']).sales).toBe(2)
})

const MARCH: PriorSale = { id: 'm-2024-03', period: 'month', date: '2024-03-01', sales: 5_000 }
const MARCH_DAY: PriorSale = { id: 'd-2024-03-05', period: 'day', date: '2024-03-05', sales: 1_000 }

it('adds the lines of a period up, and leaves out what not every line tells', () => {
  const plan = planPriorSalesImport(
    [
      ['التاريخ', 'المبيعات', 'المرتجعات', 'الربح', 'عدد الفواتير'],
      ['5/3/2024', '100', '(20)', '30', '4'],
      ['5/3/2024', '50', '', '', '1'],
      ['6/3/2024', '100', '', '120', ''],
      ['7/3/2024', '1,000', '', '400', '9'],
      ['الإجمالي العام', '1,250.500', '', '', ''],
      ['', '5', '', '', ''],
      ['8/3/2024', '؟', '', '', ''],
      ['9/3/2024', '-4', '', '', ''],
    ],
    [MARCH_DAY],
  )
  // On 6/3 a profit of 120 on sales of 100 would make the cost -20, so it is dropped with a
  // problem. On 7/3 it is 1,000 - 400 = 600.
  expect(plan.rows).toMatchObject([
    { id: 'd-2024-03-05', sales: 150_000, returns: 20_000, invoices: 5, lines: [2, 3], outcome: 'update' },
    { id: 'd-2024-03-06', sales: 100_000, outcome: 'add', issues: [{ level: 'problem' }] },
    { id: 'd-2024-03-07', sales: 1_000_000, cost: 600_000, invoices: 9 },
  ])
  expect(plan.rows.map(({ cost }) => cost)).toEqual([undefined, undefined, 600_000])
  // The total is net of returns: 130_000 + 100_000 + 1_000_000. The printed total of the sheet
  // differs and is merely reported beside it.
  expect(plan).toMatchObject({
    printedTotal: 1_250_500,
    total: 1_230_000,
    added: 2,
    updated: 1,
    skipped: 3,
    problems: 2,
    costed: 1,
    uncosted: 2,
  })
  expect(plan.skippedLines.map(({ reason }) => reason)).toEqual([
    'سطر مجموع',
    'بدون تاريخ',
    'بدون مبلغ مبيعات',
    'مبلغ المبيعات سالب',
  ])
})

// The start day itself already belongs to the books, and a month that begins before it but ends
// after it is refused whole.
it.each([
  { cell: '5/3/2024', stored: [MARCH], reason: 'الشهر مسجّل بإجماليه من قبل' },
  { cell: '3/2024', stored: [MARCH_DAY], reason: 'في هذا الشهر مبيعات يومية مسجّلة من قبل' },
  { cell: '3/2024', startDate: '2024-03-15', reason: 'يمتد إلى ما بعد بداية الدفاتر' },
  { cell: '15/3/2024', startDate: '2024-03-15', reason: 'بعد بداية الدفاتر، تُسجَّل فواتير' },
  { cell: 'الأسبوع 3', reason: 'تاريخ غير مفهوم («الأسبوع 3»)' },
])('counts nothing twice: $cell, as $reason', ({ cell, stored, startDate, reason }) => {
  const plan = planPriorSalesImport(
    [
      ['الفترة', 'المبلغ'],
      [cell, '7'],
    ],
    stored,
    { startDate },
  )
  expect(plan).toMatchObject({ recognised: true, rows: [], skippedLines: [{ line: 2, reason }] })
})

it('takes the days of a month that stands there as a total too, unless all is folded into months', () => {
  const sheet = [
    ['الفترة', 'المبلغ'],
    ['مارس 2024', '70'],
    ['5/3/2024', '30'],
  ]
  expect(planPriorSalesImport(sheet, [])).toMatchObject({
    rows: [{ id: 'd-2024-03-05' }],
    skippedLines: [{ line: 2, reason: 'الشهر له أيام في الملف نفسه' }],
  })
  // Folding comes before the search for doubled months, so both lines are March by then and 70 +
  // 30 are added up.
  expect(planPriorSalesImport(sheet, [], { fold: 'month' }).rows).toMatchObject([
    { id: 'm-2024-03', sales: 100_000 },
  ])
})

it('writes a period anew whole, but keeps when and by which import it first came', () => {
  const imported = { batch: 'first', at: '2024-05-01T00:00:00.000Z' }
  const existing = { ...MARCH, cost: 1, imported, createdAt: imported.at }
  const [row] = planPriorSalesImport(
    [
      ['month', 'sales'],
      ['2024-03', '9'],
    ],
    [existing],
  ).rows
  if (!row) throw new Error('no row')
  const mark = { batch: 'second', at: '2024-06-01T00:00:00.000Z' }
  // The cost of 1 that was stored is gone, because the new sheet tells none.
  expect(priorSaleRecord(row, 'x'.repeat(130), mark.at, mark, existing)).toEqual({
    ...MARCH,
    sales: 9_000,
    source: 'x'.repeat(120),
    imported,
    createdAt: imported.at,
  })
})
