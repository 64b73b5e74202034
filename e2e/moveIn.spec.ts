/** A shop that has kept its books in spreadsheets moves in within an afternoon, and can take every step back. */
import { expect, type Page, test } from '@playwright/test'

import { IMPORTED_PREFIX } from '@/core/records/marks'
import { aCustomer, anInvoice } from '@/core/sales/testing/fixtures'
import { isolate } from '@/core/values/arabicText'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, pick, signUpAndSetUp } from './support/app'
import { oldAccounts } from './support/importFiles'
import { seed } from './support/seed'

test.describe.configure({ timeout: 180_000 })

/**
 * Takes the last main element when the page holds more than one.
 */
const main = (page: Page) => page.getByRole('main').last()

/**
 * Walks through the account tab instead of going to the address, so the button that leads to the
 * move is exercised on each call.
 */
async function openMove(page: Page): Promise<void> {
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الانتقال من نظام قديم/ }).click()
  await expect(page).toHaveURL('/settings/migrate')
}

async function openTrialBalance(page: Page): Promise<void> {
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الحسابات/ }).click()
  await button(page, 'المراجعة').click()
  // Callers read figures right after this returns, so the heading has to show that the trial
  // balance is open.
  await expect(page.getByRole('heading', { name: 'ميزان المراجعة' })).toBeVisible()
}

test('an empty business gets its opening balances, and takes one step back', async ({ page }) => {
  await signUpAndSetUp(page)
  await openMove(page)
  await expectAccessible(page)

  await page.getByRole('button', { name: /^يوم البداية/ }).click()
  await page.getByRole('button', { name: /^يوم بدء الدفاتر/ }).click()
  await button(page, 'اليوم').click()
  // Typed in Arabic-Indic digits, while the amount below is in Western ones. The total can only
  // come out right if both are understood.
  await field(page, 'نقدًا في الخزينة').fill('١٥٠٠')
  await field(page, 'في المصرف').fill('700.5')
  await field(page, 'بضاعة على الرفوف').fill('300')
  // 1,500 + 700.5 + 300 = 2,500.5. \D* allows no digit between the label and the sum, so a figure
  // further on cannot satisfy the match.
  await expect(main(page)).toContainText(/المجموع\D*2,500\.5/)
  await expectAccessible(page)
  // Leaving saves at once what was typed last.
  await page.goBack()
  await expect(page.getByRole('button', { name: /^تم: النقدية والمصارف/ })).toBeVisible()

  // The customers' balances come from a file instead of being typed. Its first row names the
  // columns, and both people owe the shop: 250 + 40 = 290, the figure looked for on the home and
  // in the trial balance.
  await page.getByRole('button', { name: /^أرصدة الزبائن/ }).click()
  const accounts = [
    ['الاسم', 'الرصيد', 'نوع الرصيد'],
    ['سالم الورفلي', '250', 'عليه'],
    ['هدى', '40', 'عليه'],
  ]
  await pick(page, () => button(page, 'اختر الملف').click(), oldAccounts(accounts))
  await page.getByRole('button', { name: /^استورد/ }).click()
  await expect(main(page)).toContainText('اكتمل الاستيراد')

  await page.goto('/home')
  await expect(main(page)).toContainText(/لك عند الزبائن\D*290/)
  await openTrialBalance(page)
  // The four figures are the three typed amounts and the imported customers' total, so both ways
  // of entering balances have to reach the books.
  for (const figure of ['1,500', '700.5', '300', '290']) await expect(main(page)).toContainText(figure)

  await openMove(page)
  await expect(main(page)).toContainText('رصيد افتتاحي لـ زبونين')
  // Takes back the customers' step alone. The cash entered by hand has to outlive it, which the
  // trial balance shows below.
  await button(page, 'تراجع عن «أرصدة الزبائن»').click()
  await button(page, 'نعم، تراجع').click()
  await expect(main(page)).toContainText('تم التراجع')
  await expect(main(page)).toContainText('لا أرصدة افتتاحية للزبائن')
  await expectAccessible(page)
  await openTrialBalance(page)
  // Wait for the cash first: the negative check after it would pass at once on a page that has not
  // yet filled its figures.
  await expect(main(page)).toContainText('1,500')
  await expect(main(page)).not.toContainText('290')
})

test('old sales that were typed in as invoices become totals, and come back', async ({ page }) => {
  await signUpAndSetUp(page)
  // Amounts are in thousandths, so each invoice is 20 dinars and the three make the 60 that the
  // page announces. The notes begin with the import mark followed by the id and a closing bracket,
  // for example for id 2 the prefix, then "2] ".
  const flat = ['1', '2', '3'].map((id) =>
    anInvoice({ id, number: id, date: '2024-03-05', total: 20_000, notes: `${IMPORTED_PREFIX}${id}] ` }),
  )
  await seed(page, { customers: [aCustomer()], invoices: flat })
  await openMove(page)
  // The sales are of 5 March, so the limit shown is the day after, 6 March. The date goes through
  // the app's own isolate helper to keep the expected text in step with what the page writes.
  await expect(main(page)).toContainText(
    `قبل ${isolate('06/03/2024')}: تُصحَّح 3 فواتير فتصير مبيعات مرحّلة بـ 60`,
  )
  await expectAccessible(page)
  await button(page, 'صحّح 3 فواتير').click()
  await button(page, 'صحّح الآن').click()
  await expect(main(page)).toContainText('صُحّحت 3 فواتير.')
  await expect(main(page)).toContainText(`فترة واحدة من ${isolate('05/03/2024')}`)

  await page.getByRole('button', { name: /^تراجع عن تصحيح المبيعات/ }).click()
  await button(page, 'نعم، تراجع').click()
  await expect(main(page)).toContainText('عادت إلى دفاترك 3 فواتير.')
  // The offer to correct three invoices stands there again, so the undo has put the page back to
  // where it began.
  await expect(button(page, 'صحّح 3 فواتير')).toBeVisible()
})
