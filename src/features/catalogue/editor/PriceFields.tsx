import { StyleSheet, View } from 'react-native'

import { useSetting } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { FormCard, Pair } from './FormCard'
import type { EditorFields } from './useProductEditor'

export function PriceFields({ form, change, offered }: EditorFields) {
  const symbol = useSetting('currencySymbol')
  const price = (field: 'salePrice' | 'costPrice' | 'wholesalePrice', label: string, hint?: string) => (
    <View style={styles.field}>
      <Field label={`${label} (${symbol})`} hint={hint}>
        <NumericInput
          placeholder="0"
          selectTextOnFocus
          value={form[field]}
          onChangeText={(text) => change(field, text)}
        />
      </Field>
    </View>
  )
  return (
    <FormCard title="السعر">
      <Pair>
        {price('salePrice', 'سعر البيع')}
        {offered.cost && price('costPrice', 'التكلفة')}
      </Pair>
      {offered.wholesale && price('wholesalePrice', 'سعر الجملة', 'إن تُرك فارغًا: لا سعر جملة له.')}
    </FormCard>
  )
}

const styles = StyleSheet.create({ field: { flex: 1 } })
