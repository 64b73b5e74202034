/** Writing a sale in the editor, as a seller does. */
import { expect, type Page } from '@playwright/test'

import { button, field } from './app'

export type SaleLine = {
  /** A product of the catalogue, or else typed as an item outside it. */
  readonly name: string
  readonly qty?: number
  /** In dinars. Without one the line keeps the catalogue's price. */
  readonly price?: number
  /** A typed item is saved to the catalogue too. */
  readonly keep?: boolean
}

export type Sale = {
  /** A known customer, or the name of a new one. Without one it is a walk-in sale. */
  readonly customer?: string
  readonly lines: readonly SaleLine[]
  /** An amount in dinars. */
  readonly discount?: number
  /** What is paid now of a sale on account, 0 included. Without it the sale is paid as the editor proposes. */
  readonly paid?: number
}

/** Opens the editor unless it is open, fills it and saves. Ends on the document's page, and gives its id. */
export async function writeSale(page: Page, sale: Sale): Promise<string> {
  if (new URL(page.url()).pathname !== '/new') await page.goto('/new')
  await fillSale(page, sale)
  return saveSale(page)
}

/** For an editor that is open and still blank. */
export async function fillSale(page: Page, { customer, lines, discount, paid }: Sale): Promise<void> {
  await expect(button(page, 'اختر الصنف')).toBeVisible()
  for (const line of lines) await addLine(page, line)
  if (customer) await chooseCustomer(page, customer)
  if (discount !== undefined) {
    await button(page, 'خصم').click()
    await field(page, 'الخصم').fill(String(discount))
  }
  if (paid !== undefined) {
    await button(page, 'آجلة').click()
    await field(page, 'المدفوع الآن').fill(String(paid))
  }
}

export async function saveSale(page: Page): Promise<string> {
  await button(page, 'حفظ').click()
  await page.waitForURL('**/invoice/*')
  return new URL(page.url()).pathname.replace('/invoice/', '')
}

/** On the page of a sale. Without an amount it takes what the sheet proposes. */
export async function collect(page: Page, amount?: number): Promise<void> {
  await button(page, 'تسجيل دفعة').click()
  if (amount) await field(page, 'المبلغ المدفوع').fill(String(amount))
  await button(page, 'تسجيل الدفعة').click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

export async function chooseCustomer(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: /: زبون نقدي$/ }).click()
  const sheet = page.getByRole('dialog', { name: 'اختر الزبون' })
  await sheet.getByRole('textbox').fill(name)
  await sheet
    .getByRole('button')
    .filter({ has: page.getByText(name, { exact: true }) })
    .first()
    .click()
  await expect(sheet).toBeHidden()
}

export async function addLine(page: Page, { name, qty, price, keep }: SaleLine): Promise<void> {
  await page.getByRole('button', { name: /^\S+ (آخر|أخرى)$/ }).click()
  const sheet = page.getByRole('dialog', { name: 'اختر الصنف' })
  await sheet.getByRole('textbox').fill(name)
  if (keep) await sheet.getByRole('switch').click()
  await sheet
    // A product of the catalogue is read out with its price, and may come a moment after the offer to add a new one.
    .getByRole('button', { name: price === undefined ? new RegExp(`^${name}، [0-9]`) : `${name}، ` })
    .first()
    .click()
  // A typed item lands at once. A product goes into the basket first.
  const basket = sheet.getByRole('button', { name: 'أضف إلى الفاتورة' })
  const quantity = field(page, `الكمية، ${name}`).last()
  await expect(basket.or(quantity).first()).toBeVisible()
  if (await basket.isVisible()) await basket.click()

  if (qty !== undefined) await quantity.fill(String(qty))
  if (price !== undefined) await field(page, `السعر، ${name}`).last().fill(String(price))
}
