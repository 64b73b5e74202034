import { useEffect, useState } from 'react'

/** A letter of a reader's code follows the last within a few milliseconds, a thumb's never so soon. */
const TYPING_PAUSE_MS = 50

/** The text once nothing more is typed: a reader's code is taken before a search for its parts could end. */
export function useRestedText(text: string, pause = TYPING_PAUSE_MS): string {
  const [rested, setRested] = useState(text)
  useEffect(() => {
    const timer = setTimeout(() => setRested(text), pause)
    return () => clearTimeout(timer)
  }, [text, pause])
  return rested
}
