/*
 * Plays one custody of money from both sides, first the office, then the engineer, then the office
 * again, all in a single page whose session is exchanged. The owner's session is read before the
 * engineer signs in and is put back afterwards. The password that addEngineer reads from the
 * screen is what lets him in. Of 2,000 handed over he spends 350.255, and the remaining 1,649.745
 * has to appear alike on his screen, in the office, on the printed statement and in the stored
 * transfers.
 */
import { expect, type Page, test } from '@playwright/test'

import { aProject } from '@/core/projects/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, reload, signUpAndSetUp, takeUpSession } from './support/app'
import { printed } from './support/paper'
import { seed, storedBooks } from './support/seed'

const PHONE = '0912345678'

/**
 * Opens the picker whose name begins with the given words and takes an option that contains the
 * others. Both become patterns, so signs such as brackets would need escaping. The last dialog is
 * used because a picker can open on top of a sheet that is a dialog too.
 */
const choose = async (page: Page, picker: string, option: string) => {
  await page.getByRole('button', { name: new RegExp(`^${picker}`) }).click()
  await page
    .getByRole('dialog')
    .last()
    .getByRole('button', { name: new RegExp(option) })
    .click()
}

/** Gives his password. */
async function addEngineer(page: Page): Promise<string> {
  await page.goto('/team')
  await button(page, 'أضف موظفًا').click()
  await field(page, 'الاسم').fill('خالد')
  await field(page, 'رقم الهاتف').fill(PHONE)
  await choose(page, 'الدور', 'مهندس موقع')
  await button(page, 'أضف الموظف').click()
  // Read before the sheet is closed by the next click, since the password is taken from that
  // sheet.
  const pass = await page.getByRole('group', { name: 'كلمة السر' }).textContent()
  await button(page, 'تم').click()
  // The password stands between two invisible marks that isolate the direction of the text, U+2066
  // and U+2069. They have to be cut off, or the sign-in would be given them as well.
  return pass?.match(/\u2066(.*)\u2069/)?.[1] ?? ''
}

/**
 * The whole local storage as one string, in the form that takeUpSession receives back for the
 * owner.
 */
const sessionOf = (page: Page) => page.evaluate(() => JSON.stringify(localStorage))

test('the money in an engineer’s hand is one figure on his phone, in the office and in the accounts', async ({
  page,
}) => {
  test.slow()
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await seed(page, { projects: [aProject({ id: 'villa', name: 'فيلا الأندلس' })] })
  const password = await addEngineer(page)
  // He is put on the project's team before his first sign-in, as he writes that site's diary
  // later.
  await page.goto('/project/villa')
  await button(page, 'تعديل الفريق').click()
  await page.getByRole('dialog').getByText('خالد').click()
  await page.getByRole('dialog').getByRole('button', { name: /^احفظ/ }).click()

  await test.step('the office opens a custody, and hands over 2,000 for a signed voucher', async () => {
    await openTabbed(page, 'عهدة الموظفين')
    await button(page, 'عهدة جديدة').click()
    await choose(page, 'صاحب العهدة', 'خالد')
    // The role given in addEngineer is proposed as his title.
    await expect(field(page, 'الصفة (اختياري)')).toHaveValue('مهندس موقع')
    await button(page, 'افتح العهدة').click()
    await expect(page).toHaveURL(/\/staff-custody\/[^/]+$/)
    await button(page, 'تغذية العهدة').click()
    await field(page, 'مبلغ التغذية').fill('٢٠٠٠')
    await button(page, 'تغذية وطباعة سند الصرف').click()
    // The same click that feeds the custody prints the voucher, of which the first page is read.
    const [voucher] = await printed(page)
    const texts = voucher?.texts.map(({ text }) => text).join(' ')
    expect(texts).toContain('2,000')
    await expectAccessible(page)
  })

  // Has to come before the session is exchanged, for afterwards the storage is no longer the
  // owner's.
  const owner = await sessionOf(page)
  await test.step('he spends 350.255 of it and writes the diary of the day', async () => {
    await takeUpSession(page)
    await page.goto('/welcome')
    await button(page, 'لديك حساب؟ سجّل الدخول').click()
    await button(page, 'دخول الموظفين').click()
    await field(page, 'رقم الهاتف').fill(PHONE)
    await page.getByLabel('كلمة السر', { exact: true }).fill(password)
    await button(page, 'دخول').click()
    await expect(page).toHaveURL('/home')
    await page.goto('/sites?spend=1')
    await field(page, 'المبلغ').fill('350.255')
    await field(page, 'البيان').fill('إسمنت')
    await button(page, 'سجّل الصرف').click()
    await button(page, 'تم').click()
    // 2,000 less 350.255. The thousandths must survive without rounding.
    await expect(page.getByText('في عهدتك 1,649.745')).toBeVisible()

    await page.goto('/site-diary/villa')
    await button(page, 'اكتب يومية اليوم').click()
    await button(page, 'أضف مادة').click()
    await field(page, 'المادة').fill('رمل')
    // Arabic digits with the Arabic decimal sign, shown below as 2.5.
    await field(page, 'الكمية').fill('٢٫٥')
    await choose(page, 'الطقس', 'غبار')
    await button(page, 'احفظ اليومية').click()
    await expect(page.getByText('رمل 2.5')).toBeVisible()
    // The expense entered on the other screen turns up in the day's diary by itself.
    await expect(page.getByText('مصروف واحد · 350.255')).toBeVisible()
    // The office's page of custodies stays closed to him, even by its address.
    await page.goto('/staff-custody')
    await expect(page.getByText('هذه الشاشة ليست ضمن صلاحياتك')).toBeVisible()
    await reload(page)
  })

  await test.step('he gives the rest back, and the custody closes at nothing', async () => {
    await takeUpSession(page, owner)
    await page.goto('/staff-custody')
    await expect(page.getByText('يوميات يوم واحد')).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('button', { name: /في عهدته 1,649.745/ }).click()
    await button(page, 'المزيد').click()
    await button(page, 'إقفال العهدة').click()
    // A custody that still holds money can't be closed, and the alert leads straight to the
    // return.
    await expect(page.getByRole('alert')).toContainText('في العهدة 1,649.745. سجّل إرجاعها')
    await button(page, 'إرجاع').click()
    await expect(field(page, 'المبلغ المُرجَع')).toHaveValue('1649.745')
    await button(page, 'سجّل الإرجاع').click()
    await button(page, 'طباعة الكشف').click()
    const [statement] = await printed(page)
    const figures = statement?.texts.map(({ text }) => text.trim())
    // Handed over, spent and returned: the last two add up to the first.
    expect(figures).toEqual(expect.arrayContaining(['2,000', '350.255', '1,649.745']))
    await button(page, 'المزيد').click()
    await button(page, 'إقفال العهدة').click()
    await button(page, 'أقفل العهدة').click()
    await expect(page.getByText('عهدة خالد (مقفلة)')).toBeVisible()
    await page.goto('/ledger/cash')
    await expect(page.getByText('350.255').first()).toBeVisible()
    const { transfers = [] } = await storedBooks(page)
    // Feeding and returning are stored as transfers, and the spending isn't. Sorting without a
    // comparer goes by text, which suits these two because both have seven digits.
    expect(transfers.map(({ amount }) => amount).sort()).toEqual([1_649_745, 2_000_000])
  })
})

/**
 * Takes the way through the account tab instead of an address, so the menu entry is tested too.
 */
async function openTabbed(page: Page, name: string) {
  await page.goto('/home')
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: new RegExp(`^${name}`) }).click()
}
