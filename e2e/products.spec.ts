/*
 * Checks products from their form through to sales, returns, purchases and stock. Some tests work
 * wholly through the screens, others seed a catalogue first and measure the layout or read the
 * stored books at the end. Money is stored in thousandths, while quantities are stored in the
 * product's own unit, so changing that unit also changes what the stored stock and cost mean.
 */
import { expect, type Page, test } from '@playwright/test'

import { lineQtyText } from '@/core/catalogue/packs'
import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, create, field, signUpAndSetUp } from './support/app'
import { fillSale, saveSale } from './support/sales'
import { seed, storedBooks } from './support/seed'

const RICE = 'أرز بسمتي'

// Applies to each test in this group by itself, not to all of them together.
test.describe.configure({ timeout: 120_000 })

const body = (page: Page) => page.getByRole('main')

async function openProducts(page: Page): Promise<void> {
  await page.goto('/home')
  await button(page, 'الأصناف').click()
  await expect(page).toHaveURL('/products')
}

test('a product is added, sold, recounted and deleted, and the deletion is taken back', async ({ page }) => {
  await signUpAndSetUp(page)
  await openProducts(page)
  await expect(body(page)).toContainText('لا أصناف بعد')
  await button(page, 'إضافة صنف').first().click()
  await field(page, 'اسم الصنف').fill(RICE)
  await page.getByRole('button', { name: /^التصنيف:/ }).click()
  await button(page, 'تصنيف جديد…').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  await field(page, 'التصنيف').fill('مواد غذائية')
  await field(page, 'سعر البيع (د.ل)').fill('12.5')
  await field(page, 'التكلفة (د.ل)').fill('10')
  await field(page, 'الكمية الآن').fill('10')
  await field(page, 'نبّهني عند').fill('8')
  await expectAccessible(page)
  await button(page, 'حفظ').click()

  // A locator is looked up anew at each use, so this one serves after later visits to the list as
  // well.
  const row = button(page, RICE)
  await expect(row).toContainText('الكمية ⁦10⁩')
  await expectAccessible(page)

  await button(page, 'رجوع').click()
  await create(page, 'فاتورة جديدة')
  // Three of ten are sold. The seven left are below the warning level of 8, so the list must say
  // that the product is running low.
  await fillSale(page, { lines: [{ name: RICE, qty: 3 }] })
  await saveSale(page)
  await openProducts(page)
  await expect(row).toContainText('قارب على النفاد')
  await row.click()
  await expect(page.getByRole('group', { name: 'المبيعات' })).toContainText('37.5')
  // Three sold at 12.5 make 37.5; at a cost of 10 each, 7.5 of that is profit.
  await expect(page.getByRole('group', { name: 'الربح' })).toContainText('7.5')
  await expectAccessible(page)

  await button(page, 'المزيد').click()
  await button(page, 'تعديل الصنف والسعر').click()
  // The books expect 7. Typing 6 must be recorded as a manual adjustment, and 6 is what the
  // deletion sheet and the undo show later.
  await field(page, 'الكمية الآن').fill('6')
  await button(page, 'حفظ').click()
  await button(page, 'الحركات').click()
  await expect(body(page)).toContainText('تعديل يدوي')

  await button(page, 'المزيد').click()
  await button(page, 'حذف الصنف').click()
  const sheet = page.getByRole('dialog', { name: `حذف «${RICE}»؟` })
  await expect(sheet).toContainText('في المخزون منه 6.')
  // The one document is the sale made above.
  await expect(sheet).toContainText('مذكور في مستند واحد')
  await expectAccessible(page)
  await button(sheet, 'نعم، احذفه').click()
  await expect(page).toHaveURL('/products')
  await expect(row).toBeHidden()
  await button(page, 'تراجع').click()
  await expect(row).toContainText('الكمية ⁦6⁩')

  for (const address of ['/product/gone', '/product/edit/gone']) {
    await page.goto(address)
    await expect(body(page)).toContainText('لم يعد هذا الصنف موجودًا')
  }
})

test('neither the cost of a dear product nor a long quantity runs into what stands beside it', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  // Stock is in units and cost in thousandths, so both show as 1,234,567.891 and one expectation
  // serves for the two figures.
  const dear = { id: 'generator', unit: 'قطعة', stock: 1_234_567.891, costPrice: 1_234_567_891 }
  await seed(page, { catalog: [aProduct(dear)] })
  await page.goto('/product/generator')
  for (const label of ['تكلفته الآن', 'في المخزون']) {
    const figure = page.getByRole('group', { name: label })
    await expect(figure).toContainText('1,234,567.891')
    // Content wider than its box would make this difference positive.
    expect(await figure.evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth)).toBe(0)
  }
})

