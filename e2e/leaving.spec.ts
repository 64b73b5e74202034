/*
 * Checks the ways back through the app: its own back button, the browser's, and both again after a
 * reload or a step forward. Two rules run through the tests: what lies on top closes first, and
 * what was typed is not dropped before the user has agreed. The usual pattern is to enter
 * something, go back, answer that he wants to keep writing, find the value still there, and then
 * go back again and leave. The browser's history carries over from one step to the next, so the
 * order of visits within a test matters.
 */
import { expect, type Page, test } from '@playwright/test'

import { aMachine, aProject } from '@/core/projects/testing/fixtures'
import { aCustomer, anInvoice, anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aBatch, aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { button, create, field, openTab, pressBack, signUpAndSetUp } from './support/app'
import { addLine } from './support/sales'
import { seed } from './support/seed'

/** As on an iPhone of some years, where nothing tells of a step before it is taken. */
test.beforeEach(({ page }) =>
  page.addInitScript(() => Object.defineProperty(window, 'navigation', { value: undefined })),
)

/**
 * The click on the answer waits for the question to appear, so it fails if none is asked. Choosing
 * to keep writing leaves the page as it was, and the caller can go on to save.
 */
async function expectQuestion(page: Page): Promise<void> {
  await button(page, 'رجوع').click()
  await button(page, 'أكمل الكتابة').click()
}

test('a return, a final invoice and a cheque ask before they drop what was typed', async ({ page }) => {
  await signUpAndSetUp(page)
  await seed(page, { customers: [aCustomer()], invoices: [anInvoice()] })
  await page.goto('/return?customerId=customer-1')
  await button(page, 'زد').click()
  await expectQuestion(page)
  await button(page, 'حفظ الراجع').click()
  // Saving also leaves the page, but must get through without the question, although he was asked
  // a moment before.
  await page.waitForURL('**/invoice/*')

  await page.goto('/closing/new/customer-1')
  await page.getByRole('textbox').fill('حساب مايو')
  await expectQuestion(page)
  await button(page, 'أصدر الفاتورة النهائية').click()
  // The page for a new one has closing/ in its address too, so the pattern rules out new after it.
  // Otherwise the check would pass before anything was issued.
  await expect(page).toHaveURL(/closing\/(?!new)/)

  await page.goto('/cheques')
  await button(page, 'تسجيل صك').first().click()
  await field(page, 'رقم الصك').fill('123')
  await expectQuestion(page)
  // The sheet has several ways out, and each has to ask: the back button above, the close button
  // here, and the cancel button below, where he agrees to leave.
  await button(page, 'إغلاق').click()
  await button(page, 'أكمل الكتابة').click()
  await expect(field(page, 'رقم الصك')).toHaveValue('123')
  await button(page, 'إلغاء').click()
  await button(page, 'اخرج').click()
  await expect(field(page, 'رقم الصك')).toBeHidden()
})

test('back, pressed while a new product is being saved, leaves no question behind', async ({ page }) => {
  await signUpAndSetUp(page)
  await page.goto('/products')
  await button(page, 'إضافة صنف').first().click()
  await field(page, 'اسم الصنف').fill('شاي')
  // Both calls run in one go inside the page, so the step back is taken right after the click. Two
  // separate Playwright calls would give the save time to finish in between.
  await button(page, 'حفظ').evaluate((save: HTMLElement) => {
    save.click()
    history.back()
  })
  await page.waitForURL('**/products')
  // The product must be in the list: going back may not cancel a save that has begun. With the
  // list shown, the check that no question is open also means something.
  await expect(page.getByRole('button', { name: /^شاي/ })).toBeVisible()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
})

test('the back button of the browser closes what lies on top, and asks before that drops what was typed', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await seed(page, { customers: [aCustomer()] })
  await page.goto('/home')
  // Stands for whichever sheet is open at the time, first the picker and later the payment. The
  // question has the role alertdialog, which this does not match, so the sheet can be hidden while
  // the question shows.
  const sheet = page.getByRole('dialog')

  await create(page, 'فاتورة جديدة')
  await addLine(page, { name: 'زيت', price: 9 })
  await page.getByRole('button', { name: /^\S+ آخر$/ }).click()
  await expect(sheet).toBeVisible()
  // The browser insists on a second step when nobody has touched the page in between. Looking for an element counts.
  await pressBack(page)
  // Keeps the two presses apart, so that the first has taken effect before the second comes.
  await page.waitForTimeout(500)
  await pressBack(page)
  await button(page, 'أكمل الكتابة').click()
  // The picker went with the first press, and the question came from the invoice below it. Keeping
  // on writing must not bring the picker back.
  await expect(sheet).toBeHidden()
  await expect(field(page, 'السعر، زيت')).toHaveValue('9')
  await pressBack(page)
  await button(page, 'اخرج').click()

  await openTab(page, 'الزبائن')
  await page.getByRole('button', { name: /^سالم/ }).click()
  await button(page, 'تسجيل دفعة').click()
  await expect(sheet).toBeVisible()
  // Nothing was entered in this sheet, so it closes without a question. The same sheet with 35
  // typed in asks.
  await pressBack(page)
  await expect(sheet).toBeHidden()

  await button(page, 'تسجيل دفعة').click()
  const amount = sheet.getByRole('textbox').first()
  await amount.fill('35')
  await pressBack(page)
  await button(page, 'أكمل الكتابة').click()
  await expect(amount).toHaveValue('35')
  await pressBack(page)
  await button(page, 'اخرج').click()
  await expect(sheet).toBeHidden()

  await button(page, 'تسجيل دفعة').click()
  await amount.fill('20')
  await button(page, 'تأكيد الدفعة').click()
  await button(page, 'تم').click()
  await expect(page).toHaveURL(/\/customer\//)
  await pressBack(page)
  // One press is enough after the payment is saved: the closed sheet may not leave a step in the
  // history that he would have to go back through.
  await expect(page).toHaveURL('/customers')
})

test('chosen goods, a short sheet and a cost among many are not dropped unasked', async ({ page }) => {
  await signUpAndSetUp(page)
  // Sold without a known cost, and the product is seeded with a cost price of 0, so the reports
  // page has a missing cost to ask for.
  const sold = anInvoiceLine({ productId: 'product', name: 'أرز', unitPrice: 3_000, costAtSale: undefined })
  await seed(page, {
    settings: { modules: ['batches'] },
    catalog: [aProduct({ costPrice: 0, stock: 10 })],
    batches: [aBatch({ opening: 2, expiresAt: isoDay() })],
    invoices: [anInvoice({ date: isoDay(), items: [sold] })],
  })
  // Waits until the question has closed, so that the next step does not run into it.
  const stay = async () => {
    await button(page, 'أكمل الكتابة').click()
    await expect(page.getByRole('alertdialog')).toBeHidden()
  }

  await page.goto('/home')
  await create(page, 'فاتورة جديدة')
  await page.getByRole('button', { name: /^\S+ آخر$/ }).click()
  const picker = page.getByRole('dialog', { name: 'اختر الصنف' })
  await picker.getByRole('button', { name: /^أرز/ }).click()
  await pressBack(page)
  await stay()
  // Takes back the one piece chosen above. With nothing chosen the picker has nothing to lose, and
  // the next press closes it unasked.
  await button(picker, 'أنقص أرز').click()
  await pressBack(page)
  await expect(picker).toBeHidden()

  await page.goto('/expiry')
  await button(page.getByRole('group', { name: 'أرز' }), 'إتلاف').click()
  const writeOff = page.getByRole('dialog', { name: 'إتلاف' })
  const note = writeOff.getByLabel('ملاحظة')
  await note.fill('سقطت')
  // Playwright clicks the middle of an element unless told otherwise. This click goes near the top
  // left corner of the close button instead.
  await button(writeOff, 'إغلاق').click({ position: { x: 20, y: 20 } })
  await stay()
  await expect(note).toHaveValue('سقطت')
  // The button that opened the sheet has the same label, so this one is sought inside it.
  await button(writeOff, 'إتلاف').click()
  await expect(writeOff).toBeHidden()
  await expect(page.getByRole('alertdialog')).toBeHidden()

  await page.goto('/reports')
  await button(page, 'أضف التكلفة').click()
  await field(page, 'سعر شراء أرز لكل حبة').fill('2')
  // The same typed cost is guarded on both ways out: first the button of the app, then the back
  // button of the browser.
  await button(page, 'رجوع').click()
  await stay()
  await pressBack(page)
  await button(page, 'اخرج').click()
  await expect(page).toHaveURL('/reports')
})

test('after a step forward, and after a reload, the app still goes back to the page before', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await seed(page, { customers: [aCustomer()] })
  // Puts the support page at the bottom of the history with the home page above it. The last check
  // of this test returns to it.
  await page.goto('/support')
  await page.goto('/home')
  await openTab(page, 'الزبائن')
  const customer = page.getByRole('button', { name: /^سالم/ })
  await customer.click()
  // Waits for the customer's page itself, so that the press below goes back from there and not
  // from a page still on its way.
  await expect(button(page, 'تسجيل دفعة')).toBeVisible()
  await pressBack(page)
  await expect(page).toHaveURL('/customers')
  // He now reaches the customer through the history and not by a tap on the list, and the app's
  // back button must still know that the list lies behind.
  await page.goForward()
  await expect(button(page, 'تسجيل دفعة')).toBeVisible()
  await button(page, 'رجوع').click()
  await expect(page).toHaveURL('/customers')

  await customer.click()
  await expect(button(page, 'تسجيل دفعة')).toBeVisible()
  // A reload clears what the app held in memory, while the browser keeps its history.
  await page.reload()
  await button(page, 'رجوع').click()
  await expect(page).toHaveURL('/customers')
  await expect(customer).toBeVisible()

  // What is opened from there has that page behind it again.
  await pressBack(page)
  await expect(page).toHaveURL('/home')
  await openTab(page, 'الحركات')
  await expect(page).toHaveURL('/invoices')
  await pressBack(page)
  await expect(page).toHaveURL('/home')

  // Nor does a step forward lead to the tab that was open at the reload.
  await openTab(page, 'حسابي')
  await expect(page).toHaveURL('/account')
  await page.reload()
  await openTab(page, 'الحركات')
  await expect(page).toHaveURL('/invoices')
  await pressBack(page)
  await expect(page).toHaveURL('/home')
  await page.goForward()
  // The address alone could be right while another tab is shown, so both are checked.
  await expect(page.getByRole('tab', { name: 'الحركات', selected: true })).toBeVisible()
  await expect(page).toHaveURL('/invoices')

  // Signed out, he is sent from each of these pages to the sign-in page, and still gets past them.
  await openTab(page, 'حسابي')
  await page.reload()
  await button(page, 'تسجيل الخروج').click()
  await button(page, 'خروج').click()
  await expect(page).toHaveURL('/signin')
  await pressBack(page)
  // Gives the first press time to settle, including being sent on, before the second is made.
  await page.waitForTimeout(500)
  await pressBack(page)
  await expect(page).toHaveURL('/support')
})

