/*
 * Draws the extra details of an employee in three groups: identity, salary, and a note without a
 * heading. It keeps no state of its own: the texts come in through form, and each edit goes out
 * through onChange with the name of its field, so the parent owns the values and their saving.
 */
import { LIMITS } from '@/core/sales/formChoices'
import { type EmployeeExtras, PAY_DAYS } from '@/core/staff/employeeDetails'
import { FieldGroup } from '@/features/parties/fields/MoreFields'
import { LongField, TextField } from '@/features/parties/fields/partyInputs'
import { figureFieldStyle } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'

type EmployeeExtraFieldsProps = {
  form: EmployeeExtras
  onChange: (field: keyof EmployeeExtras, text: string) => void
}

/** All that may be known of an employee besides his work and his salary. */
export function EmployeeExtraFields({ form, onChange }: EmployeeExtraFieldsProps) {
  // Ties value and handler to one key, so an input cannot show one field and write another:
  // at('note') gives form.note and reports its edits as 'note'.
  const at = (field: keyof EmployeeExtras) => ({
    value: form[field],
    onChange: (text: string) => onChange(field, text),
  })
  return (
    <>
      <FieldGroup title="الهوية">
        <TextField
          {...at('nationalId')}
          label="الرقم الوطني"
          autoComplete="off"
          keyboardType="number-pad"
          maxLength={LIMITS.nationalId}
          style={figureFieldStyle}
        />
        <LongField {...at('address')} label="العنوان" maxLength={LIMITS.address} />
      </FieldGroup>
      <FieldGroup title="الراتب">
        <Picker {...at('payDay')} label="يوم صرف الراتب" options={PAY_DAYS} />
        <LongField
          {...at('bankDetails')}
          label="حساب الراتب"
          placeholder="المصرف ورقم الحساب"
          maxLength={LIMITS.bankDetails}
        />
      </FieldGroup>
      <FieldGroup>
        <LongField {...at('note')} label="ملاحظة" maxLength={LIMITS.note} />
      </FieldGroup>
    </>
  )
}
