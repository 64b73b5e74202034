/** A rep's day: his van goes out full, sells, comes back short, and his cash is handed over, one sale of it late. */
import { expect, type Locator, type Page, test } from '@playwright/test'

import type { Books } from '@/core/books'
import { aCustomer, anInvoice, anInvoiceLine, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct, aStockMove } from '@/core/stock/testing/fixtures'
import { isoDay, WEEKDAYS_AR, weekdayOf } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import type { Seed } from '@/store/testing/testBusiness'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { addLine, saveSale } from './support/sales'
import { seed, storedBooks } from './support/seed'
import { openTeam, readPass, row, signInAsOwner, signInAsStaff, signOut } from './support/team'

const REP = { name: 'علي الورفلي', phone: '0912345678' }
const [GROCER, BAKER] = ['بقالة الحرية', 'مخبز السلام']
const RICE = 'أرز'
const STOCK = 100

/**
 * Without a name this finds whichever dialog is open, so only one may be open at the time.
 */
const dialog = (page: Page, name?: string) => page.getByRole('dialog', { name })

/** The figure under a small label. */
const figure = (within: Page | Locator, label: string) =>
  within.getByText(label, { exact: true }).locator('..')

/**
 * Returns the password shown once the rep is added, which he needs to sign in later; it is read
 * before the page moves on to his permissions. The closing check waits until these are saved, as
 * the owner is signed out not long after.
 */
async function hireRep(page: Page): Promise<string> {
  await openTeam(page)
  await button(page, 'أضف موظفًا').click()
  await field(page, 'الاسم').fill(REP.name)
  await field(page, 'رقم الهاتف').fill(REP.phone)
  await button(page, 'أضف الموظف').click()
  const password = await readPass(page)
  await row(page, REP.name).click()
  await row(page, 'الصلاحيات').click()
  await button(page, 'الوظيفة: بدون وظيفة').click()
  await button(dialog(page), 'مندوب مبيعات').click()
  await button(page, 'حفظ الصلاحيات').click()
  await expect(page.getByRole('heading', { name: 'الحساب والفريق' })).toBeVisible()
  return password
}

/** From his round to the customer's door, and back when the sale is saved. */
async function sellOnRound(page: Page, customer: string, qty: number): Promise<void> {
  // Starts on the rep's round. The customer has to be on the invoice already, without being chosen
  // again. The last check expects a single invoice, so a customer can be served by this only once
  // a day.
  await page.getByRole('button', { name: customer }).click()
  await button(dialog(page), 'فاتورة').click()
  await expect(page.getByRole('button', { name: new RegExp(`: ${customer}$`) })).toBeVisible()
  await addLine(page, { name: RICE, qty })
  await saveSale(page)
  await page.goBack()
  await expect(page.getByRole('button', { name: customer })).toContainText('تمت الزيارة: فاتورة واحدة')
}

/**
 * The cash is counted first and compared afterwards: the verdict appears once the amount is
 * entered, and only then is the receipt confirmed.
 */
async function handOver(page: Page, cash: number, verdict: string): Promise<void> {
  await button(page, 'تسليم النقدية').click()
  await field(page, 'المبلغ المستلم').fill(String(cash))
  await button(page, 'احسب الفرق').click()
  await expect(dialog(page)).toContainText(verdict)
  await expectAccessible(page)
  await button(page, 'تأكيد الاستلام').click()
  await expect(dialog(page)).toBeHidden()
}

/** Two sacks for 20, sold by the rep before the cash of the first sale was handed over. */
function lateSale({ catalog = [], payments = [] }: Books): Seed {
  // The sale borrows the day, the author and the time of the first payment, so it belongs to the
  // same rep and lies before the handover. It needs the first sale to be in the books, hence the
  // error.
  const [product] = catalog
  const [first] = payments
  if (!product || !first) throw new Error('He has sold nothing yet')
  const { date, createdBy, createdAt } = first
  const written = { id: 'late', date, createdBy, createdAt }
  const items = [anInvoiceLine({ productId: product.id, name: RICE, qty: 2, unitPrice: 10_000 })]
  // All traces of a sale are written together: invoice, payment, stock move, and the product with
  // two fewer in stock. Were one left out, the sums at the end of the test would disagree.
  return {
    invoices: [anInvoice({ ...written, customerId: 'baker', customerName: BAKER, items, total: 20_000 })],
    payments: [aPayment({ ...written, invoiceId: 'late', amount: 20_000, method: 'cash' })],
    stockMoves: [
      aStockMove({ ...written, productId: product.id, qty: -2, reason: 'sale', invoiceId: 'late' }),
    ],
    catalog: [{ ...product, stock: product.stock - 2 }],
  }
}

