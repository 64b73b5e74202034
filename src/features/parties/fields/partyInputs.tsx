/** The fields that the forms of customers and suppliers share. */
import { type ReactNode, useState } from 'react'
import { StyleSheet } from 'react-native'

import { termsOptions } from '@/core/parties/partyForms'
import { emailProblem } from '@/core/records/fieldCleaners'
import { LIMITS } from '@/core/sales/formChoices'
import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { figureFieldStyle, Input } from '@/ui/forms/Input'
import { Picker } from '@/ui/pickers/Picker'
import { useTheme } from '@/ui/theme/ThemeProvider'

type TextFieldProps = {
  label: string
  hint?: ReactNode
  value: string
  onChange: (text: string) => void
}

export const SAMPLE_PHONE = '091 234 5678'

/** For somebody else's details, which the device must not fill in from its owner's. */
const NOT_HIS_OWN = { autoComplete: 'off', autoCorrect: false } as const

/**
 * Takes `onChange` out of the props and hands it on as `onChangeText`, so callers get the text
 * itself and not a native event. The input's own `onChange` is left out of the type for the same
 * reason.
 */
export function TextField({
  label,
  hint,
  onChange,
  ...input
}: TextFieldProps & Omit<FlowTextInputProps, 'onChange'>) {
  return (
    <Field label={label} hint={hint}>
      <Input {...input} onChangeText={onChange} />
    </Field>
  )
}

/**
 * The order of the spreads matters: a caller's placeholder comes after the sample and replaces it,
 * while autofill, keyboard and style come after the caller's props and cannot be overridden.
 */
export function PhoneField(props: TextFieldProps & Pick<FlowTextInputProps, 'placeholder'>) {
  return (
    <TextField
      placeholder={SAMPLE_PHONE}
      {...props}
      {...NOT_HIS_OWN}
      keyboardType="phone-pad"
      style={figureFieldStyle}
    />
  )
}

/**
 * The tax number's limit holds for whatever uses this field, so also for the commercial register
 * number on a supplier's form.
 */
export function ReferenceField(props: TextFieldProps) {
  return <TextField {...props} {...NOT_HIS_OWN} autoCapitalize="characters" maxLength={LIMITS.taxNumber} />
}

export function LongField(props: TextFieldProps & Pick<FlowTextInputProps, 'placeholder' | 'maxLength'>) {
  return <TextField {...props} multiline style={styles.long} />
}

type EmailFieldProps = Omit<TextFieldProps, 'label' | 'hint'> & {
  /** Somebody has tried to save. Until then an address that is still being typed is left in peace. */
  showsProblem: boolean
}

export function EmailField({ value, onChange, showsProblem }: EmailFieldProps) {
  const { c } = useTheme()
  const [wasLeft, setLeft] = useState(false)
  // `wasLeft` is not reset, so after the first blur the address is checked on each keystroke and
  // the message goes as soon as it passes. `undefined` stands for no problem, here and in the
  // border's style.
  const problem = showsProblem || wasLeft ? emailProblem(value) : undefined
  return (
    <Field label="البريد الإلكتروني" hint={problem && <Hint tone={c.debt}>{problem}</Hint>}>
      <Input
        {...NOT_HIS_OWN}
        autoCapitalize="none"
        placeholder="name@example.com"
        keyboardType="email-address"
        value={value}
        onChangeText={onChange}
        onBlur={() => setLeft(true)}
        style={problem !== undefined && { borderColor: c.debt }}
      />
    </Field>
  )
}

type TermsPickerProps = Pick<TextFieldProps, 'value' | 'onChange'> & { hint?: string }

/**
 * The options are computed from the current value, so the list cannot be moved into a constant.
 */
export function TermsPicker({ hint, value, onChange }: TermsPickerProps) {
  return (
    <Picker label="مدة السداد" hint={hint} value={value} options={termsOptions(value)} onChange={onChange} />
  )
}

/**
 * Without `textAlignVertical` Android centres the text of a tall multiline input.
 */
const styles = StyleSheet.create({ long: { minHeight: 76, textAlignVertical: 'top' } })
