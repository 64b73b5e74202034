/** A phone shop's counter: a device comes in, gets a part from the shelf, and goes back with its bill and its warranty. */
import { expect, type Page, test } from '@playwright/test'

import { accountBalanceOf } from '@/core/parties/remaining'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct, aSerialUnit, aStockMove } from '@/core/stock/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { printedHtml } from './support/paper'
import { seed, storedBooks } from './support/seed'

/**
 * The bare fifteen digits. The intake types the same number as '35-693803 5643809', so the receipt
 * and the stored ticket match this constant only if the dash and the space are dropped on the way
 * in.
 */
const IMEI = '356938035643809'

/**
 * Money in the books is in thousandths of a dinar: the price of 150_000 is what the screens call
 * 150. The stock of 5 has to agree with the count move seeded beside it in openShop.
 */
const screen = aProduct({
  id: 'screen',
  name: 'شاشة Galaxy A54',
  salePrice: 150_000,
  costPrice: 90_000,
  stock: 5,
  trackStock: true,
  warrantyMonths: 3,
})

/**
 * Signing up comes first, because the seed goes into the books of a shop that is already set up.
 * The move of 5 accounts for the catalogue's stock of 5, so the drop to 4 at the end can come from
 * the repair alone.
 */
async function openShop(page: Page): Promise<void> {
  await signUpAndSetUp(page, { businessType: 'هواتف وإلكترونيات' })
  await seed(page, {
    customers: [aCustomer({ id: 'salem', name: 'سالم الورفلي', phone: '0912345678' })],
    catalog: [screen],
    stockMoves: [aStockMove({ id: 'counted', productId: 'screen', qty: 5, reason: 'count' })],
  })
}

