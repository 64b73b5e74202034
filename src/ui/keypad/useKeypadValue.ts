/** The figure that is typed on a `Keypad`. Whoever owns it reads the text with `parseMoney` or `parseQty`. */
import { useMemo, useState } from 'react'

import { useTypedField } from '@/ui/forms/typedText'

export type KeypadKey = '0' | '1' | '2' | '3' | '4' | '5' | '6' | '7' | '8' | '9' | '.' | 'back'

export type KeypadValue = {
  /** Digits with at most one point; empty when nothing is typed. */
  readonly value: string
  /** No key was pressed since the value was given. The next key replaces it. */
  readonly fresh: boolean
  readonly press: (key: KeypadKey | 'clear') => void
  readonly setValue: (text?: string) => void
}

type Typed = Pick<KeypadValue, 'value' | 'fresh'>

const MOST_CHARACTERS = 12

export function useKeypadValue(initial = ''): KeypadValue {
  const [typed, setTyped] = useState<Typed>({ value: initial, fresh: true })
  useTypedField(() => !typed.fresh && typed.value !== initial)
  const actions = useMemo(
    () => ({
      press: (key: KeypadKey | 'clear') =>
        setTyped((before) => ({ value: afterKey(before, key), fresh: false })),
      setValue: (text = '') => setTyped({ value: text, fresh: true }),
    }),
    [],
  )
  return useMemo(() => ({ ...typed, ...actions }), [typed, actions])
}

function afterKey({ value, fresh }: Typed, key: KeypadKey | 'clear'): string {
  const base = fresh ? '' : value
  if (key === 'clear') return ''
  if (key === 'back') return base.slice(0, -1)
  if (key === '.') return base.includes('.') ? base : `${base || '0'}.`
  const longer = (base + key).replace(/^0+(?=\d)/, '')
  return longer.length > MOST_CHARACTERS ? base : longer
}
