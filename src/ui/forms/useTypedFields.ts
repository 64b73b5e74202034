import { useState } from 'react'

import { useKeptTyping } from './useKeptForm'

/**
 * The fields of a small form: those with which it opened, and over them what was typed since. With a `place`, which
 * names the form and the record it is about, that outlives a reload and a killed app; so does `id`, for a record that
 * the form makes.
 */
export function useTypedFields<Fields extends object>(opening: () => Fields, place?: string) {
  const [opened] = useState(opening)
  const [typed, setTyped] = useState<Partial<Fields>>({})
  // Some forms hold the id of what they make: it is kept with the first word that is typed.
  const ids = 'id' in opened ? ({ id: opened.id } as object) : {}
  const type = (change: Partial<Fields>) => setTyped((before) => ({ ...ids, ...before, ...change }))
  const isTyped = Object.keys(typed).length > 0
  const id = useKeptTyping(place, isTyped ? typed : undefined, type)
  return { opened, fields: { ...opened, ...typed }, type, isTyped, id }
}
