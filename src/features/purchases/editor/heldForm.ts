/*
 * Shares one purchase form among the parts of its editor: the context carries the cell that holds
 * it, and the hooks bind the general held-form hooks to that context.
 */
import { createContext } from 'react'

import type { Cell } from '@/store/base/cell'
import { useHeld, useHeldField, useHeldValue } from '@/ui/forms/heldForm'
import type { PurchaseForm } from './purchaseForm'

export const HeldFormContext = createContext<Cell<PurchaseForm> | undefined>(undefined)

export const useHeldForm = () => useHeld(HeldFormContext)

export const useFormValue = <Value>(select: (form: PurchaseForm) => Value) =>
  useHeldValue(HeldFormContext, select)

export const useFormField = <Name extends keyof PurchaseForm>(name: Name) =>
  useHeldField(HeldFormContext, name)
