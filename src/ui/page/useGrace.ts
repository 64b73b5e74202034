import { useEffect, useState } from 'react'

/** What is on its way from another device is here by then. */
const ARRIVES_WITHIN_MS = 2500

/** True until a screen that did not find its record may say so. */
export function useGrace(milliseconds = ARRIVES_WITHIN_MS): boolean {
  const [isOver, setOver] = useState(false)
  useEffect(() => {
    setOver(false)
    const timer = setTimeout(() => setOver(true), milliseconds)
    return () => clearTimeout(timer)
  }, [milliseconds])
  return !isOver
}
