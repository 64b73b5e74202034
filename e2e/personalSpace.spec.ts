/*
 * Checks that personal money adds up across two currencies and stays out of the shop's books. One
 * page runs through all steps in order: accounts are opened, income and expenses are noted without
 * a line, the totals are compared on several screens, and then the user switches back to the
 * business. The expected figures are running results of the earlier notes, so changing one amount
 * means recalculating the later steps.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, openTab, reload, setLine, signUpAndSetUp } from './support/app'
import { choose, note, openWallet } from './support/wallet'

/** As the app writes it, isolated from the words around it. */
const figure = (amount: number) => `\u2066${amount.toLocaleString('en-US')}\u2069`

/**
 * The match is exact, isolating characters included, so 480 is not found inside a longer number. A
 * figure may stand in several places or in a hidden one; one visible occurrence is enough.
 */
async function expectFigures(page: Page, ...amounts: number[]): Promise<void> {
  for (const amount of amounts)
    await expect(
      page.getByText(figure(amount), { exact: true }).filter({ visible: true }).first(),
    ).toBeVisible()
}

test('the owner keeps his own money apart from his shop, without a line', async ({ page }) => {
  await signUpAndSetUp(page)

  await test.step('he opens his space from the business switcher, and finds his cash there', async () => {
    await openWallet(page)
    await expect(button(page, 'نقدًا، 0 د.ل')).toBeVisible()
    await expectAccessible(page)
    // Cut only once the wallet is open; the accounts and records that follow are all made without
    // a line.
    await setLine(page, { state: 'unreachable' })
  })

  await test.step('he adds the dollars that lie with his cousin', async () => {
    await button(page, 'حساب جديد').click()
    await field(page, 'اسم الحساب').fill('دولار عند ابن عمي')
    await choose(page, 'العملة', 'دولار')
    await field(page, 'الرصيد الافتتاحي').fill('500')
    await expectAccessible(page)
    await button(page, 'أضف الحساب').click()
    // No rate is known for the dollars yet. The expense noted below with a rate of 7 is what later
    // gives them a value in dinars.
    await expect(page.getByText('بلا سعر صرف: دولار')).toBeVisible()
    await button(page, 'رجوع').click()
  })

  await test.step('he notes a month, and the app is closed in the middle of it', async () => {
    await note(page, { kind: 'دخل', amount: 2800, category: 'مرتب' })
    await note(page, { kind: 'مصروف', amount: 3.5, category: 'خروج وترفيه' })
    // Splits the notes in two, so that the totals below prove that those from before the reload
    // were kept.
    await reload(page)
    await note(page, { kind: 'مصروف', amount: 120, category: 'أكل وتموين' })
    const subscription = { amount: 20, category: 'اشتراكات رقمية', account: 'دولار', rate: 7 } as const
    await note(page, { kind: 'مصروف', ...subscription })
  })

  await test.step('the home, the account and the list of records say the same', async () => {
    // 2,800 came in; 3.5, 120 and 20 dollars at 7 dinars went out.
    await expectFigures(page, 2_536.5, 2_800, 263.5)
    // Cash alone: 2,800 less 3.5 and 120. The 20 dollars left the other account, which goes from
    // 500 to 480.
    await expect(button(page, 'نقدًا، 2,676.5 د.ل')).toBeVisible()
    await button(page, 'دولار عند ابن عمي، 480 $').click()
    await expectFigures(page, 480)
    // 480 dollars at 7 make 3,360.
    await expect(page.getByText('يعادل 3,360 د.ل بسعر 7')).toBeVisible()
    await expectAccessible(page)

    await button(page, 'رجوع').click()
    await openTab(page, 'الحركات')
    await expectFigures(page, 2_536.5, 2_800, 263.5)
    await expectAccessible(page)
    await page.getByRole('tab', { name: 'الحسابات' }).click()
    // The last figure is everything he owns in dinars: 2,676.5 in cash and 3,360 for the dollars.
    await expectFigures(page, 2_676.5, 480, 6_036.5)
    await expectAccessible(page)
  })

  await test.step('his shop knows nothing of it', async () => {
    // The line is restored before he switches to the shop, whose list of records must still be
    // empty.
    await setLine(page, { state: 'reachable' })
    await openTab(page, 'الرئيسية')
    await page.getByRole('button', { name: /النشاط والحساب$/ }).click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^محل النور/ })
      .click()
    await expect(page.getByText('مبيعات اليوم')).toBeVisible()
    await openTab(page, 'الحركات')
    await expect(page.getByText('لا توجد حركة بعد')).toBeVisible()
  })
})
