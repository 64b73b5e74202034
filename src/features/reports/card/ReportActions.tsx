import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { reportTarget } from '@/core/reports/reportTarget'
import type { ReportView } from '@/core/reports/reportView'
import { shareReportPdf } from '@/features/print/reportJobs'
import { shareReportXlsx } from '@/features/reports/shareReportXlsx'
import { useCapabilities } from '@/store/team/capabilities'
import { useSettings } from '@/store/views/settings'
import { Button } from '@/ui/controls/Button'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { openRoute } from './openRoute'
import { wholeReport } from './wholeReport'
import { REPORT } from './words'

type FileKind = 'pdf' | 'excel'

/** Leads to the page that a report is about, and takes the report out of the app, with all its rows. */
export function ReportActions({ view }: { view: ReportView }) {
  const { c } = useTheme()
  const can = useCapabilities()
  const settings = useSettings()
  // Set at once: a second tap may come before the next drawing.
  const isUnderWay = useRef(false)
  const [busy, setBusy] = useState<FileKind>()
  const [hasFailed, setFailed] = useState(false)
  // From here, the page of all reports would lead nowhere new.
  const target = view.href === '/reports' ? null : reportTarget(view.href, can)

  async function exportAs(kind: FileKind, share: (whole: ReportView) => Promise<void>): Promise<void> {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setFailed(false)
    setBusy(kind)
    try {
      await share(wholeReport(view, can))
    } catch (error) {
      console.warn('report export', error)
      setFailed(true)
    } finally {
      isUnderWay.current = false
      setBusy(undefined)
    }
  }

  return (
    <View style={styles.actions}>
      <View style={styles.buttons}>
        {target && (
          <Button variant="secondary" style={styles.button} onPress={() => openRoute(target)}>
            {REPORT.open}
          </Button>
        )}
        <Button
          variant="secondary"
          style={styles.button}
          busy={busy === 'pdf'}
          onPress={() => exportAs('pdf', (whole) => shareReportPdf(whole, settings))}
        >
          {REPORT.pdf}
        </Button>
        <Button
          variant="secondary"
          style={styles.button}
          busy={busy === 'excel'}
          onPress={() => exportAs('excel', (whole) => shareReportXlsx(whole, settings.dateFormat))}
        >
          {REPORT.excel}
        </Button>
      </View>
      {hasFailed && (
        <Text size={13} tone={c.debt} aria-live="polite">
          {REPORT.failed}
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
