import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { button, field, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

async function expectQuestion(page: Page): Promise<void> {
  await button(page, 'رجوع').click()
  await button(page, 'أكمل الكتابة').click()
}

test('a return, a final invoice and a cheque ask before they drop what was typed', async ({ page }) => {
  await signUpAndSetUp(page)
  await seed(page, { customers: [aCustomer()], invoices: [anInvoice()] })
  await page.goto('/return?customerId=customer-1')
  await button(page, 'زد').click()
  await expectQuestion(page)
  await button(page, 'حفظ الراجع').click()
  await page.waitForURL('**/invoice/*')

  await page.goto('/closing/new/customer-1')
  await page.getByRole('textbox').fill('حساب مايو')
  await expectQuestion(page)
  await button(page, 'أصدر الفاتورة النهائية').click()
  await expect(page).toHaveURL(/closing\/(?!new)/)

  await page.goto('/cheques')
  await button(page, 'تسجيل صك').first().click()
  await field(page, 'رقم الصك').fill('123')
  await expectQuestion(page)
  await button(page, 'إغلاق').click()
  await button(page, 'أكمل الكتابة').click()
  await expect(field(page, 'رقم الصك')).toHaveValue('123')
  await button(page, 'إلغاء').click()
  await button(page, 'اخرج').click()
  await expect(field(page, 'رقم الصك')).toBeHidden()
})
