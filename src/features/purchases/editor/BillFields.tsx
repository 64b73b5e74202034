/*
 * Draws the head of a purchase bill: supplier, day, currency, the supplier's own number and the
 * exchange rate. Nothing is kept in these components; they read single values from the held form
 * and write back to it, so they stay in step with the rest of the editor. Date, number and rate
 * are set one by one. A change of supplier or currency is worked out from the entire form instead,
 * through withSupplier and withCurrency.
 */
import { StyleSheet, View } from 'react-native'

import { CURRENCIES, currencyInfo, isHome, RATE_SOURCES } from '@/core/money/currencies'
import { LIMITS } from '@/core/sales/formChoices'
import { SlippedRate } from '@/features/parties/SlippedRate'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { withCurrency, withSupplier } from './addingLines'
import { FormerSupplier } from './FormerSupplier'
import { rateOf } from './formFigures'
import { useFormField, useFormValue, useHeldForm } from './heldForm'
import type { BillSupplier } from './purchaseForm'
import { SupplierField } from './SupplierField'
import { currencyStored, productStored } from './useLineEditing'

/**
 * Built once when the module loads, as the currencies are a fixed list.
 */
const CURRENCY_OPTIONS = CURRENCIES.map(({ code, name, symbol }) => ({
  value: code,
  label: `${name} (${symbol})`,
}))

/** From whom the goods came, on which day, and in which currency he bills them. */
export function BillFields() {
  const held = useHeldForm()
  const supplier = useFormValue((form) => form.supplier)
  // Takes the form as it is at the moment of choosing, not as it was when last drawn, so nothing
  // typed in between is lost. Clearing passes undefined. The flag stands after the spread so that
  // it has the last word: true after clearing, false after a choice.
  const setSupplier = (chosen: BillSupplier | undefined) =>
    held.set({
      ...withSupplier(held.get(), chosen, currencyStored, productStored),
      isSupplierCleared: !chosen,
    })
  const [date, setDate] = useFormField('date')
  const [supplierRef, setSupplierRef] = useFormField('supplierRef')
  return (
    <>
      <View style={styles.row}>
        <View style={styles.wide}>
          <SupplierField
            supplier={supplier}
            placeholder="بدون مورّد"
            onChoose={setSupplier}
            onClear={() => setSupplier(undefined)}
          />
        </View>
        <View style={styles.narrow}>
          <DayField flow={false} label="التاريخ" value={date} onChange={setDate} />
        </View>
      </View>
      <FormerSupplier />
      <View style={styles.row}>
        <View style={styles.wide}>
          <CurrencyField />
        </View>
        <View style={styles.narrow}>
          <Field label="رقم فاتورته">
            <Input
              flow={false}
              placeholder="اختياري"
              maxLength={LIMITS.supplierRef}
              value={supplierRef}
              onChangeText={setSupplierRef}
            />
          </Field>
        </View>
      </View>
      <RateFields />
    </>
  )
}

/**
 * Reads only the currency from the form. The choice goes through withCurrency with the form of
 * that moment, so whatever depends on the currency can change in the same step.
 */
function CurrencyField() {
  const held = useHeldForm()
  const currency = useFormValue((form) => form.currency)
  return (
    <Picker
      label="عملة الفاتورة"
      flow={false}
      value={currency}
      options={CURRENCY_OPTIONS}
      onChange={(code) => held.set(withCurrency(held.get(), code, productStored))}
    />
  )
}

/** Only a bill in another currency has a rate. */
function RateFields() {
  const currency = useFormValue((form) => form.currency)
  const [rate, setRate] = useFormField('rate')
  const [source, setSource] = useFormField('rateSource')
  // Has to stay below the hooks: the currency can change while this is mounted, and React needs
  // the same hooks to run in each render.
  if (isHome(currency)) return null
  return (
    <View style={styles.row}>
      <View style={styles.wide}>
        <Field label={`كم دينارًا لكل 1 ${currencyInfo(currency).symbol}`} hint={<SlippedHere />}>
          <NumericInput ungrouped placeholder="سعر الصرف" value={rate} onChangeText={setRate} />
        </Field>
      </View>
      <View style={styles.narrow}>
        <Picker label="مصدر السعر" flow={false} value={source} options={RATE_SOURCES} onChange={setSource} />
      </View>
    </View>
  )
}

/**
 * Reads the id, currency and rate by itself, so the hint follows the typed rate without being
 * handed anything. It is mounted only as part of the rate field, hence only for a foreign
 * currency.
 */
function SlippedHere() {
  const id = useFormValue((form) => form.id)
  const currency = useFormValue((form) => form.currency)
  // rateOf works the rate out from the form, where it is held as typed.
  const rate = useFormValue(rateOf)
  return <SlippedRate id={id} currency={currency} rate={rate} />
}

/**
 * Both rows share the same 3 to 2 split, so their columns line up. In a row 350 wide, the gap
 * leaves 340: 204 for the wide side and 136 for the narrow one.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 10 },
  wide: { flex: 3 },
  narrow: { flex: 2 },
})
