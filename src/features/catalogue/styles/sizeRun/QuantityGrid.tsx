import { ScrollView, StyleSheet, View } from 'react-native'
import { cellAt, type StyleCell } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { orBlank } from '@/features/catalogue/styles/orBlank'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import type { Quantities } from './sizeRunForm'

type QuantityGridProps = {
  style: ProductStyle
  cells: readonly StyleCell[]
  quantities: Quantities
  onChange: (quantities: Quantities) => void
}

/** A field for each size and colour. With more colours than the screen is wide, it scrolls sideways. */
export function QuantityGrid({ style, cells, quantities, onChange }: QuantityGridProps) {
  const colours = orBlank(style.colours)
  return (
    <Card style={styles.card}>
      <SectionTitle>الكمية لكل مقاس ولون</SectionTitle>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} keyboardShouldPersistTaps="handled">
        <View style={styles.grid}>
          {orBlank(style.sizes).map((size, row) => (
            <View key={size} style={styles.row}>
              <View style={styles.size}>{size !== '' && <Num bold>{size}</Num>}</View>
              {colours.map((colour) => {
                const productId = cellAt(cells, size, colour)?.productId
                return (
                  <View key={colour} style={styles.place}>
                    {row === 0 && colour !== '' && (
                      <Muted size={12} align="center" numberOfLines={1}>
                        {colour}
                      </Muted>
                    )}
                    {productId && (
                      <NumericInput
                        aria-label={[size, colour].filter(Boolean).join(' ')}
                        placeholder="0"
                        value={quantities[productId] ?? ''}
                        onChangeText={(text) => onChange({ ...quantities, [productId]: text })}
                      />
                    )}
                  </View>
                )
              })}
            </View>
          ))}
        </View>
      </ScrollView>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  grid: { gap: 8 },
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  size: { width: 44, minHeight: 44, justifyContent: 'center' },
  place: { width: 72, gap: 4 },
})
