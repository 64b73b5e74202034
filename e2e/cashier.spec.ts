/*
 * Follows staff through a shared business: a cashier is added, sells, is limited, removed and
 * invited back, gets a new password, and asks for approval by PIN. Each test begins with a freshly
 * signed-up owner, and the people take turns in one page by signing out and in, so whatever needs
 * the owner, such as an invite or a PIN, must be made before he leaves. The password read when the
 * cashier is added is the one he signs in with later. Restrictions are tried both on the buttons
 * offered and by going straight to an address.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, create, createAccount, field, OWNER, openTab, signUpAndSetUp } from './support/app'
import { longPress } from './support/gestures'
import { writeSale } from './support/sales'
import { bare, openTeam, readPass, row, signInAsStaff, signOut } from './support/team'

/**
 * The phone serves three times: typed in other forms when he is added, expected back in this form,
 * and used to sign in.
 */
const CASHIER = { name: 'خالد', phone: '0912345678' }
const NOT_HIS = 'هذه الشاشة ليست ضمن صلاحياتك'

/** Ends on the team's page, and gives his password. */
async function addCashier(page: Page): Promise<string> {
  await openTeam(page)
  await button(page, 'أضف موظفًا').click()
  await field(page, 'الاسم').fill(CASHIER.name)
  // Without its dashes this has only eight digits, two short of a whole number, so the button must
  // stay disabled.
  await field(page, 'رقم الهاتف').fill('091-234-56')
  await expect(button(page, 'أضف الموظف')).toBeDisabled()
  // The same ten digits in Arabic-Indic numerals; they must be accepted and then shown as
  // 0912345678.
  await field(page, 'رقم الهاتف').fill('٠٩١٢٣٤٥٦٧٨')
  await button(page, 'أضف الموظف').click()
  await expect(page.getByRole('group', { name: 'رقم الهاتف' })).toContainText(CASHIER.phone)
  return readPass(page)
}

async function createInvite(page: Page): Promise<string> {
  await button(page, 'أنشئ رمز دعوة').click()
  // The code is shown as two groups of four between the direction marks U+2066 and U+2069. The
  // pattern needs those marks to match, but they are no part of a code to be typed.
  return bare(await page.getByText(/^\u2066\w{4}-\w{4}\u2069$/).textContent())
}

async function sell(page: Page) {
  await create(page, 'فاتورة جديدة')
  // The sale is written only once its page has opened. Its total is 2 × 12.5 = 25.
  await page.waitForURL('/new')
  await writeSale(page, { lines: [{ name: 'سكر', qty: 2, price: 12.5 }] })
}

test.beforeEach(async ({ page }) => {
  // Called in the hook, it triples the time limit of the test about to run, the sign-up included.
  test.slow()
  await signUpAndSetUp(page)
})

