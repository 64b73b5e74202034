/*
 * Draws the PDF and Excel buttons and runs one export at a time for both. A tap goes through
 * exportAs, which builds the report, hands it to the sharing function for that kind and keeps the
 * busy mark and the failure line up to date. A ref guards against overlapping runs, while the
 * state beside it only drives the drawing.
 */
import { type ReactNode, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { ReportView } from '@/core/reports/reportView'
import { shareReportPdf } from '@/features/print/reportJobs'
import { shareReportXlsx } from '@/features/reports/shareReportXlsx'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { REPORT } from './words'

type FileKind = 'pdf' | 'excel'

type ExportButtonsProps = {
  /** The report with all its rows, made at the tap. */
  reportOf: () => ReportView
  pdfLabel?: string
  failed?: string
  /** Heads the warning to developers. */
  tag?: string
  /** Buttons before the two. */
  children?: ReactNode
}

/** Takes a report out of the app, as a file. */
export function ExportButtons(props: ExportButtonsProps) {
  const { reportOf, pdfLabel = REPORT.pdf, failed = REPORT.failed, tag = 'report export', children } = props
  const { c } = useTheme()
  const settings = useSettings()
  // Set at once: a second tap may come before the next drawing.
  const isUnderWay = useRef(false)
  // Which button shows as busy. The other looks idle, but its tap is dropped by the ref.
  const [busy, setBusy] = useState<FileKind>()
  const [hasFailed, setFailed] = useState(false)

  // It never rejects on a failed export, so the press handlers need not catch anything.
  async function exportAs(kind: FileKind, share: (report: ReportView) => Promise<void>): Promise<void> {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setFailed(false)
    setBusy(kind)
    try {
      // The report is built inside the try, so an error in building it is shown like one in
      // sharing it.
      await share(reportOf())
    } catch (error) {
      console.warn(tag, error)
      setFailed(true)
    } finally {
      // Released after a failure too, otherwise neither button would work again until the
      // component is mounted anew.
      isUnderWay.current = false
      setBusy(undefined)
    }
  }

  return (
    <View style={styles.actions}>
      <View style={styles.buttons}>
        {children}
        <Button
          variant="secondary"
          style={styles.button}
          busy={busy === 'pdf'}
          onPress={() => exportAs('pdf', (report) => shareReportPdf(report, settings))}
        >
          {pdfLabel}
        </Button>
        <Button
          variant="secondary"
          style={styles.button}
          busy={busy === 'excel'}
          onPress={() => exportAs('excel', (report) => shareReportXlsx(report, settings.dateFormat))}
        >
          {REPORT.excel}
        </Button>
      </View>
      {hasFailed && (
        <Text size={13} tone={c.debt} aria-live="polite">
          {failed}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  actions: { gap: 6 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1 },
})