// Ten sacks go out, three are sold and then two more turn up as sold, so five should come back,
// and four do. The cash is taken in two parts, 30 and then 20. Each step relies on what the one
// before has left in the books.
test('a van is loaded, sells and comes back short, and cash and stock agree though a sale came late', async ({
  page,
}) => {
  // The whole day may take five minutes, but a single action only fifteen seconds, so a missing
  // button fails long before the test runs out of time.
  test.setTimeout(300_000)
  page.setDefaultTimeout(15_000)
  const today = isoDay()
  await signUpAndSetUp(page, { businessType: 'جملة وتوزيع' })
  await seed(page, {
    customers: [aCustomer({ id: 'grocer', name: GROCER }), aCustomer({ id: 'baker', name: BAKER })],
    catalog: [aProduct({ id: 'rice', name: RICE, salePrice: 10_000, stock: STOCK })],
  })
  await page.goto('/home')
  const password = await hireRep(page)

  await test.step('the owner gives his rep a route for today', async () => {
    await page.goto('/routes')
    await expectAccessible(page)
    await button(page, 'خط جديد').first().click()
    await field(page, 'اسم الخط').fill('خط اليوم الأول')
    await button(page, 'أيام الزيارة: اختر').click()
    // The route is set for today's weekday, so it is due whenever the test runs.
    await page.getByRole('checkbox', { name: WEEKDAYS_AR[weekdayOf(today)] }).click()
    await expectAccessible(page)
    await button(page, 'تم').click()
    await button(page, 'المندوب: بدون مندوب').click()
    await button(dialog(page), REP.name).click()
    await button(page, 'أنشئ الخط').click()

    await button(page, 'أضف زبائن إلى الخط').click()
    // The baker is ticked first and so stands first on the route.
    for (const name of [BAKER, GROCER]) await page.getByRole('checkbox', { name }).click()
    await expectAccessible(page)
    await button(page, 'أضف 2 إلى الخط').click()
    await expect(dialog(page)).toBeHidden()
    // Moving the first customer down puts the grocer on top. The check takes whichever of the two
    // comes first on the page and expects it to be him.
    await button(page, 'إلى الأسفل').first().click()
    await expect(button(page, GROCER).or(button(page, BAKER)).first()).toHaveText(GROCER)
    await expectAccessible(page)
  })

  await test.step('the rep loads his van, and sells from it', async () => {
    await signOut(page)
    await signInAsStaff(page, REP.phone, password)
    await expect(page).toHaveURL('/home')
    // Another's day is not for him, whatever the link says.
    await page.goto('/rep-day?rep=somebody')
    await button(page, 'حمّل السيارة').click()
    // Arabic-Indic digits for 10, which the figure below shows as 10.
    await field(page, RICE).fill('١٠')
    await expectAccessible(page)
    await button(page, 'حفظ الحمولة').click()
    await expect(dialog(page)).toBeHidden()
    await expect(figure(page, 'المحمّل')).toContainText('10')

    await sellOnRound(page, GROCER, 3)
    // Three sacks at 10 dinars bring in 30, and 10 - 3 leaves 7 to come back.
    await expect(figure(page, 'المحصّل')).toContainText('30')
    await expect(figure(page, 'المتوقع رجوعه')).toContainText('7')
    await expectAccessible(page)
  })

  await test.step('the owner takes the cash of the sale that he knows of', async () => {
    await signOut(page)
    await signInAsOwner(page)
    await page.goto('/reps')
    await expect(figure(page, 'النقدية لدى المندوب، منذ بداية اليوم')).toContainText('30')
    await expectAccessible(page)
    // The owner has received exactly what the books expect of the rep so far. From here his cash
    // is counted since this handover and no longer since the morning.
    await handOver(page, 30, 'مطابق')
    await expect(figure(page, 'النقدية لدى المندوب، منذ آخر تسليم')).toContainText('0')
    await expect(figure(page, 'سُلّم اليوم (1)')).toContainText('30')
    // What his second phone has sold since the morning, and could not send before.
    await seed(page, lateSale(await storedBooks(page)))
    await page.goto('/home')
  })

  await test.step('the rep counts what he brings home', async () => {
    await signOut(page)
    await signInAsStaff(page, REP.phone, password)
    await expect(page).toHaveURL('/home')
    await page.goto('/rep-day')
    // The two sacks of the late sale are taken off as well: 7 - 2.
    await expect(figure(page, 'المتوقع رجوعه')).toContainText('5')
    await button(page, 'الجرد آخر اليوم').click()
    // Four are counted where five were expected, which leaves one sack missing.
    await field(page, RICE).fill('4')
    await expectAccessible(page)
    await button(page, 'حفظ الجرد').click()
    await expect(page.getByText('عجز في صنف واحد')).toBeVisible()
    // To take it out of the stock is for whoever answers for that.
    await expect(button(page, 'سجّل العجز في المخزون')).toBeHidden()
  })

  await test.step('the owner takes the rest of the cash, and books what is missing', async () => {
    await signOut(page)
    await signInAsOwner(page)
    await page.goto('/reps')
    // The late sale is dated before the handover but was not part of it. Its 20 must still show up
    // as cash with the rep and not be lost behind the handover.
    await expect(figure(page, 'النقدية لدى المندوب، منذ آخر تسليم')).toContainText('20')
    await handOver(page, 20, 'مطابق')

    await button(page, `يوم ${REP.name}`).click()
    // Books the shortage and waits until that is reported, so that the undo between the two calls
    // finds something to take back.
    const book = async () => {
      await button(page, 'سجّل العجز في المخزون').click()
      await button(page.getByRole('alertdialog'), 'سجّل').click()
      await expect(page.getByText('سُجّل العجز في المخزون.')).toBeVisible()
    }
    await book()
    await expectAccessible(page)
    // Booked, undone and booked again, the missing sack may count only once in the sums below.
    await button(page, 'تراجع عن تسجيل العجز').click()
    await book()
  })

  const { shifts = [], payments = [], stockMoves = [] } = await storedBooks(page)
  // All cash counted at the handovers, 30 + 20, equals all that the customers paid, the late sale
  // included.
  expect(sumOf(shifts, ({ counted = 0 }) => counted)).toBe(sumOf(payments, ({ amount }) => amount))
  // Of 100 sacks, 3 + 2 were sold and 1 was booked as missing, which leaves 94: the same as ten
  // going out and four coming back. Loading the van must therefore not change the total by itself.
  expect(STOCK + sumOf(stockMoves, ({ qty }) => qty)).toBe(STOCK - 10 + 4)
})
