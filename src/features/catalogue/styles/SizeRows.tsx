import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'

export type SizeRow = {
  readonly key: string
  readonly size: ReactNode
  /** One place for each colour. */
  readonly places: ReactNode
  /** With letters of the usual size. Both parts of the row take it, so that they stand on one line. */
  readonly height: number
}

type SizeRowsProps = { rows: readonly SizeRow[]; gap: number }

/** A grid of sizes and colours. The sizes stay in sight while many colours scroll sideways. */
export function SizeRows({ rows, gap }: SizeRowsProps) {
  const { fontScale } = useWindowDimensions()
  const heightOf = ({ height }: SizeRow) => ({ height: height * Math.max(1, fontScale) })
  return (
    <View style={styles.grid}>
      <View style={{ gap }}>
        {rows.map((row) => (
          <View key={row.key} style={[styles.size, heightOf(row)]}>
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
  size: { width: 48, justifyContent: 'center' },
  places: { flexDirection: 'row', alignItems: 'center', gap: 6 },
})
