import { useState } from 'react'

import { useDebts } from '@/store/views/personal'
import { Field } from '@/ui/forms/Field'
import { Input } from '@/ui/forms/Input'
import { useArrivalFocus } from '@/ui/keyboard/useArrivalFocus'
import { PickOrType } from '@/ui/pickers/PickOrType'

type PersonFieldProps = { label: string; value: string; onChange: (name: string) => void }

const MOST_LETTERS = 60

/** Who is known already is chosen, so that one person is not written in two ways. */
export function PersonField({ label, value, onChange }: PersonFieldProps) {
  const mayFocus = useArrivalFocus()
  const debts = useDebts()
  // Those of the moment when it opens: a field must not change its kind under somebody who types in it.
  const [people] = useState(() => debts?.people ?? [])
  if (people.length === 0) {
    return (
      <Field label={label}>
        <Input
          autoFocus={mayFocus && value === ''}
          placeholder="الاسم"
          maxLength={MOST_LETTERS}
          value={value}
          onChangeText={onChange}
        />
      </Field>
    )
  }
  return (
    <PickOrType
      label={label}
      options={people.map(({ name }) => ({ value: name, label: name }))}
      value={value}
      onChoose={onChange}
      otherLabel="شخص آخر"
      typed={value}
      onType={onChange}
      placeholder="الاسم"
      maxLength={MOST_LETTERS}
    />
  )
}
