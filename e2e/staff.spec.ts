/** The owner who pays his people, one of whom took an advance. */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { anEmployee, aWorkSchedule } from '@/core/staff/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { headlineOf, reportOf } from '@/features/reports/testing/shop'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, reload, signUpAndSetUp } from './support/app'
import { longPress } from './support/gestures'
import { seed, storedBooks } from './support/seed'

const NAME = 'خالد الورفلي'

test.describe.configure({ timeout: 150_000 })

/**
 * Texts are looked for in the main region, so the same words elsewhere on the page do not count.
 */
const shown = (page: Page) => page.getByRole('main')

/** The words, and then the figure with nothing but a currency between them. */
const says = (words: string, figure: string) => new RegExp(`${words}[^0-9]*${figure}(?![0-9.,])`)

/**
 * Starts from a signed-in owner with no staff yet, and ends on the new employee's own page, where
 * `giveAdvance` and the salary form are at hand.
 */
async function hire(page: Page): Promise<void> {
  await openTab(page, 'حسابي')
  await page.getByText('الموظفون', { exact: true }).click()
  await expect(page.getByText('لا يوجد موظفون بعد')).toBeVisible()
  await page.getByRole('button', { name: 'إضافة موظف' }).first().click()
  // With nothing filled in, the form cannot be sent.
  await expect(button(page, 'إضافة الموظف')).toBeDisabled()
  await field(page, 'الاسم').fill(NAME)
  // Typed in Arabic digits on purpose: ١٠٠٠ has to be understood as 1000, and the month's salaries
  // below then read 1,000.
  await field(page, 'الراتب الشهري (د.ل)').fill('١٠٠٠')
  await button(page, 'تفاصيل إضافية').click()
  await field(page, 'الرقم الوطني').fill('119900123456')
  await expectAccessible(page)
  await button(page, 'إضافة الموظف').click()
  await expect(shown(page)).toContainText(says('رواتب الشهر', '1,000'))
  await expectAccessible(page)
  await button(page, NAME).click()
}

/**
 * Needs the employee's page to be open. The amount is in dinars as typed, and the caller checks
 * what came of it.
 */
async function giveAdvance(page: Page, amount: string): Promise<void> {
  await button(page, 'سلفة').click()
  await field(page, 'قيمة السلفة (د.ل)').fill(amount)
  await button(page, 'تسجيل السلفة').click()
}

test('an employee is hired, gets a raise and an advance, and is paid in parts; the accounts and the report agree', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await hire(page)
  await expect(shown(page)).toContainText(/الرقم الوطني\D*119900123456/)

  await button(page, 'تعديل بيانات الموظف').first().click()
  await field(page, 'الراتب الشهري (د.ل)').fill('1200')
  await button(page, 'حفظ التغييرات').click()
  await expect(shown(page)).toContainText('الراتب 1,200')

  await giveAdvance(page, '300')
  await expect(shown(page)).toContainText(says('سلفة متبقية عليه', '300'))

  // Half of the salary now, and all that he owes taken off it.
  await button(page, 'صرف راتب').click()
  // The form opens with the whole salary and the whole debt filled in: 1200 less 300 leaves 900 to
  // come out of the cash box.
  await expect(field(page, 'الراتب (د.ل)')).toHaveValue('1200')
  await expect(field(page, 'خصم من السلفة (د.ل)')).toHaveValue('300')
  await expect(page.getByText('يخرج من الصندوق 900 د.ل، ويُخصم 300 من سلفته.')).toBeVisible()
  // A salary of 200 cannot bear a deduction of 300, so the form explains itself and its button is
  // shut.
  await field(page, 'الراتب (د.ل)').fill('200')
  await expect(page.getByText('الخصم أكبر من الراتب نفسه.')).toBeVisible()
  await expect(button(page, 'صرف الراتب')).toBeDisabled()
  // Of these 600, 300 settle the advance and 300 are paid in cash, which brings his debt to 0.
  await field(page, 'الراتب (د.ل)').fill('600')
  await expectAccessible(page)
  await button(page, 'صرف الراتب').click()
  await expect(shown(page)).toContainText(says('لا سلفة عليه', '0'))

  // The second half: with no debt left there is nothing to deduct, and all 600 are paid in cash.
  await button(page, 'صرف راتب').click()
  await expect(page.getByText('لا سلفة عليه، فلا خصم.')).toBeVisible()
  await field(page, 'الراتب (د.ل)').fill('600')
  await button(page, 'صرف الراتب').click()
  await expectAccessible(page)

  // An advance that a salary has taken back stays; the salary can go, and come back.
  const row = (name: string) => page.getByRole('group', { name, exact: true })
  const dialog = page.getByRole('alertdialog')
  // Refused, because the first salary has already taken this advance back. Deleting it would leave
  // a deduction with nothing behind it.
  await button(row('سلفة 300'), 'حذف').click()
  await button(dialog, 'نعم، احذف').click()
  await expect(dialog).toContainText('خُصمت هذه السلفة من راتب لاحق.')
  await button(dialog, 'حسنًا').click()
  // The first salary is listed by the cash that was paid, 600 less 300. Without it the advance is
  // owed again, and the undo settles it once more.
  await button(row('راتب 300'), 'حذف').click()
  await button(dialog, 'نعم، احذف').click()
  await expect(shown(page)).toContainText(says('سلفة متبقية عليه', '300'))
  await button(page, 'تراجع').click()
  await expect(shown(page)).toContainText(says('لا سلفة عليه', '0'))
  // A fraction goes through the whole chain: 50.5 is shown on the list and kept as 50_500.
  await giveAdvance(page, '50.5')
  await button(page, 'رجوع').click()
  await expect(button(page, NAME)).toContainText(says('سلفة متبقية', '50.5'))

  const books = await storedBooks(page)
  expect(books.employees).toMatchObject([{ name: NAME, salary: 1_200_000 }])
  // The national number was shown on his page, yet it must not be part of the employee's record in
  // the books.
  expect(books.employees?.[0]).not.toHaveProperty('nationalId')
  const journal = balancesOf(journalOfLedger(books))
  // The two halves of 600 make 1,200 of salaries, with the deduction included. Of the advances 300
  // came back and 50.5 is still out. Cash paid 300, 300, 600 and 50.5, together 1,250.5.
  expect(journal.get(ACCOUNT.salaries)).toBe(1_200_000)
  expect(journal.get(ACCOUNT.staffAdvances)).toBe(50_500)
  expect(journal.get(ACCOUNT.cash)).toBe(-1_250_500)
  // The report is worked out here from the same stored books, so its figures must agree with the
  // journal's before its page is opened.
  const report = reportOf('payroll', { ledger: books, today: isoDay() })
  expect(headlineOf(report.view)).toEqual({
    'الرواتب الشهرية': '1,200',
    'سلف لم تُسترد': '50.5',
    'رواتب مدفوعة في الفترة': '1,200',
    'عدد الموظفين': '1',
  })
  await page.goto('/reports/payroll')
  await page.getByText(NAME).first().click()
  await expect(page).toHaveURL(/\/employee\//)
})

