/** The owner's personal space, as he opens it and writes in it. */
import { expect, type Page } from '@playwright/test'

import { button, field } from './app'

/** From the home of a business. The first time it is created. */
export async function openWallet(page: Page): Promise<void> {
  await page.getByRole('button', { name: /النشاط والحساب$/ }).click()
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^محفظتي/ })
    .click()
  await expect(page.getByRole('heading', { name: 'حساباتك' })).toBeVisible()
}

/** By the beginning of the option's name. */
export async function choose(page: Page, label: string, option: string): Promise<void> {
  await page.getByRole('button', { name: new RegExp(`^${label}: `) }).click()
  const sheet = page.getByRole('dialog', { name: label })
  await sheet.getByRole('button', { name: new RegExp(`^${option}`) }).click()
  await expect(sheet).toBeHidden()
}

type Noted = {
  readonly kind: 'مصروف' | 'دخل'
  readonly amount: number
  readonly category: string
  readonly account?: string
  /** Of a foreign currency, in dinars. */
  readonly rate?: number
}

/** From the home and back: its amount, a tap on a picture, and nothing more that is not asked for. */
export async function note(page: Page, { kind, amount, category, account, rate }: Noted): Promise<void> {
  await button(page, kind).first().click()
  await page.getByRole('textbox', { name: /^المبلغ/ }).fill(`${amount}`)
  await button(page, category).click()
  if (account) await choose(page, 'الحساب', account)
  if (rate) await field(page, 'سعر الدولار بالدينار').fill(`${rate}`)
  await button(page, 'احفظ').click()
  await page.waitForURL('/home')
}
