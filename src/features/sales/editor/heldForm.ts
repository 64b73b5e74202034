/**
 * The open form lives in a cell, outside React's state, and each part of the screen follows only what it shows.
 * So a keystroke in a sale of hundreds of lines draws that line and the totals, and nothing else.
 */
import { createContext, use, useCallback } from 'react'

import { type Cell, useSelected } from '@/store/base/cell'
import type { InvoiceForm } from './invoiceForm'

export const HeldFormContext = createContext<Cell<InvoiceForm> | undefined>(undefined)

export function useHeldForm(): Cell<InvoiceForm> {
  const held = use(HeldFormContext)
  if (!held) throw new Error('Drawn outside the invoice editor')
  return held
}

export function changeForm(held: Cell<InvoiceForm>, fields: Partial<InvoiceForm>): void {
  held.set({ ...held.get(), ...fields })
}

/** Draws again only when what `select` gives changes, by identity. */
export function useFormValue<Value>(select: (form: InvoiceForm) => Value): Value {
  return useSelected(useHeldForm(), select)
}

export function useFormField<Name extends keyof InvoiceForm>(name: Name) {
  const held = useHeldForm()
  const value = useFormValue((form) => form[name])
  const change = useCallback((next: InvoiceForm[Name]) => changeForm(held, { [name]: next }), [held, name])
  return [value, change] as const
}
