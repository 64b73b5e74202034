/*
 * Drives the till through its screens as a seller does, then checks most results in the stored
 * books. Each test starts from a newly signed-up owner whose books are seeded with three products
 * and one customer. Seeding and reading the books both leave the app, so a test has to go to an
 * address of the app before it touches a screen again. Amounts in the books are whole thousandths
 * of a dinar, while the fields take dinars.
 */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import type { Books } from '@/core/books'
import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { drawerCount } from '@/core/till/drawer'
import { counted, NOUNS } from '@/core/values/counted'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp, whenAllFetched } from './support/app'
import { seed, storedBooks } from './support/seed'

/**
 * Only milk and sugar have a code here. The tea has none, so the tests tap it.
 */
const MILK = '6291041000015'
const SUGAR = '6291041000022'

const CARTS = 30

/** Prices that show a lost thousandth. */
const BOOKS = {
  settings: { modules: ['pos', 'stock'] as const },
  catalog: [
    aProduct({ id: 'milk', name: 'حليب', barcode: MILK, salePrice: 1_335, stock: 100 }),
    aProduct({ id: 'sugar', name: 'سكر', barcode: SUGAR, salePrice: 2_750, stock: 100 }),
    aProduct({ id: 'tea', name: 'شاي أخضر', salePrice: 4_005, stock: 100 }),
  ],
  customers: [aCustomer()],
}

/** As a barcode reader does: it types the code and Enter without a pause, wherever the focus is. */
async function read(page: Page, ...codes: readonly string[]): Promise<void> {
  for (const code of codes) {
    await page.keyboard.type(code)
    await page.keyboard.press('Enter')
  }
}

const payButton = (page: Page) => page.getByRole('button', { name: /^الدفع / })
/**
 * The button's name carries the number of pieces, so waiting for it also proves that every code
 * read so far has landed in the bill.
 */
const billButton = (page: Page, pieces: number) => button(page, `الفاتورة، ${counted(pieces, NOUNS.piece)}`)
const finish = (page: Page) => button(page.getByRole('dialog'), 'أتمّ البيع')

/**
 * Enters no amount and takes what the sheet proposes. The count of the drawer below relies on
 * these sales being paid wholly in cash.
 */
async function payExactly(page: Page): Promise<void> {
  await payButton(page).click()
  await finish(page).click()
}

const stockOf = ({ catalog }: Books) =>
  Object.fromEntries(catalog?.map(({ id, stock }) => [id, stock] as const) ?? [])

/** What the journal says of the cash that came in since the shift was opened. */
function drawerOf(books: Books) {
  // Takes the first shift in the list, which is enough while a test opens no more than one. The
  // expected cash comes from the journal, not from the figures on the screen.
  const [shift] = books.shifts ?? []
  const journal = journalOfLedger(books as Parameters<typeof journalOfLedger>[0])
  return drawerCount(journal, shift?.float ?? 0, shift?.openedAt ?? '')
}

// The order matters: the books are stored under the user who is signed in, so signing up comes
// first. `test.slow` triples the time limit.
test.beforeEach(async ({ page }) => {
  test.slow()
  await signUpAndSetUp(page)
  await seed(page, BOOKS)
})

