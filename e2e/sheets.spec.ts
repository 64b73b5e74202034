/*
 * Tries the sheets and forms of a small touch screen: dragging one sheet that lies over another,
 * and keeping a focused field in sight above the footer. Both tests compare what is visible after
 * a gesture or key with what was there before, on a freshly set up account.
 */
import { expect, test } from '@playwright/test'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { button, create, field, signUpAndSetUp } from './support/app'
import { swipe } from './support/gestures'
import { fillSale } from './support/sales'
import { seed } from './support/seed'

test.beforeEach(({ page }) => signUpAndSetUp(page))

test('a sheet over another follows the finger, and leaves the lower one as it was', async ({ page }) => {
  await seed(page, { customers: [aCustomer()], invoices: [anInvoice({ total: 80_000 })] })
  await page.goto('/collect')
  await button(page, 'سالم').tap()
  const amount = page.getByRole('textbox', { name: /^المبلغ المستلَم/ })
  await amount.fill('35')
  const method = page.getByRole('button', { name: /^طريقة الاستلام/ })
  const upper = page.getByRole('dialog', { name: 'طريقة الاستلام' })
  const title = upper.getByRole('heading')

  await method.tap()
  // Too short a pull: the sheet has to spring back until its choices are wholly in view. The
  // longer pull of 220 closes it.
  await swipe(title, 'finger', { y: 30 })
  await expect(upper.getByText('صك', { exact: true })).toBeInViewport({ ratio: 1 })
  await swipe(title, 'finger', { y: 220 })
  await expect(upper).toBeHidden()

  await method.tap()
  await expect(title).toBeVisible()
  // Escape takes away the upper sheet alone; the amount of 35 typed in the lower one must survive
  // both ways of closing.
  await page.keyboard.press('Escape')
  await expect(upper).toBeHidden()
  await expect(amount).toHaveValue('35')
})

test('a field reached by the "next" key stays clear of the footer, also when that grows', async ({
  page,
}) => {
  // A long figure, so that the total leaves little width beside it. Paid in full at first, the
  // invoice has nothing remaining to show.
  const price = 1_234_567_930
  await page.setViewportSize({ width: 390, height: 560 })
  await create(page, 'فاتورة جديدة')
  await fillSale(page, { customer: 'هدى', lines: [{ name: 'مصنع', price }], discount: 0, paid: price })
  const paid = field(page, 'المدفوع الآن')
  const room = () =>
    paid.evaluate((input) => {
      // Climbs to the nearest ancestor that scrolls and measures from its lower edge. If there is
      // none, the result falls to zero or below and the check fails.
      let form = input.parentElement
      while (form && getComputedStyle(form).overflowY !== 'auto') form = form.parentElement
      return (form?.getBoundingClientRect().bottom ?? 0) - input.getBoundingClientRect().bottom
    })

  // Puts the field at the very bottom first, so that the room found afterwards is owed to the move
  // by key.
  await paid.evaluate((input) => input.scrollIntoView({ block: 'end' }))
  await field(page, 'الخصم').press('Enter')
  await expect(paid).toBeFocused()
  await expect.poll(room).toBeGreaterThan(12)

  // What remains to be paid takes a line of its own under so long a total.
  await page.keyboard.press('Backspace')
  await expect(page.getByRole('status', { name: 'إجمالي المستند' })).toContainText('الباقي')
  await expect.poll(room).toBeGreaterThan(12)
})
