/*
 * Holds long lists to mounting about a screenful, and the first screens to working while a shared
 * script is missing. The first two tests fill new books with hundreds or thousands of records,
 * scroll by wheel and count the rows in the page, with fifty as the bound. The last one blocks a
 * script by its address, walks on, then lets it through and creates an account.
 */
import { expect, test } from '@playwright/test'

import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { button, createAccount, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

test('a long list keeps its place and mounts no more rows while another page stands over it', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const invoices = Array.from({ length: 300 }, (_, at) =>
    anInvoice({ id: `sale-${at}`, number: `${at + 1}` }),
  )
  await seed(page, { invoices })
  await page.goto('/documents')
  const rows = page.locator('[role=button][aria-label^="فاتورة "]')
  const firstLabel = await rows.first().getAttribute('aria-label')
  // The wheel turns whatever lies under the mouse, so the mouse is put over the list first.
  await rows.first().hover()
  await page.mouse.wheel(0, 5_000)
  // The first row leaves the page altogether once scrolled far enough, which proves both the
  // scroll and the unmounting.
  await expect(button(page, `${firstLabel}`)).toHaveCount(0)

  const inMiddle = () =>
    page.evaluate(() => {
      // A point may fall in the gap between two rows, so a second one 30 pixels lower is tried. If
      // neither hits a row the result is undefined, and the poll asks again.
      const rowAt = (height: number) => document.elementFromPoint(200, height)?.closest('[role=button]')
      return (rowAt(400) ?? rowAt(430))?.ariaLabel
    })
  await expect.poll(inMiddle).toBeTruthy()
  const opened = await inMiddle()
  await button(page, `${opened}`).click()
  await page.waitForURL('**/invoice/*')
  await button(page, 'رجوع').click()

  // The same row in the same spot means that the list kept its place while the invoice stood over
  // it.
  await expect.poll(inMiddle).toBe(opened)
  expect(await rows.count()).toBeLessThan(50)
})

test('thousands of customers in a picker, and of documents in a final invoice, mount a screenful', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const numbers = Array.from({ length: 2_000 }, (_, at) => `${at}`)
  // All 2,000 documents belong to customer 7, whose final invoice is opened further down.
  await seed(page, {
    customers: numbers.map((id) => aCustomer({ id, name: `زبون ${id}` })),
    invoices: numbers.map((id) => anInvoice({ id, number: id, customerId: '7' })),
  })
  await page.goto('/cheques')
  await button(page, 'تسجيل صك').first().click()
  await button(page, 'الزبون: زبون غير مسجّل').click()
  const customers = page.getByRole('dialog').getByRole('button', { name: /^زبون \d/ })
  await expect(customers.first()).toBeVisible()
  expect(await customers.count()).toBeLessThan(50)
  await page.getByRole('dialog').getByRole('textbox').fill('1999')
  // A click needs exactly one match, so this also proves that the search left a single customer of
  // the 2,000.
  await customers.click()
  await expect(button(page, 'الزبون: زبون 1999')).toBeVisible()

  await page.goto('/closing/new/7')
  const documents = page.getByRole('checkbox')
  // One document is taken out of the 2,000, which is why the end speaks of 1,999.
  await documents.first().click()
  expect(await documents.count()).toBeLessThan(50)
  await documents.first().hover()
  const issue = button(page, 'أصدر ورحّل المتبقي')
  // One turn of the wheel may not reach the end of a list that mounts as it goes, so scroll and
  // look are repeated together, with a short wait each time.
  await expect(async () => {
    await page.mouse.wheel(0, 30_000)
    await expect(issue).toBeInViewport({ timeout: 500 })
  }).toPass()
  await issue.click()
  await expect(page.getByText('1,999')).toBeVisible()
})

test('the way in needs no script but those of the page, and the rest is asked for again after a cut', async ({
  page,
}) => {
  const COMMON = '**/__common-*.js'
  await page.route(COMMON, (route) => route.abort())
  // Listened for before the page is opened, or the failure could pass unnoticed. It is awaited
  // after two screens have been used, so they worked without the script.
  const refused = page.waitForEvent('requestfailed')
  await page.goto('/')
  await button(page, 'ابدأ').click()
  await page.getByRole('radio').first().click()
  await refused

  // The script failed once already, so going on from here depends on its being requested anew.
  await page.unroute(COMMON)
  await createAccount(page)
  await expect(page.getByRole('textbox', { name: /^اسم/ })).toBeVisible()
})
