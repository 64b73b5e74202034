/**
 * The app on a whole year of a busy café, all of it in memory: how soon its pages are drawn when none of the time goes
 * into a database. `cafeYear.ts` opens such books from the device. A build that is handed over by `E2E_BUILD` must be one
 * for screenshots.
 */
import type { startLoadDemo } from '@/features/demo/demoController'
import { bundle } from '../e2e/support/databasePage'
import { type Finding, median } from './measure'
import { onNewDevice, withBuild } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'

declare const stopwatch: Stopwatch
/** Only a build for screenshots has it. */
declare const sabrelDemo: { readonly startLoadDemo: typeof startLoadDemo }

const ROUNDS = 5
const REST_MS = 400

const TICKETS: Sight = { css: '[role=button][aria-label*=" رقم "]', count: 5 }
const tab = (text: string): Sight => ({ css: '[role=tab]', text })

const PAGES: readonly (readonly [name: string, tap: Sight, sights: readonly Sight[]])[] = [
  ['the list of all documents', tab('الحركات'), [{ css: '[role=button]', text: 'المستندات' }, TICKETS]],
  ['the home', tab('الرئيسية'), [{ css: '[role=button]', text: 'نقطة البيع' }, TICKETS]],
]

export default function benchmark(): Promise<Finding[]> {
  process.env.EXPO_PUBLIC_SHOTS = '1'
  return withBuild((build) =>
    onNewDevice(build, async (page) => {
      await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
      await page.goto('/demo?type=cafe')
      await page.evaluate((tickets) => stopwatch.whenPainted([tickets]), TICKETS)
      const tickets = await page.evaluate(async () => (await sabrelDemo.startLoadDemo())?.invoices ?? 0)
      await page.getByText(`#INV-${tickets}`).first().waitFor()

      const times = PAGES.map((): number[] => [])
      for (let round = 0; round < ROUNDS; round++) {
        for (const [place, [, tap, sights]] of PAGES.entries()) {
          await page.waitForTimeout(REST_MS)
          const step = { tap, sights }
          times[place]?.push(await page.evaluate(({ tap, sights }) => stopwatch.timeOfTap(tap, sights), step))
        }
      }
      return PAGES.map(([name], place) => ({
        what: `a tap to ${name}, over ${tickets.toLocaleString('en-US')} tickets`,
        value: median(times[place] ?? []),
        unit: 'ms',
        atMost: 100,
      }))
    }),
  )
}
