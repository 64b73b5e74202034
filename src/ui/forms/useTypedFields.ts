import { useMemo } from 'react'

import { typedFields, useKeptTyping } from './useKeptForm'
import { useOpenForm } from './useNewDay'

/**
 * The fields of a small form, and whether any of them says something else than when it opened. With a `place`, which
 * names the form and the record it is about, what was typed outlives a reload and a killed app; so does `id`, for a
 * record that the form makes.
 */
export function useTypedFields<Fields extends object>(opening: () => Fields, place?: string) {
  const { opening: opened, form: fields, setForm: setFields } = useOpenForm(opening)
  const type = (change: Partial<Fields>) => setFields((before) => ({ ...before, ...change }))
  const typed = useMemo(() => typedFields(fields, opened), [fields, opened])
  const id = useKeptTyping(place, typed, type)
  return { opened, fields, typed, type, isTyped: typed !== undefined, id }
}
