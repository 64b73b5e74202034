import { expect, type Page, test } from '@playwright/test'

import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aCheque } from '@/core/money/testing/fixtures'
import { aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseReturn } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { longPress } from './support/gestures'
import { printedHtml } from './support/paper'
import { seed } from './support/seed'

const NAME = 'شركة الواحة'

test.describe.configure({ timeout: 120_000 })

/** The words, and then the figure with nothing but a currency between them. */
const says = (words: string, figure: number) => new RegExp(`${words}[^0-9]*${figure}(?![0-9.])`)

const account = (page: Page) => page.getByRole('main')

const row = (page: Page) => page.getByRole('button', { name: NAME })

/** He was owed 40 dinars before. Ends on his page. */
async function addSupplier(page: Page): Promise<void> {
  await openTab(page, 'الزبائن')
  await button(page, 'الموردون').click()
  await page.getByRole('button', { name: 'إضافة مورّد' }).first().click()
  await field(page, 'الاسم').fill(NAME)
  await button(page, 'تفاصيل إضافية').click()
  await field(page, 'الرصيد السابق (د.ل)').fill('40')
  await expectAccessible(page)
  await button(page, 'حفظ').click()
  await expect(row(page)).toContainText(says('علينا', 40))
  await expectAccessible(page)
  await row(page).click()
}

