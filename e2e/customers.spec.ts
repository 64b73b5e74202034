/*
 * Follows customers through debt, credit, scheduled invoices, deletion and the list of their
 * documents. The longer stories add a customer through the form and then check after each action
 * that his page, the list, the home page and the statement give the same figure. Tests that need a
 * past due date or ready documents seed them instead. Figures are matched together with the words
 * before them, so that a right number in the wrong place doesn't pass.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice, aPartyEntry } from '@/core/sales/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { longPress, swipe } from './support/gestures'
import { printedHtml } from './support/paper'
import { fillSale, saveSale } from './support/sales'
import { seed } from './support/seed'

const NAME = 'مكتبة الأمل'

// Two minutes for each test by itself.
test.describe.configure({ timeout: 120_000 })

/** The words, and then the figure with nothing but a currency between them. */
const says = (words: string, figure: number) => new RegExp(`${words}[^0-9]*${figure}(?![0-9.])`)

/**
 * Figures are sought in the main region as a whole, so the tests depend on the wording and not on
 * the layout.
 */
const account = (page: Page) => page.getByRole('main')

/** The limit is 100 dinars. */
async function addCustomer(page: Page): Promise<void> {
  // Starts from any page that shows the tabs and ends on the new customer's page. On the way it
  // has the form refuse a bad address.
  await openTab(page, 'الزبائن')
  await button(page, 'إضافة زبون').click()
  await field(page, 'اسم الزبون').fill(NAME)
  await button(page, 'تفاصيل إضافية').click()
  await expectAccessible(page)
  await field(page, 'البريد الإلكتروني').fill('amal@')
  const limit = field(page, 'سقف الدين (د.ل)')
  // A first value, there to be replaced further down.
  await limit.fill('95')
  await button(page, 'حفظ').click()
  await expect(page.getByText('البريد الإلكتروني غير صحيح.')).toBeVisible()
  // The address is optional, so an empty field is accepted where a half-written one was not.
  await field(page, 'البريد الإلكتروني').fill('')
  // Tapping the field has to select what it holds, so that typing replaces it. If the digits were
  // added to the 95, the limit wouldn't be 100.
  await limit.tap()
  await page.keyboard.type('100')
  await button(page, 'حفظ').click()
  await page.waitForURL('**/customer/*')
}

