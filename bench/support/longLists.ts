/** How soon a tap opens a long list and one of its records, and how soon a keystroke of its search is drawn. */
import type { Page } from '@playwright/test'

import { field } from '../../e2e/support/app'
import { type Finding, median } from '../measure'
import type { Sight, Stopwatch } from './stopwatch'
import { timeOfTyping } from './typing'

declare const stopwatch: Stopwatch

const AT_ONCE_MS = 100
const SEARCH_MS = 50
const STARTS = 5
const REST_MS = 500
const MOST_MOUNTED = 40

export type LongList = {
  /** Leads each finding, such as "customers, 10,000". */
  readonly what: string
  readonly address: string
  /** Where its way in stands. Absent: on the home. */
  readonly from?: string
  /** What is tapped there, and what is then on screen. */
  readonly opener: Sight
  readonly sights: readonly Sight[]
  readonly row: Sight
  readonly searchField: string
  readonly queries: readonly string[]
  /** One record of the list: its row, and what its page shows. */
  readonly record?: { readonly what: string; readonly row: Sight; readonly sights: readonly Sight[] }
}

const timeOfTap = (page: Page, tap: Sight, sights: readonly Sight[]) =>
  page.evaluate(({ tap, sights }) => stopwatch.timeOfTap(tap, sights), { tap, sights })

const whenPainted = (page: Page, sights: readonly Sight[]) =>
  page.evaluate((sights) => stopwatch.whenPainted(sights), sights)

async function taps(
  page: Page,
  { what, from = '/home', opener, sights, record }: LongList,
): Promise<Finding[]> {
  const lists: number[] = []
  const records: number[] = []
  for (let start = 0; start < STARTS; start++) {
    await page.goto(from)
    await whenPainted(page, [opener])
    await page.evaluate(() => stopwatch.whenScreensFetched())
    lists.push(await timeOfTap(page, opener, sights))
    if (!record) continue
    await page.waitForTimeout(REST_MS)
    records.push(await timeOfTap(page, record.row, record.sights))
  }
  const finding = (opened: string, times: number[]) => ({
    what: `${opened}, first after a start`,
    value: median(times),
    unit: 'ms',
    atMost: AT_ONCE_MS,
  })
  return [finding(`${what}: the list`, lists), ...(record ? [finding(record.what, records)] : [])]
}

async function search(page: Page, list: LongList): Promise<Finding[]> {
  const { what, address, sights, row, searchField, queries } = list
  await page.goto(address)
  await whenPainted(page, sights)
  await page.waitForTimeout(4 * REST_MS)
  const mounted = await page.evaluate((row) => stopwatch.count(row), row)
  const input = await field(page, searchField).elementHandle()
  // A search prepares itself once it is touched, and a thumb takes so long to the first key.
  await input?.focus()
  await page.waitForTimeout(REST_MS)
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    for (const text of queries)
      times.push(await timeOfTyping(input as NonNullable<typeof input>, text, '[role=main]'))
  }
  return [
    { what: `${what}: mounted rows`, value: mounted, unit: 'rows', atMost: MOST_MOUNTED },
    {
      what: `${what}: a keystroke of the search, until painted`,
      value: median(times),
      unit: 'ms',
      atMost: SEARCH_MS,
    },
    { what: `${what}: the slowest`, value: Math.max(...times), unit: 'ms' },
  ]
}

/** On a page that carries the stopwatch. */
export async function measureList(page: Page, list: LongList): Promise<Finding[]> {
  return [...(await taps(page, list)), ...(await search(page, list))]
}
