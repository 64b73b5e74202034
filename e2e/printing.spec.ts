import { expect, test } from '@playwright/test'

import { button, signUpAndSetUp } from './support/app'
import { expectWithinPaper, printed } from './support/paper'
import { writeSale } from './support/sales'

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

test('a sale goes to paper with the figures of its page', async ({ page }) => {
  await signUpAndSetUp(page)
  const names = Array.from({ length: 3 }, (_, at) => `قطعة ${at + 1}`)
  await writeSale(page, {
    customer: 'خالد <b>المصراتي</b>',
    lines: names.map((name) => ({ name, qty: 2, price: 12.5 })),
    paid: 20,
  })
  await page.getByRole('button', { name: 'طباعة' }).click()
  const pages = await printed(page)
  expect(pages).toHaveLength(1)
  expectWithinPaper(pages)
  const texts = pages[0]?.texts.map(({ text }) => text.trim()) ?? []
  // Three lines of 25, the total twice with its words, what was paid, and what is left.
  expect(texts).toEqual(expect.arrayContaining(['25', '75', '20', '55', '#1']))
})
