/*
 * Follows one sale of goods without a known cost through the reports, before and after that cost
 * is entered. The seed fixes the sale and the stock, and expectFigure reads each result as the
 * first number after its label. Entering the cost must change the past invoice, the stock value
 * and the products page alike.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice, anInvoiceLine } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { seed } from './support/seed'

test.describe.configure({ timeout: 120_000 })

/** The label, and then the figure with nothing but marks of direction between them. */
const expectFigure = (page: Page, label: string, figure: string) =>
  expect(page.getByRole('main')).toContainText(new RegExp(`${label}[^0-9]*${figure}(?![0-9.])`))

test('a cost that was missing is added, and the reports know the profit and the stock by it', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  // Four at 5_000 make 20_000, shown as 20.
  const sold = anInvoiceLine({ productId: 'product', name: 'أرز', qty: 4, unitPrice: 5_000 })
  await seed(page, {
    catalog: [aProduct({ costPrice: 0, stock: 10, costAnchor: { qty: 10, cost: 0 } })],
    customers: [aCustomer()],
    invoices: [anInvoice({ date: isoDay(), items: [sold] })],
  })

  await page.goto('/reports')
  await expectFigure(page, 'صافي المبيعات', '20')
  // While the cost is missing, the sale adds nothing to the profit; it is not counted as 20 of
  // pure gain.
  await expectFigure(page, 'الربح قبل المصروفات', '0')
  await expectAccessible(page)
  await button(page, 'أضف التكلفة').click()
  await field(page, 'سعر شراء أرز لكل حبة').fill('2')
  await expectAccessible(page)
  await button(page, 'احفظ وطبّق على فاتورة سابقة واحدة').click()
  await button(page.getByRole('alertdialog'), 'احفظ وطبّق').click()
  await expect(field(page, 'سعر شراء أرز لكل حبة')).toBeHidden()
  await button(page, 'رجوع').click()
  // Sales of 20 less four at 2 leave 12, so the new cost has reached back to the earlier invoice.
  await expectFigure(page, 'الربح قبل المصروفات', '12')

  await page.getByRole('button', { name: /^قيمة المخزون/ }).click()
  // Ten in stock at 2 each. The products page must come to the same 20.
  await expectFigure(page, 'بالتكلفة', '20')
  await expectAccessible(page)
  await button(page, 'افتح الصفحة').click()
  await expect(page).toHaveURL('/products')
  await expectFigure(page, 'المخزون', '20')
})
