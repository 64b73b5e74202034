import type { ReportView } from '@/core/reports/reportView'
import type { BusinessSettings } from '@/core/settings/settings'

/** A report leaves the app as a file alone, so it never goes onto a pre-printed pad. */
export async function shareReportPdf(view: ReportView, settings: BusinessSettings): Promise<void> {
  // The sheets are loaded with the first document that is printed.
  const { shareJobNative } = await import('./printing')
  const doc = { kind: 'report', view } as const
  return shareJobNative({ doc, settings, paper: 'a4', copies: 1, target: 'pdf' }, view.title)
}
