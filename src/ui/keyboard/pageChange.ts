/** What the keyboard does when a page comes or goes. Free of the navigator, so that it can be tried alone. */

type Removal = {
  readonly fieldFocused: boolean
  readonly keyboardUp: boolean
  /** This is the removal that was held before, now being carried out. */
  readonly passing: boolean
}

/** A page that leaves under an open keyboard leaves it hanging over the page behind. */
export function holdRemoval({ fieldFocused, keyboardUp, passing }: Removal): boolean {
  return !passing && (fieldFocused || keyboardUp)
}

type Timer = ReturnType<typeof setTimeout>

type Timers = {
  readonly set: (action: () => void, ms: number) => Timer
  readonly clear: (timer: Timer) => void
}

const PLATFORM_TIMERS: Timers = {
  set: (action, ms) => setTimeout(action, ms),
  clear: (timer) => clearTimeout(timer),
}

/**
 * Runs `done` once: when `start` signals, or when `ms` have passed. `start` returns what stops its own
 * waiting. The result cancels the whole wait.
 */
export function firstOf(
  start: (signal: () => void) => () => void,
  ms: number,
  done: () => void,
  timers: Timers = PLATFORM_TIMERS,
): () => void {
  let isOver = false
  let stopWaiting: (() => void) | undefined

  const cancel = () => {
    if (isOver) return
    isOver = true
    stopWaiting?.()
  }
  const signal = () => {
    if (isOver) return
    cancel()
    done()
  }

  const stopStart = start(signal)
  if (isOver) {
    stopStart()
  } else {
    const timer = timers.set(signal, ms)
    stopWaiting = () => {
      stopStart()
      timers.clear(timer)
    }
  }
  return cancel
}

/** The assistant's conversation: a page that it opens is there to be read first. */
const QUIET_AFTER = new Set(['ruzmal'])

export function arrivalMayFocus(previousRoute: string | undefined): boolean {
  return previousRoute === undefined || !QUIET_AFTER.has(previousRoute)
}
