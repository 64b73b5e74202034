/*
 * Binds the shared held-form hooks to the context of a purchase return, so that its parts can read
 * the cell, select a value or edit a field without passing the form down.
 */
import { createContext } from 'react'

import type { Cell } from '@/store/base/cell'
import { useHeld, useHeldField, useHeldValue } from '@/ui/forms/heldForm'
import type { ReturnForm } from './returnForm'

export const HeldFormContext = createContext<Cell<ReturnForm> | undefined>(undefined)

export const useHeldForm = () => useHeld(HeldFormContext)

export const useFormValue = <Value>(select: (form: ReturnForm) => Value) =>
  useHeldValue(HeldFormContext, select)

export const useFormField = <Name extends keyof ReturnForm>(name: Name) => useHeldField(HeldFormContext, name)
