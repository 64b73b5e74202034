import { useState } from 'react'

/** The fields of a small form: those with which it opened, and over them what was typed since. */
export function useTypedFields<Fields extends object>(opening: () => Fields) {
  const [opened] = useState(opening)
  const [typed, setTyped] = useState<Partial<Fields>>({})
  const type = (change: Partial<Fields>) => setTyped((before) => ({ ...before, ...change }))
  return { fields: { ...opened, ...typed }, type, isTyped: Object.keys(typed).length > 0 }
}
