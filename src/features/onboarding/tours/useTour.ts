/** Runs a tour: waits until nothing is in its way, has it measured, and shows it to its end. */
import { useEffect, useEffectEvent, useState } from 'react'

import { usePageFocus } from '@/ui/page/pageNavigation'
import { anyOverlayOpen } from '@/ui/sheets/overlays'
import type { CoachMarkStep } from './coachMark'
import { createTourLock, tourMayStart, tourOnScreen } from './tourLock'

/** The page has come to rest by then. */
const FIRST_TRY_MS = 700
const TRY_AGAIN_MS = 900

const lock = createTourLock<symbol>()

type TourRun = {
  readonly due: boolean
  /** An empty list means that there is nothing to show. */
  readonly build: () => Promise<readonly CoachMarkStep[]>
  readonly onSeen: () => void
}

export function useTour({ due, build, onSeen }: TourRun) {
  const focused = usePageFocus()
  const [self] = useState(() => Symbol())
  const [steps, setSteps] = useState<readonly CoachMarkStep[]>()
  const buildNow = useEffectEvent(() => build())

  useEffect(() => {
    if (!due || !focused) return
    let isOver = false
    let timer = setTimeout(attempt, FIRST_TRY_MS)

    function attempt() {
      const start = { due, focused, overlayOpen: anyOverlayOpen(), holder: lock.holder(), self }
      if (!tourMayStart(start) || !lock.claim(self)) {
        timer = setTimeout(attempt, TRY_AGAIN_MS)
        return
      }
      buildNow().then(
        (built) => {
          if (isOver) return
          if (built.length > 0) setSteps(built)
          else lock.release(self)
        },
        (error) => {
          console.warn('[tours] the screen could not be measured', error)
          if (!isOver) lock.release(self)
        },
      )
    }

    return () => {
      isOver = true
      clearTimeout(timer)
      setSteps(undefined)
      lock.release(self)
    }
  }, [due, focused, self])

  const finish = () => {
    onSeen()
    setSteps(undefined)
    lock.release(self)
  }
  return { steps: tourOnScreen(steps !== undefined, due, focused) ? steps : undefined, finish }
}
