/*
 * Renders a truncated report to check which of its emptied sections are still drawn.
 */
import { render, screen } from '@testing-library/react-native'

import type { ReportView } from '@/core/reports/reportView'
import { ReportBody } from './ReportBody'
import { REPORT } from './words'

it('says of no list that was cut off whole that it is empty', () => {
  const columns = [{ label: 'الصنف' }, { label: 'القيمة', kind: 'money' }] as const
  // Bill 201 lost its rows but keeps its total, so it stays without the "no rows" words. Bill 202
  // has neither and is left out.
  const view: ReportView = {
    kind: 'landed_costs',
    title: 'تكلفة البضاعة الواصلة',
    period: 'اليوم',
    asOf: 0,
    sections: [
      { columns, rows: [{ cells: ['أرز', '1'] }] },
      { title: 'فاتورة 201', columns, rows: [], total: { cells: ['المجموع', '7'] } },
      { title: 'فاتورة 202', columns, rows: [] },
    ],
    truncated: true,
  }
  render(<ReportBody view={view} />)
  expect(screen.queryByText(REPORT.noRows)).toBeNull()
  expect(screen.getByText('فاتورة 201')).toBeOnTheScreen()
  expect(screen.getByText(`• ${REPORT.truncated}`)).toBeOnTheScreen()
})
