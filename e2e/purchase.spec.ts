/** What the owner bought in Türkiye, written up in the evening: in lira, with freight and customs. */
import { expect, type Page, test } from '@playwright/test'

import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { ACCOUNT } from '@/core/money/chart'
import { aProduct } from '@/core/stock/testing/fixtures'
import { unitStatesIn } from '@/core/stock/unitStates'
import { expectAccessible } from './support/accessibility'
import { button, field, signUpAndSetUp } from './support/app'
import { longPress } from './support/gestures'
import { addLine, saveSale } from './support/sales'
import { seed, storedBooks } from './support/seed'

// This goes for each test in the file, as the long bill needs more than the usual time.
test.describe.configure({ timeout: 150_000 })

const SUPPLIER = 'شركة إزمير'
const COVER = 'غطاء هاتف'
const PHONE = 'هاتف ذكي'

/** The last digit of an IMEI is its check digit. */
const SERIALS = ['490154203237518', '356938035643809', '352099001761481'] as const

/**
 * Picks one option in the sheet behind a field. It returns only when the sheet has gone, because
 * the next step looks for a dialog too and could otherwise find the one that is leaving.
 */
async function choose(page: Page, fieldLabel: RegExp, option: string): Promise<void> {
  await page.getByRole('button', { name: fieldLabel }).click()
  await page.getByRole('dialog').getByText(option, { exact: true }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

/**
 * Fills the bill but leaves the exchange rate out, so that the caller can see the save refused
 * first. In lira it holds 10 boxes at 360 and 3 phones at 5,000, together 18,600, and 1,600 is
 * paid at once.
 */
async function writeBill(page: Page): Promise<void> {
  await button(page, 'المورّد: بدون مورّد').click()
  const suppliers = page.getByRole('dialog', { name: 'اختر المورّد' })
  await suppliers.getByRole('textbox').fill(SUPPLIER)
  await suppliers.getByRole('button', { name: SUPPLIER }).click()
  await choose(page, /^عملة الفاتورة/, 'ليرة تركية (₺)')

  await button(page, 'اختر الصنف').click()
  const products = page.getByRole('dialog', { name: 'اختر الصنف' })
  for (const name of [COVER, PHONE]) await products.getByRole('button', { name }).click()
  await button(products, 'أضف إلى الفاتورة').click()
  // Only the cover is seeded with a pack. Its quantity and price are then per box: 10 boxes of 12
  // put 120 pieces in stock.
  await choose(page, /^وحدة الشراء/, 'علبة (12 حبة)')
  await field(page, `الكمية، ${COVER}`).fill('10')
  await field(page, `سعر الشراء، ${COVER}`).fill('360')
  await field(page, `سعر الشراء، ${PHONE}`).fill('5000')
  // No quantity is typed for the phone: the three serial numbers make it three. The labels count
  // devices from 1, the entries from 0.
  for (const [at, serial] of SERIALS.entries()) {
    await button(page, 'اكتب رقمًا').click()
    await field(page, `IMEI 1 أو الرقم التسلسلي، جهاز ${at + 1}`).fill(serial)
  }

  await button(page, 'شحن').click()
  await field(page, 'مبلغ شحن').fill('1000')
  // The freight is switched to lira. The customs below stay in dinars, so 116 enters the total as
  // it is, without the rate.
  await button(page, 'ليرة تركية').first().click()
  await button(page, 'جمارك').click()
  await field(page, 'مبلغ جمارك').fill('116')
  await field(page, 'المدفوع الآن (₺)').fill('1600')
}

/**
 * Leaves 100 of the 120 covers and two of the three phones. A serialized product is sold by
 * picking the very device, here the first serial.
 */
async function sell(page: Page): Promise<void> {
  await page.goto('/new')
  await addLine(page, { name: COVER, qty: 20, price: 10 })
  await button(page, 'صنف آخر').click()
  const products = page.getByRole('dialog', { name: 'اختر الصنف' })
  await products.getByRole('button', { name: PHONE }).click()
  await button(products, 'أضف إلى الفاتورة').click()
  const devices = page.getByRole('dialog', { name: 'اختر الجهاز' })
  await devices.getByRole('checkbox', { name: SERIALS[0] }).click()
  await button(devices, 'أضف (1)').click()
  await saveSale(page)
}

/** For what he billed, which is less than the phone has cost with its freight. */
async function sendBackDamagedPhone(page: Page): Promise<void> {
  await page.goto('/purchases')
  const bill = page.getByRole('button', { name: `فاتورة شراء ${SUPPLIER}، ` })
  await longPress(bill, 'finger')
  await button(page, 'إرجاع بضاعة للمورّد').click()
  await button(page, 'اختر الصنف').click()
  const products = page.getByRole('dialog', { name: 'اختر الصنف' })
  await products.getByRole('button', { name: PHONE }).click()
  await button(products, 'أضف إلى الفاتورة').click()
  const devices = page.getByRole('dialog', { name: 'اختر الجهاز' })
  // The phone that was sold can no longer go back to the supplier, so two are offered.
  await expect(devices.getByRole('checkbox')).toHaveCount(2)
  await devices.getByRole('checkbox', { name: SERIALS[1] }).click()
  await button(devices, 'أضف (1)').click()
  // 5,000 lira at 0.165 is 825 dinars, the billed price without any share of freight and customs.
  await field(page, `سعر الوحدة، ${PHONE}`).fill('825')
  await choose(page, /^سبب الإرجاع/, 'تالف')
  await expectAccessible(page)
  await button(page, 'حفظ الراجع').click()
}

/** But for what the cost of one piece is rounded by. */
function expectOnShelf(journal: ReturnType<typeof balancesOf>, value: number): void {
  // An account without entries counts as 0. The limit of 100 is a tenth of a dinar, because the
  // books are kept in thousandths.
  expect(Math.abs((journal.get(ACCOUNT.inventory) ?? 0) - value)).toBeLessThan(100)
}

test('stock, cost, the debt to the supplier and the journal agree on what was bought in lira', async ({
  page,
}) => {
  await signUpAndSetUp(page, { businessType: 'هواتف وإلكترونيات' })
  // Both products start with no stock, so their cost afterwards comes from this bill alone; the
  // 900_000 set for the phone must not be averaged in.
  await seed(page, {
    settings: { modules: ['packs', 'purchaseReturns'] },
    catalog: [
      aProduct({ id: 'cover', name: COVER, packs: [{ unit: 'علبة', per: 12 }], stock: 0, costPrice: 0 }),
      aProduct({
        id: 'phone',
        name: PHONE,
        serialized: true,
        stock: 0,
        costPrice: 900_000,
        salePrice: 1_500_000,
      }),
    ],
  })

  await page.goto('/purchase')
  await writeBill(page)
  await expectAccessible(page)
  await button(page, 'حفظ').click()
  await expect(page.getByText('اكتب سعر الصرف الذي اشتريت به.')).toBeVisible()
  await field(page, 'كم دينارًا لكل 1 ₺').fill('0.165')
  const sum = page.getByRole('status', { name: 'إجمالي الفاتورة' })
  // The goods come to 18,600 x 0.165 = 3,069, the freight to 165 and the customs to 116: 3,350 in
  // all. The supplier is owed for the goods only, less the 1,600 lira paid: 17,000 x 0.165 =
  // 2,805.
  await expect(sum).toContainText('3,350')
  await expect(sum).toContainText('2,805')
  await button(page, 'حفظ').click()
  await page.waitForURL('**/home')
  await sell(page)

  const books = await storedBooks(page)
  // The 281 of freight and customs is shared out by value. The covers, worth 594, take 54.387 of
  // it, and 648.387 over 120 pieces is 5.403225 each. The phones, worth 2,475, take 226.613, which
  // makes each cost 900.538 after rounding.
  expect(books.catalog).toMatchObject([
    { id: 'cover', stock: 100, costPrice: 5_403.225 },
    { id: 'phone', stock: 2, costPrice: 900_538 },
  ])
  const [bill] = books.purchases ?? []
  expect(bill).toMatchObject({ supplierName: SUPPLIER, owedForeign: 18_600_000, paidForeign: 1_600_000 })
  const journal = balancesOf(journalOfLedger(books))
  // A debt is a credit in the journal and so has a minus sign.
  expect(journal.get(ACCOUNT.payable)).toBe(-2_805_000)
  expectOnShelf(journal, 100 * 5_403 + 2 * 900_538)

  // Opened again and saved, it is the same bill.
  await page.goto(`/purchase?id=${bill?.id}`)
  // All three serials are still on the bill, although one of the phones has been sold since.
  await expect(page.getByText('(3 من 3)')).toBeVisible()
  await expect(sum).toContainText('2,805')
  await button(page, 'حفظ').click()
  await page.waitForURL('**/home')
  const after = await storedBooks(page)
  // Saving again must replace what the bill did and not add to it: neither stock, cost nor any
  // balance may move, even with a sale made in between.
  expect(after.catalog).toEqual(books.catalog)
  expect(balancesOf(journalOfLedger(after))).toEqual(journal)

  await sendBackDamagedPhone(page)
  // 2,805 - 825 for the phone sent back.
  await expect(page.getByText('رصيده الآن: علينا 1,980 د.ل')).toBeVisible()
  await button(page, 'حساب المورّد').click()
  await button(page, 'تسجيل دفعة').click()
  // Lira are all that he is owed. They stand at 0.165, and what they cost beyond that is an exchange difference.
  await field(page, 'المبلغ المدفوع (₺)').fill('10000')
  // 10,000 lira at 0.17 cost 1,700 dinars but settle only 10,000 x 0.165 = 1,650 of the debt, so
  // 330 stays owed. The other 50 must not reduce it.
  await field(page, 'سعر الصرف، دينار لكل ₺').fill('0.17')
  await button(page, 'تأكيد الدفعة').click()
  await expect(page.getByText('الرصيد الآن: علينا 330 د.ل')).toBeVisible()

  const settled = await storedBooks(page)
  // The phone that stays costs what it did: the freight of the one that went back is lost.
  expect(settled.catalog).toMatchObject([{ stock: 100 }, { stock: 1, costPrice: 900_538 }])
  // Each of the three devices ended in another way, and its state is worked out from the books:
  // sold to a customer, sent back, or still on the shelf.
  const whereabouts = [...unitStatesIn(settled).values()].map(({ unit, status }) => [unit.serial, status])
  expect(Object.fromEntries(whereabouts)).toEqual({
    [SERIALS[0]]: 'sold',
    [SERIALS[1]]: 'out',
    [SERIALS[2]]: 'stock',
  })
  const end = balancesOf(journalOfLedger(settled))
  expect(end.get(ACCOUNT.payable)).toBe(-330_000)
  expectOnShelf(end, 100 * 5_403 + 900_538)
})

// Two products are needed to tell the cases apart: after the day of the first is tapped nothing
// more may open, while Enter in the price of the second leads on to its own day.
test('a last day that is chosen after a tap opens no other; reached by the "next" key, it opens', async ({
  page,
}) => {
  await signUpAndSetUp(page)
  const catalog = ['حليب', 'جبن'].map((name) => aProduct({ id: name, name }))
  await seed(page, { settings: { modules: ['batches'] }, catalog })
  await page.goto('/purchase')
  await button(page, 'اختر الصنف').click()
  const products = page.getByRole('dialog', { name: 'اختر الصنف' })
  for (const { name } of catalog) await products.getByRole('button', { name }).click()
  await button(products, 'أضف إلى الفاتورة').click()
  await expect(products).toBeHidden()

  await button(page, 'اختيار تاريخ الانتهاء').first().click()
  await button(page.getByRole('dialog', { name: 'انتهاء «حليب»' }), 'اليوم').click()
  // The walk would go on once the sheet has left.
  await page.waitForTimeout(700)
  // The pause above matters here: this check passes as soon as no dialog is open, so without it a
  // sheet that opens a moment later would go unnoticed.
  await expect(page.getByRole('dialog')).toBeHidden()
  await field(page, 'سعر الشراء، جبن').press('Enter')
  await expect(page.getByRole('dialog', { name: 'انتهاء «جبن»' })).toBeVisible()
})

test('a bill half written is there again after a reload, and is offered after the app was closed', async ({
  page,
}) => {
  // A draft is recognised by its storage key alone, which is enough to see at the end that none is
  // left behind.
  const drafts = () => page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('draft')))
  // Once a listener is set, Playwright leaves it to answer the browser's own dialogs, and an
  // unanswered one would stall the page. It is in place before the first reload.
  page.on('dialog', (dialog) => dialog.accept())
  await signUpAndSetUp(page)
  await seed(page, { catalog: [aProduct({ name: COVER })] })
  await page.goto('/purchase')
  await button(page, 'اختر الصنف').click()
  const products = page.getByRole('dialog', { name: 'اختر الصنف' })
  await products.getByRole('button', { name: COVER }).click()
  await button(products, 'أضف إلى الفاتورة').click()
  const price = field(page, `سعر الشراء، ${COVER}`)
  await price.fill('36')
  await page.reload()
  // After a reload the form is filled again without asking.
  await expect(price).toHaveValue('36')

  await page.goto('/home')
  await page.goto('/purchase')
  // After a visit to another page the draft is only offered, with its number of products and its
  // sum, and the form is filled when the offer is taken. The pattern lets one mark stand before
  // the 36.
  await expect(page.getByRole('group', { name: 'بقي دون حفظ' })).toContainText(/صنف واحد · \W?36/)
  await button(page, 'أكمل الكتابة').click()
  await expect(price).toHaveValue('36')
  await button(page, 'حفظ').click()
  await page.waitForURL('**/home')
  // Saving the bill has to clear its draft, or it would be offered again.
  expect(await drafts()).toEqual([])
})
