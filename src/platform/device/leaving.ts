/**
 * The browser's history, and the ways out of a page that only a browser has. No browser can call a step off that it has
 * taken, so what must not be left is stepped back to, before the router hears of it.
 */
import type { createMemoryHistory as RoutersOwn } from 'expo-router/build/fork/createMemoryHistory'

type RouterHistory = ReturnType<typeof RoutersOwn>
type Page = Parameters<RouterHistory['push']>[0]

/** The pages of this tab by their places in the browser's history. A reload leaves only their addresses, in the browser. */
const pages: (Page | undefined)[] = []
const startedAt = placeInBrowser()
/**
 * The place of the page on screen. The browser stands elsewhere only while a step is under way, and on the doorstep once
 * the user has come back in over it.
 */
let here = Math.max(startedAt, 0)
/** Whether pages from outside the app may lie behind its first one. */
let hasOutside = false
/** The key of the router's outermost stack, which is another one after each step to a page known by its address alone. */
let outermostStack = ''
let ownStep: { readonly to: number; readonly arrive: () => void } | undefined
/** The next step is one that the app takes by `stepBack`. */
let isSteppingBack = false

/** The build hands it to the router in place of the router's own, which loses count once the user has stepped back. */
export function createMemoryHistory(): Omit<RouterHistory, 'get'> & { get(place: number): Page | undefined } {
  hasOutside = history.length > 1
  return {
    get index() {
      return here
    },
    get(place) {
      const page = pages[place]
      return page && { ...page, state: { ...page.state, key: outermostStack } }
    },
    backIndex: ({ path }) => pages.slice(0, here).findLastIndex((page) => page?.path === path),
    push(page) {
      // It is the page's only entry from now on.
      if (placeInBrowser() === DOORSTEP) history.replaceState({ place: here }, '')
      pages.length = ++here
      keep(page)
      history.pushState({ place: here }, '', page.path)
    },
    replace(page) {
      keep(page)
      history.replaceState({ place: here, ...history.state }, '', page.path)
    },
    async go(by) {
      const to = Math.max(here + by, 0)
      if (to === here) return
      await new Promise<void>((arrive) => {
        ownStep = { to, arrive }
        history.go(to - here)
        // The router waits with all that follows, so it must not wait for a step that the browser has dropped.
        setTimeout(arrive, 5_000)
      })
      ownStep = undefined
    },
    listen(onStep) {
      const hear = () => hearStep(onStep)
      addEventListener('popstate', hear)
      // A step taken while the app was starting has changed the address, and not what the router shows.
      if (pages.length === 0 && placeInBrowser() !== startedAt) hear()
      return () => removeEventListener('popstate', hear)
    },
  }
}

function keep(page: Page): void {
  pages[here] = page
  outermostStack = page.state.key
}

function placeInBrowser(): number {
  return globalThis.history?.state?.place ?? 0
}

function hearStep(tellRouter: () => void): void {
  const to = placeInBrowser()
  const isOurs = isSteppingBack
  isSteppingBack = false
  if (to === ownStep?.to) {
    here = to
    ownStep.arrive()
  } else if (to === here) {
    askOnTop()
  } else if ((topmostDialog() && !isOurs) || holding.size > 0) {
    history.go(here - to)
  } else if (to === DOORSTEP && here > 0) {
    // He went back by several steps at once, and not yet out.
    history.forward()
  } else if (to === DOORSTEP) {
    history.replaceState({ place: DOORSTEP }, '', pages[here]?.path)
    history.back()
  } else {
    here = to
    tellRouter()
  }
}

/** Goes back to the page before this one, if it is one of ours. After a reload the router knows none. */
export function stepBack(): boolean {
  if (here === 0) return false
  // Unlike the router's own steps, this one may be held: by the page, and not by the sheet that asks for it.
  isSteppingBack = true
  history.back()
  return true
}

const DOORSTEP = -1

/** Once he is outside, the app cannot bring him back: the way out of its first page leads over another entry of it. */
function layDoorstep(): void {
  if (!hasOutside || here > 0 || history.state?.hasDoorstep) return
  history.replaceState({ place: DOORSTEP }, '')
  history.pushState({ place: here, hasDoorstep: true }, '')
}

/** What is told of a step instead of the router, while no sheet or question lies over the page. */
const holding = new Set<() => void>()

/** A step closes what lies over the page, as a phone's back gesture does, and nothing below it. */
function askOnTop(): void {
  const dialog = topmostDialog()
  if (dialog) dialog.dispatchEvent(new Event('cancel'))
  else for (const onBack of [...holding]) onBack()
}

export function topmostDialog(): Element | undefined {
  return [...document.querySelectorAll('dialog[open]')].at(-1)
}

/**
 * Keeps the user on this page: the browser's "back" is reported instead, and before a reload or a closed tab the browser
 * asks its own question. Gives the function that lets go.
 */
export function holdPage(onBack: () => void): () => void {
  holding.add(onBack)
  const letTabGo = holdTab(() => true)
  return () => {
    holding.delete(onBack)
    letTabGo()
  }
}

/** Before a reload or a closed tab the browser asks its own question, if that would lose something. */
export function holdTab(wouldLose: () => boolean): () => void {
  const hold = (event: Event) => wouldLose() && event.preventDefault()
  layDoorstep()
  globalThis.addEventListener?.('beforeunload', hold)
  return () => globalThis.removeEventListener?.('beforeunload', hold)
}