test('a device comes in with a deposit, gets a part from the shelf, and leaves billed once', async ({
  page,
}) => {
  // Triples the time allowed, since one test walks through the whole life of a ticket.
  test.slow()
  await openShop(page)

  await test.step('the counter takes it in', async () => {
    await page.goto('/home')
    await button(page, 'الصيانة').click()
    await button(page, 'تذكرة جديدة').click()
    await page.getByRole('button', { name: /^الزبون:/ }).click()
    await page.getByRole('button', { name: /^سالم الورفلي/ }).click()
    // Nobody typed this number: it comes along with the customer just picked.
    await expect(field(page, 'رقم الهاتف')).toHaveValue('0912345678')
    await field(page, 'الجهاز').fill('Galaxy A54')
    await field(page, 'العطل كما يصفه الزبون').fill('الشاشة مكسورة')
    await field(page, 'IMEI أو الرقم التسلسلي').fill('35-693803 5643809')
    await page.getByRole('checkbox', { name: 'الشاحن' }).click()
    // Arabic digits on purpose: the estimate has to be accepted as typed on a local keyboard.
    await field(page, 'التكلفة التقديرية (د.ل)').fill('١٧٠')
    await field(page, 'العربون (د.ل)').fill('50')
    await expectAccessible(page)
    // A double click stands for an impatient hand. The second click must not open a second ticket,
    // which the single work order expected at the end verifies.
    await button(page, 'استلم الجهاز').dblclick()
    await expect(page.getByText('استُلم الجهاز، تذكرة رقم 1')).toBeVisible()
    await expectAccessible(page)
    await button(page, 'اطبع إيصال الاستلام').click()
    expect(await printedHtml(page)).toContain(IMEI)
    await button(page, 'عرض التذكرة').click()
  })

  await test.step('the workshop fits a new screen', async () => {
    await button(page, 'ابدأ الفحص').click()
    await button(page, 'القطع والمصنعية').click()
    await button(page, 'أضف قطعة').click()
    // The part may be offered under its own name or under a button that adds one more of it. The
    // pattern takes either, and first() is needed because a click on a locator with several
    // matches fails.
    await page
      .getByRole('button', { name: /زد .*شاشة|شاشة Galaxy/ })
      .first()
      .click()
    await button(page, 'أضف إلى الفاتورة').click()
    await button(page, 'أضف مصنعية').click()
    await field(page, 'اسم المصنعية').fill('تركيب')
    await field(page, 'السعر، تركيب').fill('20')
    await expectAccessible(page)
    await button(page, 'احفظ').click()
    // 150 for the screen and 20 for labour make 170; less the deposit of 50, 120 is due. The step
    // up to the parent is needed because the label's own element does not hold the figure.
    await expect(page.getByText('المستحق عند التسليم').locator('..')).toContainText('120')
    await button(page, 'الجهاز جاهز').click()
    await expect(button(page, 'أبلغه على واتساب')).toBeVisible()
  })

  await test.step('its owner pays the rest, and takes it home with a warranty', async () => {
    await page.goto('/repairs')
    await expectAccessible(page)
    await page.getByRole('button', { name: 'تذكرة رقم 1، سالم الورفلي، Galaxy A54' }).click()
    await button(page, 'تسليم الجهاز').click()
    // The rest is filled in beforehand, so handing over without typing settles the bill.
    await expect(field(page, 'المبلغ المدفوع الآن (د.ل)')).toHaveValue('120')
    await expectAccessible(page)
    // Clicked twice again: a repeated handover would show up below as a second invoice, a third
    // payment or another screen off the shelf.
    await button(page, 'سلّم وأصدر الفاتورة').dblclick()
    await expect(page).toHaveURL(/\/invoice\//)
    await page
      .getByRole('button', { name: /^طباعة|^اطبع/ })
      .first()
      .click()
    expect(await printedHtml(page)).toContain('الضمان')
  })

  const books = await storedBooks(page)
  const { invoices, payments, entries, workOrders, catalog } = books
  // An array given to toMatchObject must also match in length, so this proves that there is
  // exactly one invoice. Its total is the full 170_000, with the deposit counted as a payment and
  // not as a discount.
  expect(invoices).toMatchObject([{ total: 170_000, paymentType: 'cash', customerId: 'salem' }])
  expect(workOrders).toMatchObject([
    { status: 'delivered', serial: IMEI, invoiceId: invoices?.[0]?.id, depositIds: [expect.any(String)] },
  ])
  // Without a comparer, sort() compares numbers as text, and '120000' comes before '50000'. The
  // expected list follows that order, not the order of size.
  expect(payments?.map(({ amount }) => amount).sort()).toEqual([120_000, 50_000])
  // Entries carry signs, so books in balance add up to zero; the customer's own account must be
  // settled as well.
  expect(sumOf(entries, ({ amount }) => amount)).toBe(0)
  expect(accountBalanceOf(books, 'salem')).toBe(0)
  expect(catalog?.find(({ id }) => id === 'screen')?.stock).toBe(4)
})

test('an intake half written is there again after a reload, and is offered after the app was closed', async ({
  page,
}) => {
  // Once a listener is there, Playwright leaves each dialog to it, and an unanswered one would
  // block the page. Accepting lets a reload go through if the browser asks about unsaved writing.
  page.on('dialog', (dialog) => dialog.accept())
  await openShop(page)
  await page.goto('/repair/new')
  await field(page, 'الجهاز').fill('Galaxy A54')
  await page.reload()
  await expect(field(page, 'الجهاز')).toHaveValue('Galaxy A54')

  // Coming in through the register is a different case from a reload: the form starts empty, and
  // the draft returns only when it is asked for.
  await page.goto('/repairs')
  await button(page, 'تذكرة جديدة').click()
  await expect(field(page, 'الجهاز')).toHaveValue('')
  await button(page, 'أكمل الكتابة').click()
  await expect(field(page, 'الجهاز')).toHaveValue('Galaxy A54')
})

test('the register tells where a device is, and takes in what the shelf holds without a number', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'هواتف وإلكترونيات' })
  // Two phones are on the shelf but one has a number, which leaves a difference of one for the
  // register to report and the test to fill.
  await seed(page, {
    catalog: [aProduct({ id: 'phone', name: 'Galaxy S24', serialized: true, trackStock: true, stock: 2 })],
    stockMoves: [aStockMove({ id: 'counted', productId: 'phone', qty: 2, reason: 'count' })],
    serialUnits: [aSerialUnit({ productId: 'phone', serial: IMEI })],
  })
  await page.goto('/account')
  await page.getByRole('button', { name: /^الأجهزة/ }).click()
  // The last four digits of the seeded number are enough to find the device.
  await field(page, 'ابحث برقم IMEI أو الرقم التسلسلي').fill('3809')
  await expect(page.getByText('سُجّل من المخزون الموجود')).toBeVisible()
  await expectAccessible(page)

  await button(page, 'سجّل أرقامها').click()
  // Typed in small letters with a dash, and expected further down as SN778812: numbers are brought
  // to one form before they are kept.
  await field(page, 'IMEI 1 أو الرقم التسلسلي، جهاز 1').fill('sn-778812')
  await button(page, 'احفظ الأرقام').dblclick()
  // With the second number saved, two units stand against a stock of two, so the notice of
  // differences has to go.
  await expect(page.getByText('فروق بين الأجهزة والمخزون')).toBeHidden()
  await page.getByRole('button', { name: /^Galaxy S24/ }).click()
  await expect(page.getByText('SN778812')).toBeVisible()
  await expectAccessible(page)
})
