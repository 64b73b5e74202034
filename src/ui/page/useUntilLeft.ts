import { useEffect, useReducer, useRef } from 'react'

/** Whoever deletes a record on its own page has left that page by then. */
const LEAVES_WITHIN_MS = 2500

/**
 * What a page has found of its record. Once the record is gone (null), what was last found of it for a moment more: the
 * page on which it was deleted is about to be left, and must not say on its way out that it is missing.
 */
export function useUntilLeft<Found>(
  id: string | undefined,
  found: Found | null | undefined,
): Found | null | undefined {
  const last = useRef<{ readonly id: string | undefined; readonly found: Found }>(undefined)
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)

  useEffect(() => {
    if (found) last.current = { id, found }
    if (found !== null || !last.current) return
    const timer = setTimeout(() => {
      last.current = undefined
      drawAgain()
    }, LEAVES_WITHIN_MS)
    return () => clearTimeout(timer)
  }, [id, found])

  const seen = last.current
  return found === null && seen && seen.id === id ? seen.found : found
}
