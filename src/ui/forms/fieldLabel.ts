import { createContext, use } from 'react'

/** The label drawn beside a control. An input inside it is read out by that name unless it has its own. */
export const FieldLabel = createContext<string | undefined>(undefined)

export function useFieldLabel(): string | undefined {
  return use(FieldLabel)
}