test('on the first page of the app, back closes a picker, then asks about its sheet, and only then leaves', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await seed(page, { suppliers: [aSupplier({ id: 'supplier' })] })
  await page.goto('/home')
  // A full load, so for the running app this is its first page, while the browser still has the
  // home page behind it.
  await page.goto('/supplier/supplier')
  await button(page, 'فاتورة منه').click()
  const note = page.getByPlaceholder('رقم فاتورته، أو ما تشمله')
  await note.fill('فاتورة 17')
  await button(page, 'المبلغ بعملة أخرى').click()
  const picker = page.getByRole('dialog', { name: 'العملة' })
  await expect(picker).toBeVisible()
  // Each press undoes one layer: the picker, then the sheet with its question, and last the page
  // itself.
  await pressBack(page)
  await expect(picker).toBeHidden()

  await pressBack(page)
  await button(page, 'أكمل الكتابة').click()
  await expect(note).toHaveValue('فاتورة 17')
  await pressBack(page)
  await button(page, 'اخرج').click()
  await expect(note).toBeHidden()
  await expect(page).toHaveURL('/supplier/supplier')
  await pressBack(page)
  await expect(page).toHaveURL('/home')

  // The page has two entries in the browser's history, and is still left with one press after he has come back to it.
  await page.goForward()
  // Two steps, because one would stop at the first of the page's two entries.
  await page.goForward()
  await button(page, 'فاتورة منه').click()
  await note.fill('فاتورة 18')
  // Keeping on writing must leave the guard in place, so a second press asks just as the first
  // did.
  for (const _press of [1, 2]) {
    await pressBack(page)
    await button(page, 'أكمل الكتابة').click()
  }
  await pressBack(page)
  await button(page, 'اخرج').click()
  await expect(note).toBeHidden()
  await pressBack(page)
  await expect(page).toHaveURL('/home')
})

test('after a reload, a sheet that deletes what its page shows still leads back', async ({ page }) => {
  await signUpAndSetUp(page, { businessType: 'مقاولات' })
  await seed(page, { projects: [aProject()], equipment: [aMachine({ name: 'حفارة' })] })
  await page.goto('/equipment')
  await button(page, 'سجل حفارة').click()
  await expect(page).toHaveURL(/\/machine\//)
  // From here on the app has to find the way back without anything it remembered from the list.
  await page.reload()
  await button(page, 'عدّل حفارة').click()
  await button(page, 'احذف').click()
  await button(page.getByRole('alertdialog'), 'احذف').click()
  // The machine no longer exists, so its page has nothing to show. He must land on the list, which
  // no longer has it.
  await expect(page).toHaveURL('/equipment')
  await expect(button(page, 'سجل حفارة')).toBeHidden()
})
