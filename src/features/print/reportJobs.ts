import type { ReportView } from '@/core/reports/reportView'
import type { BusinessSettings } from '@/core/settings/settings'
import { shareJob } from './shareJob'

/** A report leaves the app as a file alone, so it never goes onto a pre-printed pad. */
export function shareReportPdf(view: ReportView, settings: BusinessSettings): Promise<void> {
  const doc = { kind: 'report', view } as const
  return shareJob({ doc, settings, paper: 'a4', copies: 1, target: 'pdf' }, view.title)
}