test('the owner adds a cashier, who sells in his own series and cannot open what is not his', async ({
  page,
  context,
}) => {
  // The owner sells first, which gives the cashier a sale that is not his to try his limits on.
  await sell(page)
  const ownersSale = page.url()
  await button(page, 'رجوع').click()
  const password = await addCashier(page)
  // Takes the invoice prefix from between the marks U+2068 and U+2069 on his row. Without a match
  // it is undefined, and the later search for the prefix followed by 1 then fails.
  const series = (await row(page, CASHIER.name).textContent())?.match(/بادئة الفواتير \u2068(.+?)\u2069/)?.[1]

  await test.step('the password is kept nowhere on the device', async () => {
    expect(password).toHaveLength(8)
    const stored = JSON.stringify(await context.storageState({ indexedDB: true }))
    // Shows that the dump really holds his record, since a missing password would prove nothing in
    // an empty one. The leading zero is cut off so that a number stored with a country code
    // matches too.
    expect(stored).toContain(CASHIER.phone.slice(1))
    expect(stored).not.toContain(password)
  })

  await test.step('he signs in with it, and his first sale bears his letter', async () => {
    await signOut(page)
    await signInAsStaff(page, CASHIER.phone, password)
    await expect(page).toHaveURL('/home')
    await sell(page)
    // His numbers start from 1 under his own prefix, although the owner has already made a sale.
    await expect(page.getByText(`${series}1`).first()).toBeVisible()
    await expect(page.getByRole('button', { name: /^إلغاء/ })).toBeVisible()
  })

  await test.step("he cannot void, edit or delete the owner's sale, not even by its address", async () => {
    // The query is cut from the saved address and replaced by cancel=1, which asks for the
    // cancelling sheet directly.
    await page.goto(`${ownersSale.split('?')[0]}?cancel=1`)
    // The total must be visible first. On a page still loading, the missing dialog and buttons
    // would pass without proving anything.
    await expect(page.getByRole('group', { name: 'الإجمالي' })).toBeVisible()
    await expect(page.getByRole('dialog')).toBeHidden()
    await expect(page.getByRole('button', { name: /^(إلغاء|تعديل|حذف)/ })).toHaveCount(0)
  })

  await test.step("the owner's pages are locked, and the team is only to be read", async () => {
    for (const path of ['/activity', '/return', '/settings/shop', '/permissions']) {
      await page.goto(path)
      await expect(page.getByText(NOT_HIS)).toBeVisible()
    }
    await page.goto('/team')
    // Matched exactly, because this short word could also be part of other texts. It also shows
    // that the list has arrived before the buttons are counted.
    await expect(page.getByText('أنت', { exact: true })).toBeVisible()
    await expect(page.getByRole('button', { name: /أضف موظفًا|أنشئ رمز دعوة|تغيير/ })).toHaveCount(0)
  })

  await test.step('he corrects his name, and the team sees it', async () => {
    await page.goto('/settings/profile')
    await field(page, 'اسمك').fill(' خالد المصراتي ')
    await button(page, 'حفظ').click()
    await expect(page.getByText('تم حفظ اسمك.')).toBeVisible()
    await expectAccessible(page)
    await page.goto('/team')
    await expect(page.getByText('خالد المصراتي')).toBeVisible()
  })
})

test('the owner tunes what a cashier may do, looks as he does, and removes him', async ({ page }) => {
  const password = await addCashier(page)

  await test.step('a grant shows on his row', async () => {
    await row(page, CASHIER.name).click()
    await expectAccessible(page)
    await row(page, 'الصلاحيات').click()
    // There is nothing to save until a switch is changed.
    await expect(button(page, 'حفظ الصلاحيات')).toBeDisabled()
    await page.getByRole('switch', { name: 'سجل النشاط' }).click()
    await expectAccessible(page)
    await button(page, 'حفظ الصلاحيات').click()
    await expect(row(page, CASHIER.name)).toContainText('صلاحيات مخصّصة: \u2066+1\u2069')
  })

  await test.step('as him, he is offered what the cashier is, and nothing is saved', async () => {
    await row(page, 'عرض كـ').click()
    await expect(page.getByText(`تعرض التطبيق كما يراه ${CASHIER.name}`)).toBeVisible()
    await openTab(page, 'حسابي')
    // The activity log shows because it was just granted, while the payment methods stay hidden as
    // for other cashiers: the view follows his own permissions and not only his role.
    await expect(row(page, 'سجل النشاط')).toBeVisible()
    await expect(row(page, 'طرق الدفع')).toBeHidden()

    await row(page, 'الفريق').click()
    await row(page, 'انضم إلى نشاط').click()
    await field(page, 'رمز الدعوة').fill('k7p4-m2xy')
    await button(page, 'انضم').click()
    // Had it been sent, the service would have answered that there is no such invite.
    await expect(page.getByRole('alert')).toHaveText('تعذّر استخدام هذا الرمز.')
    await button(page, 'رجوع إلى حسابي').click()
    await expect(row(page, 'طرق الدفع')).toBeVisible()
  })

  await test.step('a new role starts without the grant', async () => {
    await openTeam(page)
    await row(page, CASHIER.name).click()
    await button(page, 'الدور: بائع').click()
    await row(page, 'مدير،').click()
    await expect(button(page, 'الدور: مدير')).toBeVisible()
    // Changing the role drops the grant made for the old one, so the note about custom permissions
    // disappears.
    await expect(page.getByText('صلاحيات مخصّصة')).toBeHidden()
  })

  await test.step('he is removed only after a question', async () => {
    await button(page, 'أزِله من الفريق').click()
    await button(page, 'نعم، أزِله').click()
    await expect(page.getByText('لا أحد معك في الفريق بعد')).toBeVisible()
  })

  await test.step('he has no book to sell into, until an invite brings him back', async () => {
    // Made while the owner is still signed in, for the removed cashier has no team to create it
    // in.
    const code = await createInvite(page)
    await signOut(page)
    await signInAsStaff(page, CASHIER.phone, password)
    await expect(page.getByText('لست في فريق أي نشاط الآن')).toBeVisible()
    await expectAccessible(page)
    // Going straight to the sale page must end at the same message, without a save button.
    await page.goto('/new')
    await expect(page.getByText('لست في فريق أي نشاط الآن')).toBeVisible()
    await expect(button(page, 'حفظ')).toBeHidden()

    await button(page, 'أدخل رمز الدعوة').click()
    await field(page, 'رمز الدعوة').fill(code)
    await button(page, 'انضم').click()
    await expect(page).toHaveURL('/home')
    await expect(page.getByRole('button', { name: new RegExp(`^${OWNER.businessName}`) })).toBeVisible()
  })
})

