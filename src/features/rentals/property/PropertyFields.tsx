/*
 * The inputs of a property, shared by the page for a new one and the sheet for an existing one. It
 * keeps no state: each input shows a text from fields and reports its change through type as a
 * patch of that one field. The estimated value stays text here and is parsed on saving.
 */
import { PROPERTY_KINDS } from '@/core/rentals/leases'
import { Field } from '@/ui/forms/Field'
import { Input, NumericInput } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import type { PropertyFormState } from './usePropertyForm'

/**
 * Picked from the form's own state, so callers can spread the whole form into it. Focus is
 * separate because only the page for a new property asks for it.
 */
type PropertyFieldsProps = Pick<PropertyFormState, 'fields' | 'type'> & { autoFocus?: boolean }

export function PropertyFields({ fields, type, autoFocus }: PropertyFieldsProps) {
  return (
    <>
      <Field label="اسم العقار">
        <Input
          autoFocus={autoFocus}
          placeholder="مثال: عمارة الصابري"
          maxLength={120}
          value={fields.name}
          onChangeText={(name) => type({ name })}
        />
      </Field>
      <Picker
        label="نوع العقار"
        value={fields.kind}
        options={PROPERTY_KINDS}
        onChange={(kind) => type({ kind })}
      />
      <Field label="العنوان" hint="اختياري">
        <Input
          placeholder="مثال: الصابري، بنغازي"
          value={fields.address}
          onChangeText={(address) => type({ address })}
        />
      </Field>
      <Field label="القيمة التقديرية" hint="لحساب العائد السنوي، اختيارية">
        <NumericInput placeholder="0" value={fields.value} onChangeText={(value) => type({ value })} />
      </Field>
      <Field label="ملاحظات" hint="اختيارية">
        <Input
          placeholder="رقم العقار، اسم الحارس…"
          value={fields.note}
          onChangeText={(note) => type({ note })}
        />
      </Field>
    </>
  )
}
