import { digitsOnly, toLatinDigits } from '@/core/values/typedNumbers'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { SAMPLE_PHONE } from './staffErrors'

type StaffPhoneFieldProps = {
  label?: string
  hint?: string
  value: string
  onChange: (phone: string) => void
  autoFocus?: boolean
}

/** A mobile number without its leading 0. */
const FEWEST_DIGITS = 9

/** Only whether it is worth sending: the service decides what a number is. */
export function isLongEnough(phone: string): boolean {
  return digitsOnly(phone).length >= FEWEST_DIGITS
}

/** The number that somebody else will sign in with, so the phone must not propose its owner's. */
export function StaffPhoneField({
  label = 'رقم الهاتف',
  hint,
  value,
  onChange,
  autoFocus,
}: StaffPhoneFieldProps) {
  return (
    <Field label={label} hint={hint ?? `الرقم الذي سيدخل به، مثل ${SAMPLE_PHONE}`}>
      <Input
        autoFocus={autoFocus}
        placeholder={SAMPLE_PHONE}
        keyboardType="phone-pad"
        autoComplete="off"
        autoCorrect={false}
        value={value}
        onChangeText={(typed) => onChange(toLatinDigits(typed))}
      />
    </Field>
  )
}
