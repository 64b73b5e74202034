/*
 * Walks through the ways into the app: a password, a mailed code, a staff login and an invite,
 * along with the refusals each can meet. The tests begin on the welcome or invite page, and a
 * successful one ends at an address that matches INSIDE. The code tests rely on openEmailStep
 * having been reached before askForCode, which reads the code from a notice on the screen. Console
 * errors are watched from before each test begins.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, failOnConsoleErrors, field, takeUpSession } from './support/app'

const EMAIL = 'ali@example.com'

/** Where the sign-in screen gives way to: the home, or the first setup that stands before it. */
const INSIDE = /\/(home|setup)$/

async function openEmailStep(page: Page) {
  await page.goto('/welcome')
  await button(page, 'لديك حساب؟ سجّل الدخول').click()
  await button(page, 'المتابعة بالبريد الإلكتروني').click()
}

/** The built-in service shows the code on the device instead of mailing it. */
async function askForCode(page: Page): Promise<string> {
  // Needs the email step to be on screen already. The code is taken from the notice before its
  // button closes it, and comes out empty if no six digits are found.
  await field(page, 'البريد الإلكتروني').fill(EMAIL)
  await button(page, 'أرسل الرمز').click()
  const notice = page.getByRole('alertdialog')
  const [code = ''] = /\d{6}/.exec(await notice.innerText()) ?? []
  await notice.getByRole('button').click()
  return code
}

test.beforeEach(({ page }) => failOnConsoleErrors(page))

test('a password makes an account and opens it again, and each refusal says why', async ({ page }) => {
  // Locators are looked up anew at each use, so these two stay good across the page changes below.
  const refusal = page.getByRole('alert')
  const password = field(page, 'كلمة السر')
  const createAccount = async (typed: string) => {
    await openEmailStep(page)
    await button(page, 'حساب جديد بكلمة سر').click()
    await field(page, 'البريد الإلكتروني').fill(EMAIL)
    await password.fill(typed)
    await button(page, 'أنشئ الحساب').click()
  }

  // Five characters, one short of the least allowed.
  await createAccount('12345')
  await expect(refusal).toHaveText('كلمة السر قصيرة. استخدم 6 أحرف على الأقل.')
  await button(page, 'إظهار كلمة السر').click()
  await expect(password).toHaveJSProperty('type', 'text')
  await password.fill('123456')
  // Enter must send the form just as the button does, also while the password is shown as plain
  // text.
  await password.press('Enter')
  await expect(page).toHaveURL(INSIDE)

  await takeUpSession(page)
  // Long enough to pass the length check, so the refusal can only concern the address that already
  // has an account.
  await createAccount('another')
  await expect(refusal).toHaveText('هذا البريد له حساب بالفعل، أدخل كلمة سرّه للدخول.')
  // The password just refused is sent as a login. The answer does not say which of the two was
  // wrong, and the address stays filled in for another try.
  await button(page, 'دخول').click()
  await expect(refusal).toHaveText('البريد أو كلمة السر غير صحيحة.')
  await expect(field(page, 'البريد الإلكتروني')).toHaveValue(EMAIL)
  await password.fill('123456')
  await button(page, 'دخول').click()
  await expect(page).toHaveURL(INSIDE)
})

test('a reset needs an address, and does not tell whether it has an account', async ({ page }) => {
  await openEmailStep(page)
  await button(page, 'الدخول بكلمة السر').click()
  await button(page, 'نسيت كلمة السر').click()
  await expect(page.getByRole('alert')).toHaveText('أدخل بريدًا إلكترونيًا صحيحًا.')

  await field(page, 'البريد الإلكتروني').fill('ali@gmial.com')
  // The misspelt domain is met with a suggestion, and taking it replaces the address in the field.
  await button(page, 'هل تقصد ali@gmail.com').click()
  await expect(field(page, 'البريد الإلكتروني')).toHaveValue('ali@gmail.com')
  await button(page, 'نسيت كلمة السر').click()
  // No account was made for this address in this test, and the message says "if" instead of
  // revealing that.
  await expect(page.getByRole('status')).toHaveText('إن كان لهذا البريد حساب، وصلته رسالة لتغيير كلمة السر.')
  await expect(page.getByRole('alert')).toBeHidden()
})

test('the mailed code signs in on its sixth digit, typed in Arabic digits too', async ({ page }) => {
  await openEmailStep(page)
  const code = await askForCode(page)
  await expect(field(page, 'رمز الدخول')).toBeFocused()
  // The name is matched in part, because the button's text goes on with the time left to wait.
  await expect(page.getByRole('button', { name: 'أعد الإرسال بعد' })).toBeDisabled()
  // Picks a code that is surely wrong: zeros, or ones should the real code happen to be all zeros.
  // It is sent by its sixth digit, without a button.
  await field(page, 'رمز الدخول').fill(code === '000000' ? '111111' : '000000')
  await expect(page.getByRole('alert')).toHaveText('الرمز غير صحيح. تأكّد منه أو اطلب رمزًا جديدًا.')

  // Going back to the address does not get round the wait between two codes. The code already sent
  // stays usable, even after the wrong attempt.
  await button(page, 'غيّر البريد').click()
  await button(page, 'أرسل الرمز').click()
  await expect(page.getByRole('alert')).toHaveText('أُرسل رمز قبل لحظات. انتظر قليلًا ثم أعد الإرسال.')
  await button(page, 'وصلك الرمز؟ اكتبه الآن').click()
  // Each digit serves as the index into a row of Arabic digits, so 7 becomes ٧.
  await field(page, 'رمز الدخول').fill(code.replace(/\d/g, (digit) => '٠١٢٣٤٥٦٧٨٩'.charAt(Number(digit))))
  await expect(page).toHaveURL(INSIDE)
})

