/*
 * Follows what customers and suppliers owe through returns, cheques, payments and final invoices,
 * and checks that every step leaves the right balance. Each test begins with a newly set up shop,
 * puts in its records by seeding them or by writing a sale, and then works through the screens as
 * a user would. Seeded amounts are in thousandths while the screens show whole units, so 500,000
 * is read as 500. The statement of the customer is where most of the results are checked.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCheque } from '@/core/money/testing/fixtures'
import { aCustomer, anInvoice, aSupplier } from '@/core/sales/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, create, field, signUpAndSetUp } from './support/app'
import { writeSale } from './support/sales'
import { seed } from './support/seed'

/**
 * His id leads to his statement and his name finds his buttons. Invoices seeded without a customer
 * land on his account, as the fixtures agree on the id.
 */
const SALEM = aCustomer()

test.describe.configure({ timeout: 90_000 })

test.beforeEach(({ page }) => signUpAndSetUp(page))

/**
 * The label is matched exactly, since a looser match would also take longer texts that contain it.
 * The step up to its parent brings in the figure that stands beside it.
 */
const balance = (page: Page, label = 'الرصيد') => page.getByText(label, { exact: true }).locator('..')

test('goods come back at the discount of their sale, and pay off the debt before any money is returned', async ({
  page,
}) => {
  // 4 at 25 less 20 is 80, and 50 is paid, so 30 is still owed. One piece is therefore worth 20 on
  // its return, not 25.
  await writeSale(page, {
    customer: 'مكتبة الأمل',
    lines: [{ name: 'ورق', qty: 4, price: 25 }],
    discount: 20,
    paid: 50,
  })
  // Kept now, because the page moves on to the return and the way back is compared with it.
  const sale = page.url()
  await button(page, 'إرجاع أصناف').click()
  await expect(button(page, 'حفظ الراجع')).toBeDisabled()

  // More than the 4 that were sold. The alert repeats the number typed, and nothing can be saved.
  await field(page, 'الكمية: ورق').fill('9')
  await expect(page.getByRole('alert')).toContainText('كتبت 9')
  await expect(button(page, 'حفظ الراجع')).toBeDisabled()
  await field(page, 'الكمية: ورق').fill('4')
  await expect(button(page, 'زد')).toBeDisabled()
  // Two steps down, from 4 to 2. Two pieces are worth 40: the debt of 30 is taken off first and 10
  // is left to hand back.
  await button(page, 'أنقص').dblclick()
  await expect(page.getByText(/^يُعاد له 10 .* ويُخصم 30 /)).toBeVisible()
  await expectAccessible(page)

  const refund = page.getByRole('textbox', { name: /^المبلغ المُعاد الآن/ })
  // One more than the 40 that the goods are worth.
  await refund.fill('41')
  await button(page, 'حفظ الراجع').click()
  await expect(page.getByRole('alert')).toHaveText('المبلغ المُعاد أكبر من قيمة الراجع.')
  await refund.fill('10')
  // Clicked twice on purpose. Had both clicks saved, no pieces would be left to return, and the
  // check for 2 below would fail.
  await button(page, 'حفظ الراجع').dblclick()
  await page.waitForURL('**/invoice/*')

  // The form is gone from the way back, and was saved once.
  await page.goBack()
  // Compares the paths alone, so a query added on the way doesn't matter.
  await expect(page).toHaveURL((url) => url.pathname === new URL(sale).pathname)
  await button(page, 'إرجاع أصناف').click()
  await expect(page.getByRole('group', { name: 'ورق' })).toContainText(/متاح للإرجاع \W2/)
  // The form of the return carries the customer in its address, which gives the id that writeSale
  // doesn't hand over.
  await page.goto(`/statement/${new URL(page.url()).searchParams.get('customerId')}`)
  await expect(page.getByText('الحساب مسدَّد')).toBeVisible()
  await expect(page.getByText('ردّ نقدي للزبون')).toBeVisible()
})

