/*
 * Works through the list of documents in a real browser: rows are swiped and held, sales are
 * deleted and brought back, the list is searched and filtered, and several rows are handled at
 * once. Before each test a new account is set up and two sales are entered through the app's own
 * screens, so each test begins on the list with both rows present. Invoice 1 is owed by a
 * customer, invoice 2 is a cash sale without one. Helpers find rows and buttons by their
 * accessible names, so a change to a label in the app shows up here as an element that is not
 * found.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, create, field, openTab, signUpAndSetUp } from './support/app'
import { longPress, swipe } from './support/gestures'
import { fillSale, type Sale, saveSale } from './support/sales'

/**
 * The number in each name comes from the order in SALES: the sale saved first becomes invoice 1.
 * Swapping the two entries there would break both constants.
 */
const ON_ACCOUNT = 'مكتبة الأمل، فاتورة رقم 1'
const WALK_IN = 'زبون نقدي، فاتورة رقم 2'

/**
 * The first sale is 100 with 30 paid, so its row owes 70, the figure that later shows whether the
 * payment survived a deletion. The second names no customer and is listed as a cash one.
 */
const SALES: readonly Sale[] = [
  { customer: 'مكتبة الأمل', lines: [{ name: 'ورق', price: 100 }], paid: 30 },
  { lines: [{ name: 'قلم', price: 5 }] },
]

// Playwright counts the hook below as part of each test's time, so the limit has to cover sign-up
// and two sales as well as the test itself.
test.describe.configure({ timeout: 90_000 })

test.beforeEach(async ({ page }) => {
  await signUpAndSetUp(page)
  await openTab(page, 'الحركات')
  for (const sale of SALES) {
    await create(page, 'فاتورة جديدة')
    await fillSale(page, sale)
    await saveSale(page)
    // Saving ends on another page than the list, and the next round needs the list to create from.
    await page.goBack()
  }
  // Seeing the last sale's row means that the list has caught up before a test starts to swipe it.
  await expect(button(page, WALK_IN)).toBeVisible()
})

const agreeToDelete = (page: Page) => button(page.getByRole('alertdialog'), 'نعم، احذف').click()

