/*
 * Draws a section as a table of a header, its rows and a total. tableLayout settles the column
 * widths once for the page's width, and the header and every line take their places from that one
 * layout, which keeps the columns aligned. A table with a stretching column fills the card; one
 * without it scrolls sideways beside a sign that more follows. Rows that lead somewhere the reader
 * may go can be pressed.
 */
import { ScrollView, StyleSheet, View } from 'react-native'

import { type ReportRoute, reportTarget } from '@/core/reports/reportTarget'
import type { ReportColumn, ReportRow, ReportSection } from '@/core/reports/reportView'
import type { CapabilitySet } from '@/core/team/capabilities'
import { useCapabilities } from '@/store/team/capabilities'
import { LineIcon } from '@/ui/icons/LineIcon'
import { usePageWidth } from '@/ui/page/usePageWidth'
import { RowPress } from '@/ui/rows/RecordRow'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { inkOf } from './ink'
import { openRoute } from './openRoute'
import { ReportFigure } from './ReportFigure'
import { CELL, kindOf, MORE_SIGN, type TableLayout, tableLayout } from './tableLayout'
import { REPORT } from './words'

/** What the page and the card keep free beside a table. */
const BESIDE = 64

type SectionTableProps = {
  section: ReportSection
  /** Those that are unfolded. */
  rows: readonly ReportRow[]
}

/**
 * The rows may be a folded part, but the layout is worked out from the whole section, so the
 * columns get the same widths folded or not. A section with a total and no rows shows the total
 * alone, without the words for an empty table.
 */
export function SectionTable({ section, rows }: SectionTableProps) {
  const { columns, total } = section
  const can = useCapabilities()
  const layout = tableLayout(section, usePageWidth() - BESIDE)
  const line = { columns, layout, can }
  const table = (
    <View style={layout.stretching === undefined ? undefined : styles.whole}>
      <HeaderLine {...line} />
      {rows.map((row, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows have no id, and two may read alike
        <Line key={at} {...line} row={row} />
      ))}
      {rows.length === 0 && !total && (
        <Muted align="center" style={styles.empty}>
          {REPORT.noRows}
        </Muted>
      )}
      {total && <Line {...line} row={total} isTotal />}
    </View>
  )
  // Compared with undefined because the stretching column may be the first, whose index 0 is
  // falsy.
  if (layout.stretching !== undefined) return table
  return (
    <View style={styles.wide}>
      <ScrollView horizontal showsHorizontalScrollIndicator={false}>
        {table}
      </ScrollView>
      <MoreColumns />
    </View>
  )
}

/** The last columns hold the sums, and a table that ends at the edge of a column looks whole without them. */
function MoreColumns() {
  const { c } = useTheme()
  return (
    <View aria-hidden style={[styles.more, { backgroundColor: c.paperAlt }]}>
      <LineIcon name="farForward" size={14} color={c.inkSoft} />
    </View>
  )
}

type LineProps = {
  columns: readonly ReportColumn[]
  layout: TableLayout
  can: CapabilitySet
}

/**
 * The stretching column takes what the others leave; each of the others has a fixed width.
 */
const placeOf = ({ stretching, widths }: TableLayout, at: number) =>
  at === stretching ? styles.stretching : { width: widths[at] }

/**
 * Shared by the labels and the figures under them, so both keep to the same edge.
 */
const alignOf = (column: ReportColumn) => (['text', 'date'].includes(kindOf(column)) ? 'start' : 'end')

function HeaderLine({ columns, layout }: LineProps) {
  const { c } = useTheme()
  return (
    <View style={[styles.line, { backgroundColor: c.paperAlt }]}>
      {columns.map((column, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place, and two may be named alike
        <View key={at} style={[styles.cell, placeOf(layout, at)]}>
          <Muted size={CELL.labelSize} align={alignOf(column)} numberOfLines={2}>
            {column.label}
          </Muted>
        </View>
      ))}
    </View>
  )
}

/**
 * One row or the total. Cells are matched to columns by position, and a cell that is empty or
 * absent still gets its box, otherwise the ones after it would shift under the wrong labels. The
 * whole row is read aloud as one label made of its cells that are not empty.
 */
function Line({ columns, layout, can, row, isTotal }: LineProps & { row: ReportRow; isTotal?: boolean }) {
  const { c } = useTheme()
  // Null leaves the row without a press handler, without the taller touch height and without the
  // accent colour in its first cell.
  const target: ReportRoute | null = reportTarget(row.href, can)
  const bold = isTotal || row.strong
  const rule = isTotal ? { borderColor: c.rule, backgroundColor: c.paperAlt } : { borderColor: c.ruleSoft }
  return (
    <RowPress
      onPress={target ? () => openRoute(target) : undefined}
      accessibilityLabel={row.cells.filter(Boolean).join('، ')}
      style={[styles.line, target && styles.link, isTotal ? styles.totalRule : styles.rule, rule]}
      pressedStyle={{ backgroundColor: c.cardAlt }}
    >
      {columns.map((column, at) => {
        // Text wraps to two lines in the plain face. Other kinds go through ReportFigure, and all
        // but dates are given a room, the column's width less the padding on both sides, so that
        // they shrink to fit. The row's tone colours just money and numbers.
        const kind = kindOf(column)
        // Cells are text already, so a "0" is truthy and is drawn.
        const text = row.cells[at]
        const isFirst = at === 0
        const indent =
          isFirst && row.indent ? { paddingStart: FIRST_INDENT + row.indent * INDENT } : undefined
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its column
          <View key={at} style={[styles.cell, placeOf(layout, at), indent]}>
            {!text ? null : kind === 'text' ? (
              <Text
                size={CELL.size}
                bold={bold}
                numberOfLines={2}
                tone={isFirst ? (target ? c.accentFg : c.ink) : c.inkSoft}
              >
                {text}
              </Text>
            ) : (
              <ReportFigure
                size={CELL.size}
                bold={bold}
                align={alignOf(column)}
                // A day with its time takes a second line instead.
                lines={kind === 'date' ? 2 : 1}
                room={kind === 'date' ? undefined : (layout.widths[at] ?? 0) - 2 * CELL.beside}
                tone={kind === 'money' || kind === 'number' ? inkOf(row.tone, c) : c.inkSoft}
              >
                {text}
              </ReportFigure>
            )}
          </View>
        )
      })}
    </RowPress>
  )
}

const FIRST_INDENT = 6
/**
 * For each level, on top of the first: a row at level 2 starts at 6 + 2 × 14 = 34. Level 0 keeps
 * the cell's usual padding.
 */
const INDENT = 14

/**
 * The order in a Line's style list matters: link comes after line so that its minHeight replaces
 * the 38.
 */
const styles = StyleSheet.create({
  whole: { alignSelf: 'stretch' },
  line: { flexDirection: 'row', alignItems: 'center', minHeight: 38, paddingVertical: 6 },
  link: { minHeight: TOUCH_TARGET },
  rule: { borderTopWidth: StyleSheet.hairlineWidth },
  totalRule: { borderTopWidth: 1 },
  cell: { paddingHorizontal: CELL.beside },
  stretching: { flex: 1 },
  wide: { flexDirection: 'row' },
  more: { width: MORE_SIGN, alignItems: 'center', paddingTop: 12 },
  empty: { paddingVertical: 14 },
})
