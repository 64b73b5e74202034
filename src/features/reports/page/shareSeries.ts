import type { SeriesPoint } from '@/core/reports/series'
import { SCALE } from '@/core/values/money'
import type { DayWindow } from '@/core/values/periods'
import { saveFile } from '@/platform/device/saveFile'
import { rowsToXlsx, XLSX_MIME } from '@/platform/workbook'

type Series = DayWindow & {
  readonly points: readonly SeriesPoint[]
  /** Absent for whoever may not see costs. */
  readonly profit?: 'known' | 'estimate'
}

const PROFIT_HEAD = { known: 'الربح قبل المصروفات', estimate: 'الربح التقديري قبل المصروفات' }

/** The sales of each day, week or month as a workbook. Ends when the share sheet has closed. */
export async function shareSeries({ points, profit, from, to }: Series): Promise<void> {
  const rows = [
    ['التاريخ', 'صافي المبيعات', ...(profit ? [PROFIT_HEAD[profit]] : [])],
    ...points.map((point) => [point.date, point.net / SCALE, ...(profit ? [point.profit / SCALE] : [])]),
  ]
  const content = await rowsToXlsx(rows, 'reports')
  await saveFile(`reports-${[from, to].filter(Boolean).join('_')}.xlsx`, content, XLSX_MIME)
}
