import { isForeground, watchForeground } from './foreground'
import type * as Tasks from './nextTask'

/**
 * A timer: what `setImmediate` is given, the phone runs before the task at hand ends, and no tap would get its turn.
 * Timers stand still while the app is not in front. Nobody taps then, and what is being stored must not wait.
 */
export const nextTask: typeof Tasks.nextTask = () =>
  new Promise((resolve) => {
    if (!isForeground()) return resolve()
    const stopWatching = watchForeground(go)
    const timer = setTimeout(go)
    function go() {
      clearTimeout(timer)
      stopWatching()
      resolve()
    }
  })
