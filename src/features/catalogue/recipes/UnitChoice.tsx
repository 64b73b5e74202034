/*
 * Lets the user choose a unit for one recipe row, from what unitsFor offers for its product or
 * typed name. Fewer than two units are shown as fixed text, exactly two of a product as segments,
 * and the rest in a picker. The choice goes out through onChange, and nothing is kept here.
 */
import { StyleSheet, View } from 'react-native'

import type { Catalogue } from '@/core/catalogue/product'
import { Segmented } from '@/ui/controls/Segmented'
import { Picker } from '@/ui/pickers/Picker'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { type RecipeRow, unitsFor } from './recipeForm'

/**
 * Offered only to a row without a product; a product's row must keep to the units that fit it.
 */
const NO_UNIT = { value: '', label: 'بدون وحدة' }

type UnitChoiceProps = {
  row: RecipeRow
  /** What the row is called. */
  name: string
  catalog: Catalogue
  onChange: (unit: string) => void
}

/** The unit of an ingredient's quantity, in the form that suits how many there are to choose from. */
export function UnitChoice({ row, name, catalog, onChange }: UnitChoiceProps) {
  const { c } = useTheme()
  const units = unitsFor(row, catalog)
  const options = units.map((unit) => ({ value: unit, label: unit }))
  const [only, other] = units

  if (!only || !other) {
    return (
      <View style={[styles.fixed, { backgroundColor: c.paperAlt }]}>
        <Text numberOfLines={1} tone={only ? c.ink : c.muted}>
          {only ?? NO_UNIT.label}
        </Text>
      </View>
    )
  }
  if (row.productId && units.length === 2) {
    // A unit that isn't offered shows as the first one, but the row itself changes only on a tap.
    return (
      <Segmented options={options} value={units.includes(row.unit) ? row.unit : only} onChange={onChange} />
    )
  }
  return (
    <Picker
      title={`وحدة ${name}`}
      placeholder={NO_UNIT.label}
      flow={false}
      value={row.unit}
      options={row.productId ? options : [NO_UNIT, ...options]}
      onChange={onChange}
    />
  )
}

const styles = StyleSheet.create({
  fixed: { minHeight: TOUCH_TARGET, justifyContent: 'center', paddingHorizontal: 12, borderRadius: 10 },
})
