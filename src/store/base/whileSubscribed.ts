import type { Source } from './cell'

/**
 * A `subscribe` for a value that costs timers or listeners to keep fresh: `start` runs when the first
 * subscriber comes, and the function that it gives when the last one goes.
 */
export function whileSubscribed(
  source: Source<unknown>,
  start: () => () => void,
): Source<unknown>['subscribe'] {
  let subscribers = 0
  let stop: (() => void) | undefined
  return (listener) => {
    const unsubscribe = source.subscribe(listener)
    if (subscribers++ === 0) stop = start()
    return () => {
      unsubscribe()
      if (--subscribers === 0) stop?.()
    }
  }
}
