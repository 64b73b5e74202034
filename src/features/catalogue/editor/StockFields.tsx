import { StyleSheet, View } from 'react-native'

import { parseQty } from '@/core/values/typedNumbers'
import { type Quantity, roundQty } from '@/core/values/units'
import { FigureField } from '@/features/catalogue/FigureField'
import { useHasModule } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Toggle } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'
import { Pair } from './FormCard'
import type { EditorFields } from './useProductEditor'

/** Without `stockNow` the product is new. */
type StockFieldsProps = EditorFields & { stockNow: Quantity | undefined }

/** Whether it is counted, how much there is, and what else is known of the goods on the shelf. */
export function StockFields({ form, change, offered, stockNow }: StockFieldsProps) {
  const hasStock = useHasModule('stock')
  const { trackStock, serialized } = form
  if (!hasStock && !trackStock) return null
  const isTyped = form.stock.trim() !== ''
  const isRaised = stockNow !== undefined && isTyped && parseQty(form.stock) > roundQty(stockNow)
  const quantity = (field: 'stock' | 'lowStockAt', label: string, hint?: string) => (
    <FigureField
      label={label}
      hint={hint}
      // An emptied quantity leaves the stock of a stored product alone, and must not look like a zero.
      placeholder={field === 'stock' && stockNow !== undefined ? 'كما هي' : '0'}
      selectTextOnFocus
      value={form[field]}
      onChange={(text) => change(field, text)}
    />
  )
  return (
    <Card style={styles.card}>
      <Toggle
        label="تتبّع الكمية"
        hint="تنقص مع كل بيع، وينبّهك التطبيق قبل أن تنفد."
        value={trackStock}
        onChange={(on) => change('trackStock', on)}
      />
      {trackStock && (
        <View style={styles.fields}>
          <Pair>
            {quantity('stock', 'الكمية الآن')}
            {quantity('lowStockAt', 'نبّهني عند', 'الكمية التي تطلب عندها غيرها.')}
          </Pair>
          {isRaised && offered.cost && <Muted>ما اشتريته سجّله من الوارد، كي لا تُحسب قيمته مرتين.</Muted>}
        </View>
      )}
      {offered.expiry && (
        <View style={styles.fields}>
          <DayField
            label="تاريخ الانتهاء"
            future
            placeholder="بلا تاريخ"
            value={form.expiresAt}
            onChange={(day) => change('expiresAt', day)}
            onClear={() => change('expiresAt', undefined)}
          />
        </View>
      )}
      {offered.serials && (
        <>
          <Toggle
            divided
            label="لكل قطعة رقم تسلسلي"
            hint="يُسجّل رقم كل جهاز عند شرائه وعند بيعه."
            value={serialized}
            onChange={(on) => change('serialized', on)}
          />
          <View style={styles.fields}>
            <Field label="مدة الضمان بالأشهر" hint="اتركها فارغة إن كان بلا ضمان.">
              <NumericInput
                placeholder="0"
                value={form.warrantyMonths}
                onChangeText={(text) => change('warrantyMonths', text)}
              />
            </Field>
          </View>
        </>
      )}
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  fields: { gap: 14, paddingHorizontal: 16, paddingBottom: 16 },
})
