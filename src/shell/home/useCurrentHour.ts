import { useSyncExternalStore } from 'react'

import { now } from '@/platform/device/clock'
import { watchForeground } from '@/platform/device/foreground'

const LOOK_EVERY_MS = 60_000

function watchClock(look: () => void): () => void {
  const timer = setInterval(look, LOOK_EVERY_MS)
  const stopWatching = watchForeground(look)
  return () => {
    clearInterval(timer)
    stopWatching()
  }
}

const hourNow = () => new Date(now()).getHours()

/** The home stays mounted all day, and must not say good morning at dusk. */
export function useCurrentHour(): number {
  return useSyncExternalStore(watchClock, hourNow)
}
