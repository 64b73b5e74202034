/*
 * Draws one row of a recipe form and keeps no state of its own. What is typed or chosen goes up
 * through `onChange` as the changed fields alone, and comes back in the `row` prop. The refusal
 * note and the line of facts both read the quantity through `qtyToStore`, so they rest on the same
 * reading of the typed text.
 */
import { StyleSheet, View } from 'react-native'

import type { Catalogue } from '@/core/catalogue/product'
import type { MoneyAmount } from '@/core/values/money'
import { roundQty } from '@/core/values/units'
import type { PickFocus } from '@/features/catalogue/picker/usePickFocus'
import { useMoneyText } from '@/store/views/moneyText'
import { IconButton } from '@/ui/controls/IconButton'
import { NumericInput } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { ChoiceBox } from '@/ui/pickers/ChoiceBox'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { ownUnitOf, qtyTextIn, qtyToStore, type RecipeRow } from './recipeForm'
import { UnitChoice } from './UnitChoice'

type IngredientCardProps = {
  row: RecipeRow
  /** As the stored recipe has it. Absent for a new one. */
  stored: RecipeRow | undefined
  /** From 0. */
  place: number
  /** A save waits for its quantity. */
  isAsked: boolean
  /**
   * Undefined is told as a missing cost, in the warning tone. A zero would be written out as an
   * amount.
   */
  cost: MoneyAmount | undefined
  catalog: Catalogue
  focus: PickFocus
  onPick: () => void
  /**
   * A change of unit sends `unit` and a recomputed `qty` in one call, so the owner never holds the
   * new unit beside the old figure: 0.5 of a kilo becomes 500 when grams are chosen.
   */
  onChange: (fields: Partial<RecipeRow>) => void
  onRemove: () => void
}

/** One ingredient, how much of it goes in, and what that costs. */
export function IngredientCard(props: IngredientCardProps) {
  const { row, stored, place, isAsked, cost, catalog, focus, onPick, onChange, onRemove } = props
  const { c } = useTheme()
  // Goes into the spoken labels of the remove button, the quantity and the unit, so that rows
  // without a name can still be told apart: `place` 0 is read out as number 1.
  const name = row.name || `المكوّن ${place + 1}`
  return (
    <Card style={styles.card}>
      <View style={styles.line}>
        <ChoiceBox
          onCard
          aria-label={row.name || 'اختر المكوّن'}
          reachable={!row.name}
          onReach={onPick}
          onPress={onPick}
          style={styles.grows}
        >
          <Text grow bold={Boolean(row.name)} tone={row.name ? c.ink : c.muted} numberOfLines={2}>
            {row.name || 'المكوّن'}
          </Text>
          <LineIcon name="down" color={c.muted} />
        </ChoiceBox>
        <IconButton label={`حذف ${name}`} onPress={onRemove}>
          <LineIcon name="close" size={16} color={c.inkSoft} />
        </IconButton>
      </View>
      <View style={styles.line}>
        <View style={styles.grows}>
          <NumericInput
            ref={focus.ref(row.key, 'qty')}
            autoFocus={isAsked}
            aria-label={`كمية ${name}`}
            placeholder="الكمية"
            value={row.qty}
            onChangeText={(qty) => onChange({ qty })}
          />
        </View>
        <View style={styles.grows}>
          <UnitChoice
            row={row}
            name={name}
            catalog={catalog}
            onChange={(unit) => onChange({ unit, qty: qtyTextIn(unit, row, stored, catalog) })}
          />
        </View>
      </View>
      {isAsked && !qtyToStore(row, catalog) && <RefusalNote text="اكتب الكمية، أو احذف المكوّن." />}
      <Facts row={row} cost={cost} catalog={catalog} />
    </Card>
  )
}

/** What the recipe will make of the row: a new product, a quantity in the product's own unit, a cost. */
function Facts({ row, cost, catalog }: Pick<IngredientCardProps, 'row' | 'cost' | 'catalog'>) {
  const { c } = useTheme()
  const written = useMoneyText()
  const own = ownUnitOf(row, catalog)
  // Undefined means there is no quantity to tell of, and both the conversion and the cost are then
  // left out.
  const qty = qtyToStore(row, catalog)
  const isNew = !row.productId && row.name !== ''
  // The conversion is worth a line only where the row's unit differs from the product's own. With
  // flour kept in sacks of 50 kilos, a row of 0.5 kilo reads as 0.01 sack.
  const isConverted = qty !== undefined && row.unit !== '' && own !== undefined && own !== row.unit
  const tellsCost = qty !== undefined && row.name !== ''
  // Without this an empty box would remain as a child of the card, which spaces its children with
  // a gap.
  if (!isNew && !isConverted && !tellsCost) return null
  return (
    <View style={styles.facts}>
      {isNew && (
        <Text bold size={12} tone={c.accentFg}>
          صنف جديد
        </Text>
      )}
      {isConverted && (
        <Text size={12} tone={c.inkSoft}>
          {`= ${roundQty(qty)} ${own}`}
        </Text>
      )}
      {tellsCost && (
        <Text size={12} bold={cost === undefined} tone={cost === undefined ? c.warn : c.inkSoft}>
          {cost === undefined ? 'بدون تكلفة' : `التكلفة ${written(cost)}`}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, padding: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  grows: { flex: 1 },
  facts: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 12 },
})
