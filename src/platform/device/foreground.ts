/** Whether the user is looking at the app. */

const page = 'document' in globalThis ? document : undefined

export function isForeground(): boolean {
  return !page?.hidden
}

/** Tells each time the app comes to the front or leaves it. Returns the function that stops it. */
export function watchForeground(listener: (isInFront: boolean) => void): () => void {
  const tell = () => listener(isForeground())
  page?.addEventListener('visibilitychange', tell)
  return () => page?.removeEventListener('visibilitychange', tell)
}
