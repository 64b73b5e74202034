import { expect, test } from '@playwright/test'

import { button, signUpAndSetUp } from './support/app'
import { expectWithinPaper, printed } from './support/paper'

test('a test page fills the width of the paper that this device prints on', async ({ page }) => {
  await signUpAndSetUp(page)
  await page.goto('/settings/printing')
  await button(page, 'اطبع صفحة تجربة').click()
  const [sheet, ...others] = await printed(page)
  expect(others).toEqual([])
  expect(sheet).toMatchObject({ width: expect.closeTo(210, 0), height: expect.closeTo(297, 0) })

  await page.getByRole('button', { name: /مقاس الورق على هذا الجهاز/ }).click()
  await page.getByText('رول 80 مم').click()
  await expect(page.getByText('على رول 80 مم.')).toBeVisible()
  await button(page, 'اطبع صفحة تجربة').click()
  await expect(page.locator('iframe[srcdoc*="72 مم"]')).toBeAttached()
  const roll = await printed(page)
  expect(roll).toHaveLength(1)
  expect(roll[0]).toMatchObject({ width: expect.closeTo(80, 0), height: expect.closeTo(60, -1.5) })
  expectWithinPaper(roll)
})
