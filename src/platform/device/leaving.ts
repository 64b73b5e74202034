/** The ways out of a page that only a browser has, and that the router does not ask about. */

/**
 * Keeps the user on this address: the browser's "back" is called off and reported, and before a reload
 * or a closed tab the browser asks its own question. Gives the function that lets go.
 * `isBack`: he has just come back to it, and the router's step here has yet to reach the browser.
 */
export function holdPage(onBack: () => void, isBack = false): () => void {
  const listening = new AbortController()
  let awaitsRouter = isBack

  const hold = (event: NavigateEvent) => {
    if (!canCallOff(event)) return
    if (awaitsRouter && !event.userInitiated && event.info !== OWN_STEP) {
      awaitsRouter = false
      return
    }
    callOff(event)
    onBack()
  }
  // Older browsers have no way to call a step back off.
  globalThis.navigation?.addEventListener('navigate', hold, { signal: listening.signal })
  const letTabGo = holdTab(() => true)
  return () => {
    listening.abort()
    letTabGo()
  }
}

/** Before a reload or a closed tab the browser asks its own question, if that would lose something. */
export function holdTab(wouldLose: () => boolean): () => void {
  const hold = (event: Event) => wouldLose() && event.preventDefault()
  globalThis.addEventListener?.('beforeunload', hold)
  return () => globalThis.removeEventListener?.('beforeunload', hold)
}

const OWN_STEP = 'own step'

/**
 * Goes back to the page before this one, if the browser still knows one of ours. The router forgets them when the user
 * steps forward, and at a reload.
 */
export function stepBack(): boolean {
  const { navigation } = globalThis
  const before = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - 1]
  if (!before?.sameDocument) return false
  // A page that asks first calls the step off.
  navigation.back({ info: OWN_STEP }).committed?.catch(() => undefined)
  return true
}

/**
 * From now on the browser's "back" closes what lies over the page, as a phone's back gesture does: the topmost sheet or
 * question is asked, and no page below it. Call it before the router starts, which must not hear of a step first.
 */
export function watchSteps(): void {
  const { navigation } = globalThis
  navigation?.addEventListener('navigate', (event) => {
    const dialog = topmostDialog()
    // The router's own steps only follow what is on screen already.
    if (!dialog || !event.userInitiated || !canCallOff(event)) return
    event.stopImmediatePropagation()
    callOff(event)
    dialog.dispatchEvent(new Event('cancel'))
  })
  addEventListener('popstate', (event) => {
    // The entry is gone when the app has opened another page in between.
    wayBack = navigation?.entries().find(({ key }) => key === wayBack)?.key
    if (wayBack === undefined) return
    event.stopImmediatePropagation()
    if (navigation.currentEntry?.key === wayBack) wayBack = undefined
    else navigation.traverseTo(wayBack)
  })
}

export function topmostDialog(): Element | undefined {
  return [...document.querySelectorAll('dialog[open]')].at(-1)
}

/** The entry of the browser's history to which a step that could not be called off is taken back. */
let wayBack: string | undefined

function canCallOff({ navigationType, cancelable, destination }: NavigateEvent): boolean {
  return (
    navigationType === 'traverse' && (cancelable || destination.sameDocument) && destination.key !== wayBack
  )
}

/** A browser insists on the second of two steps between which the page was not touched. */
function callOff(event: NavigateEvent): void {
  event.preventDefault()
  if (!event.cancelable) wayBack ??= globalThis.navigation.currentEntry?.key
}
