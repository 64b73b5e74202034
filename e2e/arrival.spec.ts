/*
 * Checks how card and app takings are marked as received, with the commission worked out as the
 * sales covered less the money that arrived. Three card sales and one app payment are seeded, then
 * received in three steps: one from the quick form, two together from the page where sales are
 * ticked, and the app's money by itself. Every step leaves fewer sales waiting, so their order
 * matters. At the end nothing is due on the home, and the stored settlements must hold the right
 * gross, fee and rail.
 */
import { expect, test } from '@playwright/test'

import { anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { addDays, isoDay } from '@/core/values/days'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

/**
 * Serves as the id of the payment method and is expected again as the rail of its settlement. Card
 * settlements have no rail.
 */
const APP = 'app-presto'

/** Sales of 100 on the last three days, the first of them the oldest. */
const sales = ['سالم', 'هدى', 'علي'].map((customerName, at) => {
  // at - 3 gives three days ago for the first sale and yesterday for the last.
  const [id, date] = [`sale-${at}`, addDays(isoDay(), at - 3)]
  return {
    invoice: anInvoice({
      id,
      number: `${at + 1}`,
      date,
      customerId: undefined,
      customerName,
      total: 100_000,
    }),
    payment: aPayment({ id: `paid-${at}`, invoiceId: id, date, amount: 100_000, method: 'card' }),
  }
})

test('card and app money arrives less its commission, until nothing is on the way', async ({ page }) => {
  await signUpAndSetUp(page)
  // Borrows the first sale's invoice under another id and number. Its total is 100, but 50 is paid
  // through the app, and that payment is what waits to arrive.
  const order = { ...sales[0]?.invoice, id: 'order', number: '9' }
  await seed(page, {
    settings: {
      paymentMethods: [
        { id: 'card', label: 'بطاقة' },
        { id: 'bank', label: 'تحويل مصرفي' },
        { id: APP, label: 'بريستو' },
      ],
    },
    invoices: [...sales.map(({ invoice }) => invoice), anInvoice(order)],
    payments: [
      ...sales.map(({ payment }) => payment),
      aPayment({ id: 'of-app', invoiceId: 'order', date: isoDay(), amount: 50_000, method: APP }),
    ],
  })
  await page.goto('/home')
  await page.getByRole('button', { name: /^مستحقات البطاقات/ }).click()

  const amount = field(page, 'المبلغ المستلم (د.ل)')
  // 99 is matched to the oldest sale of 100, which leaves a commission of 1, or 1%.
  await amount.fill('99')
  await expect(page.getByText(/يغطي هذا المبلغ مبيعات .* بقيمة 100، وعمولة البنك 1 \(1%\)/)).toBeVisible()
  await expectAccessible(page)
  await button(page, 'أكّد الاستلام').click()
  await expect(page.getByRole('status').filter({ hasText: 'سُجّل استلام 99' })).toBeVisible()
  await expect(page.getByText('المتبقي قيد التحصيل: 200 من عمليتين.').first()).toBeVisible()

  // What is ticked and saved on the other page is not offered here a second time.
  await amount.fill('98')
  await button(page, 'عدّل').click()
  await expect(page.getByRole('checkbox', { checked: true })).toHaveCount(1)
  // One sale is already ticked for the 98. With this one the two come to 200, so 197 received
  // means a commission of 3.
  await page.getByRole('checkbox', { name: /^علي/ }).click()
  await field(page, 'المبلغ المستلم').fill('197')
  await expectAccessible(page)
  await button(page, 'احفظ').click()
  await expect(page.getByText('لا توجد مستحقات بطاقات قيد التحصيل')).toBeVisible()

  await page.getByRole('button', { name: 'بريستو' }).click()
  await amount.fill('40')
  // It takes a fifth, which the note doubts: its advice leads back to the amount.
  await button(page, 'عدّل').click()
  await expect(amount).toBeFocused()
  await button(page, 'أكّد الاستلام').click()
  await expect(page.getByText('لا يتبقى شيء قيد التحصيل.')).toBeVisible()

  await page.goto('/home')
  await expect(page.getByText('مستحقات')).toHaveCount(0)
  const { settlements = [] } = await storedBooks(page)
  // sort() without a comparison orders the rows as text, which is why 50,000 stands after 200,000.
  // The app's 50 that arrived as 40 has a fee of 10.
  expect(settlements.map(({ gross, fee, rail }) => [gross, fee, rail]).sort()).toEqual([
    [100_000, 1_000, undefined],
    [200_000, 3_000, undefined],
    [50_000, 10_000, APP],
  ])
})
