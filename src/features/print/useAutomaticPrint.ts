import { useEffect, useEffectEvent, useState } from 'react'

import { afterArrival } from './afterArrival'

/** Whoever comes back to a page is not handed the same paper again. */
const printed = new Set<string>()

type AutomaticPrint = {
  /** Names what is printed. */
  readonly key: string
  /** This phone is set to print it. */
  readonly isOn: boolean
  readonly print: () => void
  readonly delayMs?: number
}

/** Prints by itself, once. `isArmed` until then; whoever disarms it gets no paper. */
export function useAutomaticPrint({ key, isOn, print, delayMs }: AutomaticPrint) {
  const [isArmed, setArmed] = useState(() => isOn && !printed.has(key))
  const printOnce = useEffectEvent(() => {
    printed.add(key)
    setArmed(false)
    print()
  })
  useEffect(() => (isArmed ? afterArrival(printOnce, delayMs) : undefined), [isArmed, delayMs])
  const disarm = () => {
    printed.add(key)
    setArmed(false)
  }
  return { isArmed, disarm }
}
