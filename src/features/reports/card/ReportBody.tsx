/** A built report: what it comes to, its tables and bars, and what must be said of them. */
import { StyleSheet, View } from 'react-native'

import type { ReportView } from '@/core/reports/reportView'
import { Muted } from '@/ui/text/Muted'
import { Headline } from './Headline'
import { ReportSectionView } from './ReportSectionView'
import { REPORT } from './words'

export function ReportBody({ view }: { view: ReportView }) {
  const { headline = [], sections, notes = [], truncated } = view
  const said = truncated ? [...notes, REPORT.truncated] : notes
  // Of a long report the last sections lost all their rows. "No data" would be untrue of them.
  const shown = truncated ? sections.filter(({ rows, total }) => rows.length > 0 || total) : sections
  return (
    <View style={styles.body}>
      {headline.length > 0 && <Headline figures={headline} />}
      {shown.map((section, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: sections have no id, and two may be named alike
        <ReportSectionView key={`${at}${section.title}`} section={section} />
      ))}
      {said.length > 0 && (
        <View style={styles.notes}>
          {said.map((note) => (
            <Muted key={note} size={12.5}>{`• ${note}`}</Muted>
          ))}
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({ body: { gap: 16 }, notes: { gap: 4 } })
