import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, create, field, signUpAndSetUp } from './support/app'
import { fillSale, saveSale } from './support/sales'

const RICE = 'أرز بسمتي'

test.describe.configure({ timeout: 120_000 })

const body = (page: Page) => page.getByRole('main')

async function openProducts(page: Page): Promise<void> {
  await page.goto('/home')
  await button(page, 'الأصناف').click()
  await expect(page).toHaveURL('/products')
}

test('a product is added, sold, recounted and deleted, and the deletion is taken back', async ({ page }) => {
  await signUpAndSetUp(page)
  await openProducts(page)
  await expect(body(page)).toContainText('لا أصناف بعد')
  await button(page, 'إضافة صنف').first().click()
  await field(page, 'اسم الصنف').fill(RICE)
  await page.getByRole('button', { name: /^التصنيف:/ }).click()
  await button(page, 'تصنيف جديد…').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await field(page, 'التصنيف').fill('مواد غذائية')
  await field(page, 'سعر البيع (د.ل)').fill('12.5')
  await field(page, 'التكلفة (د.ل)').fill('10')
  await field(page, 'الكمية الآن').fill('10')
  await field(page, 'نبّهني عند').fill('8')
  await expectAccessible(page)
  await button(page, 'حفظ').click()

  const row = button(page, RICE)
  await expect(row).toContainText('الكمية ⁦10⁩')
  await expectAccessible(page)

  await button(page, 'رجوع').click()
  await create(page, 'فاتورة جديدة')
  await fillSale(page, { lines: [{ name: RICE, qty: 3 }] })
  await saveSale(page)
  await openProducts(page)
  await expect(row).toContainText('قارب على النفاد')
  await row.click()
  await expect(page.getByRole('group', { name: 'المبيعات' })).toContainText('37.5')
  await expect(page.getByRole('group', { name: 'الربح' })).toContainText('7.5')
  await expectAccessible(page)

  await button(page, 'المزيد').click()
  await button(page, 'تعديل الصنف والسعر').click()
  await field(page, 'الكمية الآن').fill('6')
  await button(page, 'حفظ').click()
  await button(page, 'الحركات').click()
  await expect(body(page)).toContainText('تعديل يدوي')

  await button(page, 'المزيد').click()
  await button(page, 'حذف الصنف').click()
  const sheet = page.getByRole('dialog', { name: `حذف «${RICE}»؟` })
  await expect(sheet).toContainText('في المخزون منه 6.')
  await expect(sheet).toContainText('مذكور في مستند واحد')
  await expectAccessible(page)
  await button(sheet, 'نعم، احذفه').click()
  await expect(page).toHaveURL('/products')
  await expect(row).toBeHidden()
  await button(page, 'تراجع').click()
  await expect(row).toContainText('الكمية ⁦6⁩')

  for (const address of ['/product/gone', '/product/edit/gone']) {
    await page.goto(address)
    await expect(body(page)).toContainText('لم يعد هذا الصنف موجودًا')
  }
})
