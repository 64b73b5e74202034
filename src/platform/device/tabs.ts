/** This tab of the browser among the others: whether it was loaded anew, and what each is at work on. */

/** Absent on a page that came neither over https nor from this machine. */
const locks = globalThis.navigator?.locks

const own = new Set<string>()

/** The path at which the app was loaded anew. A tab that comes back after the browser had dropped it counts too. */
export function reloadedPath(): string | undefined {
  const [load] = globalThis.performance?.getEntriesByType?.('navigation') ?? []
  const isFirstVisit = !load || ('type' in load && load.type === 'navigate')
  return isFirstVisit ? undefined : new URL(load.name).pathname
}

/** Whether the page in front is still the one at which the app was loaded anew. */
export function isReloadedPage(): boolean {
  return reloadedPath() !== undefined && reloadedPath() === globalThis.location?.pathname
}

/**
 * Tells the other tabs that this one is at work on `name`. Gives the function that lets go; a tab that closes or
 * crashes lets go by itself.
 */
export function claim(name: string): () => void {
  own.add(name)
  let letGo = () => {}
  const end = new Promise<void>((resolve) => {
    letGo = resolve
  })
  void locks?.request(name, { mode: 'shared' }, () => end)
  return () => {
    own.delete(name)
    letGo()
  }
}

export async function claimedElsewhere(): Promise<ReadonlySet<string>> {
  const { held = [] } = (await locks?.query()) ?? {}
  return new Set(held.flatMap(({ name = '' }) => (own.has(name) ? [] : name)))
}

/**
 * For work that only one tab of this device may do: starts it here once no other tab is at it. Gives the function that
 * ends it, and `start` the one that it takes to stop.
 */
export function inOneTab(name: string, start: () => () => void): () => void {
  if (!locks) return start()
  const waiting = new AbortController()
  let end = () => {}
  const work = () =>
    new Promise<void>((resolve) => {
      const stop = start()
      end = () => {
        stop()
        resolve()
      }
    })
  // It fails when the wait is called off.
  locks.request(name, { signal: waiting.signal }, work).catch(() => undefined)
  return () => {
    waiting.abort()
    end()
  }
}
