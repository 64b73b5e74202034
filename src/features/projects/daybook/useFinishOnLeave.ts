import { useEffect, useRef } from 'react'

/**
 * Finishes what is typed in a row as the row goes: a phone leaves the focus where it is when another day is chosen.
 * It is a ref, because an effect event of a memoised component stays what it was at first.
 */
export function useFinishOnLeave(finish: () => void): void {
  const latest = useRef(finish)
  useEffect(() => {
    latest.current = finish
  })
  useEffect(() => () => latest.current(), [])
}