test('his private file is kept, and who left is paid no more until he is back', async ({ page }) => {
  await signUpAndSetUp(page)
  // The file below chooses this schedule by its name, and the attendance module is switched on
  // along with it.
  await seed(page, {
    employees: [anEmployee({ name: NAME })],
    schedules: [aWorkSchedule({ name: 'دوام المساء' })],
    settings: { modules: ['attendance'] },
  })
  await page.goto('/staff')
  // Reaches the advance from the list by a long press, without opening the employee first. The
  // amount is then ready to be typed at once.
  await longPress(button(page, NAME), 'finger')
  await button(page, 'سلفة').click()
  await expect(field(page, 'قيمة السلفة (د.ل)')).toBeFocused()
  await button(page, 'إلغاء').click()

  await button(page, 'أكمل الملف').click()
  // The button's name ends in the value now chosen, so only its beginning is matched.
  await page.getByRole('button', { name: /^العقد: / }).click()
  await page.getByText('غير محدد المدة', { exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.getByRole('button', { name: /^جدول الدوام: / }).click()
  await page.getByText('دوام المساء', { exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  // Mixed on purpose: an Arabic digit, an Arabic comma, double spaces and a number given twice. It
  // is kept as 7 and 12, with the second 7 dropped.
  await field(page, 'رقمه في جهاز البصمة').fill('٧،  12 7')
  await field(page, 'ملاحظات').fill('أمين المخزن')
  await expectAccessible(page)
  await button(page, 'حفظ الملف').click()
  await expect(shown(page)).toContainText(/العقد\s*غير محدد المدة/)
  await expect(shown(page)).toContainText(/رقمه في جهاز البصمة\W*7 · 12\W*جدول الدوام\s*دوام المساء/)
  await expect(shown(page)).toContainText('أمين المخزن')

  // Two forms hold the page, and one answer lets it go.
  await button(page, 'صرف راتب').click()
  await field(page, 'الراتب (د.ل)').fill('900')
  await button(page, 'تعديل ملف الموظف').click()
  await field(page, 'ملاحظات').fill('سائق')
  await button(page, 'رجوع').click()
  const question = page.getByRole('alertdialog')
  // Staying keeps what was typed, in the form and not just on the page: the note still reads
  // 'سائق'.
  await button(question, 'أكمل الكتابة').click()
  await expect(field(page, 'ملاحظات')).toHaveValue('سائق')
  await button(page, 'رجوع').click()
  // Leaving gives up both drafts at once. A second question for the second form would still be
  // standing on the list.
  await button(question, 'اخرج').click()
  await expect(page).toHaveURL('/staff')
  await expect(question).toBeHidden()

  await button(page, NAME).click()
  await button(page, 'تعديل بيانات الموظف').first().click()
  // Whoever has left keeps his page, but no salary can be paid to him until he is marked as back.
  await button(page, 'غادر العمل').click()
  await expect(button(page, 'صرف راتب')).toBeDisabled()
  await expect(shown(page)).toContainText('هذا الموظف غادر العمل.')
  await reload(page)
  // After a reload the note is the one that was saved, so the draft given up above never reached
  // the file.
  await expect(shown(page)).toContainText('أمين المخزن')
  await button(page, 'تعديل بيانات الموظف').first().click()
  await button(page, 'عاد إلى العمل').click()
  await expect(button(page, 'صرف راتب')).toBeEnabled()

  // An id that belongs to no one still gets a page with a way back to the list.
  await page.goto('/employee/nobody')
  await button(page, 'كل الموظفين').click()
  await expect(page).toHaveURL('/staff')
})
