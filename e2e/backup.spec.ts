/*
 * Exports a business's books to a file and restores them elsewhere, then breaks restores off
 * halfway to see how they end. The first test seeds large books, compares the accounting page and
 * the stored records on both devices, and expects them to be equal. The others share a helper that
 * slows the line during a restore and leaves it unfinished; one then closes the tab and expects
 * the next start to complete the work, the other makes writes fail and expects the earlier books
 * back. In both, the line must be made reachable again before the end can come.
 */
import { expect, type Page, test } from '@playwright/test'

import { aCustomer, anInvoice, aPayment } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { expectAccessible } from './support/accessibility'
import { button, pick, reload, setLine, signUpAndSetUp } from './support/app'
import { seed, storedBooks } from './support/seed'

/**
 * Spread last into the fixtures, so these values win over any defaults for the same fields.
 */
const stamps = { createdBy: 'cashier', updatedBy: 'cashier', updatedAt: '2025-05-05T00:00:00.000Z' }

/**
 * Ids count from 0 and numbers from 1, so sale-0 is invoice 1 and sale-1199 is invoice 1200. The
 * payment of 4,000 belongs to sale-1, invoice 2, and pays part of its 10,000.
 */
const BOOKS = {
  customers: [aCustomer({ id: 'salem', name: 'سالم الترهوني', phone: '0912345678', ...stamps })],
  catalog: [aProduct({ id: 'oil', name: 'زيت', imageId: 'picture-1', ...stamps })],
  invoices: Array.from({ length: 1_200 }, (_, at) =>
    anInvoice({
      id: `sale-${at}`,
      number: `${at + 1}`,
      customerId: 'salem',
      customerName: 'سالم الترهوني',
      items: [{ productId: 'oil', name: 'زيت', qty: 1, unitPrice: 10_000, costAtSale: 7_000 }],
      ...stamps,
    }),
  ),
  payments: [aPayment({ id: 'paid', invoiceId: 'sale-1', amount: 4_000, ...stamps })],
  settings: { booksClosedThrough: '2023-12-31' },
}

async function openBackup(page: Page) {
  await page.goto('/account')
  await page.getByRole('button', { name: /^النسخة الاحتياطية/ }).click()
}

async function openLedgers(page: Page) {
  await page.goto('/accounting')
  // Callers read the page's text straight afterwards, so this waits for the net profit to appear;
  // otherwise they could compare a page that is still loading.
  await expect(page.getByText('صافي الربح').first()).toBeVisible()
}

/**
 * Resolves once the confirmation is clicked, not when the restore is done. Callers wait for the
 * outcome themselves.
 */
const restore = (page: Page) => button(page, 'نعم، استعد').click()

test('a full business moves to another device in one file', async ({ page, browser }) => {
  test.slow()
  await signUpAndSetUp(page)
  await seed(page, BOOKS)
  await openBackup(page)
  await expect(page.getByText('لم تُصدَّر أي نسخة بعد')).toBeVisible()
  await expectAccessible(page)
  // The wait starts before the click and is awaited after it, so a download that begins at once is
  // not missed.
  const download = page.waitForEvent('download')
  await button(page, 'تصدير نسخة').click()
  const file = await (await download).path()
  await expect(page.getByText(/^جُهّزت النسخة/)).toBeVisible()
  const left = await storedBooks(page)

  await openLedgers(page)
  // Both locators can match at the same time, and first() then takes the one that comes earlier in
  // the document, which avoids a strict matching error. The other device must be read in the same
  // way for the texts to be comparable.
  const figures = await page.getByRole('main').or(page.locator('#root')).first().innerText()

  // A new browser context shares no storage with the first, so it stands for a separate device.
  const other = await (await browser.newContext()).newPage()
  await signUpAndSetUp(other, { businessName: 'محل جديد', email: 'new@example.com' })
  await openBackup(other)
  await pick(other, () => button(other, 'اختر ملف نسخة').click(), file)
  // The file is summed up before the confirmation, so the counts can be checked while nothing has
  // been replaced yet.
  await expect(other.getByText('1,200 فاتورة · زبون واحد')).toBeVisible()
  await expectAccessible(other)
  await restore(other)
  await expect(other.getByText('استُعيد الدفتر: 1,200 فاتورة · زبون واحد.')).toBeVisible()
  await openLedgers(other)
  expect(await other.getByRole('main').or(other.locator('#root')).first().innerText()).toBe(figures)
  expect(await storedBooks(other)).toEqual(left)
})

