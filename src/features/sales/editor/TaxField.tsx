/*
 * Draws a percent input without state of its own: the text comes from the parent, and edits go
 * back unparsed.
 */
import { Field } from '@/ui/forms/Field'
import { NumericInput } from '@/ui/forms/Input'

type TaxFieldProps = { autoFocus: boolean; text: string; onChange: (text: string) => void }

export const TAX_LABEL = 'ضريبة'

export function TaxField({ autoFocus, text, onChange }: TaxFieldProps) {
  return (
    <Field label="الضريبة %">
      <NumericInput autoFocus={autoFocus} placeholder="0" value={text} onChangeText={onChange} />
    </Field>
  )
}
