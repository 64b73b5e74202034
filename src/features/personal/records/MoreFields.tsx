/*
 * Draws the optional part of the record form: part payment, tags and a note, and tells whether a
 * form already holds some of these. RecordForm uses hasMore to decide whether to show the part
 * unfolded. The fields write to the form through change and keep nothing themselves.
 */
import { StyleSheet, View } from 'react-native'

import { pfCurrency } from '@/core/personal/currencies'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { TickRow } from '@/ui/forms/TickRow'
import { DayField } from '@/ui/pickers/DayField'
import { Picker } from '@/ui/pickers/Picker'
import { ON_A_DAY, type RecordForm } from './recordForm'
import type { RecordEditing } from './useRecordForm'

/**
 * Counts the tags, the note and the tick for part payment. Empty text counts as nothing, but a
 * single space is enough to unfold the fields.
 */
export function hasMore({ tags, note, isPartPaid }: RecordForm): boolean {
  return Boolean(tags || note || isPartPaid)
}

/** What most records are without. */
export function MoreFields({ editing }: { editing: RecordEditing }) {
  const { subject, form, change } = editing
  const { saved, rest, payment } = subject
  // True for a new payment of a remainder and for a saved record that was one. Such a record can't
  // be marked as part paid in its turn, and neither can the payment of a bill, which also has no
  // tags.
  const isRest = Boolean(rest || saved?.restOf)
  return (
    <>
      {form.kind === 'expense' && !isRest && !payment && <PartPaid editing={editing} />}
      {!payment && (
        <Field label="الوسوم" hint="افصل بينها بفاصلة: سفر، عمل">
          <Input placeholder="اختياري" value={form.tags} onChangeText={(tags) => change({ tags })} />
        </Field>
      )}
      <Field label="ملاحظة">
        <Input multiline placeholder="اختياري" value={form.note} onChangeText={(note) => change({ note })} />
      </Field>
    </>
  )
}

/** What is stored is the phrase itself. */
const REST_DUE = [
  { value: 'عند الاستلام', label: 'عند الاستلام' },
  { value: 'عند التسليم', label: 'عند التسليم' },
  { value: 'عند الانتهاء من العمل', label: 'عند الانتهاء من العمل' },
  { value: ON_A_DAY, label: 'في يوم محدد' },
  { value: '', label: 'لاحقًا، بلا موعد' },
]

/**
 * The price and the due time appear only while the box is ticked. Unticking sends isPartPaid
 * alone, without clearing the other fields, so code that reads them has to look at the tick first.
 * The day is likewise only asked for while restWhen equals ON_A_DAY.
 */
function PartPaid({ editing: { form, change, money } }: { editing: RecordEditing }) {
  return (
    <>
      <View style={styles.tick}>
        <TickRow
          label="دفعت جزءًا من الثمن"
          detail="عربون أو دفعة أولى، وبقي عليك الباقي"
          checked={form.isPartPaid}
          onPress={() => change({ isPartPaid: !form.isPartPaid })}
        />
      </View>
      {form.isPartPaid && (
        <>
          <Field label={`الثمن كاملًا (${pfCurrency(money.currency).symbol})`}>
            <NumericInput placeholder="0" value={form.price} onChangeText={(price) => change({ price })} />
          </Field>
          <Picker
            label="متى تدفع الباقي؟"
            value={form.restWhen}
            options={REST_DUE}
            onChange={(restWhen) => change({ restWhen })}
          />
          {form.restWhen === ON_A_DAY && (
            <DayField
              label="يوم الدفع"
              future
              value={form.restOn}
              onChange={(restOn) => change({ restOn })}
            />
          )}
        </>
      )}
    </>
  )
}

/**
 * Lets the row reach 14 into the card's padding of 16 on either side, which leaves 2 to the edge.
 */
const styles = StyleSheet.create({ tick: { marginHorizontal: -14 } })
