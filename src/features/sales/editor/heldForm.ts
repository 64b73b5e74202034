/*
 * Holds the form being edited in a cell that screen parts share through a context. Each write
 * through the returned `set` first passes `withRetention`; the hooks read the whole form, a
 * selected value or one field.
 */
import { createContext } from 'react'

import { type Cell, createCell } from '@/store/base/cell'
import { useHeld, useHeldField, useHeldValue } from '@/ui/forms/heldForm'
import { withRetention } from './heldBack'
import type { InvoiceForm } from './invoiceForm'

export const HeldFormContext = createContext<Cell<InvoiceForm> | undefined>(undefined)

/** Whichever part of the screen changes the form, what a claim holds back follows. */
export function createHeldForm(start: InvoiceForm): Cell<InvoiceForm> {
  const held = createCell(start)
  // `held.get()` still gives the former form here, which `withRetention` needs for comparison.
  return { ...held, set: (form) => held.set(withRetention(held.get(), form)) }
}

export const useHeldForm = () => useHeld(HeldFormContext)

export const useFormValue = <Value>(select: (form: InvoiceForm) => Value) =>
  useHeldValue(HeldFormContext, select)

export const useFormField = <Name extends keyof InvoiceForm>(name: Name) =>
  useHeldField(HeldFormContext, name)
