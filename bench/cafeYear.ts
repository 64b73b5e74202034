/**
 * A café that opens its books in the morning, in Chromium at a quarter of the speed: after a year, after five, and
 * after five with a damaged entry. It sells 250 times a day.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext, Page } from '@playwright/test'

import { signUpAndSetUp } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { type Finding, median } from './measure'
import { onDevice, withBuild } from './support/builtApp'
import type { Cafe } from './support/cafeTab'
import type { Sight, Stopwatch } from './support/stopwatch'

declare const cafe: Cafe
declare const stopwatch: Stopwatch

const SLOWNESS = 4
const ROUNDS = 3

/** Today's sales and the latest documents. */
const HOME: readonly Sight[] = [
  { css: '[role=button]', text: 'كل الحركات' },
  { css: '[role=button][aria-label*=" رقم "]', count: 5 },
]

/** What the customers owe is worked out from all the books. Nobody owes this café anything. */
const ALL_FIGURES: readonly Sight[] = [{ css: '[aria-label^="لك عند"][aria-label$=" 0"]' }]

/** Leaves the app for a page of its own. */
async function onCafePage<Result>(
  device: BrowserContext,
  work: (page: Page) => Promise<Result>,
): Promise<Result> {
  const page = await device.newPage()
  await page.route('**/cafe', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<title>cafe</title>' }),
  )
  await page.goto('/cafe')
  await page.addScriptTag({ content: bundle(`import './bench/support/cafeTab'`) })
  const result = await work(page)
  await page.close()
  return result
}

async function timesOfStart(device: BrowserContext): Promise<{ home: number; all: number }> {
  const page = await device.newPage()
  await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
  const browser = await device.newCDPSession(page)
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS })
  await page.goto('/home', { waitUntil: 'commit' })
  const timeOf = (sights: readonly Sight[]) =>
    page.evaluate(async (wanted) => (await stopwatch.whenPainted(wanted)) - performance.timeOrigin, sights)
  return { home: await timeOf(HOME), all: await timeOf(ALL_FIGURES) }
}

async function findingsOf(build: string, years: number): Promise<Finding[]> {
  const profile = mkdtempSync(join(tmpdir(), 'cafe-'))
  const onThisDevice = <Result>(work: (device: BrowserContext) => Promise<Result>) =>
    onDevice(build, profile, work)
  try {
    const records = await onThisDevice(async (device) => {
      const app = await device.newPage()
      await signUpAndSetUp(app)
      // It would follow every sale.
      await app.close()
      return onCafePage(device, (page) => page.evaluate((asked) => cafe.fill(asked), years))
    })
    const times = []
    // Each in a browser of its own, which has nothing in memory yet.
    for (let round = 0; round < ROUNDS; round++) times.push(await onThisDevice(timesOfStart))

    const lost = await onThisDevice((device) =>
      onCafePage(device, async (page) => {
        const before = await page.evaluate(() => cafe.count())
        await page.evaluate(() => cafe.damage())
        return onCafePage(device, async (next) => before - (await next.evaluate(() => cafe.count())))
      }),
    )
    const what = `a café after ${years} year${years > 1 ? 's' : ''}, ${records.toLocaleString('en-US')} records`
    return [
      {
        what: `${what}: the home is drawn`,
        value: median(times.map(({ home }) => home)),
        unit: 'ms',
        atMost: 4_000,
      },
      { what: 'the same, until its last figure is', value: median(times.map(({ all }) => all)), unit: 'ms' },
      { what: 'records lost with one damaged entry', value: lost, unit: 'records', atMost: 250 },
    ]
  } finally {
    rmSync(profile, { recursive: true })
  }
}

export default function benchmark(): Promise<Finding[]> {
  return withBuild(async (build) => [...(await findingsOf(build, 1)), ...(await findingsOf(build, 5))])
}
