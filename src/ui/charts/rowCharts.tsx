/** Charts of named rows, each with its value and a bar lying under it. */
import { StyleSheet, View } from 'react-native'

import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NoData } from './NoData'
import { ShareBar } from './ShareBar'
import { scaleFor } from './scale'

/**
 * `key` tells the rows apart for React, so it must be unique within one chart. Rows are drawn in
 * the order given, as nothing here sorts them.
 */
export type RankedBar = {
  readonly key: string
  readonly name: string
  readonly value: number
  readonly sub?: string
}

/** `shade` is the opacity of its bar. */
export type ShadedRow = { readonly label: string; readonly value: number; readonly shade: number }

type ChartProps<Row> = { rows: readonly Row[]; format: (value: number) => string; emptyLabel?: string }

/**
 * Scales the bars against its own rows, so the largest value fills its track: values of 200 and 50
 * give shares of 1 and 0.25, drawn 100% and 25% wide.
 */
export function RankedBars({ rows, format, emptyLabel }: ChartProps<RankedBar>) {
  const { c } = useTheme()
  if (rows.length === 0) return <NoData label={emptyLabel} />

  // The scale's floor of 1 keeps rows that are all zero from dividing by zero; they are drawn with
  // empty bars. A negative value gets a bar by its size alone.
  const shareOf = scaleFor(rows)
  return (
    <View style={styles.chart}>
      {rows.map(({ key, name, value, sub }) => (
        <BarRow
          key={key}
          name={name}
          lines={1}
          value={format(value)}
          share={shareOf(value)}
          colour={c.accent}
          sub={sub}
        />
      ))}
    </View>
  )
}

/**
 * Joining the two types makes `emptyLabel` required here, though `ChartProps` leaves it optional.
 */
type ShadedRowsProps = ChartProps<ShadedRow> & { share: (value: number) => number; emptyLabel: string }

/**
 * The caller supplies the scale through `share`, so bars of separate charts can be measured alike.
 * `label` is also the React key and must not repeat.
 */
export function ShadedRows({ rows, share, format, emptyLabel }: ShadedRowsProps) {
  const { c } = useTheme()
  // `every` is true for an empty list too, so this covers both no rows and rows of nothing but
  // zeros.
  if (rows.every(({ value }) => value === 0)) return <NoData label={emptyLabel} />

  return (
    <View style={styles.chart}>
      {rows.map(({ label, value, shade }) => (
        <BarRow
          key={label}
          name={label}
          value={format(value)}
          share={share(value)}
          colour={c.debt}
          shade={shade}
        />
      ))}
    </View>
  )
}

/**
 * `value` is already formatted text, while `share` alone sets the bar's width.
 */
type BarRowProps = {
  name: string
  lines?: number
  value: string
  share: number
  colour: string
  shade?: number
  sub?: string
}

/**
 * Without `lines` the name may wrap over as many lines as it needs.
 */
function BarRow({ name, lines, value, share, colour, shade, sub }: BarRowProps) {
  const { c } = useTheme()
  return (
    <View style={styles.row}>
      <View style={styles.head}>
        <Text size={14} numberOfLines={lines} grow>
          {name}
        </Text>
        <Num bold size={14}>
          {value}
        </Num>
      </View>
      <View style={styles.barLine}>
        <ShareBar share={share} colour={colour} shade={shade} />
        {sub !== undefined && (
          <Num size={11} tone={c.muted}>
            {sub}
          </Num>
        )}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  chart: { gap: 10 },
  row: { gap: 4 },
  head: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  barLine: { flexDirection: 'row', alignItems: 'center', gap: 8 },
})
