/*
 * Follows one promotion from its creation to its deletion, with a single shirt that sells for 50
 * dinars. While the cut of 20% runs, the till must show 40 and a new invoice must still offer 50;
 * once it is stopped, the till must show 50 again. The steps depend on their order: the promotion
 * is deleted after it has ended, and the list is then as empty as at the start.
 */
import { expect, test } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { addLine } from './support/sales'
import { seed } from './support/seed'

test('a promotion cuts the price at the till, and nowhere else, until it is stopped', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'ملابس وأحذية' })
  await seed(page, { catalog: [aProduct({ id: 'shirt', name: 'قميص', salePrice: 50_000, stock: 9 })] })
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^التخفيضات/ }).click()
  await expect(page.getByText('لا توجد تخفيضات بعد')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'تخفيض جديد').last().click()
  await field(page, 'اسم التخفيض').fill('تصفية الشتاء')
  // Saving without a percentage must be refused with a message, and the form keeps the name typed
  // before.
  await button(page, 'أضف التخفيض').click()
  await expect(page.getByText('اكتب نسبة التخفيض.')).toBeVisible()
  await field(page, 'نسبة التخفيض %').fill('20')
  // Anything but digits may stand between the figures, such as a currency or a direction mark, but
  // 50 must come before 40.
  await expect(page.getByText(/يشمل .*مثال: قميص [^0-9]*50[^0-9]*←[^0-9]*40/)).toBeVisible()
  await expectAccessible(page)
  await button(page, 'أضف التخفيض').click()
  await expect(page.getByText('سارٍ', { exact: true })).toBeVisible()
  await expectAccessible(page)

  await page.goto('/new')
  await addLine(page, { name: 'قميص' })
  await expect(field(page, 'السعر، قميص')).toHaveValue('50')
  await page.goto('/pos')
  await expect(button(page, 'قميص')).toContainText('40')

  await page.goto('/promotions')
  await button(page, 'أوقف التخفيض').click()
  await expect(page.getByText('انتهى', { exact: true })).toBeVisible()
  await page.goto('/pos')
  await expect(button(page, 'قميص')).toContainText('50')

  await page.goto('/promotions')
  await button(page, 'تصفية الشتاء').click()
  await button(page, 'حذف').click()
  await button(page.getByRole('alertdialog'), 'حذف').click()
  await expect(page.getByText('لا توجد تخفيضات بعد')).toBeVisible()
})
