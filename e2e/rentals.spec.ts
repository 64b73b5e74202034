/** A flat is let for a year, renewed early at a higher rent, and given back with its deposit two years after the signature. */
import { expect, type Page, test } from '@playwright/test'

import { aProperty, aRentalUnit } from '@/core/trade/testing/fixtures'
import { addMonths, type IsoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, reload, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

test.describe.configure({ timeout: 180_000 })

/**
 * Noon at two hours ahead of UTC is 10:00 UTC, which is the same calendar day in nearly every time
 * zone the browser may run in.
 */
const noonOf = (day: IsoDay) => new Date(`${day}T12:00:00+02:00`)

/** The app is opened again on a later day. */
async function comeBackOn(page: Page, day: IsoDay): Promise<void> {
  // Setting the clock fires no timers, so an open page would not notice the new day. The reload
  // makes the app start on it and write the bills that have fallen due.
  await page.clock.setSystemTime(noonOf(day))
  await reload(page)
}

/** The heading of the panel of bills carries their number. */
const billCount = (page: Page, count: number) =>
  expect(page.getByRole('main')).toContainText(new RegExp(`فواتير الإيجار\\W${count}\\W`))

/** In the sheet of that name, whose button has it too. */
async function saveSheet(page: Page, name: string): Promise<void> {
  // The sheet is found by its exact name and the button inside it, because a button elsewhere may
  // have the same words.
  const sheet = page.getByRole('dialog', { name, exact: true })
  await button(sheet, name).click()
  await expect(sheet).toBeHidden()
}

async function chooseFromMenu(page: Page, choice: string): Promise<void> {
  await button(page, 'المزيد').click()
  await button(page, choice).click()
}

test('rent is billed for every month of two years, each at the rent that was agreed for it', async ({
  page,
}) => {
  // The clock is installed before the first page is opened, so that the account and all its
  // records begin on this day.
  await page.clock.install({ time: noonOf('2026-01-05') })
  await signUpAndSetUp(page, { businessType: 'تأجير عقارات' })
  await seed(page, {
    properties: [aProperty()],
    units: [aRentalUnit({ rent: 1_000_000 }), aRentalUnit({ id: 'unit-2', name: 'شقة 2' })],
  })

  await test.step('the lease is signed, and the deposit received', async () => {
    await page.goto('/lease/new')
    await page.getByRole('button', { name: /^الوحدة/ }).click()
    await page.getByRole('button', { name: /^شقة 1، عمارة النصر/ }).click()
    await field(page, 'ابحث بالاسم أو رقم الهاتف').fill('عبد السلام')
    await page.getByRole('button', { name: /^عبد السلام/ }).click()
    // The rent of 1,000 comes from the chosen flat and is not typed.
    await expect(field(page, 'الإيجار الشهري')).toHaveValue('1000')
    await field(page, 'مبلغ التأمين').fill('2000')
    await page.getByRole('switch', { name: 'استلمت التأمين الآن' }).click()
    await expectAccessible(page)
    await button(page, 'احفظ العقد').click()
    // The address of the form itself has the same shape, so 'new' is ruled out; otherwise the wait
    // would end before anything was saved.
    await page.waitForURL(/\/lease\/(?!new)/)
    await billCount(page, 1)
    await expectAccessible(page)
  })

  await test.step('it is renewed six weeks before its end', async () => {
    await comeBackOn(page, '2026-11-20')
    // From 5 January to 5 November makes 11 bills. The twelfth, in December, is still to come when
    // the lease is renewed.
    await billCount(page, 11)
    await chooseFromMenu(page, 'تجديد العقد')
    await field(page, 'الإيجار الشهري الجديد').fill('1200')
    await saveSheet(page, 'تجديد العقد')
  })

  await test.step('two years later the deposit is returned, and the lease ended', async () => {
    await comeBackOn(page, '2028-01-10')
    // The renewed lease ran until 4 January 2028, so no bill may be added for 5 January, although
    // the app is opened on the 10th.
    await billCount(page, 24)
    await button(page, 'إرجاع التأمين').click()
    await expect(field(page, 'المبلغ')).toHaveValue('2000')
    await saveSheet(page, 'إرجاع التأمين')
    await expect(button(page, 'إرجاع التأمين')).toBeHidden()
    await chooseFromMenu(page, 'إنهاء العقد')
    await saveSheet(page, 'إنهاء العقد')
    await expect(page.getByText('منتهٍ', { exact: true })).toBeVisible()
  })

  const { invoices = [], transfers = [], leases = [] } = await storedBooks(page)
  // In millions the rents read as 1 and 1.2, that is 1,000 and 1,200 dinars. The bill of December
  // 2026 must keep the old rent although the renewal was entered in November: the new one starts
  // with the thirteenth month. ISO dates sort correctly as plain text.
  const bills = invoices.map(({ date, total }) => ({ date, rent: total / 1_000_000 }))
  expect(bills.sort((a, b) => (a.date < b.date ? -1 : 1))).toEqual(
    Array.from({ length: 24 }, (_, month) => ({
      date: addMonths('2026-01-05', month),
      rent: month < 12 ? 1 : 1.2,
    })),
  )
  // The deposit enters the cash from its own account and goes back the same way. Both sides are
  // sorted, so the order in the books does not matter.
  expect(transfers.map(({ from, to, amount }) => [from, to, amount / 1_000]).sort()).toEqual([
    ['cash', 'money:lease-deposit', 2_000],
    ['money:lease-deposit', 'cash', 2_000],
  ])
  // The lease ends on its last agreed day, not on the day the owner ended it.
  expect(leases).toMatchObject([{ endedOn: '2028-01-04' }])
})
