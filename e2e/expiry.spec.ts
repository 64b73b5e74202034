/*
 * Follows one product with four dated batches from the notice on the home, through the page of
 * expiring goods, to its own movements. The steps are a chain: each one discards, takes back or
 * widens the view, and the number of rows left is what the next step starts from. It ends by
 * checking that the discards which stood are in the movements, and that one can be deleted.
 */
import { expect, test } from '@playwright/test'

import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

test('the home tells of goods that expire, and the page behind it clears the shelf of them', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const expiring = (id: string, days: number) =>
    aBatch({ id, opening: 2, expiresAt: addDays(isoDay(), days) })
  await seed(page, {
    settings: { modules: ['batches'] },
    catalog: [aProduct({ stock: 10, costAnchor: { qty: 10, cost: 2_000 } })],
    batches: [expiring('old', -9), expiring('yesterday', -1), expiring('today', 0), expiring('later', 45)],
  })
  await page.goto('/home')
  // The notice counts products, not batches: two batches are past their day, yet it says one.
  await button(page, 'منتهي الصلاحية: صنف واحد قارب على الانتهاء: صنف واحد').click()

  const rows = page.getByRole('group', { name: 'أرز' })
  // The batch that ends in 45 days lies outside the 30 days of warning.
  await expect(rows).toHaveCount(3)
  await expectAccessible(page)
  await button(rows.filter({ hasText: 'ينتهي اليوم' }), 'إتلاف').click()
  const sheet = page.getByRole('dialog', { name: 'إتلاف' })
  const quantity = sheet.getByLabel('الكمية المُتلَفة')
  await quantity.click()
  await page.waitForTimeout(50)
  await page.keyboard.type('2')
  // The typed digit must replace what the field held, not join it.
  await expect(quantity).toHaveValue('2')
  await button(sheet, 'إتلاف').click()
  await expect(rows).toHaveCount(2)
  await button(page, 'تراجع').click()
  await expect(rows).toHaveCount(3)
  // This time the quantity is left as the sheet offers it, and that clears the batch.
  await button(rows.filter({ hasText: 'ينتهي اليوم' }), 'إتلاف').click()
  await button(sheet, 'إتلاف').click()
  await expect(rows).toHaveCount(2)

  await button(page, 'إتلاف كل المنتهي').click()
  await button(page.getByRole('alertdialog'), 'إتلاف').click()
  await expect(page.getByText('لا شيء قارب على الانتهاء')).toBeVisible()
  // The message of the single batch offers an undo of the same name, so this one is found by its
  // text.
  await button(page.getByRole('status').filter({ hasText: 'أُتلف المنتهي من صنف واحد' }), 'تراجع').click()
  await expect(rows).toHaveCount(2)
  await button(page, 'إتلاف كل المنتهي').click()
  await button(page.getByRole('alertdialog'), 'إتلاف').click()
  await expect(page.getByText('لا شيء قارب على الانتهاء')).toBeVisible()

  await button(page, 'التنبيه قبل الانتهاء: 30 يومًا').click()
  // Now 45 days fall within the warning, and the last batch comes into view.
  await button(page, '60 يومًا').click()
  await expect(rows).toHaveCount(1)

  await page.goto('/product/product')
  await button(page, 'الحركات').click()
  const losses = page.getByRole('button', { name: /إتلاف/ })
  // One discarded alone and two together. Those taken back have left no row.
  await expect(losses).toHaveCount(3)
  await losses.first().click()
  await button(page, 'حذف').click()
  await button(page.getByRole('alertdialog'), 'نعم، احذف').click()
  await expect(losses).toHaveCount(2)
})