// Makes one test for each pointer. The pointer is part of the title because Playwright refuses two
// tests of the same title in a file.
for (const pointer of ['finger', 'mouse'] as const) {
  test(`a row swipes and shows its menu under a ${pointer}`, async ({ page }) => {
    // The sign of x is the direction: 140 uncovers the tagging action, -140 the payment action on
    // the other side. Both stop short of the full swipe of 280 further down.
    await swipe(button(page, WALK_IN), pointer, { x: 140 })
    await expect(button(page, 'وسم')).toBeVisible()
    await expectAccessible(page)

    // Opening one row closes the other.
    await swipe(button(page, ON_ACCOUNT), pointer, { x: -140 })
    await expect(button(page, 'تسجيل دفعة')).toBeVisible()
    await expect(button(page, 'وسم')).toBeHidden()
    await expectAccessible(page)
    await button(page, 'إغلاق الإجراءات').click()

    // All the way asks for the outermost action, which still asks back.
    await swipe(button(page, WALK_IN), pointer, { x: 280 })
    // Cancelling keeps invoice 2. Finding the dialog by its title also proves that the question is
    // the one about deleting.
    await button(page.getByRole('alertdialog', { name: 'حذف هذا المستند؟' }), 'إلغاء').click()

    await longPress(button(page, ON_ACCOUNT), pointer)
    const menu = page.getByRole('dialog', { name: 'فاتورة #1 · مكتبة الأمل' })
    await expect(button(menu, 'تعديل المستند')).toBeVisible()
    await expectAccessible(page)
    // None of it was taken for a tap.
    await expect(page).toHaveURL('/invoices')

    // Sought inside the menu, because the swiped row has an action with the same label.
    await button(menu, 'تسجيل دفعة').click()
    await expect(page).toHaveURL(/\/invoice\//)
  })
}

test('a deleted sale comes back with its payment, by undo and from the trash', async ({ page }) => {
  // A locator is looked up anew at each use, so this one still works after the row has gone, come
  // back, and been drawn again on a later visit.
  const row = button(page, ON_ACCOUNT)
  const remove = async () => {
    await swipe(row, 'finger', { x: 140 })
    await button(page, 'حذف').tap()
    await agreeToDelete(page)
    await expect(row).toBeHidden()
  }

  await remove()
  await expect(page.getByText('حُذفت الفاتورة #1')).toBeVisible()
  await button(page, 'تراجع').tap()
  // 100 less the 30 paid. Had only the invoice come back, the row would not show 70.
  await expect(row).toContainText('70')
  // The first offer has to be gone before the second deletion, so that the two cannot be confused.
  await expect(button(page, 'تراجع')).toBeHidden()

  await remove()
  // This time the undo is left unused. The number of the deleted invoice must be accounted for
  // under the cancelled numbers, and the sale is then fetched from the trash.
  await button(page, 'المستندات').tap()
  await expect(page.getByRole('heading', { name: 'أرقام ملغاة' })).toBeVisible()
  await expectAccessible(page)

  await page.goBack()
  await openTab(page, 'حسابي')
  await page.getByRole('button', { name: /^سلة المحذوفات/ }).tap()
  await expect(page.getByText('يُحذف نهائيًا بعد')).toBeVisible()
  await expectAccessible(page)
  await button(page, 'استعادة').tap()
  await expect(page.getByText('استُعيد مستند واحد')).toBeVisible()
  await expect(page.getByText('السلة فارغة')).toBeVisible()
  await page.goBack()
  await openTab(page, 'الحركات')
  await expect(row).toContainText('70')
})

test('a deletion made on another page is offered for undo once', async ({ page }) => {
  await button(page, 'المستندات').tap()
  await longPress(button(page, 'فاتورة 2'), 'finger')
  await button(page.getByRole('dialog'), 'حذف').tap()
  await agreeToDelete(page)
  await expect(button(page, 'فاتورة 2')).toBeHidden()
  // The deletion took place on the page of documents, yet the message is expected on the list that
  // he returns to.
  await button(page, 'رجوع').tap()
  await expect(page.getByText('حُذفت الفاتورة #2')).toBeVisible()

  await openTab(page, 'الرئيسية')
  await openTab(page, 'الحركات')
  // Waits for the list to be drawn first. A check that something is hidden passes at once on an
  // empty page and would prove nothing.
  await expect(button(page, ON_ACCOUNT)).toBeVisible()
  await expect(button(page, 'تراجع')).toBeHidden()
})

test('search and filters narrow the list', async ({ page }) => {
  const search = field(page, 'ابحث بالاسم أو رقم المستند')
  await expectAccessible(page)
  // Typed key by key, so that the list narrows while the field is in use, and the focus check
  // below can tell whether it was lost. The word ends in ه where the customer's name has ة, so the
  // search has to treat the two letters as one.
  await search.pressSequentially('مكتبه')
  await expect(button(page, WALK_IN)).toBeHidden()
  await expect(button(page, ON_ACCOUNT)).toBeVisible()
  await expect(search).toBeFocused()

  await search.fill('#2')
  await expect(button(page, WALK_IN)).toBeVisible()
  await button(page, 'غير مسددة').tap()
  // One tap has to clear both the typed number and the filter: the field is empty again and the
  // count is back at two documents.
  await button(page, 'مسح التصفية').tap()
  await expect(search).toHaveValue('')
  await expect(page.getByText('مستندين')).toBeVisible()
})

test('several documents are tagged together, and deleted together', async ({ page }) => {
  await button(page, 'تحديد حركات').tap()
  await expect(button(page, 'إضافة')).toBeHidden()
  // While selecting, rows are checkboxes instead of buttons, hence the other role for the same
  // name.
  await page.getByRole('checkbox', { name: WALK_IN }).tap()
  await button(page, 'وسم').tap()
  const sheet = page.getByRole('dialog', { name: 'الوسوم' })
  const tag = sheet.getByRole('checkbox', { name: 'مهم' })
  await button(sheet, 'أضف وسم مهم').tap()
  await expect(tag).toBeChecked()
  await page.keyboard.press('Escape')

  await button(page, 'الكل (2)').tap()
  await button(page, 'وسم').tap()
  // Both rows are chosen now, but only invoice 2 got the tag above, so the box stands between
  // ticked and unticked.
  await expect(tag).toHaveAttribute('aria-checked', 'mixed')
  await expectAccessible(page)
  // Tapping a mixed box must add the tag to the rows without it, not take it from the one that has
  // it. The check on invoice 1 below confirms that.
  await tag.tap()
  await expect(tag).toBeChecked()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('checkbox', { name: ON_ACCOUNT })).toContainText('مهم')

  await button(page, 'حذف').tap()
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(2)
  await expectAccessible(page)
  await button(page, 'حذف مستندين').tap()
  await agreeToDelete(page)
  await expect(page.getByText('تم حذف مستندين')).toBeVisible()

  await button(page, 'افتح سلة المحذوفات').tap()
  await button(page, 'عرض المستندات واستعادة واحد منها').tap()
  // Two documents were deleted in one go, and one of them is restored by itself. The pattern
  // allows for other words between the action and the customer's name.
  await page.getByRole('button', { name: /^استعادة .*مكتبة الأمل/ }).tap()
  await expect(page.getByText('استُعيد مستند واحد')).toBeVisible()
  await page.goBack()
  await button(page, 'تم').tap()
  await expect(button(page, ON_ACCOUNT)).toBeVisible()
  await expect(button(page, WALK_IN)).toBeHidden()
})
