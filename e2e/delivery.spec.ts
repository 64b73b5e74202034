/** A restaurant's deliveries: by its own drivers, who bring the money, and by an app, which keeps a share of it. */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import type { Books } from '@/core/books'
import { ACCOUNT } from '@/core/money/chart'
import { advanceOutstanding } from '@/core/staff/payroll'
import { anEmployee } from '@/core/staff/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { drawerCount } from '@/core/till/drawer'
import { expectAccessible } from './support/accessibility'
import { button, field, openTab, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

const DRIVER = 'فرج الدرسي'
const DISH = 'شاورما'

type Caller = { readonly phone: string; readonly name: string; readonly address: string }

const SALEM = { phone: '0911111111', name: 'سالم', address: 'السراج' }
const HUDA = { phone: '0922222222', name: 'هدى', address: 'قرجي' }
const ALI = { phone: '0933333333', name: 'علي', address: 'باب بن غشير' }

const sheet = (page: Page) => page.getByRole('dialog')

/** In the topmost sheet, if several have such a button. */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()

/** At the till: the dish onto the bill, and how it leaves. */
async function ring(page: Page, way: string): Promise<void> {
  await button(page, DISH).click()
  // The label expects exactly one piece, so the bill has to be empty before each ring.
  await press(page, /^الفاتورة، قطعة واحدة/)
  // The way out may be drawn as a radio or as a plain button, and either is accepted. A click
  // needs exactly one match, so a screen that offered both would fail here.
  await sheet(page)
    .getByRole('radio', { name: way })
    .or(button(sheet(page), way))
    .click()
}

/** Whoever rings a second time need not say where he lives. */
async function takeCall(page: Page, { phone, name, address }: Caller, isKnown = false): Promise<void> {
  await ring(page, 'توصيل')
  await press(page, /^أرسل للتوصيل/)
  await field(page, 'الهاتف').fill(phone)
  // For a known caller the phone number alone must bring back name and address. No zone is picked
  // on this path, yet the total checked below is the same, so the delivery fee has to come back
  // with him too.
  if (isKnown) {
    await expect(field(page, 'اسم الزبون')).toHaveValue(name)
    await expect(field(page, 'العنوان')).toHaveValue(address)
  } else {
    await field(page, 'اسم الزبون').fill(name)
    await field(page, 'العنوان').fill(address)
    await press(page, 'المنطقة: اختر المنطقة')
    await press(page, /^قريبة/)
    // He looks at the bill once more. What he has typed waits.
    await press(page, 'إغلاق')
    await press(page, /^أرسل للتوصيل/)
    await expect(field(page, 'العنوان')).toHaveValue(address)
  }
  // The dish at 20 and the zone's fee of 5 make 25. The books count in thousandths, so 20_000
  // there is 20 on screen. The step to the parent element is needed because the label alone does
  // not hold the figure.
  await expect(sheet(page).getByText('الإجمالي عند الاستلام').locator('..')).toContainText('25')
  await button(page, 'أرسل الطلب للمطبخ').click()
}

async function sendOut(page: Page, number: number): Promise<void> {
  // This takes the first order that can leave, whatever its number. The check on the sheet then
  // fails unless that is the expected one, so callers must send orders out in the sequence in
  // which the page lists them.
  await button(page, 'خرج مع السائق').first().click()
  await expect(sheet(page)).toContainText(`طلب ${number}`)
  await button(page, `خرج مع ${DRIVER}`).click()
  await expect(page.getByText(`خرج الطلب رقم ${number} مع ${DRIVER}.`)).toBeVisible()
}

/**
 * Works out what the drawer should hold from the stored books through the core's own journal,
 * independent of what the screen says. It reads the first shift alone, so it suits a test that
 * opens just one; without a shift the float counts as 0.
 */
function drawerOf(books: Books) {
  const [shift] = books.shifts ?? []
  return drawerCount(journalOfLedger(books as never), shift?.float ?? 0, shift?.openedAt ?? '').expected
}

test.beforeEach(async ({ page }) => {
  // Triples the time allowed, as each test here signs up, seeds and then goes through many pages.
  test.slow()
  await signUpAndSetUp(page, { businessType: 'مطعم' })
  // Later checks lean on these values: the price of 20_000 is behind the sums of both tests, and
  // the id 'faraj' is how the driver's advance is found in the payroll.
  await seed(page, {
    catalog: [aProduct({ id: 'dish', name: DISH, salePrice: 20_000, trackStock: false })],
    employees: [anEmployee({ id: 'faraj', name: DRIVER, title: 'سائق' })],
  })
})

test('three deliveries go out, one comes back, and the driver is five short', async ({ page }) => {
  await test.step('the owner sets a zone, and opens the drawer', async () => {
    await page.goto('/account')
    await page.getByText('التوصيل والتطبيقات', { exact: true }).click()
    await press(page, 'أضف منطقة')
    await field(page, 'اسم المنطقة').fill('قريبة')
    // The fee is typed in Arabic-Indic digits, and the saved zone must show it as 5.
    await field(page, 'رسوم التوصيل (د.ل)').fill('٥')
    await expectAccessible(page)
    await button(page, 'احفظ').click()
    await expect(page.getByRole('button', { name: /^قريبة/ })).toContainText('5 د.ل')
    await expect(page.getByText(DRIVER)).toBeVisible()
    await expectAccessible(page)

    await page.goto('/shift')
    // This float is half of the closing count: 50 here and the 45 handed over later make the 95
    // that is counted.
    await field(page, 'رصيد البداية').fill('50')
    await button(page, 'فتح الوردية').click()
    await expect(button(page, 'احسب الفرق')).toBeVisible()
  })

  await test.step('three customers ring, one of them twice', async () => {
    await page.goto('/pos')
    // Orders are numbered from 1 in the sequence of the calls, and the later steps pick them by
    // these numbers, so the calls cannot be reordered on their own.
    await takeCall(page, SALEM)
    await expect(page.getByText('أُرسل طلب التوصيل رقم 1 للمطبخ')).toBeVisible()
    await takeCall(page, HUDA)
    await expect(page.getByText('أُرسل طلب التوصيل رقم 2 للمطبخ')).toBeVisible()
    await takeCall(page, ALI)
    await expect(page.getByText('أُرسل طلب التوصيل رقم 3 للمطبخ')).toBeVisible()
    // This has to follow his first call, which is what stored the name and address expected now.
    await takeCall(page, SALEM, true)
    await expect(page.getByText('أُرسل طلب التوصيل رقم 4 للمطبخ')).toBeVisible()
  })

  await test.step('three leave with the driver, and the fourth is called off', async () => {
    await press(page, 'المزيد')
    await press(page, /^التوصيل/)
    await expect(page.getByText('قيد التحضير · 4')).toBeVisible()
    await expectAccessible(page)
    for (const number of [1, 2, 3]) await sendOut(page, number)
    // Three orders at 25 make 75. Either a button that gives the sum or a text with the bare count
    // will do.
    await expect(
      button(page, `${DRIVER} · معه 3 طلبات بقيمة 75`).or(page.getByText('معه 3 طلبات')),
    ).toBeVisible()

    await button(page, 'خيارات الطلب 4').click()
    await press(page, /^إلغاء الطلب/)
    // Choosing "other" calls for a reason in words. The first press is refused and the sheet stays
    // open, so the same button is pressed again once the text is there.
    await sheet(page).getByRole('radio', { name: 'غير ذلك' }).click()
    await button(sheet(page), 'إلغاء الطلب').click()
    await expect(page.getByRole('alert')).toHaveText('اكتب سبب الإلغاء.')
    await sheet(page).getByRole('textbox', { name: 'سبب الإلغاء' }).fill('طلبه مرتين')
    await button(sheet(page), 'إلغاء الطلب').click()
    await expect(page.getByText('أُلغي الطلب رقم 4.')).toBeVisible()
  })

  await test.step('nobody opens to the second, and he comes back with it', async () => {
    await button(page, 'وصل الطلب 1').click()
    await expect(page.getByText(/^وصل \d\d:\d\d/)).toBeVisible()
    // The order that came back waits among those ready to leave and no longer counts against the
    // driver. He is left with orders 1 and 3, which is 2 × 25 = 50, and the sums from here on rest
    // on that.
    await button(page, 'خيارات الطلب 2').click()
    await press(page, /^رجع الطلب/)
    await expect(page.getByText('جاهز للخروج · 1')).toBeVisible()
  })

  await test.step('the drawer does not close while he carries money', async () => {
    await page.goto('/shift')
    await expect(page.getByText(`السائق ${DRIVER} معه طلبين بقيمة 50`)).toBeVisible()
    await expectAccessible(page)
    await button(page, 'حاسب السائق').click()
  })

  await test.step('he hands over 45 of 50, and owes the rest', async () => {
    await button(page, 'حاسب السائق').click()
    await expect(field(page, 'المبلغ المستلم')).toHaveValue('50')
    // The form proposes the full 50. With 45 typed, again in Arabic-Indic digits, 5 are missing,
    // and the choice below books them as an advance to the driver.
    await field(page, 'المبلغ المستلم').fill('٤٥')
    await expect(sheet(page).getByText('العجز 5 د.ل')).toBeVisible()
    await sheet(page).getByText('سلفة على السائق').click()
    await expectAccessible(page)
    // Order 3 was never marked as arrived, yet it is settled along with order 1: he answers for
    // both, and the books read at the end hold a sale to each of the two customers.
    await button(page, 'تأكيد المحاسبة').click()
    await expect(page.getByText('تمت محاسبة طلبين بقيمة 50، وسُجّل العجز 5 سلفة على السائق.')).toBeVisible()
  })

  await test.step('the drawer is counted, and agrees', async () => {
    await page.goto('/shift')
    await expect(page.getByText('حاسب على طلبين بقيمة 50')).toBeVisible()
    // The 5 that are missing must not show up as a difference in the drawer: 50 of float and 45
    // received are all that it should hold.
    await field(page, 'ما عددته').fill('95')
    await button(page, 'احسب الفرق').click()
    await expect(page.getByText('مطابق')).toBeVisible()
    await button(page, 'إقفال الوردية').click()
    await expect(button(page, 'فتح الوردية')).toBeVisible()
  })

  const books = await storedBooks(page)
  // Neither the order that came back nor the one called off leaves an invoice. Sorting makes the
  // comparison independent of the sequence in which the invoices are stored.
  expect(
    books.invoices?.map(({ total, customerName, channel }) => [total, customerName, channel]).sort(),
  ).toEqual([
    [25_000, 'سالم', 'delivery'],
    [25_000, 'علي', 'delivery'],
  ])
  // Sales came to 50_000, but the drawer grows by the 45_000 received; the other 5_000 must stand
  // as the driver's outstanding advance, checked next.
  expect(drawerOf(books)).toBe(50_000 + 45_000)
  expect(advanceOutstanding(books.payroll, 'faraj')).toBe(5_000)
  // Who rang twice is one customer, with one address.
  expect(books.customers?.map(({ name, addresses }) => [name, addresses?.length]).sort()).toEqual(
    [SALEM, HUDA, ALI].map(({ name }) => [name, 1]).sort(),
  )
})

test("an app's order is recorded, and its money arrives less the commission", async ({ page }) => {
  await test.step('the owner adds the app with its share', async () => {
    await page.goto('/settings/delivery')
    await press(page, 'أضف تطبيق توصيل')
    await field(page, 'اسم التطبيق').fill('بريستو')
    // The upper bound itself is refused, so a share has to stay below 50.
    await field(page, 'نسبة العمولة %').fill('50')
    await button(page, 'احفظ').click()
    await expect(page.getByRole('alert')).toHaveText('نسبة العمولة بين 0 و50%.')
    // Arabic-Indic digits, the Arabic decimal separator and the percent sign come together here,
    // and the entry must still be read as 12.5.
    await field(page, 'نسبة العمولة %').fill('١٢٫٥٪')
    await expectAccessible(page)
    await button(page, 'احفظ').click()
    await expect(page.getByText('بريستو · العمولة 12.5%')).toBeVisible()
  })

  await test.step('its tablet beeps: one dish, paid to the app', async () => {
    await page.goto('/pos')
    // The app stands among the ways a bill can leave, under the name it was just given, so no
    // caller, zone or fee is asked for.
    await ring(page, 'بريستو')
    await field(page, 'رقم الطلب في التطبيق').fill('512')
    await press(page, /^سجّل طلب بريستو/)
    await expect(page.getByText('سُجّل طلب بريستو رقم 512.')).toBeVisible()
  })

  await test.step('an app with orders stays', async () => {
    await page.goto('/settings/delivery')
    await press(page, /^بريستو/)
    // The refusal depends on the order recorded in the step before; the app must still be there
    // for the payout that follows.
    await button(page, 'احذف التطبيق').click()
    await expect(page.getByRole('alert')).toHaveText('على هذا التطبيق طلبات مسجّلة، فلا يُحذف.')
  })

  await test.step('it pays 17.5 of 20', async () => {
    await page.goto('/home')
    await press(page, /^مستحقات بريستو/)
    // The commission is worked out from what arrived: 12.5% of 20 is 2.5, and 20 − 2.5 = 17.5, so
    // nothing remains to be collected.
    await field(page, 'المبلغ المستلم (د.ل)').fill('17.5')
    await expect(page.getByText(/عمولة بريستو 2\.5 \(12\.5%\)/)).toBeVisible()
    await button(page, 'أكّد الاستلام').click()
    await expect(page.getByText('لا يتبقى شيء قيد التحصيل.')).toBeVisible()
    // A count of zero would also hold on a page that has not drawn yet, so the tab is opened
    // before looking.
    await page.goto('/home')
    await openTab(page, 'الرئيسية')
    await expect(page.getByText('مستحقات بريستو')).toHaveCount(0)
  })

  const books = await storedBooks(page)
  // The invoice keeps the full 20_000, not the sum after commission. Its note carries two numbers:
  // 1 is the restaurant's own, 512 the one typed from the app.
  expect(books.invoices).toMatchObject([{ total: 20_000, channel: 'app', notes: 'طلب رقم 1 · بريستو 512' }])
  const balances = balancesOf(journalOfLedger(books as never))
  // Commission and cash together give back the whole sale: 2_500 + 17_500 = 20_000.
  expect(balances.get(ACCOUNT.appCommission)).toBe(2_500)
  expect(balances.get(ACCOUNT.cash)).toBe(17_500)
})
