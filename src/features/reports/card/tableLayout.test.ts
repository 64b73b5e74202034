/*
 * Runs tableLayout on small tables in a given room and compares the whole result, so a table that
 * scrolls must come out without a stretching column. The first set of cases has figures too wide
 * to narrow an amount, the second has short ones that do.
 */
import type { ReportColumn } from '@/core/reports/reportView'
import { CELL, tableLayout } from './tableLayout'

const names = { label: 'الصنف' }
const money = { label: 'المبلغ', kind: 'money' as const }
const date = { label: 'اليوم', kind: 'date' as const }

// At 308, 150 + 104 + 104 less the 50 that the names can give up fits exactly. At 307 the window
// is 289 and the last amount lacks 69, more than those 50, so the names grow to 150 + 104 - 69 =
// 185 and push it out.
it.each([
  ['fits with names of 100', [names, money, money], 308, { stretching: 0, widths: [150, 104, 104] }],
  ['scrolls when a point is missing', [names, money, money], 307, { widths: [185, 104, 104] }],
  [
    'narrows the names for a whole figure',
    [names, money, money, money],
    340,
    { widths: [114, 104, 104, 104] },
  ],
  ['shows two amounts on a common phone', [names, money, money, date], 326, { widths: [100, 104, 104, 92] }],
  ['may cut a text at the edge', [names, money, names], 300, { widths: [150, 104, 120] }],
  ['stretches its first text, wherever it stands', [date, names], 300, { stretching: 1, widths: [92, 150] }],
  ['stretches its first column without any text', [date, money], 300, { stretching: 0, widths: [92, 104] }],
])('%s', (_, columns, room, layout) => {
  const rows = [{ cells: columns.map(() => '1,234,567.890 د.ل') }]
  expect(tableLayout({ columns, rows }, room)).toEqual(layout)
})

it.each([
  ['fits', [names, { label: 'القيمة' }, money], { stretching: 0, widths: [150, 52, 52] }],
  [
    'shows what still goes beside the names',
    [date, names, { label: 'النوع' }, money, money],
    { widths: [92, 112, 52, 52, 52] },
  ],
])('with short figures, %s', (_, columns, layout) => {
  const rows = [
    { cells: columns.map(({ kind }: ReportColumn) => (kind === 'date' ? '30/12/2026' : '5,000')) },
  ]
  expect(tableLayout({ columns, rows }, 326)).toEqual(layout)
})

it('shows a heading whole above short figures', () => {
  const columns = [
    names,
    ...Array.from({ length: 5 }, () => ({ label: 'غير مستحقة', kind: 'money' as const })),
  ]
  // Six letters at 6.5 take 39, and 51 with both sides of the cell, just above the 48.8 asked for.
  const { widths } = tableLayout({ columns, rows: [{ cells: columns.map(() => '·') }] }, 326)
  // Its longer word, as the text face draws it.
  expect(widths[1]).toBeGreaterThan(36.8 + 2 * CELL.beside)
})
