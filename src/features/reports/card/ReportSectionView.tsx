/*
 * Draws one section as bars or as a table, and holds the reader's two choices: unfolded or not,
 * and table instead of bars. Both forms share the unfolded state, so switching between them keeps
 * it.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { ReportSection } from '@/core/reports/reportView'
import { TextLink } from '@/ui/forms/TextLink'
import { Text } from '@/ui/text/Text'
import { barredRows, SectionBars } from './SectionBars'
import { SectionTable } from './SectionTable'
import { REPORT } from './words'

/** A longer section begins folded. */
const MOST_UNFOLDED = 12
/**
 * The table folds to fewer rows than the limit: 12 rows are all shown, but of 13 only 10 are.
 */
const FOLDED = { table: 10, bars: 12 }

/** One table of a report, or its bars, which the reader may change for the table. */
export function ReportSectionView({ section }: { section: ReportSection }) {
  const [isUnfolded, setUnfolded] = useState(false)
  const [prefersTable, setPrefersTable] = useState(false)
  if (section.columns.length === 0) return null

  // Empty unless the section asks for bars and has rows to draw them from; the table then stands
  // in, with no link to switch.
  const bars = section.chart === 'bars' ? barredRows(section) : []
  const drawsBars = bars.length > 0 && !prefersTable
  const rows = drawsBars ? bars : section.rows
  const folds = rows.length > MOST_UNFOLDED
  // The comma after Row keeps a .tsx parser from taking it for a tag.
  const shown = <Row,>(all: readonly Row[], folded: number) =>
    folds && !isUnfolded ? all.slice(0, folded) : all

  return (
    <View style={styles.section}>
      {section.title ? (
        <Text role="heading" aria-level={2} bold size={14}>
          {section.title}
        </Text>
      ) : null}
      {drawsBars ? (
        <SectionBars section={section} rows={shown(bars, FOLDED.bars)} />
      ) : (
        <SectionTable section={section} rows={shown(section.rows, FOLDED.table)} />
      )}
      {folds && (
        <TextLink
          label={isUnfolded ? REPORT.showLess : REPORT.showAll(rows.length)}
          onPress={() => setUnfolded(!isUnfolded)}
        />
      )}
      {bars.length > 0 && (
        <TextLink
          label={drawsBars ? REPORT.showTable : REPORT.showBars}
          onPress={() => setPrefersTable(drawsBars)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ section: { gap: 8 } })
