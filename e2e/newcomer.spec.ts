/*
 * Follows a newcomer from the opening page through the choice of trade, the account and the setup
 * to his home, then covers what lies beside that path: leaving the setup early, moving about by
 * the dock without a line, and straying into the personal space. Each test makes an account of its
 * own and depends on no other. What was entered is checked again on a later page or after a
 * reload, so a value that lived in the form alone would be noticed.
 */
import { expect, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import {
  button,
  create,
  createAccount,
  failOnConsoleErrors,
  field,
  openTab,
  passWallet,
  signUp,
  signUpAndSetUp,
  whenAllFetched,
} from './support/app'

test('a newcomer chooses his trade, signs up, sets his business up and stands on his home', async ({
  page,
}) => {
  failOnConsoleErrors(page)
  const heading = (name: string) => page.getByRole('heading', { name })
  // Goes one step on and waits for the heading of the new step before the accessibility check,
  // which would otherwise look at the step being left.
  const next = async (title: string) => {
    await button(page, 'التالي').click()
    await expect(heading(title)).toBeVisible()
    await expectAccessible(page)
  }

  await page.goto('/')
  await button(page, 'ابدأ').click()
  await expect(heading('ما نوع نشاطك؟')).toBeVisible()
  await expectAccessible(page)
  await page.getByRole('radio', { name: /^مطعم/ }).click()
  await createAccount(page)

  // The setup speaks of a restaurant: the trade has reached the business.
  await page.getByLabel('اسم المطعم').fill('   ')
  // Three spaces do not count as a name, so the setup cannot go on.
  await expect(button(page, 'التالي')).toBeDisabled()
  await page.getByLabel('اسم المطعم').fill('مطعم السرايا')
  await expectAccessible(page)
  await next('كيف تبيع؟')
  await next('على أي ورق تطبع؟')
  await page.getByRole('radio', { name: /^رول 80/ }).click()
  await next('العملة والترقيم')
  // Goes back and forth once: the paper chosen a step earlier must still be checked.
  await button(page, 'رجوع').click()
  await expect(page.getByRole('radio', { name: /^رول 80/ })).toBeChecked()
  await button(page, 'التالي').click()
  // The field turns the Arabic-Indic digits into 250 while they are typed, and the same 250 is
  // looked for in the numbering settings at the end.
  await page.getByLabel('رقم أول فاتورة').fill('٢٥٠')
  await expect(page.getByLabel('رقم أول فاتورة')).toHaveValue('250')
  await page.getByRole('switch', { name: 'صك' }).click()
  await button(page, 'تم').click()

  await page.waitForURL('/wallet-intro?after=setup')
  await expectAccessible(page)
  await passWallet(page)
  await expect(page).toHaveURL('/home')
  await expect(page.getByText('مطعم السرايا')).toBeVisible()
  await expectAccessible(page)

  // It is all on the device: the app starts again on the home, and the setup does not open twice.
  await page.goto('/setup')
  await expect(page).toHaveURL('/home')
  await expect(page.getByText('مطعم السرايا')).toBeVisible()

  // The business goes on from the number of its paper book.
  await page.goto('/settings/numbering')
  await expect(field(page, 'الرقم القادم')).toHaveValue('250')
})

test('"later" ends the setup and saves nothing that was typed', async ({ page }) => {
  await signUp(page)
  await page.getByLabel('اسم المحل').fill('لن يُحفظ')
  // That it has to ask reaches the browser a moment later, and nobody reloads that soon. An alert arrives behind it.
  await page.evaluate(() => alert())
  // Not awaited here, because the question does not come before the reload. Both listeners have to
  // stand first: one keeps the dialog for the check of its type, the other accepts it so that the
  // reload can finish.
  const question = page.waitForEvent('dialog')
  page.once('dialog', (dialog) => dialog.accept())
  await page.reload()
  expect((await question).type()).toBe('beforeunload')
  // Typed again after the reload, so that there is unsaved text at the moment "later" is pressed.
  await page.getByLabel('اسم المحل').fill('لن يُحفظ')
  await button(page, 'لاحقًا').click()
  await passWallet(page)
  await expect(page).toHaveURL('/home')

  await page.reload()
  // Proves that the home has loaded. Without it the check for the missing name could pass on an
  // empty page.
  await expect(page.getByRole('tab', { name: 'الرئيسية' })).toBeVisible()
  await expect(page.getByRole('main')).not.toContainText('لن يُحفظ')
  await expect(page).toHaveURL('/home')
})

test('the dock leads to the tabs and the fan to new work, also after the line has dropped', async ({
  page,
  context,
}) => {
  await signUpAndSetUp(page)
  // Whatever the app still has to fetch must arrive before the line is cut, or the pages opened
  // below could be missing.
  await whenAllFetched(page)
  await context.setOffline(true)
  const dock = page.getByRole('navigation')

  await openTab(page, 'حسابي')
  await expect(page).toHaveURL('/account')
  await expect(page.getByRole('tab', { selected: true })).toHaveText('حسابي')

  await button(dock, 'إضافة').click()
  await expect(button(dock, 'قبض دفعة')).toBeVisible()
  await expectAccessible(page)
  // Escape has to close the fan, which is open when its entry for a payment is visible.
  await page.keyboard.press('Escape')
  await expect(button(dock, 'قبض دفعة')).toBeHidden()

  await create(page, 'عرض سعر')
  await expect(page).toHaveURL('/new?type=quote')
  await expect(page.getByRole('heading', { level: 1 })).toContainText('عرض سعر')
  // Going back from the new quote must bring the dock with its add button back, still without a
  // line.
  await page.goBack()
  await expect(button(dock, 'إضافة')).toBeVisible()
})

test('a business refuses the pages of the personal space, and shows the way home', async ({ page }) => {
  await signUpAndSetUp(page)
  await page.goto('/personal/record')
  await expect(page.getByText('هذه الصفحة لمساحة «محفظتي»')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'الرئيسية').click()
  await expect(page).toHaveURL('/home')
})
