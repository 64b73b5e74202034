/*
 * Walks one person through a month of personal money: an income, a monthly limit, a recurring bill
 * and a savings goal. The steps share one page and one set of books and build on each other, so
 * their order matters: the rent paid in one step is the spending that the budget shows in another.
 * After sign-up the connection is cut and stays cut, so every figure asserted later comes from
 * what the app does on its own.
 */
import { expect, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, openTab, reload, setLine, signUpAndSetUp } from './support/app'
import { choose, note, openWallet } from './support/wallet'

test('the owner plans his month: a limit, a bill and a goal, without a line', async ({ page }) => {
  await signUpAndSetUp(page)
  await openWallet(page)
  // Sign-up and the opening of the wallet come first; from here on nothing is done with a
  // reachable line, not even the reload further down.
  await setLine(page, { state: 'unreachable' })
  await note(page, { kind: 'دخل', amount: 2800, category: 'مرتب' })

  await test.step('he allows himself 1,000 a month for his home', async () => {
    await button(page, 'الميزانية').click()
    await choose(page, 'على ماذا؟', 'سكن وإيجار')
    await field(page, 'السقف الشهري').fill('1000')
    await expectAccessible(page)
    await button(page, 'احفظ الحد').click()
    await expect(page.getByText('صرفت 0 من 1,000 د.ل')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'رجوع').click()
  })

  await test.step('he enters his rent, and pays what is due today', async () => {
    await button(page, 'الفواتير').click()
    await button(page, 'أضف فاتورة').click()
    await field(page, 'ما الذي تدفعه بانتظام؟').fill('الإيجار')
    // Typed in Arabic-Indic digits on purpose: the budget must later read it as 800.
    await field(page, 'المبلغ المعتاد').fill('٨٠٠')
    await choose(page, 'على ماذا؟', 'سكن وإيجار')
    await expectAccessible(page)
    await button(page, 'أضف الفاتورة').click()
    await expect(page.getByText('تستحق اليوم · كل شهر')).toBeVisible()
    await expectAccessible(page)

    // No amount is typed when paying, so the 800 seen later has to come from the bill's usual
    // amount.
    await button(page, 'ادفع الإيجار').click()
    await button(page, 'احفظ').click()
    // The wait until the next due date depends on the day of the run, so the pattern leaves it
    // open.
    await expect(page.getByText(/^تستحق بعد .* · كل شهر$/)).toBeVisible()
    await button(page, 'رجوع').click()
  })

  // The limit, the bill and its payment must outlive a reload without a line, because the last
  // steps still read them.
  await reload(page)

  await test.step('he begins to save for a car, and puts 500 aside', async () => {
    await button(page, 'الأهداف').click()
    await button(page, 'هدف جديد').click()
    await field(page, 'على ماذا تدّخر؟').fill('سيارة')
    await field(page, 'المبلغ المستهدف').fill('10000')
    await expectAccessible(page)
    await button(page, 'ابدأ الادخار').click()
    await expect(page.getByText('0٪ · بلا موعد')).toBeVisible()

    await button(page, 'ادّخر فيه').click()
    await page.getByRole('textbox', { name: /^المبلغ/ }).fill('500')
    await button(page, 'احفظ').click()
    // 500 of 10,000 is 5%, which leaves 9,500.
    await expect(page.getByText('5٪ · بلا موعد')).toBeVisible()
    await expect(page.getByText('بقي 9,500 د.ل.')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'رجوع').click()
  })

  await test.step('the home, the budget and the records say the same', async () => {
    // 2,800 came in, 800 went to rent and 500 was put aside: 1,500 in cash.
    await expect(button(page, 'نقدًا، 1,500 د.ل')).toBeVisible()
    await expect(button(page, 'حصّالة سيارة، 500 د.ل')).toBeVisible()

    await button(page, 'الميزانية').click()
    await expect(page.getByText('صرفت 800 من 1,000 د.ل')).toBeVisible()
    await expect(page.getByText('بقي 200', { exact: true })).toBeVisible()
    await page.getByRole('button', { name: /^سكن وإيجار/ }).click()
    await button(page, 'حركات هذا التصنيف').click()
    // One payment must leave exactly one record under its category.
    await expect(page.getByRole('button', { name: /^الإيجار/ })).toHaveCount(1)
    await expectAccessible(page)
    await button(page, 'رجوع').click()
    await button(page, 'رجوع').click()

    await openTab(page, 'الحركات')
    await expect(page.getByRole('button', { name: /^الإيجار.*800/ })).toBeVisible()
  })

  await test.step('he allows himself more, and the form comes to him', async () => {
    await openTab(page, 'الرئيسية')
    await button(page, 'الميزانية').click()
    await page.getByRole('button', { name: /^سكن وإيجار/ }).click()
    await button(page, 'تعديل الميزانية').click()
    const limit = field(page, 'السقف الشهري')
    await expect(limit).toBeFocused()
    await expect(limit).toBeInViewport()
    // The field holds the plain number to edit, without the comma that the sentences use.
    await expect(limit).toHaveValue('1000')
    await limit.fill('1200')
    await button(page, 'احفظ الحد').click()
    await expect(page.getByText('صرفت 800 من 1,200 د.ل')).toBeVisible()
  })
})
