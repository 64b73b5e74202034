/*
 * Follows one customer's prices from where they are set to where they are charged. Products and
 * the customer are seeded, then a group list and a list for him alone are filled in through the
 * price sheets, and finally an invoice and the till must pick those prices up. In both sales the
 * customer is chosen after the goods, so lines that already have a price must be priced again.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { addLine, chooseCustomer } from './support/sales'
import { seed } from './support/seed'

const price = (page: Page, product: string) => field(page, `السعر، ${product}`)

/** Types into the sheet that a product's row opens. */
async function setPrice(page: Page, product: string, label: string | RegExp, amount: string): Promise<void> {
  await button(page, product).click()
  await page.getByRole('dialog').getByLabel(label).fill(amount)
  await button(page, 'حفظ السعر').click()
  // The next click lands on the page behind the sheet, so the sheet has to be gone first.
  await expect(page.getByRole('dialog')).toBeHidden()
}

test('a customer pays the prices of his list, and of his own, in a sale that was begun without him', async ({
  page,
}) => {
  // Triples the time limit, as the four steps share one test.
  test.slow()
  await signUpAndSetUp(page, { businessType: 'جملة وتوزيع' })
  // Amounts are seeded in thousandths of a dinar, so 10_000 appears as 10 in the fields.
  await seed(page, {
    settings: { wholesalePrices: true },
    catalog: [
      aProduct({
        id: 'rice',
        name: 'أرز',
        salePrice: 10_000,
        stock: 900,
        packs: [{ unit: 'كرتونة', per: 12, price: 115_000 }],
      }),
      aProduct({ id: 'oil', name: 'زيت', salePrice: 20_000, wholesalePrice: 18_000, stock: 900 }),
      aProduct({ id: 'tea', name: 'شاي', salePrice: 5_000, stock: 900 }),
    ],
    customers: [aCustomer({ id: 'salem', name: 'سالم' })],
  })

  await test.step('the list of his group prices one product, and the rest by its percent', async () => {
    await page.goto('/price-lists')
    await button(page, 'أنشئ القوائم المعتادة').click()
    await page.getByRole('button', { name: /^نصف جملة/ }).click()
    await setPrice(page, 'أرز', 'السعر في «نصف جملة»', '9')
    // 100 is neither the seeded 115 nor twelve times the new 9, so seeing it on the invoice proves
    // that it came from this list.
    await setPrice(page, 'أرز', /^سعر كرتونة/, '100')
    await page.getByRole('button', { name: /^أقل من سعر البيع بـ %/ }).click()
    await field(page, 'النسبة').fill('10')
    await button(page, 'حفظ').click()
    await expect(button(page, 'شاي')).toContainText('حسب النسبة')
    await expectAccessible(page)

    await button(page, 'أضف زبونًا').click()
    await page.getByRole('dialog').getByRole('button', { name: 'سالم' }).first().click()
    await expect(button(page, 'سالم')).toBeVisible()
  })

  await test.step('one product has a price for him alone', async () => {
    await page.goto('/customer/salem')
    await page.getByText('التفاصيل', { exact: true }).click()
    await page.getByRole('button', { name: /^أسعار خاصة/ }).click()
    // Rice has no price of his own, so his list falls back to that of his group.
    await expect(button(page, 'أرز')).toContainText('سعر نصف الجملة')
    await setPrice(page, 'زيت', 'السعر في «أسعار خاصة»', '15')
    await expect(button(page, 'احذف القائمة')).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('the invoice takes them when he is chosen after its lines', async () => {
    await page.goto('/new')
    for (const name of ['أرز', 'زيت', 'شاي']) await addLine(page, { name })
    await expect(price(page, 'أرز')).toHaveValue('10')
    const isWholesale = page.getByRole('switch', { name: 'بسعر الجملة' })
    // Wholesale is switched on and off again before he is chosen: oil goes from 20 to 18 and back,
    // so its later 15 can come from his list alone.
    await isWholesale.click()
    await expect(price(page, 'زيت')).toHaveValue('18')
    await isWholesale.click()
    await expect(price(page, 'زيت')).toHaveValue('20')
    await chooseCustomer(page, 'سالم')
    // Three sources in one invoice: rice at the group's 9, oil at his own 15, and tea at 5 less
    // 10%, which is 4.5.
    await expect(price(page, 'أرز')).toHaveValue('9')
    await expect(price(page, 'زيت')).toHaveValue('15')
    await expect(price(page, 'شاي')).toHaveValue('4.5')
    // Rice was added first, so the first unit button is the one on its line.
    await page
      .getByRole('button', { name: /^وحدة البيع/ })
      .first()
      .click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^كرتونة/ })
      .click()
    await expect(price(page, 'أرز')).toHaveValue('100')
    // The noun on this button is left open; only the word for "another" after it is fixed, in
    // either gender.
    await page.getByRole('button', { name: /^\S+ (آخر|أخرى)$/ }).click()
    // The picker too must offer oil at his price, before it is added.
    await expect(page.getByRole('dialog').getByRole('button', { name: /^زيت، 15 / })).toBeVisible()
  })

  await test.step('and so does the till', async () => {
    await page.goto('/pos')
    await button(page, 'أرز').click()
    await page.getByRole('button', { name: 'الفاتورة، قطعة واحدة' }).click()
    const bill = page.getByRole('dialog', { name: 'الفاتورة' })
    await expect(button(bill, 'الدفع 10')).toBeVisible()
    await button(bill, 'اختر زبونًا').click()
    // The customer picker opens while the bill is itself a dialog, so the last dialog is the one
    // to search.
    await page.getByRole('dialog').last().getByRole('button', { name: 'سالم' }).first().click()
    await expect(button(bill, 'الدفع 9')).toBeVisible()
  })
})
