import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { NoData } from './NoData'
import { scaleFor } from './scale'

/** The first and the last `label` stand on the axis; `detail` is shown and read out in its place. */
export type ChartBar = { readonly label: string; readonly value: number; readonly detail?: string }

type BarChartProps = {
  bars: readonly ChartBar[]
  format: (value: number) => string
  height?: number
  emptyLabel?: string
}

/** Any value but 0 can be seen. */
const LEAST_SHARE = 0.02

/** Columns in reading order. A tap on one tells its value; a loss stands upright too, in the debt colour. */
export function BarChart({ bars, format, height = 132, emptyLabel }: BarChartProps) {
  const { c } = useTheme()
  const [selectedAt, select] = useState<number | null>(null)
  if (bars.length === 0) return <NoData label={emptyLabel} />

  const selected = selectedAt === null ? undefined : bars[selectedAt]
  const shareOf = scaleFor(bars)
  const columnOf = (value: number, isFaded: boolean) => ({
    height: value === 0 ? 0 : Math.max(shareOf(value), LEAST_SHARE) * height,
    backgroundColor: value < 0 ? c.debt : c.accent,
    opacity: isFaded ? 0.45 : 1,
  })

  return (
    <View>
      <View style={styles.readout}>
        {selected && (
          <View style={[styles.tip, { backgroundColor: c.paperAlt }]}>
            <Muted size={11}>{selected.detail ?? selected.label}</Muted>
            <Num bold size={14}>
              {format(selected.value)}
            </Num>
          </View>
        )}
      </View>
      <View role="figure" style={[styles.plot, { height }]}>
        {bars.map((bar, at) => (
          <Pressable
            // biome-ignore lint/suspicious/noArrayIndexKey: a column is its place, and labels may repeat
            key={at}
            role="button"
            aria-label={`${bar.detail ?? bar.label}: ${format(bar.value)}`}
            onPress={() => select(at === selectedAt ? null : at)}
            style={styles.slot}
          >
            <View style={[styles.column, columnOf(bar.value, Boolean(selected) && at !== selectedAt)]} />
          </Pressable>
        ))}
      </View>
      <View style={[styles.axis, { borderColor: c.ruleSoft }]}>
        <Num size={10} tone={c.muted}>
          {bars[0]?.label}
        </Num>
        <Num size={10} tone={c.muted}>
          {bars.at(-1)?.label}
        </Num>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // It keeps its height while it is empty, so that the plot never moves.
  readout: { minHeight: 38, marginBottom: 6, alignItems: 'center', justifyContent: 'center' },
  tip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    borderRadius: 10,
    paddingHorizontal: 10,
    paddingVertical: 4,
  },
  plot: { flexDirection: 'row', gap: 2 },
  slot: { flex: 1, justifyContent: 'flex-end' },
  column: { borderTopStartRadius: 3, borderTopEndRadius: 3 },
  axis: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    marginTop: 4,
    paddingTop: 4,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
})
