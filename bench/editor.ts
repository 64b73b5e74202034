/** The invoice editor under fast hands, in Chromium: a long sale, and the searches of a very large shop. */
import type { Page } from '@playwright/test'

import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay, isoTime } from '@/core/values/days'
import { button, field } from '../e2e/support/app'
import { seed } from '../e2e/support/seed'
import { type Finding, median } from './measure'
import { inBuiltApp } from './support/builtApp'
import { timeOfTyping } from './support/typing'

const LINES = 200
const RECORDS = 10_000
const FRAME_MS = 16.7
const SEARCH_MS = 50

const GOODS = ['أرز بسمتي', 'زيت ذرة', 'معجون طماطم', 'حليب مجفف', 'شاي أخضر']
const PEOPLE = ['أحمد الورفلي', 'فاطمة المصراتي', 'إبراهيم الزنتاني', 'خديجة الترهوني', 'مصطفى الفيتوري']

const nameOf = (names: readonly string[], index: number) => `${names[index % names.length]} ${index}`

function bigShop() {
  const catalog = Array.from({ length: RECORDS }, (_, index) =>
    aProduct({
      id: `product-${index}`,
      name: nameOf(GOODS, index),
      barcode: `629${index}`,
      usageCount: index % 97,
    }),
  )
  const customers = Array.from({ length: RECORDS }, (_, index) =>
    aCustomer({
      id: `customer-${index}`,
      name: nameOf(PEOPLE, index),
      phone: `091${2_000_000 + index}`,
      createdAt: isoTime(((index * 7_919) % RECORDS) * 60_000),
    }),
  )
  const items = catalog.slice(0, LINES).map(({ id, name }) => anInvoiceLine({ productId: id, name }))
  return { catalog, customers, invoices: [anInvoice({ id: 'long', date: isoDay(), items })] }
}

async function keystrokes(page: Page): Promise<Finding[]> {
  // Handles, because finding a field by its name again before each keystroke would busy the page.
  const price = await field(page, `السعر، ${nameOf(GOODS, LINES / 2)}`).elementHandle()
  await price.click()
  const times: number[] = []
  for (let typed = 101; typed <= 160; typed++)
    times.push(await timeOfTyping(price, String(typed), '[aria-label="إجمالي المستند"]'))

  const what = `editor, ${LINES} lines: a keystroke, until painted`
  const nineInTen = times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.9)] ?? Number.NaN
  return [
    { what, value: median(times), unit: 'ms', atMost: FRAME_MS },
    { what: `${what} (9 in 10)`, value: nineInTen, unit: 'ms', atMost: FRAME_MS },
  ]
}

/** Each text is typed several times, and finds other rows than the one before it. */
async function search(page: Page, what: string, texts: readonly string[]): Promise<Finding[]> {
  const input = await page.getByRole('dialog').getByRole('textbox').elementHandle()
  const times = new Map(texts.map((text) => [text, [] as number[]]))
  for (let round = 0; round < 5; round++) {
    for (const [text, taken] of times)
      taken.push(await timeOfTyping(input, text, 'dialog [data-testid=results]'))
  }
  await button(page, 'إغلاق').click()
  const rounds = [...times.values()]
  const finding = (which: string, value: number) => ({
    what: `editor, 10,000 ${what}: ${which}, until painted`,
    value,
    unit: 'ms',
    atMost: SEARCH_MS,
  })
  return [
    finding('the slowest search', Math.max(...rounds.map(median))),
    // Once after each start of the app, the names are brought to their keys.
    finding('the slowest on first use', Math.max(...rounds.map(([first = 0]) => first))),
  ]
}

export default function benchmark(): Promise<Finding[]> {
  return inBuiltApp(async (page) => {
    await seed(page, bigShop())
    await page.goto('/new?id=long')
    const typing = await keystrokes(page)

    // By the start of a name, by a word inside it, by a number that only the last record has, by nothing, and blank.
    await page.goto('/new')
    await button(page, 'اختر الصنف').click()
    const products = await search(page, 'products', ['ارز', 'طماطم', '6299999', 'غير موجود', ''])
    await button(page, 'الزبون: بلا اسم').click()
    const customers = await search(page, 'customers', ['احمد', 'الترهوني', '0912009999', 'غير موجود', ''])
    return [...typing, ...products, ...customers]
  })
}
