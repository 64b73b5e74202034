/** Keeps the screen lit for pages that are read from afar, by somebody whose hands are not free to wake it. */

/** Gives the function that lets it sleep again. */
export function keepAwake(): () => void {
  const listening = new AbortController()
  let lock: Promise<WakeLockSentinel | undefined> | undefined

  // A browser lets go by itself whenever the page is hidden.
  const ask = () => {
    if (!document.hidden) lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  }

  if ('document' in globalThis) {
    ask()
    document.addEventListener('visibilitychange', ask, listening)
  }
  return () => {
    listening.abort()
    void lock?.then((held) => held?.release())
  }
}
