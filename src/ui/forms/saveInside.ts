/** A sheet stays open while a form inside it saves: nobody would see how that ended. */
import { createContext, use, useCallback, useEffect, useState } from 'react'

/** Counts one more save until the returned function is called. */
export const SaveBegins = createContext<(() => () => void) | undefined>(undefined)

/** For the sheet: whether any form inside it saves, once it gives them `begins` as `SaveBegins`. */
export function useSavesInside() {
  const [running, setRunning] = useState(0)
  const begins = useCallback(() => {
    setRunning((count) => count + 1)
    return () => setRunning((count) => count - 1)
  }, [])
  return { begins, isSaving: running > 0 }
}

/** For the form. */
export function useSaveInside(isSaving: boolean): void {
  const begins = use(SaveBegins)
  useEffect(() => (isSaving ? begins?.() : undefined), [begins, isSaving])
}
