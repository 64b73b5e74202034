import { expect, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'

const PAPER = { light: 'rgb(242, 244, 252)', dark: 'rgb(7, 11, 24)' }

for (const colorScheme of ['light', 'dark'] as const) {
  test(`opens in Arabic, right to left, on ${colorScheme} paper`, async ({ page }) => {
    await page.emulateMedia({ colorScheme })
    await page.goto('/')

    await expect(page.getByRole('heading', { name: 'سابرل' })).toBeVisible()
    await expect(page.locator('html')).toHaveAttribute('lang', 'ar')
    await expect(page.getByRole('main')).toHaveCSS('direction', 'rtl')
    await expect(page.getByRole('main')).toHaveCSS('background-color', PAPER[colorScheme])
    await expectAccessible(page)
  })
}
