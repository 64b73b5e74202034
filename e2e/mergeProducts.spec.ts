/*
 * Drives the merging of duplicate products in the browser, once from the pair that the page itself
 * suspects and once with both products picked by hand. Each test signs up, seeds a catalog and
 * then works on /products/merge. The first asks offeredStock before the merge, after it and after
 * the restore, so the list a seller picks from bears witness to each state. The second undoes the
 * merge straight away and looks for the absorbed product in the picker again.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, failOnConsoleErrors, signUpAndSetUp } from './support/app'
import { writeSale } from './support/sales'
import { seed } from './support/seed'

test.describe.configure({ timeout: 120_000 })

/** 10 at 2 dinars, and 5 of what is the same rice at 3.5. */
const RICE = aProduct({ id: 'rice', name: 'أرز مصري', stock: 10, costPrice: 2_000, usageCount: 9 })
/**
 * Apart from the full stop and the first letter without its hamza, this name is spelled like that
 * of RICE, and the first test needs the page to suspect the two as one pair.
 */
const RICE_AGAIN = aProduct({ id: 'again', name: 'ارز مصري.', stock: 5, costPrice: 3_500, barcode: '6221' })

/** What the seller is offered. */
async function offeredStock(page: Page): Promise<string[]> {
  await page.goto('/new')
  await button(page, 'اختر الصنف').click()
  const offered = page.getByRole('dialog', { name: 'اختر الصنف' }).getByRole('button', { name: /مصري/ })
  // evaluateAll does not wait for rows, so one has to be visible before the list is read.
  await expect(offered.first()).toBeVisible()
  const names = await offered.evaluateAll((rows) => rows.map((row) => row.ariaLabel ?? ''))
  // A row whose label gives no quantity becomes an empty string. The sort compares strings, so
  // '10' comes before '4', and the order of the rows on the page does not matter.
  return names.map((name) => /الكمية ([\d.]+)/.exec(name)?.[1] ?? '').sort()
}

/**
 * Steps from the label up to its parent, so that the text checked includes the value beside the
 * label.
 */
const figure = (within: Locator, label: string) => within.getByText(label, { exact: true }).locator('..')

test('two entries of one product become one with the stock and cost of both, and two again from the trash', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await seed(page, { catalog: [RICE, RICE_AGAIN] })
  // Selling one leaves 4 of the 5, and makes the one document that refers to the product about to
  // be merged away.
  await writeSale(page, { lines: [{ name: RICE_AGAIN.name, qty: 1, price: 5 }] })
  expect(await offeredStock(page)).toEqual(['10', '4'])

  await page.goto('/products/merge')
  const main = page.getByRole('main')
  await expect(main).toContainText('أصناف مكررة محتملة (1)')
  await button(main, 'دمج').click()
  await expect(page.getByRole('radio', { name: /^أرز مصري، .*يبقى$/ })).toBeChecked()
  // 10 × 2 and 4 × 3.5 are 34 dinars for 14.
  await expect(figure(main, 'الكمية بعد الدمج')).toContainText('14')
  // 34 / 14 is 2.42857, which the page rounds to three decimals.
  await expect(figure(main, 'تكلفة الوحدة بعد الدمج')).toContainText('2.429')
  await expect(figure(main, 'مستندات تشير إليه')).toContainText('مستند واحد')
  await expectAccessible(page)
  // The first press of this label opened the comparison; this one carries the merge out.
  await button(main, 'دمج').click()
  await expect(page.getByText('دُمج صنف في «أرز مصري»')).toBeVisible()
  await expect(main).toContainText('لا توجد أصناف مكررة ظاهرة')
  expect(await offeredStock(page)).toEqual(['14'])

  await page.goto('/trash')
  await expect(main).toContainText('دمج «ارز مصري.» في «أرز مصري»')
  await button(main, 'استعادة').click()
  await expect(main).toContainText('استُعيد مستند واحد')
  // The second entry returns with 4 and not 5: the sale made before the merge still counts.
  expect(await offeredStock(page)).toEqual(['10', '4'])
})

test('two products that no list suspects are merged by hand, and parted at once', async ({ page }) => {
  failOnConsoleErrors(page)
  await signUpAndSetUp(page)
  await seed(page, { catalog: [RICE, { ...RICE_AGAIN, name: 'رز' }] })
  await page.goto('/products/merge')
  for (const [label, name] of [
    ['الصنف الذي يبقى', RICE.name],
    ['الصنف الذي يُدمج فيه ويُحذف', 'رز'],
  ] as const) {
    await page.getByRole('button', { name: `${label}: اختر` }).click()
    await button(page.getByRole('dialog', { name: label }), name).click()
  }
  await button(page, 'دمج').click()
  await button(page, 'تراجع').click()
  await expect(page.getByText('دُمج صنف في')).toBeHidden()
  await page.getByRole('button', { name: 'الصنف الذي يبقى: اختر' }).click()
  await expect(button(page.getByRole('dialog'), 'رز')).toBeVisible()
})