test('a customer buys over his limit, pays on account and gets a correction, and every page says the same', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  await addCustomer(page)
  await expect(account(page)).toContainText(says('يمكنه أخذ', 100))
  await expectAccessible(page)

  await button(page, 'فاتورة جديدة').click()
  // Paid with nothing, so the whole 150 becomes debt, 50 above the limit. The sale is still saved:
  // the limit warns and doesn't block.
  await fillSale(page, { lines: [{ name: 'ورق', price: 150 }], paid: 0 })
  await saveSale(page)
  await button(page, 'رجوع').click()
  await expect(account(page)).toContainText(says('عليه الآن', 150))
  await expect(account(page)).toContainText(says('تجاوز سقف الدين بـ', 50))

  await button(page, 'تسجيل دفعة').click()
  await field(page, 'المبلغ المستلَم (د.ل)').fill('70')
  await button(page, 'تأكيد الدفعة').click()
  await button(page, 'تم').click()
  // 150 less the payment of 70.
  await expect(account(page)).toContainText(says('عليه الآن', 80))

  await button(page, 'المزيد').click()
  await button(page, 'تسوية الحساب').click()
  const sheet = page.getByRole('dialog', { name: 'تسوية الحساب' })
  await field(sheet, 'مبلغ التسوية (د.ل)').fill('15')
  // The correction is entered as a plain 15, and this choice makes it lower the debt: 80 less 15
  // is 65.
  await button(sheet, 'خصم / إسقاط').click()
  await expectAccessible(page)
  await button(sheet, 'حفظ').click()
  // Waits until the correction is saved and the sheet gone, before the page is read again.
  await expect(sheet).toBeHidden()

  await expect(account(page)).toContainText(says('عليه الآن', 65))
  await expect(account(page)).toContainText(says('غير مستحقة', 65))
  // The limit of 100 less the 65 owed.
  await expect(account(page)).toContainText(says('يمكنه أخذ', 35))
  // Finds 15 as a number of its own after the word for a correction, with no document number in
  // between.
  await expect(account(page)).toContainText(/تسوية[^#]*\D15\D/)

  await button(page, 'كشف حساب').click()
  await expect(page).toHaveURL(/\/statement\//)
  await expect(account(page)).toContainText(says('الرصيد', 65))
  await button(page, 'رجوع').click()

  await button(page, 'رجوع').click()
  await expect(account(page)).toContainText(says('مجموع ما لك على الزبائن', 65))
  await expect(page.getByRole('button', { name: NAME })).toContainText('65')
  await openTab(page, 'الرئيسية')
  // The home page gives the same 65, and the figure itself leads to the customers.
  await button(page, 'لك عند الزبائن 65').click()
  await expect(page).toHaveURL('/customers')

  // Two taps from anywhere: the tab, and the man.
  await page.getByRole('button', { name: NAME }).click()
  await expect(account(page)).toContainText(says('عليه الآن', 65))
})

test('the list is searched, and a credit is paid back', async ({ page }) => {
  await signUpAndSetUp(page)
  await addCustomer(page)
  // He owes nothing yet, so the whole payment becomes a credit of 40.
  await button(page, 'تسجيل دفعة').click()
  await field(page, 'المبلغ المستلَم (د.ل)').fill('40')
  await button(page, 'تأكيد الدفعة').click()
  await button(page, 'تم').click()
  await expect(account(page)).toContainText(says('رصيد له', 40))
  await button(page, 'رجوع').click()
  await expect(page.getByRole('button', { name: NAME })).toContainText(says('رصيد له', 40))
  await page.getByRole('button', { name: NAME }).click()

  await button(page, 'أعد الرصيد نقدًا').click()
  await button(page, 'تأكيد الإعادة').click()
  await expect(page.getByText(`أُعيد 40 د.ل إلى ${NAME}`)).toBeVisible()
  await button(page, 'تم').click()
  await expect(account(page)).toContainText('الحساب مسدَّد')

  await button(page, 'رجوع').click()
  const search = field(page, 'ابحث بالاسم أو الرقم')
  // A name that nobody has must give a message, not an empty list.
  await search.fill('لا أحد')
  await expect(page.getByText('لا توجد نتائج')).toBeVisible()
  // Typed with a plain ha where the name has a ta marbuta, as many people write it. The search has
  // to treat the two as one letter.
  await search.fill('مكتبه')
  await expect(page.getByRole('button', { name: NAME })).toBeVisible()
  await expectAccessible(page)
})

test('the list says whole what a customer owes, beside his trade name and city', async ({ page }) => {
  await signUpAndSetUp(page)
  // A limit of 0 is a real limit and not the lack of one, so any debt goes over it.
  const details = { tradeName: 'مخبز النور للمعجنات', city: 'طرابلس', creditLimit: 0 }
  // The due date is long past, which makes the invoice overdue on whatever day the test runs.
  await seed(page, { customers: [aCustomer(details)], invoices: [anInvoice({ dueDate: '2024-06-01' })] })
  await page.goto('/customers')
  const words = page.getByText(/متأخر .* · تجاوز سقف الدين · مستند واحد$/)
  await expect(words).toBeVisible()
  // Text that is cut off is wider inside than its box. A difference of zero means that the whole
  // line can be read.
  expect(await words.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
})

test('an invoice is set to write itself, and a customer who was a mistake is deleted', async ({ page }) => {
  await signUpAndSetUp(page)
  await addCustomer(page)
  await button(page, 'التفاصيل').click()
  await button(page, 'جدولة فاتورة دورية').click()
  // Scheduling without an item is refused first, and the form stays open to be completed.
  await button(page, 'جدولة').click()
  await expect(page.getByText('أضف صنفًا واحدًا على الأقل.')).toBeVisible()
  await button(page, 'اختر الصنف 1').click()
  const picker = page.getByRole('dialog', { name: 'اختر الصنف' })
  await picker.getByRole('textbox').fill('صيانة')
  // The name with its comma picks the entry of the list whose label goes on after the name.
  await picker.getByRole('button', { name: 'صيانة، ' }).click()
  await field(page, 'سعر الصنف 1').fill('25')
  await expectAccessible(page)
  await button(page, 'جدولة').click()
  // Monthly on day 1, with no other digit before the 25.
  await expect(account(page)).toContainText(/كل شهر يوم 1[^0-9]*25/)
  await expectAccessible(page)

  await button(page, 'الحساب').click()
  await button(page, 'المزيد').click()
  await button(page, 'حذف').click()
  // The space after the word tells this button, which names what is deleted, from the plain one
  // tapped just before.
  await page.getByRole('button', { name: /^حذف / }).click()
  await button(page.getByRole('alertdialog'), 'نعم، احذف').click()
  await button(page, 'تم').click()
  await expect(page).toHaveURL('/customers')
  await expect(page.getByText('لا يوجد زبائن بعد')).toBeVisible()

  // Nothing more is written for him.
  await page.goto('/documents')
  await expect(page.getByText('لا توجد مستندات بعد')).toBeVisible()
  // His schedule has to go with him, or invoices would go on being written for a deleted customer.
  await expect(page.getByText('الفوترة الدورية القادمة')).toHaveCount(0)
})

test('his sales are tagged together, and money that he paid on account gets its receipt, from his account', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  // The entry is negative because a payment lowers what he owes, and it belongs to no invoice.
  await seed(page, {
    customers: [aCustomer({ name: NAME })],
    invoices: [
      anInvoice({ id: 'first', number: '1' }),
      anInvoice({ id: 'second', number: '2', total: 20_000 }),
    ],
    entries: [aPartyEntry({ amount: -7_000, groupId: 'on account' })],
  })
  await page.goto('/customer/customer-1')

  const sales = page.getByRole('checkbox', { name: 'فاتورة' })
  // A long press starts the selection from this invoice, and the rows then become checkboxes.
  await longPress(page.getByRole('button', { name: /^فاتورة .*#1/ }), 'finger')
  await button(page, 'تحديد').tap()
  await expect(sales).toHaveCount(2)
  // The locator must match exactly one box, so this also proves that the pressed invoice was
  // already chosen.
  await page.getByRole('checkbox', { checked: false }).tap()
  await expectAccessible(page)
  await button(page, 'وسم').tap()
  await button(page.getByRole('dialog'), 'أضف وسم مهم').tap()
  await page.keyboard.press('Escape')
  // Reading the boxes as a list doesn't wait for them, which is sound here because their count of
  // two was awaited above.
  for (const sale of await sales.all()) await expect(sale).toContainText('مهم')
  await button(page, 'إلغاء التحديد').tap()

  const money = page.getByRole('button', { name: 'دفعة مقدّمة' })
  await longPress(money, 'finger')
  await button(page, 'طباعة الإيصال').tap()
  expect(await printedHtml(page)).toContain('إيصال قبض')
  await swipe(money, 'finger', { x: -120 })
  // The button can exist outside the visible area, so being in view is what shows that the swipe
  // uncovered it.
  await expect(button(page, 'مشاركة الإيصال')).toBeInViewport()
})
