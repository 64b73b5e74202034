/*
 * Takes a new shop through selling and collecting, with the line up, down, refusing and up again,
 * and then checks that saving waits for the device. The first test is one story: the second sale
 * is made offline, its payment is refused when the line returns, and the figures at each stop
 * depend on all the steps before. Total, paid and remaining are compared on the invoice, and the
 * debt of all customers on the home.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, create, openTab, setLine, signUpAndSetUp } from './support/app'
import { collect, fillSale, writeSale } from './support/sales'

const rowOf = (page: Page, customer: string, number: number) =>
  button(page, `${customer}، فاتورة رقم ${number}`)

const syncSign = (page: Page, state: string) => page.getByRole('button', { name: `المزامنة: ${state}.` })

/** Figures stand between isolating marks, so "5" is not found in "25". */
const figure = (amount: number) => `\u2066${amount}\u2069`

/**
 * Each figure is looked for in its own group, so a right number in the wrong place does not pass.
 */
async function expectFigures(
  page: Page,
  { total, paid, remaining }: Record<'total' | 'paid' | 'remaining', number>,
) {
  await expect(page.getByRole('group', { name: 'الإجمالي' })).toContainText(figure(total))
  await expect(page.getByRole('group', { name: 'المدفوع' })).toContainText(figure(paid))
  await expect(page.getByRole('group', { name: 'المتبقي' })).toContainText(figure(remaining))
}

/**
 * The tabs it accepts are those of openTab, taken from its second parameter.
 */
async function backTo(page: Page, tab: Parameters<typeof openTab>[1]) {
  await button(page, 'رجوع').click()
  await openTab(page, tab)
}

test('a newcomer sells and collects, and sells on when the line drops', async ({ page }) => {
  test.slow()
  await signUpAndSetUp(page)

  await test.step('he sells two things at a discount, and is paid a part', async () => {
    await create(page, 'فاتورة جديدة')
    await page.waitForURL('/new')
    const lines = [
      { name: 'سكر', qty: 3, price: 12.5 },
      { name: 'زيت', qty: 2, price: 20 },
    ]
    // 3 × 12.5 + 2 × 20 = 77.5, less 7.5 makes 70. With 30 paid, 40 remain.
    await writeSale(page, { customer: 'أحمد', lines, discount: 7.5, paid: 30 })

    await expect(page.getByText('حُفظت الفاتورة #1')).toBeVisible()
    await expectFigures(page, { total: 70, paid: 30, remaining: 40 })
    await expect(page.getByText('مدفوعة جزئيًا')).toBeVisible()
    await expectAccessible(page)
  })

  await test.step('the home and the list show the debt', async () => {
    await backTo(page, 'الرئيسية')
    await expect(button(page, 'لك عند الزبائن 40')).toBeVisible()
    await expect(rowOf(page, 'أحمد', 1)).toContainText(figure(70))

    await openTab(page, 'الحركات')
    await expect(page.getByRole('heading', { name: 'الحركات', exact: true })).toBeVisible()
    // The invoice itself says partly paid, while the list calls it unpaid as long as anything
    // remains.
    await expect(rowOf(page, 'أحمد', 1)).toContainText('غير مسددة')
  })

  await test.step('he collects the rest', async () => {
    await rowOf(page, 'أحمد', 1).click()
    // Without an amount it collects all that remains, here 40.
    await collect(page)

    await expect(page.getByText('سُجّلت دفعة 40 د.ل من أحمد')).toBeVisible()
    await expectFigures(page, { total: 70, paid: 70, remaining: 0 })
    await expect(button(page, 'تسجيل دفعة')).toBeHidden()
    await backTo(page, 'الرئيسية')
    // Everything must have been sent before the line is cut in the next step. A payment still
    // waiting would be refused along with the later one.
    await expect(syncSign(page, 'محفوظ')).toBeVisible()
  })

  await test.step('without a line he opens the app again, sells on account and takes a payment', async () => {
    await setLine(page, { state: 'unreachable' })
    await page.reload()
    // The line is down during the reload, so the settled invoice has to come from the device.
    await expect(rowOf(page, 'أحمد', 1)).toContainText('مسدَّدة')

    await create(page, 'فاتورة جديدة')
    await page.waitForURL('/new')
    await writeSale(page, { customer: 'مريم', lines: [{ name: 'أرز', qty: 5, price: 11 }], paid: 0 })
    // 5 × 11 = 55 on account, less 15, leaves 40.
    await collect(page, 15)
    await expectFigures(page, { total: 55, paid: 15, remaining: 40 })
    await backTo(page, 'الرئيسية')
    // The sign waits a while before it calls the line dead.
    await expect(syncSign(page, 'غير متصل')).toBeVisible({ timeout: 20_000 })
  })

  await test.step('the line returns: the sale lands, and the refused payment is named', async () => {
    // Only payments are refused now. The sale of 55 lands, and without its 15 the debt on the home
    // rises from 40 to 55.
    await setLine(page, { state: 'refusing', collection: 'payments' })
    await expect(button(page, 'لك عند الزبائن 55')).toBeVisible()

    await syncSign(page, 'تعذّر الإرسال').click()
    const sheet = page.getByRole('dialog', { name: 'المزامنة' })
    await expect(sheet.getByRole('heading', { name: 'لم تُحفظ في الدفتر' })).toBeVisible()
    // One button, for the payment alone: the sale is not among what failed.
    await expect(button(sheet, 'أعد الإرسال')).toHaveCount(1)
    await expect(sheet.getByText(/^دفعة/)).toBeVisible()
    await expect(sheet).toContainText(figure(15))
    await expectAccessible(page)
  })

  await test.step('he sends it again, and after a restart everything is there once', async () => {
    await setLine(page, { state: 'reachable' })
    await button(page, 'أعد الإرسال').click()
    await expect(page.getByText('كل التغييرات محفوظة')).toBeVisible()

    await page.goto('/invoices')
    // Sending again must not write an invoice twice.
    await expect(page.getByRole('button', { name: '، فاتورة رقم ' })).toHaveCount(2)
    await rowOf(page, 'مريم', 2).click()
    // The payment counts once: 55 - 15 = 40, where a second copy would leave 25.
    await expectFigures(page, { total: 55, paid: 15, remaining: 40 })
    await backTo(page, 'الحركات')
    await rowOf(page, 'أحمد', 1).click()
    await expectFigures(page, { total: 70, paid: 70, remaining: 0 })
  })
})

test('a sale is called saved only when the device holds it', async ({ page }) => {
  await signUpAndSetUp(page)
  await create(page, 'فاتورة جديدة')
  await fillSale(page, { customer: 'هدى', lines: [{ name: 'سكر', price: 20 }] })

  // While the lock of the log is taken, nothing can be stored.
  const disk = await page.evaluateHandle(
    () =>
      new Promise<{ free: () => void }>((taken) => {
        // The lock is held until the inner promise settles, which happens when free is called. The
        // outer promise resolves only once the lock is granted, so the test goes on with the log
        // surely taken. A handle is used because a function cannot be passed out of the page.
        navigator.locks.request('books-log', () => new Promise<void>((free) => taken({ free })))
      }),
  )
  await button(page, 'حفظ').click()
  // Staying on the page proves something only after a save has had time to finish.
  await page.waitForTimeout(500)
  await expect(page).toHaveURL('/new')

  await disk.evaluate(({ free }) => free())
  await page.waitForURL('**/invoice/*')
  // The invoice is read back after a reload, so it was stored and not merely shown. No payment was
  // named, and the sale counts as paid in full.
  await page.reload()
  await expectFigures(page, { total: 20, paid: 20, remaining: 0 })
})
