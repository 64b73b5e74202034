import { createContext } from 'react'

import type { Cell } from '@/store/base/cell'
import { useHeld, useHeldField, useHeldValue } from '@/ui/forms/heldForm'
import type { InvoiceForm } from './invoiceForm'

export const HeldFormContext = createContext<Cell<InvoiceForm> | undefined>(undefined)

export const useHeldForm = () => useHeld(HeldFormContext)

export const useFormValue = <Value>(select: (form: InvoiceForm) => Value) =>
  useHeldValue(HeldFormContext, select)

export const useFormField = <Name extends keyof InvoiceForm>(name: Name) =>
  useHeldField(HeldFormContext, name)
