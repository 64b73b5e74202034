/** The browser's side of `appScreens.ts`: it runs inside the app's page and only looks and taps, as a user does. */

/** At least `count` elements of this kind on the page in front, with this text if one is given. */
export type Sight = { readonly css: string; readonly text?: string; readonly count?: number }

const GIVES_UP_MS = 180_000
/** A little after `preloadScreens.ts` does. */
const BEGINS_TO_FETCH_MS = 2_500
const BETWEEN_FILES_MS = 400
/** The browser stops counting at 250 files by itself, and the app has more screens than that. */
const MOST_FILES = 10_000

/** The same clock in every tab. */
const now = () => performance.timeOrigin + performance.now()

function shown({ css, text = '' }: Sight): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(css)].filter(
    (element) =>
      element.textContent?.includes(text) &&
      !element.closest('[aria-hidden=true]') &&
      element.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
  )
}

declare const scheduler: { postTask(task: () => void, options: { priority: string }): Promise<void> }

/**
 * What is asked for during a frame comes once that frame has been laid out and painted. The most urgent kind of task,
 * or it would wait behind what the app has put off until then.
 */
const endOfFrame = () => scheduler.postTask(() => {}, { priority: 'user-blocking' })

const isThere = (sight: Sight) => shown(sight).length >= (sight.count ?? 1)

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))

performance.setResourceTimingBufferSize(MOST_FILES)
const countFetched = () => performance.getEntriesByType('resource').length

const stopwatch = {
  count: (sight: Sight) => shown(sight).length,

  /** The moment at which the first frame that shows all of it has been painted. */
  async whenPainted(sights: readonly Sight[]): Promise<number> {
    const start = now()
    do {
      if (now() - start > GIVES_UP_MS) throw new Error(`Never drawn: ${JSON.stringify(sights)}`)
      await new Promise(requestAnimationFrame)
    } while (!sights.every(isThere))
    await endOfFrame()
    return now()
  },

  /** Until then a tap would wait for the script of its screen, and its time would say how fast files arrive. */
  async whenScreensFetched(): Promise<void> {
    await wait(BEGINS_TO_FETCH_MS)
    let fetched: number
    do {
      fetched = countFetched()
      await wait(BETWEEN_FILES_MS)
    } while (fetched < countFetched())
  },

  async timeOfTap(target: Sight, sights: readonly Sight[]): Promise<number> {
    const [element] = shown(target)
    if (!element) throw new Error(`Nothing to tap: ${JSON.stringify(target)}`)
    if (sights.every(isThere)) throw new Error(`Drawn before the tap: ${JSON.stringify(sights)}`)
    const start = now()
    element.click()
    return (await stopwatch.whenPainted(sights)) - start
  },
}

export type Stopwatch = typeof stopwatch

Object.assign(globalThis, { stopwatch })