test('bags that differ in the weight at the end of their name alone are told apart wherever one is chosen', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const names = ['250غ', '500غ'].map((weight) => `بن محمص برازيلي سانتوس تحميص وسط ${weight}`)
  // The last four characters are the weight, the only part that differs, so they make distinct
  // ids.
  await seed(page, { catalog: names.map((name) => aProduct({ id: name.slice(-4), name })) })
  // Compares the size of the content with that of its box in both directions, as a name can be cut
  // at the end of a line or after a number of lines. Polling gives the layout time to settle.
  const expectWhole = async (name: string) => {
    const shown = page.getByText(name, { exact: true }).filter({ visible: true }).last()
    const cutOff = () =>
      shown.evaluate((text) => [text.scrollWidth - text.clientWidth, text.scrollHeight - text.clientHeight])
    await expect.poll(cutOff).toEqual([0, 0])
  }

  await page.goto('/products')
  for (const name of names) await expectWhole(name)
  await button(page, names[0] ?? '').click()
  await expect(page.getByRole('heading', { level: 1 })).toHaveText(names[0] ?? '')
  await expectWhole(names[0] ?? '')

  await page.goto('/pos')
  for (const name of names) {
    await expectWhole(name)
    await button(page, name).click()
  }
  await page.getByRole('button', { name: /^الفاتورة، آخرها/ }).click()
  for (const name of names) await expectWhole(name)
})

/** On a paper, that of its last line. */
async function chooseUnit(page: Page, label: RegExp, unit: string): Promise<void> {
  await page.getByRole('button', { name: label }).last().click()
  await page.getByRole('dialog').getByText(unit, { exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

test('goods that are counted in cartons from now on are sold, taken back and bought by the can as well', async ({
  page,
}) => {
  // Its trade has no packs.
  await signUpAndSetUp(page, { businessType: 'هواتف وإلكترونيات' })
  const cola = { id: 'cola', name: 'كولا', unit: 'حبة', stock: 240, costPrice: 750, salePrice: 1_000 }
  await seed(page, { catalog: [aProduct(cola)] })
  await page.goto('/product/edit/cola')
  await chooseUnit(page, /^الوحدة/, 'كرتونة')
  // States that the 240 in stock are cans. At 24 to a carton they become 10 cartons.
  await page.getByRole('radio', { name: '240 حبة' }).click()
  await field(page, 'كم حبة في الكرتونة؟').fill('24')
  // The price of a single can. A carton still costs 24 times the old price of 1, so one of each
  // comes to 25.25.
  await field(page, 'سعرها (د.ل)').fill('1.25')
  await expectAccessible(page)
  await button(page, 'حفظ').click()
  await page.waitForURL('**/products')

  await page.goto('/new')
  // The same product is entered twice; only the last line is then switched to cans.
  await fillSale(page, { customer: 'سالم', lines: [{ name: 'كولا' }, { name: 'كولا' }] })
  await chooseUnit(page, /^وحدة البيع/, 'حبة')
  await saveSale(page)
  // The customer was created by typing a name, so his id has to be read from the stored books.
  const { customers } = await storedBooks(page)
  await page.goto(`/return?customerId=${customers?.[0]?.id}`)
  // `all()` does not wait for elements, so both lines must be there before it is called.
  await expect(button(page, 'زد')).toHaveCount(2)
  for (const more of await button(page, 'زد').all()) await more.click()
  await expectAccessible(page)
  await button(page, 'حفظ الراجع').click()
  await page.waitForURL('**/invoice/*')

  await page.goto('/purchase')
  for (const opener of ['اختر الصنف', 'صنف آخر']) {
    await button(page, opener).click()
    const products = page.getByRole('dialog', { name: 'اختر الصنف' })
    await products.getByRole('button', { name: /كولا/ }).click()
    await button(products, 'أضف إلى الفاتورة').click()
    await expect(products).toBeHidden()
  }
  await chooseUnit(page, /^وحدة الشراء/, 'حبة')
  await button(page, 'حفظ').click()
  await page.waitForURL('**/home')

  const { invoices = [], purchases = [], catalog } = await storedBooks(page)
  // The sale and its return are both stored here, with equal totals and the same units.
  expect(invoices.map(({ total, items }) => [total, ...items.map(lineQtyText)])).toEqual([
    [25_250, '1 كرتونة', '1 حبة'],
    [25_250, '1 كرتونة', '1 حبة'],
  ])
  // A carton at 18 and a can at 0.75.
  expect(purchases).toMatchObject([{ total: 18_750 }])
  // Sale and return cancel out, so the purchase alone adds to the 10 cartons: 10 + 25/24 = 265/24.
  // That fraction has no exact decimal form, hence the tolerance. The cost is now per carton, 24
  // times 0.75.
  expect(catalog).toMatchObject([{ stock: expect.closeTo(265 / 24, 9), costPrice: 18_000 }])
})
