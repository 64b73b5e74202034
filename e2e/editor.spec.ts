/*
 * Tries the sale editor as a user meets it: typing and saving, moving by keyboard, leaving and
 * coming back to drafts, debts, devices with serial numbers and customers' own prices. Each test
 * begins signed up with a blank sale open. Those that need stored products, customers or invoices
 * seed them and then load the editor's address again, so that it starts from the seeded books.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct, aSerialUnit } from '@/core/stock/testing/fixtures'
import { aPriceList } from '@/core/trade/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, create, field, signUpAndSetUp } from './support/app'
import { addLine, fillSale, saveSale, writeSale } from './support/sales'
import { seed } from './support/seed'

const totals = (page: Page) => page.getByRole('status', { name: 'إجمالي المستند' })

test.beforeEach(async ({ page }) => {
  await signUpAndSetUp(page)
  await create(page, 'فاتورة جديدة')
})

test('a first sale: refused while empty, then saved with a discount and a part payment', async ({ page }) => {
  // Saving with no line must be refused, and the alert has to go away by itself once lines are
  // filled in.
  await button(page, 'حفظ').click()
  await expect(page.getByRole('alert')).toHaveText('أضف صنفًا واحدًا على الأقل.')

  await fillSale(page, {
    customer: 'علي الورفلي',
    lines: [
      { name: 'سكر', qty: 4, price: 5.25, keep: true },
      { name: 'توصيل', price: 10 },
    ],
    discount: 1,
    paid: 12,
  })
  await expect(page.getByRole('alert')).toBeHidden()
  // 4 × 5.25 is 21, and 10 more make 31; less the discount of 1 that is 30, and 12 paid leave 18.
  // Each \W takes one character that is no Latin letter or digit, so 30 cannot pass as the tail of
  // 130.
  await expect(totals(page)).toHaveText(/الإجمالي\W30\W.*الباقي \W18\W/)
  await expectAccessible(page)
  await saveSale(page)

  // The next sale finds the product with its price, and the customer with his debt.
  await page.goto('/new')
  // No price is given, so it has to come from the product that the first sale kept.
  await addLine(page, { name: 'سكر' })
  await expect(field(page, 'السعر، سكر')).toHaveValue('5.25')
  await button(page, 'الزبون: زبون نقدي').click()
  await expect(page.getByRole('button', { name: /^علي الورفلي، عليه 18 / })).toBeVisible()
  await expectAccessible(page)
})

test('the return key walks from line to line, and leaves no blank one behind', async ({ page }) => {
  await writeSale(page, { lines: [{ name: 'شاي', price: 3, keep: true }] })
  await page.goto('/new')
  const search = page.getByRole('dialog').getByRole('textbox')

  await button(page, 'اختر الصنف').click()
  // Keyboard input goes to whatever has the focus, so each step waits for the right field before
  // it types.
  await expect(search).toBeFocused()
  // The newline acts as the return key: two letters find the product, and return takes it.
  await page.keyboard.type('شا\n')
  await expect(field(page, 'الكمية، شاي')).toBeFocused()
  await page.keyboard.type('2\n')
  await expect(field(page, 'السعر، شاي')).toBeFocused()
  // The price of 3 is already filled in, so return merely accepts it and opens the search for the
  // next line.
  await page.keyboard.press('Enter')
  await expect(search).toBeFocused()
  // Return on an empty search ends the entry. The unused line must go with it, and 2 × 3 leaves a
  // total of 6.
  await page.keyboard.press('Enter')

  await expect(search).toBeHidden()
  await expect(button(page, 'اختر الصنف')).toBeHidden()
  await expect(totals(page)).toHaveText(/الإجمالي\W6\W/)
})

test('leaving asks first, and staying keeps what was typed', async ({ page }) => {
  await addLine(page, { name: 'زيت', price: 9 })

  // The app's own button and the browser's back must both ask. The rounds run on the same sale, so
  // the question has to come again after he has chosen to stay.
  for (const leave of [() => button(page, 'رجوع').click(), () => page.evaluate(() => history.back())]) {
    await leave()
    await button(page, 'أكمل الكتابة').click()
    await expect(field(page, 'السعر، زيت')).toHaveValue('9')
  }
  await button(page, 'رجوع').click()
  await button(page, 'اخرج').click()
  await expect(page).toHaveURL('/home')

  // A new sale is needed, as the last one was given up. This time the browser's back is confirmed,
  // and it must end at the home just as the button did.
  await create(page, 'فاتورة جديدة')
  await addLine(page, { name: 'زيت', price: 9 })
  await page.evaluate(() => history.back())
  await button(page, 'اخرج').click()
  await expect(page).toHaveURL('/home')
})

test('a sale half written is there again after a reload, and is offered after the app was closed', async ({
  page,
}) => {
  // Lists the stored keys that belong to drafts. It is a function so that it can be asked again,
  // also by polling.
  const drafts = () => page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('draft')))
  // Once a listener is set, a dialog that nobody answers holds up the page. Accepting lets a
  // reload or a change of address go ahead if the browser asks first.
  page.on('dialog', (dialog) => dialog.accept())
  await addLine(page, { name: 'زيت', price: 9 })
  await page.reload()
  await expect(field(page, 'السعر، زيت')).toHaveValue('9')

  // A link is no reload: it opens what it names.
  await page.goto('/new?customerName=سالم')
  await expect(button(page, 'الزبون: سالم')).toBeVisible()
  await page.goto('/home')
  await create(page, 'فاتورة جديدة')
  // After a reload the draft came back by itself; a sale newly begun from the home starts blank
  // and offers it instead. It must also have outlived the link opened in between.
  await expect(page.getByRole('group', { name: 'بقي دون حفظ' })).toContainText(/صنف واحد · \W?9/)
  await expectAccessible(page)
  await button(page, 'أكمل الكتابة').click()
  await expect(field(page, 'السعر، زيت')).toHaveValue('9')
  await saveSale(page)
  // Saving has to clear the draft, or the finished sale would be offered again.
  expect(await drafts()).toEqual([])

  await page.goto('/new')
  await addLine(page, { name: 'خبز', price: 1 })
  // The draft may be written a moment after the typing. Without waiting for it, the empty list at
  // the end would prove nothing about leaving.
  await expect.poll(drafts).toHaveLength(1)
  await button(page, 'رجوع').click()
  await button(page, 'اخرج').click()
  await expect(page).toHaveURL('/home')
  expect(await drafts()).toEqual([])
})

test('a debt without a name is asked about once, and can be collected all the same', async ({ page }) => {
  await fillSale(page, { lines: [{ name: 'زيت', price: 9 }], paid: 0 })
  // It takes a second Save: closing the list of customers without a choice leaves the sale
  // unsaved, and the next attempt goes through without a name.
  await button(page, 'حفظ').click()
  await button(page, 'اختر الزبون').click()
  await button(page.getByRole('dialog', { name: 'اختر الزبون' }), 'إغلاق').click()
  await button(page, 'حفظ').click()
  await button(page, 'احفظ بلا اسم').click()
  await page.waitForURL('**/invoice/*')

  await page.goto('/home')
  await page.getByText('بدون اسم').click()
  await page.waitForURL('**/invoice/*')
  await page.goto('/collect')
  // With no customer's name to go by, the number of the invoice tells this debt from others.
  await button(page, 'زبون نقدي، فاتورة #1').click()
  await button(page, 'تسجيل الدفعة').click()
  await expect(page.getByText('مسدَّدة')).toBeVisible()
})

test('a debt beyond the limit of its customer is told in sight of Save', async ({ page }) => {
  // The limit is 50 on screen, and two lines at 40 go beyond it once the sale is put on credit.
  await seed(page, { customers: [aCustomer({ name: 'مخازن الهدى', creditLimit: 50_000 })] })
  await page.goto('/new')
  await fillSale(page, {
    customer: 'مخازن الهدى',
    lines: ['أرز', 'زيت'].map((name) => ({ name, price: 40 })),
  })
  await button(page, 'آجلة').click()
  // A ratio of 1 asks for the whole message within the screen; merely being on the page, or half
  // scrolled away, is not enough.
  await expect(page.getByText(/^تتجاوز هذه الفاتورة سقف الدين/)).toBeInViewport({ ratio: 1 })
})

test('a basket with a phone in it asks for the device, and a scanned code cannot sell it twice', async ({
  page,
}) => {
  await seed(page, {
    settings: { businessType: 'electronics' },
    catalog: [
      aProduct({ id: 'phone', name: 'هاتف', salePrice: 900_000, serialized: true }),
      aProduct({ id: 'charger', name: 'شاحن', salePrice: 40_000 }),
    ],
    serialUnits: ['SN1001', 'SN1002'].map((serial) =>
      aSerialUnit({ id: serial, serial, productId: 'phone' }),
    ),
  })
  await page.goto('/new')
  await button(page, 'اختر الصنف').click()
  await page.getByRole('button', { name: /^شاحن،/ }).click()
  await button(page, 'زد شاحن').click()
  await page.getByRole('button', { name: /^هاتف،/ }).click()
  // The charger can be added as it is, but the phone is kept by serial number, so the basket first
  // asks which of the two devices is sold.
  await button(page, 'أضف إلى الفاتورة').click()
  await page.getByRole('checkbox', { name: 'SN1002' }).click()
  await expectAccessible(page)
  await button(page, 'أضف (1)').click()
  // One phone at 900 and two chargers at 40 make 980.
  await expect(totals(page)).toHaveText(/الإجمالي\W980\W/)

  await button(page, 'صنف آخر').click()
  // Small letters and a hyphen must still be recognised as SN1002, which is already on the bill.
  await page.getByRole('dialog').getByRole('textbox').fill('sn-1002')
  await page.keyboard.press('Enter')
  await expect(page.getByText('هذا الجهاز في الفاتورة من قبل.')).toBeVisible()
})

test('another customer brings his own prices, but not over one that was typed', async ({ page }) => {
  // The customer's group and the price list carry the same word, and that is what ties them
  // together.
  await seed(page, {
    customers: [aCustomer({ name: 'مخازن الهدى', group: 'جملة' })],
    priceLists: [aPriceList({ name: 'جملة', kind: 'group', pctOff: 10 })],
    catalog: ['أرز', 'زيت'].map((name) => aProduct({ id: name, name, salePrice: 20_000 })),
  })
  await page.goto('/new')
  // Rice gets no price here, so the list applies: 20 less 10% is 18. Oil is typed as 19 and must
  // keep that, although the list would make it 18 as well.
  await fillSale(page, { customer: 'مخازن الهدى', lines: [{ name: 'أرز' }, { name: 'زيت', price: 19 }] })

  await expect(page.getByText('سعر الجملة')).toBeVisible()
  await expect(field(page, 'السعر، أرز')).toHaveValue('18')
  await expect(field(page, 'السعر، زيت')).toHaveValue('19')
})

test('only a sale or a quote that exists is opened for changing', async ({ page }) => {
  await seed(page, { invoices: [anInvoice({ id: 'back', type: 'return' })] })
  // A return exists but is not changed here, so the editor passes on to its own page. An unknown
  // id has nowhere to go: it gets a message, and no Save button.
  await page.goto('/new?id=back')
  await expect(page).toHaveURL('/invoice/back')

  await page.goto('/new?id=deleted')
  await expect(page.getByText('المستند غير موجود')).toBeVisible()
  await expect(button(page, 'حفظ')).toBeHidden()
})

test('what lies below the screen can be reached: the last of the results, the last of the lines', async ({
  page,
}) => {
  // Usage falls from 40 for the first product to 1 for the last, so a ranking by use puts صنف 40
  // at the very end of the results.
  const catalog = Array.from({ length: 40 }, (_, index) =>
    aProduct({ id: `product-${index}`, name: `صنف ${index + 1}`, usageCount: 40 - index }),
  )
  // The first 30 products are already lines of the invoice, enough to run below the screen, and
  // the fortieth is still free to be added.
  const items = catalog.slice(0, 30).map(({ id, name }) => anInvoiceLine({ productId: id, name }))
  await seed(page, { catalog, invoices: [anInvoice({ id: 'long', items })] })
  await page.goto('/new?id=long')

  await field(page, 'السعر، صنف 10').press('Enter')
  await expect(field(page, 'الكمية، صنف 11')).toBeFocused()

  // Behind the last line there is no next quantity to go to, so return opens the search instead.
  await field(page, 'السعر، صنف 30').press('Enter')
  const last = page.getByRole('dialog').getByRole('button', { name: /^صنف 40،/ })
  // The wheel scrolls what lies under the pointer, so it must rest on the results first.
  await page.getByTestId('results').hover()
  // One turn of the wheel may not reach the end, so turning and looking are repeated together. The
  // short timeout brings the next turn soon instead of waiting out the usual one.
  await expect(async () => {
    await page.mouse.wheel(0, 600)
    await expect(last).toBeInViewport({ timeout: 500 })
  }).toPass()
  await last.click()
  await button(page, 'أضف إلى الفاتورة').click()
  // The new line lands below the 30 others, and the editor has to scroll to it by itself.
  await expect(field(page, 'السعر، صنف 40')).toBeInViewport()
})