test('a new password ends the old one', async ({ page }) => {
  const forgotten = await addCashier(page)
  await longPress(row(page, CASHIER.name), 'finger')
  await button(page, 'كلمة سر جديدة').click()
  await button(page, 'أنشئ كلمة السر').click()
  await expect(page.getByText('كلمة السر القديمة توقفت.')).toBeVisible()
  const password = await readPass(page)

  await signOut(page)
  await signInAsStaff(page, CASHIER.phone, forgotten)
  // The message does not say which of the two was wrong. The phone number stays in the form, so
  // only the password is typed again.
  await expect(page.getByRole('alert')).toHaveText('رقم الهاتف أو كلمة السر غير صحيحة.')
  await page.getByLabel('كلمة السر', { exact: true }).fill(password)
  await button(page, 'دخول').click()
  await expect(page).toHaveURL('/home')
})

test('somebody joins by an invite, starts a business of her own, and closes her account', async ({
  page,
}) => {
  await openTeam(page)
  await button(page, 'دور المدعو: بائع').click()
  await row(page, 'محاسب،').click()
  const code = await createInvite(page)
  // The 0/1 says that the invite allows one use and has had none yet.
  await expect(page.getByText('محاسب · 0/1 · تنتهي بعد')).toBeVisible()
  await expectAccessible(page)

  await test.step('she joins in the role of the invite', async () => {
    await signOut(page)
    await createAccount(page, { name: 'أمل', email: 'amal@example.com' })
    await page.waitForURL((url) => url.pathname !== '/signin')
    await page.goto('/team')
    await row(page, 'انضم إلى نشاط').click()
    // The code is typed in small letters, so joining must not depend on their case.
    await field(page, 'رمز الدعوة').fill(code.toLowerCase())
    await button(page, 'انضم').click()
    await expect(page.getByText(`أنت الآن في «${OWNER.businessName}»`)).toBeVisible()
    await expect(page.getByText('دورك: محاسب')).toBeVisible()
    await expect(page.getByText('أنت', { exact: true })).toBeVisible()
  })

  await test.step('her own business opens at once', async () => {
    await page.goto('/start-business')
    // Pressing Enter in the empty field sends the form without its button, and must give the same
    // kind of refusal: an alert and no new business.
    await field(page, 'اسم النشاط').press('Enter')
    await expect(page.getByRole('alert')).toHaveText('اكتب اسم النشاط.')
    await expectAccessible(page)
    await field(page, 'اسم النشاط').fill(' مقهى الواحة ')
    await button(page, 'أنشئ النشاط').click()
    // A new business may open at any of three pages, and each of them counts as success.
    await page.waitForURL(/\/(home|business-type|setup)$/)
  })

  await test.step('she is told what goes, and must type the word', async () => {
    await page.goto('/settings/close-account')
    // Two different counts of one: the business she created goes with the account, while in the
    // owner's business only her membership ends.
    await expect(page.getByText('وكل نشاط آخر أنشأته على هذا الحساب، نشاط واحد')).toBeVisible()
    await expect(page.getByText('عضويتك في نشاط واحد')).toBeVisible()
    // A near miss, one letter longer than the word asked for, must not unlock the button. The
    // right word does, even with spaces around it.
    await field(page, 'اكتب «حذف» للتأكيد').fill('احذف')
    await expect(button(page, 'احذف حسابي نهائيًا')).toBeDisabled()
    await expectAccessible(page)
    await field(page, 'اكتب «حذف» للتأكيد').fill(' حذف ')
    await button(page, 'احذف حسابي نهائيًا').click()
    await expect(page).toHaveURL('/signin')
    await expect(button(page, 'دخول الموظفين')).toBeVisible()
    await expect(page.getByRole('alertdialog')).toBeHidden()
  })
})

