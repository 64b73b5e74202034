/*
 * Checks that what was typed into a form and not saved comes back after a reload, a departure or a
 * crash, and stays away once it is given up. The first test works in the page that Playwright
 * supplies. The other two crash one browser and open a second on the same profile folder, where
 * the app has to offer the draft again. The folder carries the state between them, so the first
 * browser must be gone before the second starts.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, expect, type Page, test } from '@playwright/test'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { aLease, aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { button, field, pick, signUpAndSetUp } from './support/app'
import { takePhoto } from './support/photos'
import { seed, storedBooks } from './support/seed'

async function continueWriting(page: Page): Promise<void> {
  await page.getByRole('alertdialog', { name: 'بقي دون حفظ' }).waitFor()
  await button(page, 'أكمل الكتابة').click()
}

test('a project half written is there after a reload, and asked about after the app was closed', async ({
  page,
}) => {
  page.on('dialog', (dialog) => dialog.accept())
  await signUpAndSetUp(page)
  await seed(page, { settings: { modules: ['projects'] }, customers: [aCustomer()] })
  const name = page.getByRole('textbox').first()
  await page.goto('/project/new/customer-1')
  await name.fill('بيت تاجوراء')
  await page.reload()
  await expect(name).toHaveValue('بيت تاجوراء')

  await page.goto('/home')
  await page.goto('/project/new/customer-1')
  await continueWriting(page)
  await expect(name).toHaveValue('بيت تاجوراء')

  // Whoever leaves it behind has given it up.
  await button(page, 'رجوع').click()
  await button(page, 'اخرج').click()
  await page.goto('/project/new/customer-1')
  await expect(name).toHaveValue('')
  await expect(page.getByText('بقي دون حفظ')).toBeHidden()
})

/** Browsers on one device, which outlives them. */
const onDevice = test.extend<{ openBrowser: () => Promise<BrowserContext> }>({
  openBrowser: async ({ launchOptions, contextOptions, baseURL }, use) => {
    const profile = await mkdtemp(join(tmpdir(), 'dying-'))
    // Each call opens the same profile, which Chromium lets one process use at a time, so a test
    // ends one browser before it asks for the next.
    await use(() =>
      chromium.launchPersistentContext(profile, { ...launchOptions, ...contextOptions, baseURL }),
    )
    await rm(profile, { recursive: true })
  },
})

async function kill(browser: BrowserContext, page: Page): Promise<void> {
  // What was typed is on the device within a second.
  await page.waitForTimeout(1_000)
  const debugging = await browser.newCDPSession(page)
  // The crash ends the process before it can answer, so a failed send is expected and swallowed.
  // The wait for the close starts together with it, or the event could pass unheard, and returning
  // after it leaves the profile free to be opened again.
  await Promise.all([browser.waitForEvent('close'), debugging.send('Browser.crash').catch(() => undefined)])
}

async function startAgain(browser: BrowserContext): Promise<Page> {
  const page = await browser.newPage()
  await page.goto('/')
  await page.waitForURL('**/home')
  return page
}

onDevice('what was typed last outlives a browser that dies', async ({ openBrowser }) => {
  // Three times the configured 90 s, for two browser starts and a sign-up.
  test.slow()
  const dying = await openBrowser()
  const page = await dying.newPage()
  await signUpAndSetUp(page)
  await page.goto('/transfer')
  const amount = page.getByRole('textbox').first()
  // Five digits at 300 ms each take 1.5 s, so the draft changes while it may already be being
  // saved. A save that stopped at an earlier digit would fail the check for 12345 below.
  for (const digit of '12345') {
    await amount.press(digit)
    await page.waitForTimeout(300)
  }
  // The next address is loaded as a page of its own, which ends this one as abruptly.
  await page.waitForTimeout(1_000)

  const receipt = await takePhoto(page, 'receipt.jpg', 600, 400)
  await page.goto('/expenses?new=1')
  await button(page, 'إضافة مرفق').click()
  await pick(page, () => button(page, 'الصور').click(), receipt)
  // The crash must not come before the photo has been taken in.
  await expect(button(page, 'فتح receipt.jpg')).toBeVisible()
  await kill(dying, page)

  const next = await openBrowser()
  const again = await startAgain(next)
  await again.goto('/transfer')
  await continueWriting(again)
  await expect(again.getByRole('textbox').first()).toHaveValue('12345')

  await again.goto('/expenses?new=1')
  await continueWriting(again)
  await expect(button(again, 'فتح receipt.jpg')).toBeVisible()
  // Whoever does not want the expense any more has no use for its receipt.
  await again.goto('/home')
  await again.goto('/expenses?new=1')
  await button(again, 'احذفه').click()
  // A look into the books leaves the app, which is still deleting it.
  await again.waitForTimeout(1_000)
  await expect.poll(async () => (await storedBooks(again)).documents).toEqual([])
  await next.close()
})

onDevice(
  'a deposit comes back onto its own lease, and from the bank account chosen for it',
  async ({ openBrowser }) => {
    test.slow()
    const dying = await openBrowser()
    const page = await dying.newPage()
    await signUpAndSetUp(page)
    const bankAccounts = ['الجمهورية', 'الوحدة'].map((name, at) => ({ id: `bank-${at}`, name }))
    await seed(page, {
      settings: { modules: ['rentals'], bankAccounts },
      customers: [aCustomer()],
      properties: [aProperty()],
      units: [aRentalUnit(), aRentalUnit({ id: 'unit-2', name: 'شقة 2' })],
      leases: [aLease(), aLease({ id: 'lease-2', unitId: 'unit-2' })],
    })
    await page.goto('/lease/lease-1')
    await button(page, 'استلام التأمين').click()
    await field(page, 'المبلغ').fill('750')
    await button(page, 'طريقة الاستلام: نقدًا').click()
    await button(page, 'تحويل مصرفي').click()
    await button(page, 'إلى أي حساب: الجمهورية').click()
    // The form starts on the first account, bank-0, so the second is chosen: a draft that lost the
    // choice would not end at bank-1.
    await button(page, 'الوحدة').click()
    await kill(dying, page)

    const next = await openBrowser()
    const again = await startAgain(next)
    // The other lease comes first, while the draft is still waiting: the same form there has to
    // open empty.
    await again.goto('/lease/lease-2')
    await button(again, 'استلام التأمين').click()
    await expect(field(again, 'المبلغ')).toHaveValue('')
    await again.goto('/lease/lease-1')
    await button(again, 'استلام التأمين').click()
    await continueWriting(again)
    await expect(field(again, 'المبلغ')).toHaveValue('750')
    // The page behind has a button of the same name, so the search stays inside the dialog.
    await button(again.getByRole('dialog'), 'استلام التأمين').click()
    await expect(again.getByRole('dialog')).toBeHidden()
    const { transfers } = await storedBooks(again)
    // The 750 typed is stored in thousandths, as 750 × 1000 = 750_000. An array matches only at
    // equal length, so this also proves a single transfer.
    expect(transfers).toMatchObject([{ from: 'money:lease-deposit', to: 'bank:bank-1', amount: 750_000 }])
    await next.close()
  },
)
