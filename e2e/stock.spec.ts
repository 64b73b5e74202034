/** Goods that are cooked, dated and thrown away, from their editor and from the list. */
import { expect, test } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { swipe } from './support/gestures'
import { seed } from './support/seed'

test.describe.configure({ timeout: 120_000 })

// Follows one recipe through three editors: bread takes 0.5 kg of flour, the flour gets a stock of
// 50, and baking 20 loaves uses 20 × 0.5 = 10 of it, which leaves 40.
test('bread is made of a new ingredient, and baked ahead', async ({ page }) => {
  await signUpAndSetUp(page)
  await page.goto('/product')
  await field(page, 'اسم الصنف').fill('خبز')
  await field(page, 'سعر البيع (د.ل)').fill('5')
  await page.getByRole('switch', { name: 'تتبّع الكمية' }).click()
  await button(page, 'إضافة مكوّن').click()
  await page.getByPlaceholder('ابحث باسم الصنف').fill('دقيق')
  // No flour exists yet, so the search offers to create it from within the bread's own form.
  await page.getByRole('button', { name: /^دقيق، صنف جديد/ }).click()
  await expect(field(page, 'كمية دقيق')).toBeFocused()
  // Typed at the keyboard without choosing a field, which works because the new ingredient's
  // quantity has the focus.
  await page.keyboard.type('500')
  await button(page, 'وحدة دقيق: بدون وحدة').click()
  await button(page, 'غرام').click()
  // The 500 grams are repeated in kilograms, the measure in which the flour is used up later.
  await expect(page.getByText('= 0.5 كغ')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'حفظ').click()
  await expect(page).toHaveURL('/products')

  await button(page, 'دقيق').click()
  await button(page, 'المزيد').click()
  await button(page, 'تعديل الصنف والسعر').click()
  await field(page, 'التكلفة (د.ل)').fill('2')
  // Flour made from within a recipe has no quantity to fill in until its stock is tracked.
  await page.getByRole('switch', { name: 'تتبّع الكمية' }).click()
  await field(page, 'الكمية الآن').fill('50')
  await button(page, 'حفظ').click()
  await button(page, 'رجوع').click()

  await button(page, 'خبز').click()
  await button(page, 'المزيد').click()
  await button(page, 'تعديل الصنف والسعر').click()
  await button(page, 'تسجيل إنتاج').click()
  await field(page, 'الكمية المصنوعة').fill('20')
  await button(page, 'سجّل الإنتاج').click()
  await expect(page.getByText('سُجّل إنتاج 20 من «خبز».')).toBeVisible()
  // The open editor follows the production by itself. The save after it must leave both the 20
  // loaves and the flour they used as they are.
  await expect(field(page, 'الكمية الآن')).toHaveValue('20')
  await button(page, 'حفظ').click()
  await button(page, 'رجوع').click()
  await expect(button(page, 'خبز')).toContainText('20')
  await expect(button(page, 'دقيق')).toContainText('40')
})

test('goods get a day in their editor, and are thrown away from the list', async ({ page }) => {
  await signUpAndSetUp(page)
  // Twenty in stock without a date. Once 12 of them get one, 8 are left undated, and these are
  // what remains after the throwing away.
  await seed(page, {
    settings: { modules: ['batches'] },
    catalog: [aProduct({ stock: 20, costAnchor: { qty: 20, cost: 2_000 } })],
  })
  await page.goto('/product/edit/product')
  await button(page, 'أضف تاريخ انتهاء').click()
  await page.getByRole('button', { name: /^تاريخ الانتهاء: اختر/ }).click()
  await button(page, 'اليوم').click()
  await field(page, 'الكمية الموجودة (حبة)').fill('12')
  // This saves the dated quantity alone. The product's own form has a button of its own, 'حفظ',
  // further down.
  await button(page, 'احفظ').click()
  await expect(page.getByText('بدون تاريخ انتهاء: 8 حبة')).toBeVisible()
  await expectAccessible(page)
  // A change of price is saved after the date was added, and the list must still show the date.
  await field(page, 'سعر البيع (د.ل)').fill('4')
  await button(page, 'حفظ').click()
  await page.goto('/products')
  const row = button(page, 'أرز')
  await expect(row).toContainText('ينتهي اليوم')
  await swipe(row, 'finger', { x: 170 })
  await button(page, 'إتلاف كمية').click()
  const sheet = page.getByRole('dialog', { name: 'إتلاف' })
  // The sheet proposes the 12 that end today, not the whole stock of 20.
  await expect(sheet.getByLabel('الكمية المُتلَفة')).toHaveValue('12')
  await button(sheet, 'إتلاف').click()
  await expect(row).toContainText('8')
  await expect(row).not.toContainText('ينتهي اليوم')
  // The undo brings back the goods together with their date.
  await button(page, 'تراجع').click()
  await expect(row).toContainText('ينتهي اليوم')
})
