/*
 * Changes the settings of a signed-up shop and checks that they are still there after a reload.
 * Each test starts from the account tab, opens a row by the beginning of its name, and edits
 * fields that mostly save themselves without a button. PAUSE_MS ties these together: it outlasts
 * the wait before a save, so reloadAfterPause finds what was stored and not what was merely typed.
 * Support messages and the confirming of a phone number are tried from the same tab.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, field, OWNER, openTab, signUpAndSetUp } from './support/app'

/** Longer than a field waits before it saves itself. */
const PAUSE_MS = 800

const toggle = (page: Page, name: string) => page.getByRole('switch', { name, exact: true })

/**
 * A row's name goes on with its present value, so only its beginning is matched. The text goes
 * into the pattern unescaped: a row with a bracket or a dot in its name would need escaping.
 */
async function open(page: Page, row: string) {
  await page.getByRole('button', { name: new RegExp(`^${row}`) }).click()
}

/**
 * A reload before the pause is over could overtake the save and lose the last change.
 */
async function reloadAfterPause(page: Page) {
  await page.waitForTimeout(PAUSE_MS)
  await page.reload()
}

test.beforeEach(async ({ page }) => {
  await signUpAndSetUp(page)
  await openTab(page, 'حسابي')
})

test("the business's details save themselves, also when the page is left at once", async ({ page }) => {
  await open(page, 'بيانات المحل')
  await field(page, 'البريد الإلكتروني').fill('nour.example.com')
  // The address has no @, yet no complaint appears while it is still being typed. Filling the next
  // field moves the focus away, and then the message shows.
  await expect(page.getByText('البريد الإلكتروني غير صحيح.')).toBeHidden()
  await field(page, 'المدينة').fill('مصراتة')
  await expect(page.getByText('البريد الإلكتروني غير صحيح.')).toBeVisible()
  await expect(page.getByText('محل تجاري · مصراتة')).toBeVisible()
  await open(page, 'أقسام إضافية')
  await page.getByRole('switch').first().click()
  await expect(page.getByText('1 مفعّلة')).toBeVisible()
  await expectAccessible(page)

  // Back is pressed without a wait, so leaving must itself bring about the save. The pause comes
  // afterwards, when the field is already gone.
  await field(page, 'العنوان').fill('شارع طرابلس')
  await button(page, 'رجوع').click()
  await reloadAfterPause(page)
  await open(page, 'بيانات المحل')
  await expect(field(page, 'العنوان')).toHaveValue('شارع طرابلس')
  // A faulty address is pointed out but kept as typed, not thrown away.
  await expect(field(page, 'البريد الإلكتروني')).toHaveValue('nour.example.com')

  await open(page, 'نوع النشاط:')
  await page.getByRole('dialog').getByText('مطعم', { exact: true }).click()
  // The kind of business also decides the wording: the same page and name field are now called
  // after a restaurant.
  await expect(page.getByRole('heading', { name: 'بيانات المطعم' })).toBeVisible()
  await expect(field(page, 'اسم المطعم')).toHaveValue(OWNER.businessName)
})

test('a tax of 2.5 that is typed slowly stays 2.5', async ({ page }) => {
  await open(page, 'العملة والترقيم')
  const tax = field(page, 'الضريبة الافتراضية')
  // Each key waits longer than the field does before saving, so the half-typed '2.' is saved on
  // its own. If that save wrote a tidied '2' back into the field, the next key would make it 25.
  await tax.pressSequentially('2.5', { delay: PAUSE_MS })
  await toggle(page, 'سعر الجملة').click()
  await expectAccessible(page)

  await reloadAfterPause(page)
  await expect(tax).toHaveValue('2.5')
  await expect(toggle(page, 'سعر الجملة')).toBeChecked()
})

test('a payment method is hidden, another added and deleted', async ({ page }) => {
  await open(page, 'طرق الدفع')
  // The switch is named after what it will do next, so after this click the same switch is found
  // under the name for showing.
  await toggle(page, 'إخفاء صك').click()
  await field(page, 'أضف طريقة دفع').fill('  سداد ')
  await button(page, 'إضافة').click()
  await expect(field(page, 'أضف طريقة دفع')).toHaveValue('')
  // The built-in cash method has no menu of options, while the added one has, and is deleted
  // through it.
  await expect(button(page, 'خيارات نقدًا')).toBeHidden()
  await expectAccessible(page)

  await reloadAfterPause(page)
  await expect(toggle(page, 'إظهار صك')).not.toBeChecked()
  await button(page, 'خيارات سداد').click()
  await button(page, 'حذف').click()
  await expect(page.getByRole('switch')).toHaveCount(4)
})

