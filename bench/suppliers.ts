/** The suppliers of a large shop, in Chromium: how soon their list, a search of it and one account are drawn. */
import type { Page } from '@playwright/test'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { field } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { inBuiltApp } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'
import { timeOfTyping } from './support/typing'

declare const stopwatch: Stopwatch

const SUPPLIERS = 2_000
const PURCHASES = 20_000
const HIS = 2_000
const AT_ONCE_MS = 100
const SEARCH_MS = 50
const STARTS = 5
const REST_MS = 500

const NAMES = ['شركة الواحة', 'مؤسسة النور', 'مخازن طرابلس', 'مكتب الشحن السريع', 'مصنع المتوسط']

const nameOf = (index: number) => `${NAMES[index % NAMES.length]} ${index}`

/** The first supplier has a tenth of all purchases, and is owed the most. */
function largeShop() {
  const today = isoDay()
  const suppliers = Array.from({ length: SUPPLIERS }, (_, index) =>
    aSupplier({ id: `supplier-${index}`, name: nameOf(index), phone: `091${2_000_000 + index}` }),
  )
  const purchases = Array.from({ length: PURCHASES }, (_, at) =>
    aPurchase({
      id: `purchase-${at}`,
      serial: at + 1,
      supplierId: `supplier-${at < HIS ? 0 : at % SUPPLIERS}`,
      date: addDays(today, -at % 700),
      paid: at % 3 === 0 ? 4_000 : 0,
    }),
  )
  return { suppliers, purchases }
}

const ROW: Sight = { css: '[role=button]', text: 'علينا' }
const WAY_IN: Sight = { css: '[role=button]', text: 'الموردون' }
const HIS_ROW: Sight = { css: '[role=button]', text: nameOf(0) }
const LIST: Sight[] = [
  { css: '[role=heading]', text: 'المورّدون' },
  { ...ROW, count: 5 },
]
const ACCOUNT: Sight[] = [
  { css: '[role=heading]', text: nameOf(0) },
  { css: '[role=heading]', text: 'الحركات' },
]

const timeOfTap = (page: Page, tap: Sight, sights: Sight[]) =>
  page.evaluate(({ tap, sights }) => stopwatch.timeOfTap(tap, sights), { tap, sights })

async function taps(page: Page): Promise<Finding[]> {
  const lists: number[] = []
  const accounts: number[] = []
  for (let start = 0; start < STARTS; start++) {
    await page.goto('/customers')
    await page.evaluate((sights) => stopwatch.whenPainted(sights), [WAY_IN])
    // The app fetches its other screens.
    await page.waitForTimeout(4 * REST_MS)
    lists.push(await timeOfTap(page, WAY_IN, LIST))
    await page.waitForTimeout(REST_MS)
    accounts.push(await timeOfTap(page, HIS_ROW, ACCOUNT))
  }
  const finding = (what: string, times: number[]) => ({
    what: `${what}, first after a start`,
    value: median(times),
    unit: 'ms',
    atMost: AT_ONCE_MS,
  })
  return [
    finding('suppliers, 2,000 with 20,000 purchases: the list', lists),
    finding('suppliers, 2,000 purchases: his account', accounts),
  ]
}

async function search(page: Page): Promise<Finding[]> {
  await page.goto('/suppliers')
  await page.evaluate((sights) => stopwatch.whenPainted(sights), LIST)
  await page.waitForTimeout(4 * REST_MS)
  const mounted = await page.evaluate((row) => stopwatch.count(row), ROW)
  const input = await field(page, 'ابحث بالاسم أو الرقم').elementHandle()
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    for (const text of ['النور', 'طرابلس', '0912001999', 'غير موجود', ''])
      times.push(await timeOfTyping(input as NonNullable<typeof input>, text, '[role=main]'))
  }
  return [
    { what: 'suppliers, 2,000: mounted rows', value: mounted, unit: 'rows', atMost: 40 },
    {
      what: 'suppliers, 2,000: a keystroke of the search, until painted',
      value: median(times),
      unit: 'ms',
      atMost: SEARCH_MS,
    },
  ]
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, largeShop())
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return [...(await taps(page)), ...(await search(page))]
  })
}
