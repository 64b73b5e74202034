/*
 * Lays out a number field for each product of a style, with sizes down the side and colours
 * across. It holds no state: the texts live in `quantities`, keyed by product id, and each
 * keystroke hands the caller a whole new object. `SizeRows` does the placing, from rows that state
 * their own height, so the names of the colours are a row like the others.
 */
import { StyleSheet, View } from 'react-native'
import { orBlank } from '@/core/catalogue/orBlank'
import { cellAt, type StyleCell } from '@/core/catalogue/styleStock'
import type { ProductStyle } from '@/core/catalogue/styles'
import { SizeRows } from '@/features/catalogue/styles/SizeRows'
import { FIELD_HEIGHT, NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { SectionTitle } from '@/ui/page/SectionTitle'
import { FittedNum } from '@/ui/text/FittedNum'
import { Muted } from '@/ui/text/Muted'
import type { Quantities } from './sizeRunForm'

type QuantityGridProps = {
  style: ProductStyle
  cells: readonly StyleCell[]
  /**
   * Holds the texts as typed. A product without an entry shows an empty field.
   */
  quantities: Quantities
  onChange: (quantities: Quantities) => void
}

/** A field for each size and colour. */
export function QuantityGrid({ style, cells, quantities, onChange }: QuantityGridProps) {
  const { sizes, colours } = style
  // The names have the same fixed width as the fields, which keeps each above its own column.
  const names = {
    key: 'colours',
    height: 21,
    size: null,
    places: colours.map((colour) => (
      <Muted key={colour} size={12} align="center" numberOfLines={1} style={styles.place}>
        {colour}
      </Muted>
    )),
  }
  // `orBlank` lets a style without sizes or without colours go through the same loops; a blank
  // size gets no title.
  const rows = orBlank(sizes).map((size) => ({
    key: `size ${size}`,
    height: FIELD_HEIGHT,
    size: size !== '' && <FittedNum bold>{size}</FittedNum>,
    places: orBlank(colours).map((colour) => {
      // A size and colour may have no product. Its place is still drawn, empty, so the fields
      // after it do not slip under the wrong colour.
      const productId = cellAt(cells, size, colour)?.productId
      return (
        <View key={colour} style={styles.place}>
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
    }),
  }))
  // Without colours there is nothing to name, so the first row is left out.
  return (
    <Card style={styles.card}>
      <SectionTitle>الكمية لكل مقاس ولون</SectionTitle>
      <SizeRows sizes={sizes} gap={8} rows={colours.length > 0 ? [names, ...rows] : rows} />
    </Card>
  )
}

const styles = StyleSheet.create({ card: { gap: 12 }, place: { width: 72 } })
