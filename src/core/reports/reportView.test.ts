/*
 * Checks that the slashes of a period turn into blanks while its hyphens stay.
 */
import { reportFileName } from './reportView'

it('names the file of a report so that its dates can be read', () => {
  const report = { title: 'المبيعات', period: '01/03/2025 - 31/03/2025' }
  expect(reportFileName(report, 'pdf')).toBe('المبيعات - 01 03 2025 - 31 03 2025.pdf')
})
