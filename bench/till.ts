/** A cashier's three waits on big books, in Chromium: the till opens, a code becomes a line, a payment becomes a sale. */
import type { Page } from '@playwright/test'

import type { Books } from '@/core/books'
import { aProduct } from '@/core/stock/testing/fixtures'
import { signUpAndSetUp } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { bigBook } from './support/bigBook'
import { onNewDevice, withBuild } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'

/**
 * Declares a name that exists in the page and not in Node. The callbacks given to page.evaluate
 * run in the page, and the init script that benchmark adds is what brings the stopwatch there.
 */
declare const stopwatch: Stopwatch

const PRODUCTS = 10_000
const ROUNDS = 9
/** For the motion and the effects of one step to end before the next is timed. */
const REST_MS = 700
const SLOWED_DOWN = 4

const OPENING: Sight = { css: '[role=button]', text: 'نقطة البيع' }
const TILES: Sight[] = [
  { css: '[role=button][aria-label^="منتج"]', count: 12 },
  { css: '[role=button]', text: 'الدفع' },
]
const PAY: Sight = { css: '[role=button][aria-label^="الدفع "]' }
const FINISH: Sight = { css: 'dialog [role=button]', text: 'أتمّ البيع' }
const BACK: Sight = { css: '[aria-label=رجوع]' }

/**
 * Puts the goods after whatever catalog the big book already has. Their ids, names and barcodes
 * are built from one index, and day builds the code and the label it waits for in the same way:
 * index 9,999 has the barcode 6291041009999. Change one pattern and the other must follow.
 */
function shopBooks(): Books {
  const sold = bigBook(100_000)
  const goods = Array.from({ length: PRODUCTS }, (_, at) =>
    aProduct({
      id: `goods-${at}`,
      name: `منتج ${at}`,
      barcode: String(6_291_041_000_000 + at),
      usageCount: at,
    }),
  )
  return { ...sold, catalog: [...(sold.catalog ?? []), ...goods] }
}

/** As a reader does: all the keys at once, and Enter. */
const timeOfScan = (page: Page, code: string, line: Sight) =>
  page.evaluate(
    async ({ keys, sight }) => {
      // An absolute time, because the result of whenPainted is subtracted from it and both must be
      // on one scale. A bare performance.now() counts from the start of the page.
      const start = performance.timeOrigin + performance.now()
      // The loop never yields, so the app gets a code of 13 digits and its Enter as 14 events
      // within one task.
      for (const key of keys) document.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }))
      return (await stopwatch.whenPainted([sight])) - start
    },
    { keys: [...code, 'Enter'], sight: line },
  )

const timeOfTap = (page: Page, tap: Sight, sights: Sight[]) =>
  page.evaluate((step) => stopwatch.timeOfTap(step.tap, step.sights), { tap, sights })

/** Until the till lets go of its cart, which it does when the device holds the sale. */
const timeOfSale = (page: Page) =>
  page.evaluate(async ({ css, text = '' }) => {
    const elements = document.querySelectorAll<HTMLElement>(css)
    const finish = [...elements].find(({ textContent }) => textContent?.includes(text))
    // The original is kept so that the patch can pass calls on and be taken off afterwards.
    const { removeItem } = Storage.prototype
    const saved = new Promise<number>((resolve) => {
      // Must be a function and not an arrow, since this has to be the storage that the app called.
      // The clock is read before the removal itself, and removals of other keys pass through
      // without ending the wait.
      Storage.prototype.removeItem = function (key) {
        if (key.startsWith('pos:cart:')) resolve(performance.now())
        removeItem.call(this, key)
      }
    })
    // The patch is already in place here, so even a removal made during the click would be seen.
    // Both times come from performance.now() in the same page and need no common origin.
    const start = performance.now()
    finish?.click()
    const time = (await saved) - start
    // Without this, each round would wrap the patch of the round before.
    Storage.prototype.removeItem = removeItem
    return time
  }, FINISH)

/**
 * Each round starts and ends on the home, because the next one begins by tapping OPENING. The
 * limits are matched by position to the openings, the scans and the sales.
 */
async function day(page: Page, pace: string, limits: readonly (number | undefined)[]): Promise<Finding[]> {
  const openings: number[] = []
  const scans: number[] = []
  const sales: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    openings.push(await timeOfTap(page, OPENING, TILES))
    await page.waitForTimeout(REST_MS)
    // Another product each round, 9,999, then 9,962, down to 9,703 in the ninth, so the label of
    // an earlier round can't pass for the new line.
    const product = PRODUCTS - 1 - round * 37
    const line = { css: `[aria-label="الفاتورة، آخرها منتج ${product}"]` }
    scans.push(await timeOfScan(page, String(6_291_041_000_000 + product), line))
    await page.waitForTimeout(REST_MS)
    // Opens the payment so that FINISH is there for timeOfSale. Its own time is not kept.
    await timeOfTap(page, PAY, [FINISH])
    await page.waitForTimeout(REST_MS)
    sales.push(await timeOfSale(page))
    await page.waitForTimeout(REST_MS)
    await timeOfTap(page, BACK, [OPENING])
    await page.waitForTimeout(REST_MS)
  }
  const named = {
    'till opened from the home': openings,
    'scanned code to painted line': scans,
    'payment to saved sale': sales,
  }
  // Object.entries keeps the order in which named is written, so limits[at] belongs to the right
  // step. An empty list of limits gives undefined for all three.
  return Object.entries(named).map(([what, times], at) => ({
    what: `till, 10,000 products, 100,000 records${pace}: ${what}`,
    value: median(times),
    unit: 'ms',
    atMost: limits[at],
  }))
}

export default function benchmark(): Promise<Finding[]> {
  return withBuild((build) =>
    onNewDevice(build, async (page) => {
      await signUpAndSetUp(page)
      await seed(page, { ...shopBooks(), settings: { modules: ['pos', 'stock'] } })
      // Has to come before goto, as an init script runs in the documents loaded after it is added.
      await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
      await page.goto('/home')
      await page.evaluate((sight) => stopwatch.whenPainted([sight]), OPENING)
      // For the books to load, and the screens to be fetched.
      await page.waitForTimeout(10_000)

      // Full pace goes first, because the throttling set below stays on for the rest of the
      // session.
      const atFullPace = await day(page, '', [100, 50, 50])
      const devtools = await page.context().newCDPSession(page)
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
      return [...atFullPace, ...(await day(page, ', slowed down four times', []))]
    }),
  )
}
