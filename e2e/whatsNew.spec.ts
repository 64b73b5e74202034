import { expect, type Page, test } from '@playwright/test'

import { anInvoice } from '@/core/sales/testing/fixtures'
import { whatsNewSeenKey } from '@/core/settings/whatsNew'
import { expectAccessible } from './support/accessibility'
import { button, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

test.use({ viewport: { width: 360, height: 740 } })

const sheet = (page: Page) => page.getByRole('dialog', { name: 'ما الجديد في سابرل' })

/** The home has its books, and what comes up by itself has had its time. */
async function openHome(page: Page): Promise<void> {
  await page.goto('/home')
  await expect(page.getByText('مبيعات اليوم')).toBeVisible()
  await page.waitForTimeout(2_000)
}

test("a release's notes are shown once to an existing user, and not to a newcomer", async ({ page }) => {
  await signUpAndSetUp(page)
  await seed(page, { invoices: [anInvoice()] })
  await openHome(page)
  await expect(sheet(page)).toBeHidden()

  // As on a device that was last used before the release.
  await page.evaluate((key) => localStorage.removeItem(key), whatsNewSeenKey())
  await page.reload()
  await expect(sheet(page)).toBeVisible()
  await expectAccessible(page)
  await button(sheet(page), 'حسنًا').click()
  await expect(sheet(page)).toBeHidden()

  await openHome(page)
  await expect(sheet(page)).toBeHidden()
})