test('a day at the till adds up: thirty sales by reader, a held one, a split payment, an exchange and the count', async ({
  page,
}) => {
  await page.goto('/shift')
  await field(page, 'رصيد البداية').fill('50')
  await button(page, 'فتح الوردية').click()
  await expect(button(page, 'احسب الفرق')).toBeVisible()
  await page.goto('/home')
  await button(page, 'نقطة البيع').first().click()
  await expect(button(page, 'شاي أخضر')).toBeVisible()
  await expectAccessible(page)

  await test.step('three taps sell one piece', async () => {
    await button(page, 'شاي أخضر').click()
    await payExactly(page)
    await expect(page.getByText('تم البيع · 1')).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('thirty carts are read as fast as a reader types', async () => {
    // The tea was sale 1, so the carts are the sales 2 to 31. Each is two milks and a sugar, 5.420
    // dinars.
    for (let sale = 2; sale <= 1 + CARTS; sale++) {
      // The next customer's goods are read while the payment of the last one is still leaving the screen.
      await read(page, MILK, SUGAR, MILK)
      await expect(billButton(page, 3)).toBeVisible()
      await payExactly(page)
      await expect(page.getByText(`تم البيع · ${sale}`)).toBeVisible()
    }
  })

  await test.step('one customer waits while the next is served', async () => {
    // The sugar is held while the milk is sold as sale 32. The held bills are opened from the
    // empty bill, and the sugar then stays in the bill as what the next step pays for.
    await read(page, SUGAR)
    await billButton(page, 1).click()
    await button(page, 'علّق').click()
    await read(page, MILK)
    await payExactly(page)
    await billButton(page, 0).click()
    await button(page, 'الفواتير المعلّقة').click()
    await page.getByRole('button', { name: /زبون نقدي.*سكر/ }).click()
    await expect(page.getByRole('dialog', { name: 'الفواتير المعلّقة' })).toBeHidden()
    await expect(page.getByRole('button', { name: 'سكر، 1' })).toBeVisible()
    await button(page, 'إغلاق').click()
  })

  await test.step('he pays a part by card and the rest in cash', async () => {
    await payButton(page).click()
    const sheet = page.getByRole('dialog')
    // The choice may be drawn as a radio or as a button, and either is accepted. Of 2.750 dinars,
    // 1 goes on the card and 1.750 is left for cash, so giving 5 must bring up the change.
    await sheet.getByRole('radio', { name: 'بطاقة' }).or(button(sheet, 'بطاقة')).first().click()
    await button(sheet, '1').click()
    await button(sheet, 'قسّم الدفع').click()
    await sheet.getByRole('radio', { name: 'نقدًا' }).or(button(sheet, 'نقدًا')).first().click()
    await button(sheet, '5').first().click()
    await finish(page).click()
    await expect(page.getByText('الباقي للزبون', { exact: true })).toBeVisible()
    await expect(page.getByText(`تم البيع · ${CARTS + 3}`)).toBeVisible()
  })

  await test.step('the tea of the first sale comes back for sugar, and the difference is handed back', async () => {
    await button(page, 'المزيد').click()
    await page.getByRole('button', { name: /^استبدال/ }).click()
    const sheet = page.getByRole('dialog')
    await sheet.getByRole('textbox').fill('شاي')
    await sheet.getByRole('button', { name: /^شاي أخضر/ }).click()
    await sheet.getByRole('button', { name: /^سكر/ }).click()
    await button(sheet, 'أكّد الاستبدال').click()
    await expect(sheet).toBeHidden()
    await expect(page.getByText(/^تم الاستبدال\. يُرد للزبون/)).toBeVisible()
  })

  // The carts × (2 × 1.335 + 2.750) + 4.005 + 1.335 + 2.750 − 1 by card − 1.255 handed back.
  const takings = CARTS * 5_420 + 4_005 + 1_335 + 1_750 - 1_255
  const books = await storedBooks(page)
  expect(drawerOf(books).expected).toBe(50_000 + takings)
  // Of 100 milks, 60 went in the carts and one past the held bill, which leaves 39. Sugar lost 30
  // to the carts, one to the split payment and one to the exchange, which leaves 68. The tea was
  // sold and came back.
  expect(stockOf(books)).toEqual({ milk: 99 - 2 * CARTS, sugar: 98 - CARTS, tea: 100 })
  // The till counted 33 sales, and the exchange accounts for the other two documents.
  expect(books.invoices).toHaveLength(CARTS + 5)

  await page.goto('/shift')
  // The field takes dinars, so 218,435 is typed as 218.435.
  await field(page, 'ما عددته').fill(String((50_000 + takings) / 1_000))
  await button(page, 'احسب الفرق').click()
  await expect(page.getByText('مطابق')).toBeVisible()
  await button(page, 'إقفال الوردية').click()
  await expect(button(page, 'فتح الوردية')).toBeVisible()
})

test('without a line, and loaded again in the middle of a cart, the till loses nothing and doubles nothing', async ({
  page,
  context,
}) => {
  await page.goto('/pos')
  await expect(button(page, 'حليب')).toBeVisible()
  // Everything the till loads has to be there before the line is cut, or the next steps would fail
  // for want of a file. The same wait is needed again after the reload.
  await whenAllFetched(page)
  await context.setOffline(true)
  await read(page, MILK, SUGAR)
  await expect(billButton(page, 2)).toBeVisible()

  await context.setOffline(false)
  await page.reload()
  await expect(billButton(page, 2)).toBeVisible()
  await whenAllFetched(page)
  await context.setOffline(true)
  await read(page, MILK)
  await payButton(page).click()
  // The second click must not sell the cart again. The checks below would show it as a second
  // invoice or payment, because `toMatchObject` also compares the length of a list.
  await finish(page).dblclick()
  await expect(page.getByText('تم البيع · 1')).toBeVisible()

  await context.setOffline(false)
  await page.reload()
  await expect(billButton(page, 0)).toBeVisible()
  const books = await storedBooks(page)
  // The milk read after the reload joins the one from before it: 2 × 1,335 + 2,750 is 5,420.
  expect(books.invoices).toMatchObject([{ total: 5_420, items: [{ qty: 2 }, { qty: 1 }] }])
  expect(books.payments).toMatchObject([{ amount: 5_420 }])
  expect(stockOf(books)).toEqual({ milk: 98, sugar: 99, tea: 100 })
})

test('the next day, an empty bill is for nobody, and goods that were left on one are not sold unseen', async ({
  page,
}) => {
  const customer = button(page, 'الفاتورة، الزبون سالم')
  await page.goto('/pos')
  await billButton(page, 0).click()
  await button(page, 'اختر زبونًا').click()
  await page.getByRole('button', { name: /^سالم/ }).click()
  await button(page, 'إغلاق').click()
  await expect(customer).toBeVisible()
  await button(page, 'رجوع').click()
  await button(page, 'نقطة البيع').first().click()
  // Waits for the till to be drawn first. `toBeHidden` also passes for a button that does not
  // exist yet, so without this line the next check would prove nothing.
  await expect(button(page, 'شاي أخضر')).toBeVisible()
  await expect(customer).toBeHidden()

  await button(page, 'شاي أخضر').click()
  await expect(billButton(page, 1)).toBeVisible()
  // Moves the page's clock on by one day, and the reload makes the till meet the old bill under
  // the new date. The question must name one piece, 4.005 and yesterday, in that order.
  await page.clock.setSystemTime(Date.now() + 24 * 3_600_000)
  await page.reload()
  const question = page.getByRole('alertdialog', { name: 'بقي دون حفظ' })
  await expect(question).toContainText(/قطعة واحدة.*4\.005.*أمس/)
  await button(question, 'علّقها').click()
  await expect(billButton(page, 0)).toBeVisible()
})
