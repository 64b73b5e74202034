import { type RefCallback, useEffect, useState } from 'react'
import type { TextInput } from 'react-native'

import { isTyping } from '@/ui/keyboard/keyboard'

export type FocusTarget = { readonly key: string; readonly field: 'qty' | 'price' }

export type PickFocus = {
  /** The `ref` of a line's quantity or price field. */
  readonly ref: (key: string, field: FocusTarget['field']) => RefCallback<TextInput | null>
  /** Names the field to focus once the picker has gone. Call it in the step that closes the picker. */
  readonly after: (target?: FocusTarget) => void
}

const SHEET_LEAVES_MS = 60

/** A sheet that is still sliding away may take the focus with it. */
const SECOND_TRY_MS = 250

/** Brings the keyboard to a landed line. `openKey` is the key of the line whose picker is open. */
export function usePickFocus(openKey: string | undefined): PickFocus {
  const [focus] = useState(createPickFocus)
  useEffect(() => (openKey === undefined ? focus.start() : undefined), [openKey, focus])
  return focus
}

function createPickFocus() {
  const inputs = { qty: new Map<string, TextInput>(), price: new Map<string, TextInput>() }
  let pending: FocusTarget | undefined

  const ref: PickFocus['ref'] = (key, field) => (input) => {
    if (input) inputs[field].set(key, input)
    else inputs[field].delete(key)
  }

  const after: PickFocus['after'] = (target) => {
    pending = target
  }

  /** Gives the function that calls it off. */
  function start(): (() => void) | undefined {
    if (!pending) return undefined
    const { key, field } = pending
    pending = undefined

    // Never from another field: fast hands may have moved on by then.
    const take = () => isTyping() || inputs[field].get(key)?.focus()
    let timers: ReturnType<typeof setTimeout>[] = []
    const frame = requestAnimationFrame(() => {
      timers = [setTimeout(take, SHEET_LEAVES_MS), setTimeout(take, SHEET_LEAVES_MS + SECOND_TRY_MS)]
    })
    return () => {
      cancelAnimationFrame(frame)
      timers.forEach(clearTimeout)
    }
  }

  return { ref, after, start }
}
