/** Browsers have it, their types and some of their older versions do not. */
declare const scheduler: { postTask?: (task: () => void) => Promise<void> } | undefined

const hasTasks = 'scheduler' in globalThis && typeof scheduler?.postTask === 'function'

/**
 * Long work stops here now and then, so that taps and drawing get their turn. A browser's timers will not do:
 * in a tab that nobody sees they run once a second, or once a minute.
 */
export function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    if ('setImmediate' in globalThis) {
      setImmediate(resolve)
      return
    }
    if (hasTasks) {
      void scheduler?.postTask?.(resolve)
      return
    }
    // One for each time: the messages of a single channel may all come in one task.
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => resolve(port1.close())
    port2.postMessage(null)
  })
}