test('a cheque is recorded, survives its deletion, and moves money only while it is cleared', async ({
  page,
}) => {
  // A debt of 500 and a cheque of 200: the balance must be 300 while the cheque is cleared and 500
  // again once it bounces.
  await seed(page, { customers: [SALEM], invoices: [anInvoice({ total: 500_000 })] })
  await page.goto('/cheques')
  await button(page, 'تسجيل صك').first().click()
  await page.getByRole('textbox', { name: /^قيمة الصك/ }).fill('200')
  await button(page, 'تسجيل الصك').click()
  await expect(page.getByRole('alert')).toHaveText('اكتب رقم الصك.')
  await field(page, 'رقم الصك').fill('7001')
  await field(page, 'المصرف').fill('الوحدة')
  await field(page, 'اسم صاحب الصك').fill('أبو سالم')
  await expectAccessible(page)
  await button(page, 'تسجيل الصك').click()

  // A locator looks for its row anew at each use, so this one serves after the deletion is undone
  // and later among the cleared cheques.
  const row = page.getByRole('group', { name: 'صك أبو سالم' })
  await button(row, 'خيارات الصك').click()
  await button(page.getByRole('dialog'), 'حذف الصك').click()
  await expect(row).toBeHidden()
  await button(page, 'تراجع').click()
  await expect(balance(page, 'معلّقة لنا')).toContainText('200')
  await expectAccessible(page)

  await button(row, 'صُرف').click()
  // The cheque was recorded with the name of its holder as plain text, so the customer whose debt
  // it pays has to be chosen first.
  await expect(button(page, 'متابعة إلى الدفعة')).toBeDisabled()
  await button(page, 'الزبون: اختر').click()
  await page.getByRole('dialog').getByText(SALEM.name).click()
  await button(page, 'متابعة إلى الدفعة').click()
  await button(page, 'تأكيد صرف الصك').click()
  await button(page, 'تم').click()
  await expect(page.getByText('لا صكوك هنا')).toBeVisible()

  await page.goto(`/statement/${SALEM.id}`)
  await expect(balance(page)).toContainText('300')
  await expectAccessible(page)

  await page.goto('/cheques')
  // A cleared cheque has left the list that opens first, so it is looked for under its own filter.
  await page.getByText('صُرفت', { exact: true }).click()
  await button(row, 'خيارات الصك').click()
  await button(page.getByRole('dialog'), 'مرتجع').click()
  await button(page, 'الصك مرتجع').click()
  await expect(row).toBeHidden()
  await page.goto(`/statement/${SALEM.id}`)
  await expect(balance(page)).toContainText('500')
})

test('an address opens the payment of an issued cheque, and undoing that payment reopens it', async ({
  page,
}) => {
  const supplier = aSupplier()
  // The cheque takes its id from the fixture, and the address below relies on that being cheque-1.
  await seed(page, { suppliers: [supplier], cheques: [aCheque({ kind: 'issued', partyId: supplier.id })] })
  await page.goto('/cheques?cheque=cheque-1')
  // No row is clicked before this: the address alone has opened the payment.
  await button(page, 'تأكيد صرف الصك').click()
  await page.getByRole('button', { name: /تراجع/ }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(button(page, 'صُرف')).toBeVisible()
})

test('a debt is collected from the create button, and what is paid beyond it becomes credit', async ({
  page,
}) => {
  // 80 is owed and 100 will be paid, so 20 goes beyond the debt and the customer leaves the list
  // of debtors.
  await seed(page, { customers: [SALEM], invoices: [anInvoice({ total: 80_000 })] })
  await page.goto('/home')
  await create(page, 'قبض دفعة')
  await expect(page.getByText('عليهم ديون، الأكبر أولًا')).toBeVisible()
  await expectAccessible(page)
  await button(page, SALEM.name).click()
  await page.getByRole('textbox', { name: /^المبلغ المستلَم/ }).fill('100')
  await expectAccessible(page)
  await button(page, 'تأكيد الدفعة').click()
  await expect(page.getByText(/^منها 20 /)).toBeVisible()

  // The sheet makes way for the voucher, and is there again afterwards.
  await button(page, 'عرض').click()
  await expect(page).toHaveURL(/\/voucher\/group\//)
  await button(page, 'رجوع').click()
  await button(page, 'تم').click()
  await expect(page.getByText('لا أحد عليه دين')).toBeVisible()
})

test('a final invoice folds its documents in the statement, and changes no balance', async ({ page }) => {
  await seed(page, {
    settings: { businessType: 'wholesale' },
    customers: [SALEM],
    invoices: [anInvoice({ total: 70_000 }), anInvoice({ id: 'later', number: '2', total: 5_000 })],
  })
  await page.goto(`/statement/${SALEM.id}`)
  await button(page, 'أصدر فاتورة نهائية').click()
  await expect(page.getByRole('checkbox')).toHaveCount(2)
  await expectAccessible(page)
  // Unticks the second invoice, which leaves the 70 of the first to be carried over.
  await page.getByRole('checkbox', { name: /#2/ }).click()
  await button(page, 'أصدر ورحّل المتبقي').click()
  await expect(page.getByText(`${SALEM.name} · #1`)).toBeVisible()
  await expect(balance(page, 'المرحَّل')).toContainText('70')
  await expectAccessible(page)

  await page.goto('/collections')
  await expect(balance(page, 'المتبقي على الزبائن')).toContainText('75')
  await expectAccessible(page)
  await page.getByRole('button', { name: SALEM.name }).click()
  await button(page.getByRole('dialog'), 'كشف الحساب').click()
  // The documents are folded under the final invoice, so they must be shown before the first
  // invoice can be found.
  await button(page, 'اعرض المستندات').click()
  await expect(page.getByRole('button', { name: /^فاتورة .#1/ })).toBeVisible()

  await page.getByRole('button', { name: /^فاتورة نهائية/ }).click()
  await button(page, 'حذف الفاتورة النهائية').click()
  await button(page, 'نعم، احذف').click()
  await expect(page).toHaveURL(/\/statement\//)
  // With the final invoice gone there is nothing to unfold, and the 75 is owed as before.
  await expect(page.getByRole('button', { name: /المستندات$/ })).toBeHidden()
  await expect(balance(page)).toContainText('75')
})
