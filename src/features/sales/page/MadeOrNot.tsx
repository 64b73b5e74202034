import { Segmented } from '@/ui/controls/Segmented'
import { Field } from '@/ui/forms/Field'

const MADE_OR_NOT = [
  { value: true, label: 'نعم، حُضّر' },
  { value: false, label: 'لا، لم يُحضّر' },
]

/** Asked of what is made for a customer, once he doesn't want it. */
export function MadeOrNot({ value, onChange }: { value: boolean; onChange: (made: boolean) => void }) {
  return (
    <Field
      label="هل حُضّر الطلب؟"
      hint={value ? 'الطلب المحضّر لا تُرجَع مكوناته إلى المخزون.' : 'لم يُحضّر: تُرجَع مكوناته إلى المخزون.'}
    >
      <Segmented options={MADE_OR_NOT} value={value} onChange={onChange} />
    </Field>
  )
}
