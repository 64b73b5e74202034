/*
 * Lends money to a friend and follows the debt until it is repaid and deleted, across two
 * currencies. It is one long test whose steps depend on their order: the dollar account made first
 * receives both repayments, and the change of home currency falls between them. The loan stays in
 * dinars throughout, and each step compares what is left with the figures of the step before.
 * Reloads in between show that the state was stored.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, openTab, reload, setLine, signUpAndSetUp } from './support/app'
import { choose, openWallet } from './support/wallet'

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })

/**
 * Matches the start of the label alone, so whatever follows that word in it does not matter.
 */
const amount = (page: Page) => page.getByRole('textbox', { name: /^المبلغ/ })

/** From any page of the space. */
async function openDebts(page: Page): Promise<void> {
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الديون/ }).click()
  await expect(heading(page, 'ما لك وما عليك')).toBeVisible()
}

test('what a friend owes stays right, in whatever he pays it back and whatever the home currency is', async ({
  page,
}) => {
  await signUpAndSetUp(page)

  await test.step('the owner keeps dollars too', async () => {
    await openWallet(page)
    // The line stays in this state for the steps that follow, where the rate of the dollar is
    // typed by hand.
    await setLine(page, { state: 'unreachable' })
    await button(page, 'حساب جديد').click()
    await field(page, 'اسم الحساب').fill('دولار في البيت')
    await choose(page, 'العملة', 'دولار')
    await button(page, 'أضف الحساب').click()
    await button(page, 'رجوع').click()
  })

  await test.step('he lends a friend 1,000 dinars, which he began to write down as spent', async () => {
    await openDebts(page)
    await expectAccessible(page)
    await button(page, 'رجوع').click()
    await openTab(page, 'الرئيسية')
    await button(page, 'مصروف').first().click()
    await amount(page).fill('1000')
    // He began with an expense and now turns it into a loan. The 1000 already typed must survive
    // the change, which is checked before saving.
    await choose(page, 'ماذا حدث؟', 'سلّفت')
    await field(page, 'لمن؟').fill('أحمد')
    await expect(amount(page)).toHaveValue('1000')
    await expectAccessible(page)
    await button(page, 'احفظ').click()
    await expect(heading(page, 'أحمد')).toBeVisible()
    await expect(page.getByText('لم يُسدَّد منها شيء')).toBeVisible()
    await expectAccessible(page)
    await reload(page)
  })

  await test.step('the friend pays 700 of them back with 100 dollars', async () => {
    await button(page, 'سجّل ما ردّه').click()
    await choose(page, 'وصل المال إلى', 'دولار في البيت')
    await amount(page).fill('100')
    // 100 dollars cannot be set against a debt in dinars without a rate, so the page asks for one
    // first.
    await expect(page.getByText('اكتب سعر الصرف.')).toBeVisible()
    await field(page, 'سعر الدولار بالدينار').fill('7')
    // 100 × 7 = 700 dinars are repaid, and 1,000 - 700 = 300 remain. The page says so before
    // anything is recorded.
    await expect(page.getByText('يُسدَّد منها 700 د.ل، ويبقى 300 د.ل')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'سجّل').click()
    await expect(page.getByText('رُدّ 700 د.ل من 1,000 د.ل')).toBeVisible()
    await expect(page.getByText('يُحسب 700 د.ل بسعر 7')).toBeVisible()
  })

  await test.step('he changes his home currency, and 300 dinars are still owed', async () => {
    await button(page, 'رجوع').click()
    await openTab(page, 'حسابي')
    await page.getByRole('button', { name: /^أسعار الصرف/ }).click()
    await expectAccessible(page)
    // Changes the currency of the whole space. The loan must not be converted with it.
    await choose(page, 'العملة الأساسية', 'دولار')
    await button(page, 'غيّرها').click()
    await expect(page.getByText('مقابل الدولار')).toBeVisible()
    await reload(page)
    await button(page, 'رجوع').click()

    await openDebts(page)
    // Still 300, the dinars of the loan, although the home currency is now the dollar.
    await expect(page.getByRole('button', { name: /^أحمد/ })).toContainText('300')
    await page.getByRole('button', { name: /^أحمد/ }).click()
    await expectAccessible(page)
    await page.getByRole('button', { name: /^سلفة أعطيتها/ }).click()
    // The loan's own page names its currency beside the amounts, now that it differs from that of
    // the space.
    await expect(page.getByText('رُدّ 700 د.ل من 1,000 د.ل · السلفة بالدينار')).toBeVisible()
  })

  await test.step('the rest, paid in dollars, settles the loan to the last thousandth', async () => {
    await button(page, 'سجّل ما ردّه').click()
    await choose(page, 'وصل المال إلى', 'دولار في البيت')
    // 300 dinars at 7 are 42.857 dollars, which the field writes with two decimals.
    await button(page, 'الباقي كله: 42.86 $').click()
    // 42.86 × 7 is 300.02, slightly more than is owed. The rounding must neither leave a remainder
    // nor keep the loan open.
    await expect(page.getByText('تُسدَّد كاملة')).toBeVisible()
    await button(page, 'سجّل').click()
    await expect(page.getByText(/^سُدّدت في/)).toBeVisible()
  })

  await test.step('he deletes the loan, and his accounts hold what they held before it', async () => {
    await button(page, 'المزيد').click()
    await button(page, 'حذف السلفة').click()
    await button(page, 'حذف').click()
    await expect(page.getByText('لا حركات مع هذا الشخص')).toBeVisible()
    await button(page, 'الديون').click()
    // The same text can also stand in a hidden part of the page, so the visible one is picked out.
    await expect(page.getByText('لا أحد مدين لك').filter({ visible: true })).toBeVisible()
    await button(page, 'رجوع').click()
    await button(page, 'رجوع').click()
    await openTab(page, 'الرئيسية')
    // The account had received 100 and then 42.86 dollars. Deleting the loan takes both repayments
    // out again, which leaves the 0 it was opened with.
    await expect(button(page, 'دولار في البيت، 0 $')).toBeVisible()
  })
})
