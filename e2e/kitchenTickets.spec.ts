/** The tickets that a kitchen prints by itself, on the device that its settings name. */
import { expect, test } from '@playwright/test'

import { aProduct } from '@/core/stock/testing/fixtures'
import { button, failOnConsoleErrors, signUpAndSetUp } from './support/app'
import { papersOf, printedAs } from './support/paper'
import { seed, storedBooks } from './support/seed'

// Both tabs belong to the device that is set to print, so either could print the ticket. The test
// counts the papers of both together and does not care which of them did it.
test('prints a ticket once, though the app is open in two tabs of the device', async ({ page }) => {
  test.slow()
  await signUpAndSetUp(page, { businessType: 'مطعم' })
  await seed(page, {
    catalog: [aProduct({ id: 'burger', name: 'برجر', salePrice: 12_000, trackStock: false })],
  })
  await page.goto('/settings/kitchen')
  await page.getByRole('button', { name: /^المطبخ/ }).click()
  await page.getByRole('switch', { name: /^اطبع طلباته على هذا الجهاز/ }).click()
  await button(page, 'احفظ القسم').click()
  await expect(page.getByText('يُطبع على هذا الجهاز')).toBeVisible()

  const other = await page.context().newPage()
  failOnConsoleErrors(other)
  for (const till of [page, other]) await till.goto('/pos')
  await button(page, 'برجر').click()
  await page.getByRole('button', { name: /^الدفع / }).click()
  await button(page.getByRole('dialog'), 'أتمّ البيع').click()
  await expect(page.getByText(/^تم البيع/)).toBeVisible()

  // Looks through both tabs afresh at each call, so that the poll below can repeat it until a
  // paper appears.
  const papers = async () => [...(await papersOf(page).all()), ...(await papersOf(other).all())]
  await expect.poll(papers).toHaveLength(1)
  const [paper] = await papers()
  const [ticket] = await printedAs(page, (await paper?.getAttribute('srcdoc')) ?? '')
  // With 0 digits the width may differ from 80 by less than a half, which allows for rounding in
  // the layout.
  expect(ticket?.width).toBeCloseTo(80, 0)
  expect(ticket?.texts.map(({ text }) => text).join(' ')).toContain('برجر')

  // This leaves the first till, and the other one takes over.
  const wasPrintedThere = await papersOf(other).count()
  const { orders = [] } = await storedBooks(page)
  // One order, marked as printed under a single key.
  expect(orders.map(({ printed = {} }) => Object.keys(printed))).toEqual([['1:main']])
  // That nothing more is printed cannot be waited for as an event, so the other tab gets a second
  // in which a repeated ticket would show.
  await other.waitForTimeout(1_000)
  expect(await papersOf(other).count()).toBe(wasPrintedThere)
})
