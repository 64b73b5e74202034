/*
 * Checks one small view against the whole sheet made of it, empty rows included.
 */
import { MAX_VIEW_ROWS } from '@/core/reports/reportKinds'
import type { ReportView } from '@/core/reports/reportView'
import { reportRows } from './reportRows'

/**
 * The time is given in local parts, where month 4 is May, so it reads 09:05 in whatever time zone
 * the test runs. '0012' stands in a column without a kind and must keep its zeros.
 */
const VIEW: ReportView = {
  kind: 'sales',
  title: 'المبيعات',
  period: 'هذا الشهر',
  asOf: new Date(2024, 4, 7, 9, 5).getTime(),
  headline: [
    { label: 'الصافي', value: '49' },
    { label: 'الربح', value: '13', delta: '+2%' },
  ],
  sections: [
    {
      columns: [{ label: 'البند' }, { label: 'المبلغ', kind: 'money' }, { label: 'رقم' }],
      rows: [{ cells: ['نقد', '-1,030.5', '0012'], indent: 2 }],
      total: { cells: ['المجموع', '30 دائن', ''] },
    },
  ],
  notes: ['بلا ضريبة'],
  truncated: true,
}

it('lays a report out as rows, its amounts as numbers and its codes as they are', () => {
  // An indent of 2 becomes 8 spaces, and '-1,030.5' loses its comma to become a number.
  expect(reportRows(VIEW, 'dmy-slash')).toEqual([
    ['المبيعات'],
    ['هذا الشهر'],
    ['حسب الدفتر يوم 07/05/2024 الساعة 09:05'],
    [],
    ['الصافي', 49],
    ['الربح', 13, '+2%'],
    [],
    ['البند', 'المبلغ', 'رقم'],
    [`${' '.repeat(8)}نقد`, -1030.5, '0012'],
    ['المجموع', '30 دائن', ''],
    [],
    ['بلا ضريبة'],
    [`يعرض هذا التقرير أول ${MAX_VIEW_ROWS} صف.`],
  ])
})
