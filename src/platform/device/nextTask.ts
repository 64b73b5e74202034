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
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => resolve(port1.close())
    port2.postMessage(null)
  })
}
