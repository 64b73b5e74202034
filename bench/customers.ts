/** The customers of a very large shop, in Chromium: how soon their list, a search of it and one account are drawn. */
import type { Page } from '@playwright/test'

import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { field } from '../e2e/support/app'
import { bundle } from '../e2e/support/databasePage'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { inBuiltApp } from './support/builtApp'
import type { Sight, Stopwatch } from './support/stopwatch'
import { timeOfTyping } from './support/typing'

declare const stopwatch: Stopwatch

const CUSTOMERS = 10_000
const DEBTORS = 2_000
const DOCUMENTS = 3_000
const AT_ONCE_MS = 100
const SEARCH_MS = 50
const STARTS = 5
const REST_MS = 500

const PEOPLE = ['أحمد الورفلي', 'فاطمة المصراتي', 'إبراهيم الزنتاني', 'خديجة الترهوني', 'مصطفى الفيتوري']

const nameOf = (index: number) => `${PEOPLE[index % PEOPLE.length]} ${index}`

/** The first customer has thousands of documents, and owes the most. */
function bigShop() {
  const today = isoDay()
  const customers = Array.from({ length: CUSTOMERS }, (_, index) =>
    aCustomer({ id: `customer-${index}`, name: nameOf(index), phone: `091${2_000_000 + index}` }),
  )
  const saleTo = (index: number, id: string, date = today) =>
    anInvoice({ id, number: id, customerId: `customer-${index}`, customerName: nameOf(index), date })
  const his = Array.from({ length: DOCUMENTS }, (_, at) => saleTo(0, `his-${at}`, addDays(today, -at % 700)))
  const others = Array.from({ length: DEBTORS }, (_, index) => saleTo(index + 1, `sale-${index}`))
  const payments = his
    .slice(0, DOCUMENTS / 2)
    .map(({ id: invoiceId, date }) => aPayment({ id: `of-${invoiceId}`, invoiceId, date }))
  return { customers, invoices: [...his, ...others], payments }
}

const HOME: Sight = { css: '[role=button]', text: 'كل الحركات' }
const tab = (text: string): Sight => ({ css: '[role=tab]', text })
const ROW: Sight = { css: '[role=button]', text: 'د.ل' }
const HIS_ROW: Sight = { css: '[role=button]', text: nameOf(0) }
const LIST: Sight[] = [
  { css: '[role=heading]', text: 'كل الزبائن' },
  { ...ROW, count: 5 },
]
const ACCOUNT: Sight[] = [
  { css: '[role=heading]', text: nameOf(0) },
  { css: '[role=button]', text: '#his-' },
]

const timeOfTap = (page: Page, tap: Sight, sights: Sight[]) =>
  page.evaluate(({ tap, sights }) => stopwatch.timeOfTap(tap, sights), { tap, sights })

async function taps(page: Page): Promise<Finding[]> {
  const lists: number[] = []
  const accounts: number[] = []
  for (let start = 0; start < STARTS; start++) {
    await page.goto('/home')
    await page.evaluate((sights) => stopwatch.whenPainted(sights), [HOME])
    // The app fetches its other screens.
    await page.waitForTimeout(4 * REST_MS)
    lists.push(await timeOfTap(page, tab('الزبائن'), LIST))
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
    finding('customers, 10,000: the list', lists),
    finding('customers, 3,000 documents: his account', accounts),
  ]
}

async function search(page: Page): Promise<Finding[]> {
  await page.goto('/customers')
  await page.evaluate((sights) => stopwatch.whenPainted(sights), LIST)
  await page.waitForTimeout(4 * REST_MS)
  const mounted = await page.evaluate((row) => stopwatch.count(row), ROW)
  const input = await field(page, 'ابحث بالاسم أو الرقم').elementHandle()
  const times: number[] = []
  for (let round = 0; round < 5; round++) {
    for (const text of ['احمد', 'الترهوني', '0912009999', 'غير موجود', ''])
      times.push(await timeOfTyping(input as NonNullable<typeof input>, text, '[role=main]'))
  }
  return [
    { what: 'customers, 10,000: mounted rows', value: mounted, unit: 'rows', atMost: 40 },
    {
      what: 'customers, 10,000: a keystroke of the search, until painted',
      value: median(times),
      unit: 'ms',
      atMost: SEARCH_MS,
    },
    { what: 'customers, 10,000: the slowest', value: Math.max(...times), unit: 'ms' },
  ]
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, bigShop())
    await page.addInitScript(bundle(`import './bench/support/stopwatch'`))
    return [...(await taps(page)), ...(await search(page))]
  })
}
