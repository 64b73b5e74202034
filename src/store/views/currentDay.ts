/** Today's date for screens that stay open: a till is often left on overnight. */
import { type IsoDay, isoDay } from '@/core/values/days'
import { now } from '@/platform/device/clock'
import { watchForeground } from '@/platform/device/foreground'
import { createCell, type Source, useCell } from '@/store/base/cell'
import { whileSubscribed } from '@/store/base/whileSubscribed'

/** A timer stands still while the device sleeps, and knows nothing of a clock that was set by hand. */
const LONGEST_WAIT_MS = 60_000

const announced = createCell<IsoDay>('')

const dayNow = () => isoDay(now())

function msUntilMidnight(): number {
  return new Date(now()).setHours(24, 0, 0, 0) - now()
}

function watchCalendar(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function look() {
    clearTimeout(timer)
    timer = setTimeout(look, Math.min(msUntilMidnight(), LONGEST_WAIT_MS))
    if (dayNow() !== announced.get()) announced.set(dayNow())
  }

  look()
  const stopWatching = watchForeground(look)
  return () => {
    clearTimeout(timer)
    stopWatching()
  }
}

export const currentDay: Source<IsoDay> = {
  get: dayNow,
  subscribe: whileSubscribed(announced, watchCalendar),
}

export function useCurrentDay(): IsoDay {
  return useCell(currentDay)
}
