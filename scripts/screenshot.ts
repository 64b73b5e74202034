/** `npm run screenshot`: takes the README's picture from the app as it is now. */
import type { Page } from '@playwright/test'

import { inBuiltApp } from '../bench/support/builtApp'
import { button, create, openTab } from '../e2e/support/app'
import { fillSale, type Sale, saveSale } from '../e2e/support/sales'

const EARLIER_SALES: Sale[] = [
  { customer: 'ورشة الأمان', lines: [{ name: 'زيت محرك 5 لتر', qty: 2, price: 150 }], paid: 100 },
  { lines: [{ name: 'سكر 5 كيلو', price: 22.75 }] },
]

const SALE: Sale = {
  customer: 'أحمد المصراتي',
  lines: [
    { name: 'زيت زيتون 1 لتر', qty: 3, price: 28.5 },
    { name: 'تمر دقلة', qty: 2, price: 17 },
  ],
  paid: 50,
}

const SPRINGS_AT_REST_MS = 1_000

async function photograph(page: Page): Promise<string> {
  await page.waitForTimeout(SPRINGS_AT_REST_MS)
  return `<img src="data:image/png;base64,${(await page.screenshot()).toString('base64')}">`
}

async function sell(page: Page, sale: Sale): Promise<void> {
  await create(page, 'فاتورة جديدة')
  await fillSale(page, sale)
  await saveSale(page)
}

inBuiltApp(async (page) => {
  for (const sale of EARLIER_SALES) {
    await sell(page, sale)
    await button(page, 'رجوع').click()
  }
  await sell(page, SALE)
  const invoice = await photograph(page)
  await page.goto('/home')
  const home = await photograph(page)
  await page.emulateMedia({ colorScheme: 'dark' })
  await openTab(page, 'الحركات')
  const list = await photograph(page)

  const sheet = await page.context().newPage()
  await sheet.setContent(`
    <style>body { display: inline-flex; gap: 20px; margin: 0 } img { border-radius: 28px }</style>
    <body dir="rtl">${home}${invoice}${list}</body>`)
  await sheet.setViewportSize({ width: 3 * 390 + 2 * 20, height: 844 })
  await sheet.screenshot({ path: 'docs/screenshot.png', omitBackground: true })
})
