/** The ways out of a page that only a browser has, and that the router does not ask about. */

/**
 * Keeps the user on this address: the browser's "back" is called off and reported, and before a reload
 * or a closed tab the browser asks its own question. Gives the function that lets go.
 * `isBack`: he has just come back to it, and the router's step here has yet to reach the browser.
 */
export function holdPage(onBack: () => void, isBack = false): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let awaitsRouter = isBack

  const callOff = (event: NavigateEvent) => {
    if (event.navigationType !== 'traverse' || !event.cancelable) return
    if (awaitsRouter && !event.userInitiated) {
      awaitsRouter = false
      return
    }
    event.preventDefault()
    onBack()
  }
  // Older browsers have no way to call a step back off.
  globalThis.navigation?.addEventListener('navigate', callOff, { signal })
  globalThis.addEventListener?.('beforeunload', (event) => event.preventDefault(), { signal })
  return () => listening.abort()
}
