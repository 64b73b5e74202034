/*
 * Draws a section's rows as horizontal bars, each under its name and its value. barredRows picks
 * the rows that can be drawn, and ReportSectionView uses the same function to decide whether bars
 * are offered at all.
 */
import { StyleSheet, View } from 'react-native'

import type { ReportRow, ReportSection } from '@/core/reports/reportView'
import { ShareBar } from '@/ui/charts/ShareBar'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ReportFigure } from './ReportFigure'
import { kindOf } from './tableLayout'

export type BarredRow = ReportRow & { readonly bar: number }

/**
 * Without a column that holds a figure there would be no value to write over a bar, so no row
 * qualifies. A bar of 0 does qualify.
 */
export function barredRows({ columns, rows }: ReportSection): readonly BarredRow[] {
  const hasFigures = columns.some((column) => kindOf(column) !== 'text' && kindOf(column) !== 'date')
  return hasFigures ? rows.filter((row): row is BarredRow => typeof row.bar === 'number') : []
}

/** Whatever is not 0 can be seen. */
const LEAST_SHARE = 0.015

type SectionBarsProps = {
  section: ReportSection
  /** Those that are unfolded. */
  rows: readonly BarredRow[]
}

export function SectionBars({ section, rows }: SectionBarsProps) {
  const { c } = useTheme()
  const valueAt = section.columns.findIndex((column) => !['text', 'date'].includes(kindOf(column)))
  // Measured over the whole section, not the rows shown, so unfolding does not rescale the bars.
  const largest = Math.max(...barredRows(section).map(({ bar }) => Math.abs(bar)))
  return (
    <View style={styles.bars}>
      {rows.map(({ cells, bar }, at) => {
        // The cells before the first figure make the name; later figures are left to the table.
        const name = cells.slice(0, valueAt).filter(Boolean).join(' · ')
        const value = cells[valueAt] ?? ''
        // With bars of 200, -50 and 1 the shares are 1, 0.25 and 0.015, the last raised from
        // 0.005. Testing for 0 first also avoids 0 / 0 when all bars are 0.
        const share = bar === 0 ? 0 : Math.max(Math.abs(bar) / largest, LEAST_SHARE)
        const isLoss = bar < 0
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id, and two may read alike
          <View key={at} accessible aria-label={`${name}: ${value}`} style={styles.bar}>
            <View style={styles.words}>
              <Text grow size={13} numberOfLines={1}>
                {name}
              </Text>
              <ReportFigure size={13} tone={isLoss ? c.debt : c.inkSoft}>
                {value}
              </ReportFigure>
            </View>
            <View style={styles.track}>
              <ShareBar share={share} colour={isLoss ? c.debt : c.accent} />
            </View>
          </View>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  bars: { gap: 12, paddingHorizontal: 6 },
  bar: { gap: 5 },
  words: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  track: { flexDirection: 'row' },
})
