import { useEffect, useRef } from 'react'

import { goBack } from './goBack'
import { usePageFocus } from './pageNavigation'

/** On the way back, steps over a page whose record was deleted further on: it could only say that it is missing. */
export function useStepOverGone(found: unknown): void {
  const isFocused = usePageFocus()
  const wasAway = useRef(false)
  useEffect(() => {
    if (isFocused && wasAway.current && found === null) goBack()
    wasAway.current = !isFocused
  }, [isFocused, found])
}
