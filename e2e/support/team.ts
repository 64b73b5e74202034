/** Who comes and goes on one device: the owner brings somebody in, and each signs in as himself. */
import { expect, type Page } from '@playwright/test'

import { expectAccessible } from './accessibility'
import { button, field, type Newcomer, OWNER, openTab } from './app'

/** A button by what its words begin with, as those of a row. */
export const row = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) })

/** Figures stand between isolating marks. */
export const bare = (text: string | null) => text?.match(/\u2066(.*)\u2069/)?.[1] ?? ''

export async function openTeam(page: Page): Promise<void> {
  await openTab(page, 'حسابي')
  await row(page, 'الفريق').click()
  await expect(page.getByRole('heading', { name: 'الحساب والفريق' })).toBeVisible()
}

/** The password that a new member of staff is given, which is shown only once. */
export async function readPass(page: Page): Promise<string> {
  const password = bare(await page.getByRole('group', { name: 'كلمة السر' }).textContent())
  await expectAccessible(page)
  await button(page, 'تم').click()
  await expect(page.getByRole('dialog')).toBeHidden()
  return password
}

export async function signOut(page: Page): Promise<void> {
  await page.goto('/account')
  await row(page, 'تسجيل الخروج').click()
  await page.getByRole('alertdialog').getByRole('button').filter({ hasNotText: 'إلغاء' }).click()
  await expect(page).toHaveURL('/signin')
}

export async function signInAsStaff(page: Page, phone: string, password: string): Promise<void> {
  await button(page, 'دخول الموظفين').click()
  await field(page, 'رقم الهاتف').fill(phone)
  await page.getByLabel('كلمة السر', { exact: true }).fill(password)
  await button(page, 'دخول').click()
}

export async function signInAsOwner(page: Page, owner: Partial<Newcomer> = {}): Promise<void> {
  const { email, password } = { ...OWNER, ...owner }
  await button(page, 'المتابعة بالبريد الإلكتروني').click()
  await button(page, 'الدخول بكلمة السر').click()
  await field(page, 'البريد الإلكتروني').fill(email)
  await page.getByLabel('كلمة السر', { exact: true }).fill(password)
  await button(page, 'دخول').click()
  await expect(page).toHaveURL('/home')
}