test('what is above his limits the cashier does with the PIN of the owner, and a wrong one is counted', async ({
  page,
}) => {
  // The PIN pad has a button for each digit, so the digits are pressed one after another, in
  // order.
  const type = async (pin: string) => {
    for (const digit of pin) await button(page, digit).click()
  }
  const password = await addCashier(page)
  await page.goto('/settings/pos')
  await row(page, 'ضع رمز موافقتي').click()
  // The same PIN is entered twice, first to go on and then to save, so a slip in the first entry
  // would be noticed.
  for (const step of ['التالي', 'احفظ الرمز']) {
    await type('2580')
    await button(page, step).click()
  }
  await expect(page.getByText('حُفظ رمز موافقتك. لا تعطه لأحد.')).toBeVisible()
  await expectAccessible(page)
  await signOut(page)
  await signInAsStaff(page, CASHIER.phone, password)
  await expect(page).toHaveURL('/home')

  const sale = await writeSale(page, { lines: [{ name: 'ثلاجة', price: 1500 }] })
  await page.goto(`/invoice/${sale}?cancel=1`)
  await field(page, 'سبب الإلغاء').fill('الزبون غيّر رأيه')
  await button(page, 'ألغِ البيع').click()
  // One digit off. The refusal uses up one try and leaves four.
  await type('2581')
  await expectAccessible(page)
  await button(page, 'وافِق').click()
  await expect(page.getByRole('alert')).toHaveText('الرمز غير صحيح. باقي 4 محاولات قبل أن يُقفل.')
  // Nothing is erased before typing again, so this works only if the refusal has emptied the
  // entry.
  await type('2580')
  await button(page, 'وافِق').click()
  await expect(page.getByText('أُلغي البيع')).toBeVisible()

  await test.step('at the till, a large discount waits for the same PIN', async () => {
    await page.goto('/pos')
    await button(page, 'صنف حر').click()
    await type('80')
    await expect(page.getByRole('dialog').getByText('80')).toHaveCSS('font-size', '30px')
    await button(page, 'أضفه إلى الفاتورة').click()
    await page.getByRole('button', { name: /^الفاتورة، قطعة واحدة/ }).click()
    await button(page, 'خصم').click()
    await button(page, 'نسبة %').click()
    await type('25')
    await button(page, 'طبّق').click()
    const question = page.getByRole('dialog', { name: 'موافقة مدير' })
    // The question names the discount, so whoever approves can see what the PIN is for.
    await expect(question).toContainText('25%')
    // The digits are looked for inside the question, since the till behind it can have digit
    // buttons too.
    for (const digit of '2580') await button(question, digit).click()
    await button(question, 'وافِق').click()
    await expect(page.getByText('الخصم 25%')).toBeVisible()

    // 25% of 80 is 20, so the button must ask for 60. This shows that the approved discount has
    // reached the total.
    await page.getByRole('button', { name: 'الدفع 60' }).last().click()
    await button(page, 'أتمّ البيع').click()
    await expect(page.getByText(/^تم البيع/)).toBeVisible()
  })
})
