/*
 * Takes one cash drawer from opening to closing, with a sale in between, and then corrects the
 * closed shift. The order matters: the sale has to fall inside the open shift to count towards its
 * cash.
 */
import { expect, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { writeSale } from './support/sales'

test('a shift is opened, takes the cash of a sale, and is closed by a count that does not know the books', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await page.goto('/shift')
  await field(page, 'رصيد البداية').fill('50')
  await expectAccessible(page)
  await button(page, 'فتح الوردية').click()
  await expect(page.getByText('الدرج مفتوح باسمك')).toBeVisible()

  await writeSale(page, { lines: [{ name: 'أرز', price: 12.5 }] })
  await page.goto('/shift')
  await field(page, 'ما عددته').fill('62')
  // An opening 50 and a sale of 12.5 make 62.5. That figure stays hidden until a count is given,
  // so the counter cannot simply copy it.
  await expect(page.getByText('62.5')).toBeHidden()
  await button(page, 'احسب الفرق').click()
  await expect(page.getByText('عجز', { exact: true })).toBeVisible()
  await expect(page.getByText('62.5')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'إقفال الوردية').click()
  await expect(page.getByText('ورديات سابقة')).toBeVisible()
  await expect(button(page, 'فتح الوردية')).toBeEnabled()

  // The closed shift is listed with its shortage of 0.5; correcting the count to 62.5 makes it
  // match.
  await page.getByRole('button', { name: /عجز/ }).click()
  await field(page, 'ما عُدّ عند الإقفال').fill('62.5')
  await expectAccessible(page)
  await button(page, 'صحّح الوردية').click()
  await expect(page.getByText('مطابق', { exact: true })).toBeVisible()
})