test('a member of staff is told when his number or password is wrong', async ({ page }) => {
  await page.goto('/welcome')
  await button(page, 'لديك حساب؟ سجّل الدخول').click()
  await button(page, 'دخول الموظفين').click()
  await field(page, 'رقم الهاتف').fill('٠٩١٢٣٤٥٦٧٨')
  await expect(field(page, 'رقم الهاتف')).toHaveValue('0912345678')
  // Enter leads on to the password, and the keys that follow go to whatever has the focus; hence
  // the check before typing.
  await page.keyboard.press('Enter')
  await expect(field(page, 'كلمة السر')).toBeFocused()
  await page.keyboard.type('guessed')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toHaveText('رقم الهاتف أو كلمة السر غير صحيحة.')
})

test('an invite link outlasts signing in, and a nameless account is asked its name first', async ({
  page,
}) => {
  // The code is in small letters in the link and in capitals on the screen, and it has to last
  // through the whole sign-in.
  await page.goto('/join/?code=k7p4-m2xy')
  await button(page, 'متابعة لتسجيل الدخول').click()
  await expect(page.getByText('K7P4-M2XY')).toBeVisible()
  await button(page, 'المتابعة بالبريد الإلكتروني').click()
  const code = await askForCode(page)
  await field(page, 'رمز الدخول').fill(code)

  await expect(page.getByRole('heading', { name: 'اسمك أولًا' })).toBeVisible()
  await field(page, 'الاسم').fill('سالم')
  await button(page, 'انضم').click()
  // Nobody has issued this invite, so joining fails. The code stays in its field to be corrected,
  // and the way to one's own books remains open.
  await expect(page.getByRole('alert')).toHaveText('لا توجد دعوة بهذا الرمز. تأكّد منه أو اطلب رمزًا جديدًا.')
  await expect(field(page, 'رمز الدعوة')).toHaveValue('K7P4-M2XY')
  await button(page, 'لا، افتح دفتري الخاص').click()
  await expect(page).toHaveURL(INSIDE)
})

test('the sample invoice rolls on, and stands still when motion is reduced', async ({ page }) => {
  await openEmailStep(page)
  await button(page, 'رجوع').click()
  await expect(page.getByText('المدار')).toBeVisible()
  // The second name arrives only as the sample moves on by itself, so it is given longer than the
  // usual wait.
  await expect(page.getByText('النجم')).toBeVisible({ timeout: 10_000 })
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await expect(page.getByText('المدار')).toBeHidden()
  // Time enough for a sample still in motion to show itself. Afterwards no later name may have
  // appeared, and no animation may be left on the page.
  await page.waitForTimeout(4_500)
  await expect(page.getByText('دار الأناقة')).toBeHidden()
  expect(await page.evaluate(() => document.getAnimations().length)).toBe(0)
})

// Registers one test for each colour scheme, as contrast can pass in one and fail in the other.
// The scheme is part of the title because titles in a file must differ.
for (const colorScheme of ['light', 'dark'] as const) {
  test(`a newcomer is welcomed first, and every step is accessible in ${colorScheme}`, async ({ page }) => {
    test.slow()
    // The heading is awaited before the accessibility check; otherwise the check could look at the
    // screen being left.
    const goOn = async (name: string, heading: string) => {
      await page.getByRole('button', { name }).click()
      await expect(page.getByRole('heading', { name: heading })).toBeVisible()
      await expectAccessible(page)
    }

    await page.emulateMedia({ colorScheme })
    // Even the sign-in address shows a newcomer the welcome first.
    await page.goto('/signin')
    await expect(button(page, 'ابدأ')).toBeVisible()
    await expectAccessible(page)
    await goOn('عندي رمز دعوة', 'عندك رمز دعوة؟')
    await goOn('رجوع', 'سابرل')
    await goOn('سجّل الدخول', 'سابرل')
    await goOn('دخول الموظفين', 'دخول الموظفين')
    await goOn('رجوع', 'سابرل')
    await goOn('المتابعة بالبريد', 'ادخل ببريدك')
    await goOn('حساب جديد', 'حساب جديد')
    await goOn('رجوع', 'ادخل ببريدك')
    // The last step back has returned to the email form, which askForCode needs; what is then
    // checked is the step where the code is typed.
    await askForCode(page)
    await expectAccessible(page)
  })
}
