/** What a phone does and a browser does not. A recorder on the page takes the notices, and the page is given a build number. */
import { expect, type Page, test } from '@playwright/test'

import { anInvoice } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, signUpAndSetUp } from './support/app'
import { collect } from './support/sales'
import { offerAppVersion, seed } from './support/seed'

/**
 * The invoice falls due on this day, and it is also part of the id of the first reminder.
 */
const tomorrow = addDays(isoDay(), 1)

/** The texts of the reminders that wait, by their ids. */
const waiting = (page: Page) =>
  page.evaluate(() =>
    Object.fromEntries(
      Object.values(noticeRecorder?.notices ?? {})
        .filter(({ at }) => at > Date.now())
        .map(({ id, body }) => [id, body]),
    ),
  )

test('a debt is reminded of for thirty days, as it stands, until it is paid', async ({ page }) => {
  // This runs before the app's own scripts on each page load, so the recorder starts empty every
  // time while the permission survives in localStorage. Without that, the app would seem never to
  // have been allowed to notify.
  await page.addInitScript(() => {
    const granted = localStorage.getItem('notify.asked') === 'yes'
    globalThis.noticeRecorder = {
      permission: { granted, canAskAgain: true },
      grantsWhenAsked: true,
      notices: {},
    }
  })
  await signUpAndSetUp(page)
  await seed(page, { invoices: [anInvoice({ total: 80_000, dueDate: tomorrow })] })

  await page.goto('/home')
  const prompt = page.getByRole('dialog', { name: 'تذكيرات التحصيل' })
  await expect(prompt.getByText('80 د.ل من سالم.')).toBeVisible()
  await expectAccessible(page)
  await button(prompt, 'تفعيل الإشعارات').click()
  await expect(prompt).toBeHidden()
  // One notice is planned for each of thirty days. They are written some time after the prompt has
  // closed, hence the polling.
  await expect.poll(async () => Object.keys(await waiting(page)).length).toBe(30)
  expect((await waiting(page))[`due-${tomorrow}`]).toBe('80 د.ل من سالم.')

  // Tapping a notice hands its route to the app, which must open that invoice.
  await page.evaluate(() => noticeRecorder?.tap?.({ route: '/invoice?id=invoice-1' }))
  await expect(page).toHaveURL('/invoice/invoice-1')
  await collect(page, 30)
  // 30 of the 80 are collected, so the waiting texts have to be rewritten to 50. Collecting the
  // rest must withdraw every one of them.
  await expect.poll(async () => (await waiting(page))[`due-${tomorrow}`]).toBe('50 د.ل من سالم.')
  await collect(page)
  await expect.poll(() => waiting(page)).toEqual({})

  await page.goto('/settings/reminders')
  await expect(page.getByRole('switch', { name: 'التذكيرات على هذا الجهاز' })).toBeChecked()
  await page.goto('/home')
  // The home page has to be drawn first: a prompt that has not had time to appear would pass as
  // hidden.
  await expect(button(page, 'مبيعات اليوم')).toBeVisible()
  await expect(prompt).toBeHidden()
})

test('a newer version may wait, but one that no longer runs lets nobody past', async ({ page }) => {
  await page.addInitScript(() => {
    globalThis.appBuild = 118
  })
  await signUpAndSetUp(page)
  // The page runs build 118. With 120 as the latest and no minimum, the update is an offer that
  // can be put off.
  const newest = { url: 'https://example.com/app', latest: 120, latestName: '2.4', notes: 'طباعة أسرع.' }
  await offerAppVersion(page, newest)
  await page.goto('/home')
  // The card that was on show before the service answered stays, and the next one is a tap away.
  await expect(async () => {
    // Each try either finds the card or moves one card on. The short timeouts let a failed try end
    // soon, so that toPass can start another.
    const isShown = await page.getByText('تحديث جديد متاح').isVisible()
    if (!isShown) await page.getByRole('button', { name: /^التالي، / }).click({ timeout: 1_000 })
    await expect(page.getByText('تحديث جديد متاح')).toBeVisible({ timeout: 1_000 })
  }).toPass()
  await expect(page.getByText('الإصدار 2.4 (120)')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'لاحقًا').click()
  await expect(page.getByText('تحديث جديد متاح')).toBeHidden()

  // The minimum of 119 is above the running build of 118, which turns the offer into a gate.
  await offerAppVersion(page, { ...newest, min: 119 })
  // Without the time of the last check the app asks the service again on the next load and learns
  // of the minimum.
  await page.evaluate(() => localStorage.removeItem('sabrel.appUpdate.checkedAt'))
  await page.goto('/home')
  const gate = page.getByRole('dialog', { name: 'يلزم تحديث التطبيق' })
  await expect(button(gate, 'حدّث الآن')).toBeVisible()
  await expectAccessible(page)
  // Escape must not close the gate. Signing out is still possible, but the sign-in page stays
  // behind the gate as well.
  await page.keyboard.press('Escape')
  await button(gate, 'تسجيل الخروج').click()
  await expect(page).toHaveURL('/signin')
  await expect(gate).toBeVisible()

  // Meanwhile the service has changed its mind.
  await offerAppVersion(page, newest)
  await page.goto('/signin')
  // The gate is judged only after the page behind it has been drawn.
  await expect(button(page, 'المتابعة بالبريد الإلكتروني')).toBeVisible()
  await expect(gate).toBeHidden()
})
