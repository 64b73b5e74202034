import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'

import { clamp } from '@/core/values/numbers'
import { figureWidth } from '@/ui/text/figureSize'

export type SizeRow = {
  readonly key: string
  readonly size: ReactNode
  /** One place for each colour. */
  readonly places: ReactNode
  /** With letters of the usual size. Both parts of the row take it, so that they stand on one line. */
  readonly height: number
}

type SizeRowsProps = { sizes: readonly string[]; rows: readonly SizeRow[]; gap: number }

/** Room for "S", and for "120×170". What is wider still is drawn smaller. */
const [NARROWEST, WIDEST] = [48, 90]
const FIGURE_SIZE = 15

/** A grid of sizes and colours. The sizes stay in sight while many colours scroll sideways. */
export function SizeRows({ sizes, rows, gap }: SizeRowsProps) {
  const { fontScale } = useWindowDimensions()
  const scale = Math.max(1, fontScale)
  const heightOf = ({ height }: SizeRow) => ({ height: height * scale })
  const widest = Math.max(0, ...sizes.map((size) => figureWidth(size, FIGURE_SIZE)))
  const width = clamp(widest, NARROWEST, WIDEST) * scale
  return (
    <View style={styles.grid}>
      <View style={{ gap }}>
        {rows.map((row) => (
          <View key={row.key} style={[styles.size, heightOf(row), { width }]}>
            {row.size}
          </View>
        ))}
      </View>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} keyboardShouldPersistTaps="handled">
        <View style={{ gap }}>
          {rows.map((row) => (
            <View key={row.key} style={[styles.places, heightOf(row)]}>
              {row.places}
            </View>
          ))}
        </View>
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', gap: 6 },
  size: { justifyContent: 'center' },
  places: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
