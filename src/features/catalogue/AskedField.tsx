import type { ComponentProps } from 'react'

import { Revealed } from '@/ui/flow/Revealed'
import { Field } from '@/ui/forms/Field'
import { Hint } from '@/ui/forms/Hint'
import { OptionRows } from '@/ui/forms/OptionRows'
import { useTheme } from '@/ui/theme/ThemeProvider'

type AskedFieldProps<Value extends string | number> = ComponentProps<typeof OptionRows<Value>> & {
  label: string
  hint?: string
  /** How often the save has waited for it. */
  waits: number
}

/** A question without whose answer nothing is saved. A save that has to wait leads to it. */
export function AskedField<Value extends string | number>({
  label,
  hint,
  waits,
  ...choice
}: AskedFieldProps<Value>) {
  const isUnanswered = !choice.options.some(({ value }) => value === choice.value)
  return (
    <Revealed key={waits} isUnanswered={isUnanswered}>
      <Field label={label} hint={waits > 0 && isUnanswered ? <Missed /> : hint}>
        <OptionRows {...choice} />
      </Field>
    </Revealed>
  )
}

/** Told where he has pressed save without an answer. */
function Missed() {
  const { c } = useTheme()
  return <Hint tone={c.debt}>اختر أولًا، ليبقى المخزون والتكلفة صحيحين.</Hint>
}
