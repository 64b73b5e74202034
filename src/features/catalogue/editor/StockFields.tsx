/*
 * Draws the card of the form that deals with stock: the tracking switch, the quantities, the
 * expiry day, and serial numbers with their warranty. It holds no state; values are read from
 * `form` and each edit goes back through `change` under its field's name. Tracking decides whether
 * the quantities and the bought goods appear, while expiry and serials depend on `offered` alone.
 */
import { StyleSheet, View } from 'react-native'

import { FigureField } from '@/features/catalogue/FigureField'
import { useHasModule } from '@/store/views/settings'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'
import { Card } from '@/ui/page/Card'
import { DayField } from '@/ui/pickers/DayField'
import { Toggle } from '@/ui/settings/rows'
import { BoughtGoodsFields } from './BoughtGoodsFields'
import { Pair } from './FormCard'
import type { BoughtGoods } from './useBoughtGoods'
import type { EditorFields } from './useProductEditor'

type StockFieldsProps = EditorFields & {
  /**
   * Decides only what an empty quantity looks like: '0' for a new product, "as it is" for a stored
   * one.
   */
  isNew: boolean
  /** The quantity in words. */
  stockHint?: string
  bought: BoughtGoods
}

/** Whether it is counted, how much there is, and what else is known of the goods on the shelf. */
export function StockFields({ form, change, offered, isNew, stockHint, bought }: StockFieldsProps) {
  const hasStock = useHasModule('stock')
  const { trackStock, serialized } = form
  // Without the stock module the card is still shown for a product that is tracked, or there would
  // be no switch here to turn that off. Once it is turned off, the whole card goes. The hook has
  // to stay above this return, since React needs the same hooks in each render.
  if (!hasStock && !trackStock) return null
  // Called as a function and not used as `<Quantity />`: a component defined inside the render
  // would be a new type each time, so its input would be remounted and lose focus with every
  // letter.
  const quantity = (field: 'stock' | 'lowStockAt', label: string, hint?: string) => (
    <FigureField
      label={label}
      hint={hint}
      // An emptied quantity leaves the stock of a stored product alone, and must not look like a zero.
      placeholder={field === 'stock' && !isNew ? 'كما هي' : '0'}
      value={form[field]}
      onChange={(text) => change(field, text)}
    />
  )
  // Clearing the expiry day sends `undefined`, not an empty text. The warranty is asked for
  // wherever serials are offered, even with their switch off.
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
            {quantity('stock', 'الكمية الآن', stockHint)}
            {quantity('lowStockAt', 'نبّهني عند', 'الكمية التي تطلب عندها غيرها.')}
          </Pair>
        </View>
      )}
      {trackStock && <BoughtGoodsFields bought={bought} />}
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

/**
 * The card has no padding of its own, so the switches reach its edges; `fields` brings the inset
 * for the inputs.
 */
const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  fields: { gap: 14, paddingHorizontal: 16, paddingBottom: 16 },
})
