/**
 * What the owner sends to a customer on WhatsApp: his statement and a reminder go out, until he asks for no more.
 * The built-in service reaches nobody. It keeps what it would have sent, and refuses what the real one would.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { aSubscription } from '@/core/trade/testing/fixtures'
import { PRETENDED_WHATSAPP } from '@/platform/whatsapp'
import { expectAccessible } from './support/accessibility'
import { button, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

/**
 * Noon at the offset of Tripoli, far from midnight on either side, so no date turns during the
 * test.
 */
const NOON = new Date('2026-03-20T12:00:00+02:00')

const HUDA = aCustomer({ id: 'huda', name: 'هدى الورفلي', phone: '0912345678' })

const openDetails = async (page: Page) => {
  await page.goto('/customer/huda')
  await button(page, 'التفاصيل').click()
}

test('a statement and a reminder go out, and nothing more after she has stopped them', async ({ page }) => {
  test.slow()
  // Must come before the first page load, or the app would start on the real date. The clock runs
  // on from noon.
  await page.clock.install({ time: NOON })
  // Runs before the app's own code on each page load, so the flag is there from the first one.
  await page.addInitScript((key) => localStorage.setItem(key, 'on'), PRETENDED_WHATSAPP)
  await signUpAndSetUp(page, { businessType: 'نادٍ رياضي' })
  await seed(page, {
    customers: [HUDA],
    memberSubs: [aSubscription({ id: 'term', customerId: 'huda', customerName: HUDA.name })],
    invoices: [anInvoice({ id: 'sale', customerId: 'huda', customerName: HUDA.name, total: 80_000 })],
  })

  // The steps share one page and its stored books, and their order matters: the third looks for
  // what the first two sent.
  await test.step('the statement, from its own page', async () => {
    await page.goto('/statement/huda')
    await button(page, 'واتساب').click()
    await expect(page.getByText('تُرسل الآن إلى الزبون على واتساب')).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('the reminder, from her subscription', async () => {
    await page.goto('/customer/huda')
    await button(page, 'إرسال تذكير بالتجديد').click()
    await expect(page.getByText('يُرسل التذكير الآن')).toBeVisible()
    // Playwright clicks only a single match, so this also holds the dialog to one button.
    await page.getByRole('alertdialog').getByRole('button').click()
  })

  await test.step('the owner finds both, and lets the service remind by itself', async () => {
    await page.goto('/settings/whatsapp')
    await expect(page.getByText('هدى الورفلي · كشف حساب · بالزر')).toBeVisible()
    await expect(page.getByText('هدى الورفلي · تذكير بتجديد الاشتراك · بالزر')).toBeVisible()
    await page.getByRole('switch', { name: 'أرسل تلقائيًا' }).click()
    // The switch for this kind of message has to show once sending by itself is on.
    await expect(page.getByRole('switch', { name: 'تذكير بتجديد الاشتراك' })).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('she asks for no more, and the next statement is refused', async () => {
    await openDetails(page)
    await page.getByRole('switch', { name: 'كل رسائل واتساب له' }).click()
    // Waiting for the opposite offer lets the stop take effect before the next address is loaded.
    await expect(button(page, 'أعد تشغيل الرسائل له')).toBeVisible()
    await expectAccessible(page)
    await page.goto('/statement/huda')
    // The button is still offered on the statement; the refusal comes as an answer to pressing it.
    await button(page, 'واتساب').click()
    await expect(page.getByText('لم تُرسل الرسالة: الزبون أوقف الرسائل.')).toBeVisible()
  })
})
