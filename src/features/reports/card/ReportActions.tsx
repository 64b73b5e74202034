import { StyleSheet } from 'react-native'

import { reportTarget } from '@/core/reports/reportTarget'
import type { ReportView } from '@/core/reports/reportView'
import { useCapabilities } from '@/store/team/capabilities'
import { Button } from '@/ui/controls/Button'
import { ExportButtons } from './ExportButtons'
import { openRoute } from './openRoute'
import { wholeReport } from './wholeReport'
import { REPORT } from './words'

/** Leads to the page that a report is about, and takes the report out of the app, with all its rows. */
export function ReportActions({ view }: { view: ReportView }) {
  const can = useCapabilities()
  // From here, the page of all reports would lead nowhere new.
  const target = view.href === '/reports' ? null : reportTarget(view.href, can)
  return (
    <ExportButtons reportOf={() => wholeReport(view, can)}>
      {target && (
        <Button variant="secondary" style={styles.button} onPress={() => openRoute(target)}>
          {REPORT.open}
        </Button>
      )}
    </ExportButtons>
  )
}

/** It starts from the width of its words, which are longer than those beside it. */
const styles = StyleSheet.create({ button: { flexGrow: 1 } })
