/** The time, told once a second while somebody reads it. */
import { now } from '@/platform/device/clock'
import { createCell, type Source, useCell } from '@/store/base/cell'
import { whileSubscribed } from '@/store/base/whileSubscribed'

/**
 * Readers get the number from a shared cell, not from the clock itself, so it stays the same
 * between two ticks; subscribing refreshes it at once, as it may be old by then.
 */
const told = createCell(now())

const clock: Source<number> = {
  get: told.get,
  subscribe: whileSubscribed(told, () => {
    const tell = () => told.set(now())
    tell()
    const timer = setInterval(tell, 1_000)
    return () => clearInterval(timer)
  }),
}

export function useNow(): number {
  return useCell(clock)
}
