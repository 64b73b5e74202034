/** Twenty thousand purchases, in Chromium: how soon their list and a search of it are drawn. */
import type { Page } from '@playwright/test'

import { aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { field } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { inBuiltApp } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'
import { timeOfTyping } from './support/typing'

declare const stopwatch: Stopwatch

const PURCHASES = 20_000
const SUPPLIERS = 500
const AT_ONCE_MS = 100
const SEARCH_MS = 50
const STARTS = 5
const REST_MS = 500

const GOODS = ['أرز أبيض', 'سكر ناعم', 'زيت نباتي', 'حليب مجفف', 'شاي أخضر', 'معجون طماطم', 'دقيق فاخر']

function largeShop() {
  const today = isoDay()
  const suppliers = Array.from({ length: SUPPLIERS }, (_, index) =>
    aSupplier({ id: `supplier-${index}`, name: `شركة الواحة ${index}` }),
  )
  const purchases = Array.from({ length: PURCHASES }, (_, at) =>
    aPurchase({
      id: `purchase-${at}`,
      serial: at + 1,
      supplierId: `supplier-${at % SUPPLIERS}`,
      supplierName: `شركة الواحة ${at % SUPPLIERS}`,
      supplierRef: `INV-${at * 7}`,
      items: GOODS.slice(at % 4).map((name) => aPurchaseItem({ name: `${name} ${at % 90}` })),
      date: addDays(today, -at % 700),
      paid: at % 3 === 0 ? 4_000 : 0,
    }),
  )
  return { suppliers, purchases }
}

const ROW: Sight = { css: '[role=button]', text: 'على الحساب' }
const WAY_IN: Sight = { css: '[role=button]', text: 'فواتير الشراء' }
const LIST: Sight[] = [
  { css: '[role=heading]', text: 'فواتير الشراء' },
  { ...ROW, count: 4 },
]

async function taps(page: Page): Promise<Finding> {
  const times: number[] = []
  for (let start = 0; start < STARTS; start++) {
    await page.goto('/account')
    await page.evaluate((sights) => stopwatch.whenPainted(sights), [WAY_IN])
    // The app fetches its other screens.
    await page.waitForTimeout(4 * REST_MS)
    times.push(
      await page.evaluate(({ tap, sights }) => stopwatch.timeOfTap(tap, sights), {
        tap: WAY_IN,
        sights: LIST,
      }),
    )
  }
  return {
    what: 'purchases, 20,000: the list, first after a start',
    value: median(times),
    unit: 'ms',
    atMost: AT_ONCE_MS,
  }
}

async function searches(page: Page): Promise<Finding[]> {
  await page.goto('/purchases')
  await page.evaluate((sights) => stopwatch.whenPainted(sights), LIST)
  await page.waitForTimeout(4 * REST_MS)
  const mounted = await page.evaluate((row) => stopwatch.count(row), ROW)
  const search = field(page, 'ابحث بالمورّد أو الصنف')
  const input = await search.elementHandle()
  // A thumb has the keyboard to wait for, and the app reads the bills meanwhile.
  await search.focus()
  await page.waitForTimeout(2 * REST_MS)
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    for (const text of ['الواحة 12', 'أرز أبيض 24', 'INV-70', '19999', 'غير موجود', ''])
      times.push(await timeOfTyping(input as NonNullable<typeof input>, text, '[role=main]'))
  }
  return [
    { what: 'purchases, 20,000: mounted cards', value: mounted, unit: 'cards', atMost: 40 },
    {
      what: 'purchases, 20,000: a keystroke of the search, until painted',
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
    return [await taps(page), ...(await searches(page))]
  })
}