test('a tag is added once, renamed, recoloured and deleted', async ({ page }) => {
  await open(page, 'الوسوم')
  await button(page, 'أضف وسم مهم').click()
  await expect(button(page, 'أضف وسم مهم')).toBeHidden()
  // The same tag with spaces around it counts as a duplicate. It is refused, and the text stays in
  // the field for correcting.
  await field(page, 'وسم جديد').fill(' مهم ')
  await button(page, 'أضف').click()
  await expect(field(page, 'وسم جديد')).toHaveValue(' مهم ')

  await open(page, 'مهم')
  // The three spaces in the middle are stored as one, which is why the row is looked up with a
  // single space after the reload.
  await field(page, 'اسم الوسم').fill('عاجل   جدًا')
  await page.getByRole('radio', { name: 'بنفسجي' }).click()
  await expectAccessible(page)
  await button(page, 'احفظ').click()

  await reloadAfterPause(page)
  await open(page, 'عاجل جدًا')
  await expect(page.getByRole('radio', { name: 'بنفسجي' })).toBeChecked()
  await button(page, 'احفظ').click()
  await button(page, 'حذف عاجل جدًا').click()
  await button(page, 'احذف').click()
  await expect(page.getByText('لا وسوم بعد. أضف أول وسم أدناه.')).toBeVisible()
})

test('the choices for printing and reminders are kept', async ({ page }) => {
  await page.goto('/settings/printing')
  await open(page, 'مقاس الورق على هذا الجهاز: كالإعداد العام')
  await page.getByRole('dialog').getByText('رول 58 مم').click()
  // No pause here, unlike the other tests: the paper size for this device must be kept as soon as
  // it is chosen.
  await page.reload()
  await expect(button(page, 'مقاس الورق على هذا الجهاز: رول 58 مم')).toBeVisible()
  await expectAccessible(page)

  await page.goto('/settings/reminders')
  await toggle(page, 'تنبيهات الرقابة').click()
  await open(page, 'مستحقات البطاقات متأخرة بعد: 5')
  await page.getByRole('dialog').getByText('10 أيام').click()
  await reloadAfterPause(page)
  await expect(toggle(page, 'تنبيهات الرقابة')).not.toBeChecked()
  await expect(button(page, 'مستحقات البطاقات متأخرة بعد: 10 أيام')).toBeVisible()
  await expectAccessible(page)
})

test('a message to support needs five letters, and is thanked for', async ({ page }) => {
  await button(page, 'الدعم').click()
  await expect(field(page, 'بريدك الإلكتروني')).toHaveValue(OWNER.email)
  // Five spaces and four letters are nine characters, but the spaces do not count towards the five
  // that are needed.
  await field(page, 'اكتب المشكلة هنا').fill('     سؤال')
  await expect(button(page, 'إرسال')).toBeDisabled()
  await expectAccessible(page)

  await field(page, 'اكتب المشكلة هنا').fill('كيف أغيّر رقم الفاتورة؟')
  await button(page, 'إرسال').click()
  await button(page, 'حسنًا').click()
  await expect(page.getByText('وصلتنا رسالتك. سنرد قريبًا.')).toBeVisible()
})

test("the account's phone is confirmed by the sixth digit of its code", async ({ page }) => {
  await open(page, 'ملفي الشخصي')
  await button(page, 'تأكيد الرقم').click()
  await field(page, 'رقم هاتفك').fill('٠٩١٢٣٤٥٦٧٨')
  await button(page, 'أرسل الرمز على واتساب').click()
  // The code has to be read before the notice is dismissed in the next step.
  const notice = await page.getByText(/رمز التأكيد:/).innerText()
  await button(page, 'حسنًا').click()
  await expectAccessible(page)

  // There is no button to press: filling in the sixth digit confirms the number. Had the notice
  // shown no code, an empty text would go in and the check below would fail.
  await field(page, 'رمز التأكيد').fill(/\d{6}/.exec(notice)?.[0] ?? '')
  await expect(page.getByText('موثّق', { exact: true })).toBeVisible()
  await expect(page.getByText('0912345678')).toBeVisible()
})
