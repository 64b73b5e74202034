/** Whatever page is asked, a customer owes the same. */
import { expect, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { writeSale } from './support/sales'

/**
 * The row's label holds the customer and the number of the sale, which is 1 because it is the
 * first of a new business.
 */
const ROW = 'مكتبة الأمل، فاتورة رقم 1'

test('after a return every page asks for what is left of the sale, and paying that settles it', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  // 2 × 18.75 + 180 = 217.5; the printer has no quantity and counts once. Nothing is paid, so all
  // of it remains.
  const saleId = await writeSale(page, {
    customer: 'مكتبة الأمل',
    lines: [
      { name: 'ورق', price: 18.75, qty: 2 },
      { name: 'طابعة', price: 180 },
    ],
    paid: 0,
  })
  // A locator looks the element up anew at each use, so this one serves after every change of page
  // below.
  const remaining = page.getByRole('group', { name: 'المتبقي', exact: true })
  await expect(remaining).toContainText('217.5')

  await button(page, 'إرجاع أصناف').click()
  await field(page, 'الكمية: ورق').fill('1')
  await button(page, 'حفظ الراجع').click()
  // Waits until saving has led on to a document, so that the next goto does not cut it short.
  await page.waitForURL('**/invoice/*')

  await page.goto(`/invoice/${saleId}`)
  // One of the two reams came back: 217.5 - 18.75 = 198.75, the figure that each page below has to
  // repeat.
  await expect(remaining).toContainText('198.75')
  await expectAccessible(page)
  await button(page, 'تسجيل دفعة').click()
  // The form proposes the whole remainder. Nothing is paid here; the payment is made on the
  // collect page.
  await expect(field(page, 'المبلغ المدفوع')).toHaveValue('198.75')

  await page.goto('/home')
  await expect(page.getByText('198.75').first()).toBeVisible()
  await openTab(page, 'الحركات')
  await expect(button(page, ROW)).toContainText('198.75')

  await page.goto('/collect')
  await page.getByRole('button', { name: /مكتبة الأمل/ }).click()
  await button(page, 'المستحق كاملًا، 198.75').click()
  await button(page, 'تأكيد الدفعة').click()
  await expect(page.getByText('الرصيد الآن: مسدَّد')).toBeVisible()
  await page.goto(`/invoice/${saleId}`)
  await expect(remaining).toContainText('0')
  await expect(button(page, 'تسجيل دفعة')).toBeHidden()
})
