/*
 * The sheet for one unit, used both to add and to edit: a unit in the props makes it an edit and
 * changes the title. The texts, the saving and the suggested name belong to useUnitForm, and this
 * part only binds them to inputs. Typing sends a patch of one field, and the two toggles send true
 * or false in the same way.
 */
import { StyleSheet, View } from 'react-native'

import { UNIT_KINDS } from '@/core/rentals/leases'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Toggle } from '@/ui/settings/rows'
import { FormSheet } from '@/ui/sheets/FormSheet'
import { type UnitFormProps, useUnitForm } from './useUnitForm'

export function UnitForm(props: UnitFormProps) {
  const form = useUnitForm(props)
  // The kind goes through changeKind and not through type, because a new kind may also bring a new
  // suggested name. Binding the picker to type would leave the suggestion of the former kind, such
  // as a flat's name on a shop. A name the user wrote himself is kept.
  const { fields, type, changeKind } = form
  return (
    <FormSheet
      title={props.unit ? 'تعديل الوحدة' : 'وحدة جديدة'}
      action="حفظ"
      saving={form}
      incomplete={!fields.name.trim()}
      isTyped={form.isTyped}
      onSave={form.save}
      onClose={props.onClose}
    >
      <Picker label="نوع الوحدة" value={fields.kind} options={UNIT_KINDS} onChange={changeKind} />
      <Field label="اسم الوحدة">
        <Input
          placeholder="مثال: شقة 3"
          maxLength={120}
          value={fields.name}
          onChangeText={(name) => type({ name })}
        />
      </Field>
      <View style={styles.pair}>
        <View style={styles.half}>
          <Field label="الطابق" hint="اختياري">
            <Input placeholder="مثال: الأول" value={fields.floor} onChangeText={(floor) => type({ floor })} />
          </Field>
        </View>
        <View style={styles.half}>
          <Field label="المساحة (م²)" hint="اختيارية">
            <NumericInput value={fields.area} onChangeText={(area) => type({ area })} />
          </Field>
        </View>
      </View>
      <Field label="الإيجار المطلوب شهريًا" hint="اختياري. يُقترح في عقد الإيجار الجديد.">
        <NumericInput placeholder="0" value={fields.rent} onChangeText={(rent) => type({ rent })} />
      </Field>
      <Group>
        <Toggle label="مفروشة" value={fields.furnished} onChange={(furnished) => type({ furnished })} />
        <Toggle
          label="تحت الصيانة"
          hint="لا تُحسب في نسبة الإشغال حتى تنتهي الصيانة."
          divided
          value={fields.maintenance}
          onChange={(maintenance) => type({ maintenance })}
        />
      </Group>
      <Field label="ملاحظات" hint="اختيارية">
        <Input
          placeholder="رقم العداد، عدد الغرف…"
          value={fields.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
    </FormSheet>
  )
}

/**
 * Equal flex gives the floor and the area half of the row each, whatever their labels and hints.
 */
const styles = StyleSheet.create({ pair: { flexDirection: 'row', gap: 10 }, half: { flex: 1 } })
