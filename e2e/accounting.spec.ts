/** The owner opens the books in the evening: what he earned, the entry behind a figure, and money that he moves. */
import { readFileSync } from 'node:fs'
import { read, utils } from '@e965/xlsx'
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aCategory, anExpense } from '@/core/money/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { writeSale } from './support/sales'
import { seed, storedBooks } from './support/seed'

test.describe.configure({ timeout: 180_000 })

/**
 * Amounts are stored in thousandths, so this is 20. It is dated today to fall within the month
 * that the income statement opens on.
 */
const RENT = anExpense({
  id: 'rent',
  categoryId: 'rent',
  amount: 20_000,
  date: isoDay(),
  note: 'إيجار المحل',
})

/**
 * Leaves the page on the income statement, with a sale of 80.5 and a rent of 20 behind it. Both
 * tests count on these two figures: the profit is 80.5 - 20 = 60.5.
 */
async function openBooks(page: Page): Promise<void> {
  await signUpAndSetUp(page)
  await seed(page, { categories: [aCategory({ id: 'rent', name: 'إيجار' })], expenses: [RENT] })
  await writeSale(page, { lines: [{ name: 'تصليح مضخة', price: 80.5 }] })
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^الحسابات/ }).click()
  await expect(page.getByRole('heading', { name: 'قائمة الدخل' })).toBeVisible()
}

test('from the profit down to the expense behind it, and the statement as a file', async ({ page }) => {
  await openBooks(page)
  // \D* steps over whatever stands between the title and its figure, but not over another number.
  await expect(page.getByRole('main').last()).toContainText(/صافي الربح\D*60\.5/)
  await expectAccessible(page)

  // The wait is set up before the click, or a quick download could be over before anyone listens
  // for it.
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    button(page, 'تصدير قائمة الدخل').click(),
  ])
  expect(download.suggestedFilename()).toMatch(/^قائمة الدخل-\d{4}-\d\d-01_\d{4}-\d\d-\d\d\.csv$/)
  // Split into lines, toContain asks for a whole line equal to this one, not for a piece of a
  // longer line.
  expect(readFileSync(await download.path(), 'utf8').split('\r\n')).toContain('صافي الربح,60.5')

  await page.getByRole('button', { name: /^إيجار/ }).click()
  await expect(page.getByRole('heading', { name: 'إيجار' })).toBeVisible()
  await expectAccessible(page)
  await page.getByRole('button', { name: /^إيجار المحل/ }).click()
  await expect(page).toHaveURL(/\/voucher\/expense\/rent$/)
  // Back twice, from the voucher to the list of the category and from there to the statement,
  // where the tabs are.
  await page.goBack()
  await page.goBack()
  for (const [tab, title] of [
    ['المراجعة', 'ميزان المراجعة'],
    ['المركز', 'المركز المالي'],
    ['النقد', 'حركة النقد'],
    ['اليومية', 'دفتر اليومية'],
  ] as const) {
    await button(page, tab).click()
    await expect(page.getByRole('heading', { name: title })).toBeVisible()
    await expectAccessible(page)
  }

  await page.goto('/reports/income_statement')
  const [workbook] = await Promise.all([page.waitForEvent('download'), button(page, 'Excel').click()])
  const { SheetNames, Sheets, Workbook } = read(readFileSync(await workbook.path()))
  expect(Workbook?.Views?.[0]?.RTL).toBe(true)
  // With header: 1 each row comes as a plain array. All sheets are joined, so the check doesn't
  // depend on which one holds the profit.
  const rows = SheetNames.flatMap((name) => utils.sheet_to_json(Sheets[name] ?? {}, { header: 1 }))
  expect(rows).toContainEqual(['صافي الربح', 60.5])
})

test('money moves to the bank, and a correction by hand is refused until it balances', async ({ page }) => {
  await openBooks(page)
  await page.goto('/ledger')
  // Typed with a final ه where the account is written with ة, so the search has to overlook the
  // difference.
  await field(page, 'ابحث بالاسم أو الرقم').fill('الخزينه')
  await expectAccessible(page)
  await page.getByRole('button', { name: /^الخزينة/ }).click()
  await button(page, 'حوّل من هذا الحساب').click()
  await expectAccessible(page)
  // Arabic digits and decimal sign for 40.5, which the balances at the end must hold as 40,500.
  await page.getByRole('textbox', { name: /^المبلغ/ }).fill('٤٠٫٥')
  await button(page, 'احفظ التحويل').click()
  await expect(page.getByText('تحويل من الخزينة إلى المصرف والبطاقات')).toBeVisible()

  await page.goto('/adjust')
  await field(page, 'السبب').fill('رأس مال جديد')
  // Picks the account of one line. The button is found by the label it has while no account is
  // chosen, so this works once for each line.
  const choose = async (line: number, account: string) => {
    await page.getByRole('button', { name: `حساب السطر ${line}: الحساب` }).click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: new RegExp(`^${account}`) })
      .click()
    // Typed any sooner, it would be lost to the closing sheet.
    await expect(field(page, `مدين، السطر ${line}`)).toBeFocused()
  }
  await choose(1, 'الخزينة')
  await field(page, 'مدين، السطر 1').fill('100')
  await choose(2, 'الأرصدة الافتتاحية')
  // 100 against 90 is refused, and the form stays open with its lines, so correcting this one
  // field is enough.
  await field(page, 'دائن، السطر 2').fill('90')
  await button(page, 'رحّل القيد').click()
  await expect(page.getByText('المدين لا يساوي الدائن. لا يمكن ترحيل قيد غير متوازن.')).toBeVisible()
  await expectAccessible(page)
  await field(page, 'دائن، السطر 2').fill('100')
  await button(page, 'رحّل القيد').click()
  await expect(page.getByRole('button', { name: 'تعديل القيد ق-1' })).toBeVisible()

  // Worked out again from the stored books, not read off the screen. Cash is 80,500 from the sale
  // - 20,000 rent - 40,500 moved + 100,000 by hand = 120,000, and the bank has the 40,500.
  const balances = balancesOf(journalOfLedger(await storedBooks(page)))
  expect([balances.get(ACCOUNT.cash), balances.get(ACCOUNT.bank)]).toEqual([120_000, 40_500])
})
