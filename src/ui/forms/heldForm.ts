/**
 * An open form lives in a cell, outside React's state, and each part of the screen follows only what it shows.
 * So a keystroke in a document of hundreds of lines draws that line and the totals, and nothing else.
 *
 * Every editor has a context of its own, and names these hooks for it in its `heldForm.ts`.
 */
import { type Context, use, useCallback } from 'react'

import { type Cell, useSelected } from '@/store/base/cell'

export type HeldForm<Form> = Context<Cell<Form> | undefined>

export function useHeld<Form>(context: HeldForm<Form>): Cell<Form> {
  const held = use(context)
  if (!held) throw new Error('Drawn outside its editor')
  return held
}

export function changeForm<Form extends object>(held: Cell<Form>, fields: Partial<Form>): void {
  held.set({ ...held.get(), ...fields })
}

/** Draws again only when what `select` gives changes, by identity. */
export function useHeldValue<Form, Value>(context: HeldForm<Form>, select: (form: Form) => Value): Value {
  return useSelected(useHeld(context), select)
}

export function useHeldField<Form extends object, Name extends keyof Form>(
  context: HeldForm<Form>,
  name: Name,
) {
  const held = useHeld(context)
  const value = useSelected(held, (form) => form[name])
  const change = useCallback((next: Form[Name]) => held.set({ ...held.get(), [name]: next }), [held, name])
  return [value, change] as const
}
