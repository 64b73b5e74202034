/** The generator's fuel, paid from the drawer while the line is down, and put right in the evening. */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { ACCOUNT, expenseAccount } from '@/core/money/chart'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, reload, signUpAndSetUp, whenAllFetched } from './support/app'
import { seed, storedBooks } from './support/seed'

// Each test in the file may take two and a half minutes.
test.describe.configure({ timeout: 150_000 })

/**
 * Nobody types this name: it is joined from the names of the two lines, and stored as the note of
 * the expense.
 */
const row = (page: Page) => page.getByRole('group', { name: 'نافطة وزيت' })

/** In dinars, on the home. */
async function expectPaidToday(page: Page, amount: string): Promise<void> {
  await page.goto('/home')
  // Only non-digits may stand between the word and the amount, so it must be the first figure
  // after the word. The lookahead refuses a longer figure: 17.5 is not found in 17.55.
  await expect(page.getByRole('main')).toContainText(new RegExp(`مدفوعات[^0-9]*${amount}(?![0-9.])`))
}

test('an expense with lines is written offline, corrected, deleted and taken back, and every page agrees', async ({
  page,
  context,
}) => {
  await signUpAndSetUp(page)
  await button(page, 'مصروف').click()
  await expectAccessible(page)
  await button(page, 'مصروف جديد').first().click()
  // This must come before the line is cut, for what the page still lacks cannot be fetched
  // offline.
  await whenAllFetched(page)
  await context.setOffline(true)
  await button(page, 'فصّله في بنود').click()
  await field(page, 'البند 1').fill('نافطة')
  await field(page, 'كمية البند 1').fill('20')
  await field(page, 'سعر البند 1').fill('0.15')
  // Enter in the last field opens a second line and moves the focus to its name. The focus is
  // checked before typing, since the keyboard writes to whatever holds it.
  await field(page, 'سعر البند 1').press('Enter')
  await expect(field(page, 'البند 2')).toBeFocused()
  await page.keyboard.type('زيت')
  // The second line has an amount alone, without quantity or price: 20 × 0.15 + 12 = 15.
  await field(page, 'مبلغ البند 2').fill('12')
  await expect(page.getByRole('status', { name: 'المجموع' })).toContainText('15')
  // The test never picks a kind. This one is filled in for it, and the journal below books it
  // under x-move.
  await expect(button(page, 'نوع المصروف: نقل ومواصلات')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'تسجيل المصروف').click()
  await expect(row(page)).toContainText('15')
  await expectAccessible(page)

  await context.setOffline(false)
  await reload(page)
  await expect(row(page)).toContainText('15')
  await button(page, 'نافطة وزيت، تعديل').click()
  // The first line still gives 3, so the sum becomes 3 + 14.5 = 17.5.
  await field(page, 'مبلغ البند 2').fill('14.5')
  await button(page, 'حفظ التعديل').click()
  await expect(row(page)).toContainText('17.5')
  await expect(page.getByRole('group', { name: 'مصروفات اليوم' })).toContainText('17.5')
  await expectPaidToday(page, '17.5')

  const { expenses, ...books } = await storedBooks(page)
  // Amounts are stored in thousandths of a dinar: 20 × 150 + 14,500 = 17,500. The list must hold
  // exactly one expense, so a correction that added a second one would fail here.
  expect(expenses).toMatchObject([
    {
      amount: 17_500,
      method: 'cash',
      note: 'نافطة وزيت',
      lines: [{ qty: 20, unitPrice: 150 }, { amount: 14_500 }],
    },
  ])
  // The maps must be equal whole: no other account may appear, and what the expense account gains
  // the cash loses.
  const journal = balancesOf(journalOfLedger({ ...books, expenses }))
  expect(journal).toEqual(
    new Map([
      [expenseAccount('x-move').id, 17_500],
      [ACCOUNT.cash, -17_500],
    ]),
  )

  await page.goto('/expenses')
  await button(row(page), 'حذف المصروف').click()
  await button(page, 'نعم، احذف').click()
  // The row has to be gone before the undo, or the last check could pass on a row that never left.
  await expect(row(page)).toBeHidden()
  await button(page, 'تراجع').click()
  await expect(row(page)).toContainText('17.5')
})

test('what repeats is recorded by itself, by one tap and all at once, and never twice', async ({ page }) => {
  await signUpAndSetUp(page)
  const today = isoDay()
  // Three of its runs are past, whatever the month.
  const rent = anExpenseSchedule({ name: 'إيجار', method: 'cash', startsOn: addDays(today, -70) })
  // Its first run falls today and is automatic from today, so exactly one is due to be recorded
  // without a tap.
  const line = { name: 'إنترنت', every: 'week', startsOn: today, autoSince: today, auto: true } as const
  await seed(page, { expenseSchedules: [rent, anExpenseSchedule({ id: 'line', ...line })] })

  await page.goto('/expenses')
  await expect(page.getByRole('group', { name: /^إنترنت/ })).toContainText('تلقائي')
  // A trial click only checks that the button can be pressed. All three runs of the rent are still
  // waiting afterwards.
  await button(page, 'سجّل الكل (3)').click({ trial: true })
  await expectAccessible(page)
  await page
    .getByRole('button', { name: /^دفعت إيجار/ })
    .first()
    .click()
  // The count in the name has fallen to 2, so this also waits for the single tap to be recorded.
  await button(page, 'سجّل الكل (2)').click()
  await expectAccessible(page)
  await button(page.getByRole('dialog'), 'سجّل').click()
  await expect(page.getByText('سُجّل مصروفين')).toBeVisible()
  await expect(page.getByText('مستحقة', { exact: true })).toBeHidden()
  // Opening the books again is a chance to record the same runs twice. The rent must still stand
  // at 1 + 2 = 3.
  await reload(page)
  await expect(page.getByRole('group', { name: /^إيجار/ })).toHaveCount(3)

  await button(page, 'مصروف جديد').click()
  await field(page, 'المبلغ (د.ل)').fill('25')
  await field(page, 'البيان').fill('اشتراك المولد')
  await page.getByRole('button', { name: /^التكرار/ }).click()
  await page.getByRole('dialog').getByText('كل شهر', { exact: true }).click()
  await button(page, 'تسجيل المصروف').click()
  await expect(page.getByText('سُجّل اشتراك المولد، ويتكرر')).toBeVisible()
  await page.getByRole('link', { name: 'المصروفات الدورية' }).click()
  await button(page, 'اشتراك المولد').click()
  await expect(page.getByRole('button', { name: /مدفوع$/ })).toBeVisible()

  const { expenses = [], expenseSchedules } = await storedBooks(page)
  expect(expenseSchedules).toHaveLength(3)
  // Three of the rent, one of the internet and one of the generator.
  expect(expenses).toHaveLength(5)
  // A schedule and a day together name a run, so a run recorded twice would leave fewer than five
  // keys.
  expect(new Set(expenses.map(({ scheduleId, runOn }) => `${scheduleId} ${runOn}`)).size).toBe(5)
})