test('a supplier bills in dinars and dollars and is paid, and every page says the same', async ({ page }) => {
  await signUpAndSetUp(page)
  await addSupplier(page)
  await expect(account(page)).toContainText(says('علينا', 40))
  await expectAccessible(page)

  await button(page, 'فاتورة منه').click()
  await field(page, 'قيمة الفاتورة (د.ل)').fill('١٢٫٥')
  await expect(button(page, 'حفظ الفاتورة')).toBeDisabled()
  await page.getByRole('radio', { name: 'مصروف' }).click()
  await expectAccessible(page)
  await button(page, 'حفظ الفاتورة').click()
  await expect(account(page)).toContainText(says('علينا', 52.5))

  await button(page, 'فاتورة منه').click()
  await expect(page.getByRole('radio', { name: 'مصروف' })).toBeChecked()
  await field(page, 'قيمة الفاتورة (د.ل)').fill('100')
  await button(page, 'المبلغ بعملة أخرى').click()
  await button(page.getByRole('dialog', { name: 'العملة' }), 'دولار').click()
  await expect(field(page, 'قيمة الفاتورة ($)')).toHaveValue('100')
  await button(page, 'حفظ الفاتورة').click()
  await expect(page.getByText('اكتب سعر الصرف الذي اشتريت به.')).toBeVisible()
  await field(page, 'سعر الصرف، دينار لكل $').fill('4.85')
  await expect(page.getByText('يُقيَّد في الحساب 485 د.ل.')).toBeVisible()
  await button(page, 'حفظ الفاتورة').click()
  await expect(account(page)).toContainText(says('علينا', 537.5))
  await expect(account(page)).toContainText(/منها[^0-9]*100/)

  await button(page, 'تسجيل دفعة').click()
  await field(page, 'المبلغ المدفوع (د.ل)').fill('37.5')
  await button(page, 'تأكيد الدفعة').click()
  await expect(page.getByText(`سُجّلت دفعة 37.5 د.ل إلى ${NAME}`)).toBeVisible()
  await expect(page.getByText('الرصيد الآن: علينا 500 د.ل')).toBeVisible()
  await button(page, 'تم').click()

  await longPress(page.getByText('سداد', { exact: true }), 'finger')
  await button(page, 'تعديل المصروف').click()
  await field(page, 'البيان').click()
  await page.keyboard.type('نصف الفاتورة')
  await button(page, 'حفظ التعديل').click()
  await expect(account(page), 'he is back where he came from').toContainText('نصف الفاتورة')
  await expect(page).toHaveURL(/\/supplier\//)

  await button(page, 'المزيد').click()
  await button(page, 'تسوية الحساب').click()
  const sheet = page.getByRole('dialog', { name: 'تسوية الحساب' })
  await field(sheet, 'مبلغ التسوية (د.ل)').fill('20')
  await button(sheet, 'ينقص ما علينا له').click()
  await button(sheet, 'حفظ').click()
  await expect(sheet).toBeHidden()
  await expect(account(page)).toContainText(says('علينا', 480))
  await expect(account(page)).toContainText(says('غير مستحقة', 480))

  await button(page, 'كشف حساب').click()
  await expect(page).toHaveURL(/\/statement\//)
  await expect(account(page)).toContainText(says('علينا', 480))
  await button(page, 'طباعة').click()
  // What was paid beyond the debt in dinars has relieved some of the dollars.
  const paper = await printedHtml(page)
  expect(paper).toMatch(/منها .{0,60}98\.97.{0,30}تقديري/)
  expect(paper).toMatch(/فاتورة مورّد.{0,120}\$ 100/)
  await button(page, 'رجوع').click()
  await button(page, 'رجوع').click()
  await expect(row(page)).toContainText(says('علينا', 480))
  await expect(account(page)).toContainText(says('مجموع ما عليك للمورّدين', 480))
})

test('goods sent back are taken back, a cheque is cleared from his page, and he stays until his bill is deleted', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const supplier = aSupplier({ id: 'oasis', name: NAME })
  const named = { supplierId: supplier.id, supplierName: NAME }
  const cheque = aCheque({ kind: 'issued', partyType: 'supplier', partyId: supplier.id, amount: 30_000 })
  await seed(page, {
    suppliers: [supplier],
    purchases: [aPurchase({ ...named, goodsTotal: 100_000 })],
    purchaseReturns: [aPurchaseReturn({ ...named, total: 8_000, entryId: 'sent back' })],
    entries: [
      aPartyEntry({ id: 'sent back', party: 'supplier', partyId: supplier.id, kind: 'bill', amount: -8_000 }),
    ],
    cheques: [cheque],
    expenseSchedules: [anExpenseSchedule({ name: 'إيجار المخزن', paidToSupplierId: supplier.id })],
  })

  await page.goto(`/supplier/${supplier.id}?cheque=${cheque.id}`)
  await button(page, 'تأكيد صرف الصك').click()
  await button(page, 'تم').click()
  await expect(account(page)).toContainText(says('علينا', 62))

  await button(page, 'التفاصيل').click()
  await expect(account(page)).toContainText('إيجار المخزن')
  await button(page, 'أضف التفاصيل').click()
  await button(page, 'تفاصيل إضافية').click()
  await field(page, 'اسم المسؤول أو المندوب').fill('سالم')
  await button(page, 'حفظ البيانات').click()
  await expect(account(page)).toContainText(/المسؤول أو المندوب\s*سالم/)
  await expectAccessible(page)
  await page.getByRole('button', { name: /^راجع للمورّد بتاريخ .*، اضغط للحذف$/ }).click()
  await button(page.getByRole('alertdialog'), 'حذف').click()
  await expect(page.getByText('لا بضاعة أُرجعت لهذا المورّد.')).toBeVisible()

  await button(page, 'حذف المورّد').click()
  await expect(page.getByText('لهذا المورّد فاتورة شراء واحدة في الدفتر.')).toBeVisible()
  await button(page.getByRole('alertdialog'), 'حسنًا').click()
  await button(page, 'الحساب').click()
  await expect(account(page)).toContainText(says('علينا', 70))

  await longPress(page.getByText('فاتورة شراء 1', { exact: true }), 'finger')
  await button(page, 'حذف').click()
  await button(page.getByRole('alertdialog'), 'نعم، احذف').click()
  await expect(account(page)).toContainText(says('لنا', 30))
  await button(page, 'التفاصيل').click()
  await button(page, 'حذف المورّد').click()
  await button(page, 'نعم، احذف').click()
  await expect(page).toHaveURL('/suppliers')
  await expect(page.getByText('لا يوجد مورّدون بعد')).toBeVisible()

  await page.goto('/trash')
  await expect(account(page)).toContainText(`فاتورة شراء #1 · ${NAME}`)
  await button(page, 'استعادة').click()
  await expect(account(page)).toContainText('استُعيد مستند واحد')
  await page.goto('/suppliers')
  await expect(row(page)).toContainText(says('علينا', 70))
})
