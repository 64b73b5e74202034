/*
 * Shows the card of prices: sale price and cost side by side, and the wholesale price below where
 * it is offered. The three typed prices share one helper, which reads and writes `form` by the
 * name of the field. Where a recipe gives the cost, that amount is shown as fixed text in place of
 * the input.
 */
import { StyleSheet, View } from 'react-native'

import type { MoneyAmount } from '@/core/values/money'
import { FigureField } from '@/features/catalogue/FigureField'
import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { UnitAmount } from '@/ui/text/Amount'
import { TOUCH_TARGET } from '@/ui/theme/tokens'
import { FormCard, Pair } from './FormCard'
import type { EditorFields } from './useProductEditor'

type PriceFieldsProps = EditorFields & {
  /** What one sells for unless another price is typed. */
  proposedPrice?: string
  priceHint?: string
  /** The cost that follows from the recipe, in place of a typed one. */
  recipeCost?: MoneyAmount
}

export function PriceFields({
  form,
  change,
  offered,
  proposedPrice,
  priceHint,
  recipeCost,
}: PriceFieldsProps) {
  const symbol = useSetting('currencySymbol')
  // A cost that nobody has typed is unknown, and must not look like a zero.
  const placeholders = { salePrice: proposedPrice ?? '0', costPrice: 'غير معروفة', wholesalePrice: '0' }
  const price = (field: 'salePrice' | 'costPrice' | 'wholesalePrice', label: string, hint?: string) => (
    <FigureField
      label={`${label} (${symbol})`}
      hint={hint}
      placeholder={placeholders[field]}
      value={form[field]}
      onChange={(text) => change(field, text)}
    />
  )
  // An empty cost means unknown, so whoever sells something uncounted that costs nothing has to
  // write the 0.
  const freeHint = form.trackStock ? undefined : 'إن كان لا يكلّفك شيئًا، فاكتب 0.'
  // The recipe's cost is compared with undefined because 0 is a known cost as well, and must still
  // replace the input.
  return (
    <FormCard title="السعر">
      <Pair>
        {price('salePrice', 'سعر البيع', priceHint)}
        {offered.cost && recipeCost === undefined && price('costPrice', 'التكلفة', freeHint)}
        {offered.cost && recipeCost !== undefined && (
          <View style={styles.field}>
            <Field label="التكلفة" hint="من المكونات.">
              <View style={styles.fixed}>
                <UnitAmount value={recipeCost} />
              </View>
            </Field>
          </View>
        )}
      </Pair>
      {offered.wholesale && price('wholesalePrice', 'سعر الجملة', 'إن تُرك فارغًا: لا سعر جملة له.')}
    </FormCard>
  )
}

const styles = StyleSheet.create({
  field: { flex: 1 },
  fixed: { minHeight: TOUCH_TARGET, justifyContent: 'center', alignItems: 'flex-start' },
})
