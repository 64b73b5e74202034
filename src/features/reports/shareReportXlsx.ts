import { type ReportView, reportFileName } from '@/core/reports/reportView'
import type { DateFormat } from '@/core/values/days'
import { saveFile } from '@/platform/device/saveFile'
import { rowsToXlsx, XLSX_MIME } from '@/platform/workbook'
import { reportRows } from './reportRows'

/** `view` holds all its rows. Ends when the share sheet has closed. */
export async function shareReportXlsx(view: ReportView, format?: DateFormat): Promise<void> {
  const content = await rowsToXlsx(reportRows(view, format), view.title)
  await saveFile(reportFileName(view, 'xlsx'), content, XLSX_MIME)
}
