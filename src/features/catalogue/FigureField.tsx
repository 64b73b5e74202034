/*
 * Lays a numeric input under its label and hint, and hands the form the text of the input rather
 * than a parsed number.
 */
import { StyleSheet, View } from 'react-native'

import type { FlowTextInputProps } from '@/ui/flow/FlowTextInput'
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'

/**
 * Both handlers are taken out so that onChange can be declared anew with text as its argument.
 */
type FigureFieldProps = Omit<FlowTextInputProps, 'onChange' | 'onChangeText'> & {
  label: string
  hint?: string
  onChange: (text: string) => void
}

/** A figure of a form. Several in a row share its width equally. */
export function FigureField({ label, hint, onChange, placeholder = '0', ...input }: FigureFieldProps) {
  return (
    <View style={styles.field}>
      <Field label={label} hint={hint}>
        <NumericInput {...input} placeholder={placeholder} onChangeText={onChange} />
      </Field>
    </View>
  )
}

const styles = StyleSheet.create({ field: { flex: 1 } })
