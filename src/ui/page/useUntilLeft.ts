import { useEffect, useReducer, useRef } from 'react'

import { getShopState } from '@/store/state/shopState'

/** Whoever deletes a record on its own page has left that page by then. */
const LEAVES_WITHIN_MS = 2500

/**
 * What a page has found of its record. Once the record is gone (null), what was last found of it for a moment more: the
 * page on which it was deleted is about to be left, and must not say on its way out that it is missing. Another business
 * never sees it.
 */
export function useUntilLeft<Found>(
  id: string | undefined,
  found: Found | null | undefined,
): Found | null | undefined {
  const shop = getShopState().activeShopUid
  const last = useRef<{ readonly shop?: string; readonly id?: string; readonly found: Found }>(undefined)
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)

  useEffect(() => {
    if (found) last.current = { shop, id, found }
    if (found !== null || !last.current) return
    const timer = setTimeout(() => {
      last.current = undefined
      drawAgain()
    }, LEAVES_WITHIN_MS)
    return () => clearTimeout(timer)
  }, [shop, id, found])

  const seen = last.current
  return found === null && seen && seen.shop === shop && seen.id === id ? seen.found : found
}
