/*
 * Checks the home of a new shop, how its tabs and shortcuts behave on a slow and on a narrow
 * phone, and what the account tab leads to. Each test signs up for itself and shares nothing with
 * the others.
 */
import { expect, type Locator, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, OWNER, openTab, signUpAndSetUp } from './support/app'

test('a new shop has a whole home, whose picture opens the switcher', async ({ page }) => {
  await signUpAndSetUp(page)
  await expect(button(page, 'مبيعات اليوم')).toBeVisible()
  await expect(button(page, 'اكتب أول فاتورة')).toBeVisible()
  await expectAccessible(page)

  await button(page, `${OWNER.businessName}. النشاط والحساب`).click()
  await expect(page.getByRole('heading', { name: 'الحساب والنشاط' })).toBeVisible()
  await expectAccessible(page)
  // The switcher is closed first, so that the next tap reaches the home behind it.
  await page.keyboard.press('Escape')

  await button(page, 'مبيعات اليوم').click()
  await expect(page.getByRole('tab', { name: 'الحركات' })).toHaveAttribute('aria-selected', 'true')
})

test('on a slow phone a touched tab lights up before its page is there, and on a small one no shortcut is cut', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const tab = page.getByRole('tab', { name: 'الحركات' })
  const groundOf = (control: Locator) =>
    control.evaluate((element) => getComputedStyle(element).backgroundColor)
  await tab.hover()
  // The button is held down and not released, so no click has happened yet and the page cannot
  // have changed. The colours are read once, without retrying: the touched tab must already look
  // like the selected one.
  await page.mouse.down()
  expect(await groundOf(tab)).toBe(await groundOf(page.getByRole('tab', { name: 'الرئيسية' })))
  await page.mouse.up()
  await openTab(page, 'الرئيسية')

  await page.setViewportSize({ width: 277, height: 650 })
  const label = button(page, 'نقطة البيع').getByText('نقطة البيع')
  // Text is cut when its content is larger than the box that shows it, in width or in height.
  const isCut = () =>
    label.evaluate(
      ({ scrollWidth, clientWidth, scrollHeight, clientHeight }) =>
        scrollWidth > clientWidth || scrollHeight > clientHeight,
    )
  // The layout may need a moment after the window shrinks, hence the polling.
  await expect.poll(isCut).toBe(false)
})

test('the account tab keeps the dark theme, leads to the activity log, and signs out', async ({ page }) => {
  await signUpAndSetUp(page)
  await openTab(page, 'حسابي')
  await button(page, 'داكن').click()
  // The theme has to outlive a reload, not just the tap.
  await page.reload()
  await expect(button(page, 'داكن')).toHaveAttribute('aria-pressed', 'true')
  await expectAccessible(page)

  await page.getByRole('button', { name: /^سجل النشاط/ }).click()
  await button(page, 'الموثّق').click()
  await expect(page.getByText('لا يمكن لأحد تعديل هذا السجل')).toBeVisible()
  await expectAccessible(page)
  // The button for signing out is on the account tab, behind the log.
  await button(page, 'رجوع').click()

  await button(page, 'تسجيل الخروج').click()
  // Signing out asks once more before it is done.
  await button(page, 'خروج').click()
  await expect(page).toHaveURL('/signin')
})