test.describe('a restore that is cut off', () => {
  test.slow()

  // Built in memory, not exported. The 12,000 invoices and one customer make the 12,001 records
  // that the progress text counts.
  const backup = {
    name: 'backup.json',
    mimeType: 'application/json',
    buffer: Buffer.from(
      JSON.stringify({
        app: 'sabrel',
        version: 2,
        exportedAt: '2025-01-01T00:00:00.000Z',
        settings: { merchantName: 'محل القديم' },
        invoices: Array.from({ length: 12_000 }, (_, at) => anInvoice({ id: `old-${at}`, ...stamps })),
        payments: [],
        customers: [aCustomer({ id: 'old', name: 'زبون قديم', ...stamps })],
      }),
    ),
  }

  const progress = (page: Page) => page.getByRole('progressbar', { name: 'تقدّم الاستعادة' })

  async function restoreUntilTheMiddle(page: Page) {
    await signUpAndSetUp(page)
    await seed(page, { customers: [aCustomer({ id: 'mine', name: 'زبون اليوم', ...stamps })] })
    await openBackup(page)
    await pick(page, () => button(page, 'اختر ملف نسخة').click(), backup)
    await expect(page.getByText('12,000 فاتورة · زبون واحد')).toBeVisible()
    // Slow enough to be caught in the middle.
    await setLine(page, { state: 'slow', delayMs: 3_000 })
    await restore(page)
    await expect(progress(page)).toContainText('من 12,001', { timeout: 60_000 })
  }

  test('is finished by the next start when its tab was closed', async ({ page, context }) => {
    await restoreUntilTheMiddle(page)
    // Closing the page keeps the context and its storage, so the next page finds the unfinished
    // restore.
    await page.close()

    const next = await context.newPage()
    await next.goto('/')
    await expect(progress(next)).toBeVisible()
    // Made reachable only after the progress bar was seen; the other way round, the restore could
    // finish before the check.
    await setLine(next, { state: 'reachable' })
    await expect(next.getByRole('heading', { name: 'اكتملت الاستعادة' })).toBeVisible({ timeout: 60_000 })
    await button(next, 'افتح الدفتر').click()
    await next.goto('/customers')
    await expect(next.getByText('زبون قديم')).toBeVisible()
    const { invoices, customers } = await storedBooks(next)
    // One customer, not two: the restored books replace the ones that were there and are not added
    // to them.
    expect([invoices?.length, customers?.length]).toEqual([12_000, 1])
  })

  test('brings the old books back when the device ran full', async ({ page }) => {
    await restoreUntilTheMiddle(page)
    await setLine(page, { state: 'refusing', code: 'resource-exhausted' })
    await expect(page.getByRole('heading', { name: 'توقفت الاستعادة' })).toBeVisible({ timeout: 60_000 })
    await expectAccessible(page)
    // The line has to accept writes before the reload, since the start that follows puts the old
    // books back.
    await setLine(page, { state: 'reachable' })
    await reload(page)

    await expect(page.getByRole('heading', { name: 'عاد دفترك كما كان' })).toBeVisible({ timeout: 60_000 })
    await button(page, 'افتح الدفتر').click()
    await page.goto('/customers')
    await expect(page.getByText('زبون اليوم')).toBeVisible()
    const { invoices, customers } = await storedBooks(page)
    // No invoices and one customer is what was seeded. The invoices that had already been written
    // must be gone as well.
    expect([invoices?.length, customers?.length]).toEqual([0, 1])
  })
})
